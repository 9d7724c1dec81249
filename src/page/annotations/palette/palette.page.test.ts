/*
 * Drives the palette in a real browser page and compares where it stands on the screen with what
 * the document stores about it. The page is started once and shared, while each test begins with
 * the start document, in which the palette is docked and folded. Most tests therefore first click
 * the head to take it out. The small helpers look everything up anew at each call, so they can be
 * used before and after a change.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import type { GaijiAppSnapshot } from "#shared/bridge";
import { eventually } from "../../../testing/eventually";
import { byId } from "../../base/elements";
import { collectAppState, restoreAppState } from "../../document/project-file";
import { startDocument } from "../../document/start";
import { clearUndo, currentDocument, replaceDocument, undoStepCount } from "../../document/store";
import { isSameChart } from "../../project/same-chart";
import { startPage } from "../../testing/start-page";
import { annotationsOf } from "../state";
import { followGaijiApp } from "./gaiji";
import { paletteButton } from "./markup";

beforeAll(startPage);

// Undo steps are cleared as well, so that a count in a test holds only what that test did.
beforeEach(() => {
  replaceDocument(startDocument);
  clearUndo();
});

const palette = () => document.querySelector<HTMLElement>(".palette-window")!;
const head = () => palette().querySelector<HTMLElement>(".palette-head")!;
const state = () => annotationsOf(currentDocument());
/** Within the view. */
const place = () => {
  const [{ x, y }, view] = [palette().getBoundingClientRect(), byId("canvasViewport").getBoundingClientRect()];
  return [x - view.x, y - view.y];
};
const isDocked = () => palette().closest(".panel-head") !== null;
const message = () => document.querySelector(".modal-backdrop.open .zk-app-alert-text")?.textContent;

/**
 * Takes an element to drop on, or a distance to move by. Both press and release lie 5 px inside
 * their corner, so the palette is pulled by exactly the difference of the corners.
 */
async function drag(to: Element | readonly [number, number]): Promise<void> {
  const { x, y } = head().getBoundingClientRect();
  const target = to instanceof Element ? to.getBoundingClientRect() : { x: x + to[0], y: y + to[1] };
  const send = (type: string, clientX: number, clientY: number, buttons = 1) =>
    head().dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, clientX, clientY, buttons }));
  send("pointerdown", x + 5, y + 5);
  send("pointermove", target.x + 5, target.y + 5);
  // Leaves the movement a frame to take effect before the release.
  await new Promise(requestAnimationFrame);
  send("pointerup", target.x + 5, target.y + 5, 0);
  // Dispatched pointer events cause no click, so the one that a browser sends after a release is
  // added by hand. It matters after a drop on the dock, because a plain click on a docked palette
  // takes it out again.
  head().dispatchEvent(new MouseEvent("click", { bubbles: true, detail: 1 }));
}

test("the palette is taken out of the side panel, opened, folded on the drawing, and put back by a drop", async () => {
  expect([isDocked(), palette().classList.contains("minimized")]).toEqual([true, true]);
  head().click();
  expect([isDocked(), palette().classList.contains("minimized"), place()]).toEqual([false, true, [22, 30]]);
  byId("paletteToggleBtn").click();
  expect([byId("paletteToggleBtn").textContent, state().paletteMin]).toEqual(["−", false]);

  const dock = document.querySelector(".panel-head")!;
  // Only a folded palette can be dropped into the dock. This one is open, so it stays out and is
  // held at the margin of 8 px from the left and top of the view.
  await drag(dock);
  expect([isDocked(), place()]).toEqual([false, [8, 8]]);
  byId("paletteToggleBtn").click();
  // From 8, 8 by 100, 50 gives 108, 58; the view is not scrolled, so the stored left is the same
  // number.
  await drag([100, 50]);
  expect([isDocked(), place(), state().paletteLeft]).toEqual([false, [108, 58], "108px"]);
  await drag(dock);
  expect([isDocked(), state().paletteDocked]).toEqual([true, true]);
  // Moving, folding and docking change the document, yet they make no undo step and do not count
  // as a different chart.
  expect([undoStepCount(), isSameChart(currentDocument(), startDocument)]).toEqual([0, true]);
});

test("A and S bring an undocked palette to the middle of the view", async () => {
  head().click();
  await userEvent.keyboard("{a>}{s>}{/s}{/a}");
  const { clientWidth } = byId("canvasViewport");
  // 176 stands where the centring code uses the width of the palette: a view 1000 px wide would
  // give (1000 − 176) / 2 = 412.
  expect(place()[0]).toBe(Math.round((clientWidth - 176) / 2));
});

test("a file brings the palette back where it was, never across", () => {
  head().click();
  byId("paletteToggleBtn").click();
  // The layout lives only in a class of the element, not in the document. Any document change
  // other than an edit sets it back to upright, so neither the replaced nor the restored document
  // brings it back.
  byId("paletteLayoutToggleBtn").click();
  expect(palette().classList).toContain("palette-horizontal");
  const saved = collectAppState();
  replaceDocument(startDocument);
  expect([isDocked(), palette().classList.contains("palette-horizontal")]).toEqual([true, false]);
  restoreAppState(saved);
  expect([isDocked(), palette().classList.contains("minimized")]).toEqual([false, false]);
  expect(byId("paletteLayoutToggleBtn").ariaPressed).toBe("false");
});

test("the palette floats over the chart: it stays in view, and comes back to its place when that is seen again", async () => {
  const viewport = byId("canvasViewport");
  const scrollTo = async (top: number) => {
    viewport.scrollTop = top;
    // Browsers send the scroll event before the animation callbacks of the next frame, so after
    // this wait the palette has followed.
    await new Promise(requestAnimationFrame);
  };
  const long = { ...startDocument, paper: { ...startDocument.paper, rows: 4 } };
  replaceDocument({ ...long, annotations: { items: [], paletteMin: false, paletteTop: "100px", paletteLeft: "50px" } });
  const before = currentDocument();
  const places: number[][] = [];
  // The stored top is 100 on the chart. Scrolled by 60 it is seen at 40; by 2500 it would lie
  // above the view and is held at 8; by 30 it is seen at 70, since the stored place was never
  // overwritten.
  for (const top of [0, 60, 2500, 30]) {
    await scrollTo(top);
    places.push(place());
  }
  expect(places).toEqual([
    [50, 100],
    [50, 40],
    [50, 8],
    [50, 70],
  ]);
  // The very same object: following the scroll must not write to the document.
  expect(currentDocument()).toBe(before);

  await scrollTo(2500);
  // The drag starts from where the palette is seen, 2500 + 8, not from the stored 100. Moved by 20
  // it is stored as 2528.
  await drag([10, 20]);
  expect([place(), state().paletteTop]).toEqual([[60, 28], "2528px"]);
  await scrollTo(0);
  expect(place()).toEqual([60, viewport.clientHeight - palette().offsetHeight - 8]);
});

test("the wheel scrolls the palette and does not zoom", () => {
  head().click();
  // A dispatched wheel event scrolls nothing by itself, so only the zoom is checked.
  palette().dispatchEvent(new WheelEvent("wheel", { bubbles: true, deltaY: 100 }));
  expect(currentDocument().display.zoomScale).toBe(1);
});

test("外字 follows the companion program and tells each of its errors once", async () => {
  let tell: (snapshot: GaijiAppSnapshot) => void = () => undefined;
  const failed: GaijiAppSnapshot = { state: "idle", error: { id: 1, message: "起動できません。" } };
  // The same error arrives twice, through the listener and as the answer, and once more further
  // down. Its id stays 1, and only one dialog may come of it.
  const activate = vi.fn(async () => {
    tell(failed);
    return failed;
  });
  const onState = (listener: typeof tell) => {
    tell = listener;
    return () => undefined;
  };
  const idle: GaijiAppSnapshot = { state: "idle", error: null };
  // The bridge has to be in place before the following starts, because the listener is handed over
  // through it.
  Object.assign(window, { gaijiAppBridge: { activate, onState, getState: async () => idle } });
  followGaijiApp();

  const button = paletteButton("gaiji-app");
  button.click();
  // The dialogs come one after the other, the hint first and then the error; Enter closes each so
  // that the next can show.
  for (const text of ["新しく登録した外字を使用するには", "起動できません。"]) {
    await eventually(() => expect(message()).toContain(text));
    await userEvent.keyboard("{Enter}");
  }
  tell(failed);
  await eventually(() => expect([message(), button.textContent]).toEqual([undefined, "外字"]));
  tell({ state: "starting", error: null });
  expect([button.disabled, button.textContent, button.ariaBusy]).toEqual([true, "起動中…", "true"]);
  tell({ state: "ready", error: null });
  expect([button.disabled, button.textContent, button.dataset.gaijiState]).toEqual([false, "外字を表示", "ready"]);
  tell(idle);

  // Here the call itself fails instead of answering with an error, and the page shows a general
  // text.
  activate.mockRejectedValue(new Error(""));
  button.click();
  for (const text of ["新しく登録した外字を使用するには", "外字画面を起動できませんでした。"]) {
    await eventually(() => expect(message()).toContain(text));
    await userEvent.keyboard("{Enter}");
  }
  // The window is shared with whatever test comes later, so the bridge is taken away again.
  Object.assign(window, { gaijiAppBridge: undefined });
});
