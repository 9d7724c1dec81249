/*
 * Tests the canvas in a real browser on the started page: converting points, zooming, moving the
 * view, the paper dialog and the drawing of margins. The page is started once and shared, while a
 * fresh chart before each test resets the document. Some tests open a chart of their own on top of
 * that. Positions are checked in canvas points where zoom and scrolling must not matter, and in
 * window pixels where they do.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { byId } from "../base/elements";
import { updateCards } from "../document/cards";
import { startDocument } from "../document/start";
import { changeDocument, currentDocument, performUndo, undoStepCount } from "../document/store";
import { openChart, startPage } from "../testing/start-page";
import { canvasPoint } from "./surface";

beforeAll(startPage);
// The second card starts beyond the 794 pixels of a single page, so fitting the chart has
// something to do.
beforeEach(() => openChart({ L0001: [100, 100], L0002: [1378, 500] }));

const zoom = () => currentDocument().display.zoomScale;
/**
 * Tells whether the page took the wheel for itself. Without cancelable, defaultPrevented would
 * stay false whatever the handler did. Listeners run during dispatchEvent, so the zoom can be read
 * straight afterwards.
 */
const wheel = (clientX: number, clientY: number, deltaY: number, more: WheelEventInit = {}) => {
  const event = new WheelEvent("wheel", { clientX, clientY, deltaY, bubbles: true, cancelable: true, ...more });
  byId("mainCanvas").dispatchEvent(event);
  return event.defaultPrevented;
};

test("a canvas point is found on a centred page, zoomed and scrolled", () => {
  const { left, top } = byId("mainCanvas").querySelector("[data-ledger-id=L0001]")!.getBoundingClientRect();
  // Makes sure that the page really is centred, so that there is an offset for canvasPoint to take
  // away.
  expect(left).toBeGreaterThan(500);
  expect(canvasPoint(left, top)).toEqual({ x: 100, y: 100 });
  openChart({}, { display: { ...startDocument.display, zoomScale: 2 } });
  byId("canvasViewport").scrollTo(300, 400);
  const stage = byId("canvasStage").getBoundingClientRect();
  expect(canvasPoint(500, 300)).toEqual({ x: (500 - stage.left) / 2, y: (300 - stage.top) / 2 });
});

test("the wheel zooms about the pointer within its limits, without an undo step; with Ctrl it does nothing", () => {
  // Each turn of -100 multiplies the zoom by e^0.045. These twelve and the one below make e^0.585,
  // about 1.795. They happen at another place, so the view is already scrolled when the point
  // under the pointer is compared.
  for (let turn = 0; turn < 12; turn += 1) wheel(900, 500, -100);
  const before = canvasPoint(700, 400);
  expect(wheel(700, 400, -100)).toBe(true);
  const after = canvasPoint(700, 400);
  expect(zoom()).toBeCloseTo(Math.exp(0.045 * 13), 9);
  // A precision of 0 digits allows a shift of less than half a canvas pixel.
  expect([after.x - before.x, after.y - before.y]).toEqual([expect.closeTo(0, 0), expect.closeTo(0, 0)]);

  // A factor of e^450 runs into the upper limit of 4, and the opposite turn into the lower one of
  // 0.15. At the limit the wheel is still taken, so the page does not scroll instead; with Ctrl it
  // is left to the browser.
  wheel(700, 400, -1e6);
  expect([zoom(), wheel(700, 400, -100)]).toEqual([4, true]);
  wheel(700, 400, 1e6);
  expect([zoom(), wheel(700, 400, 100, { ctrlKey: true }), undoStepCount()]).toEqual([0.15, false, 0]);
});

test("an undo that brings back paper and zoom keeps the middle of the view where it is", () => {
  const { paper } = startDocument;
  openChart({}, { paper: { ...paper, cols: 4, rows: 4 } });
  changeDocument((project) => ({ ...project, paper: { ...paper, cols: 5, rows: 5 } }));
  // The zoom makes no undo step, so the single undo below takes back the paper and returns to the
  // zoom of 1 that was stored with it.
  changeDocument((project) => ({ ...project, display: { ...project.display, zoomScale: 2 } }), { undo: false });
  const viewport = byId("canvasViewport");
  // At zoom 2 this is about 2000 in canvas points across, which still lies on the smaller paper of
  // four pages after the undo.
  viewport.scrollTo(4000, 6000);
  const { left, top } = viewport.getBoundingClientRect();
  const middle = () => canvasPoint(left + viewport.clientWidth / 2, top + viewport.clientHeight / 2);
  const { x, y } = middle();
  performUndo();
  expect(zoom()).toBe(1);
  expect([middle().x - x, middle().y - y]).toEqual([expect.closeTo(0, 0), expect.closeTo(0, 0)]);
});

test("the middle button moves the view, also on a card, and selects nothing", async () => {
  openChart({ L0001: [100, 100], L0002: [300, 300] }, { display: { ...startDocument.display, zoomScale: 2 } });
  const viewport = byId("canvasViewport");
  viewport.scrollTo(200, 300);
  const card = viewport.querySelector("[data-ledger-id=L0002]")!;
  const point = (type: string, clientX: number, clientY: number, buttons: number) =>
    card.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, button: 1, buttons, clientX, clientY }));
  // The pointer goes 40 to the left and 30 down, so the view scrolls from 200 to 240 and from 300
  // to 270. These are window pixels, and the zoom of 2 does not double them.
  point("pointerdown", 600, 400, 4);
  point("pointermove", 560, 430, 4);
  point("pointerup", 560, 430, 0);
  expect([viewport.scrollLeft, viewport.scrollTop]).toEqual([240, 270]);
  // No class for a selection has been added to the card that was pressed.
  expect(card.className).toBe("person open-editor");
});

test("the dialog 設定 cleans what was typed, fits the chart on 適用, and all of it is one undo step", async () => {
  await userEvent.click(byId("openPaperSettings"));
  const field = (id: string) => byId(id, HTMLInputElement);
  for (const [id, text] of Object.entries({ paperCols: "2.9", paperRows: "", marginTopMm: "12.5", marginLeftMm: "-3" }))
    await userEvent.fill(field(id), text);
  // The preview already shows cleaned values: 2.9 is cut to 2, the empty count becomes 1, 12.5 is
  // rounded to 13 and -3 is raised to 0. The top bar keeps the stored paper until 適用.
  expect(byId("paperPreviewText").textContent).toBe(
    "A4縦　2枚 × 1枚 / 総2ページ / 余白 上13・下0・右0・左0mm / 自動調節ON",
  );
  expect(byId("paperSummary").textContent).toContain("総1ページ");
  await userEvent.fill(field("paperCols"), "0");
  await userEvent.click(byId("applyPaperSettings"));

  // The field is read after the dialog has closed: the 0 was replaced by the 1 that was stored.
  expect([byId("paperSettingsModal").checkVisibility(), field("paperCols").value]).toEqual([false, "1"]);
  expect(byId("paperSummary").title).toBe("A4縦　1枚 × 1枚 / 総1ページ / 余白 上13・下0・右0・左0mm / 自動調節ON");
  const second = byId("mainCanvas").querySelector<HTMLElement>("[data-ledger-id=L0002]")!;
  // With a right margin of 0 the fitted chart ends exactly at the edge of the page.
  expect(second.offsetLeft + second.offsetWidth).toBe(794);
  performUndo();
  expect([second.style.left, second.style.padding, undoStepCount()]).toEqual(["1378px", "", 0]);
  expect(currentDocument().paper).toEqual(startDocument.paper);
});

test("a name under a mask stays hidden when 自動調節 makes its card so narrow that the line above breaks", async () => {
  const name = () => byId("mainCanvas").querySelector("[data-ledger-id=L0002] [data-face-part=name] > .legal-value")!;
  const seenThere = () => {
    // Asks what lies on top in the middle of the name, wherever the name is now.
    const { left, top, width, height } = name().getBoundingClientRect();
    return document.elementFromPoint(left + width / 2, top + height / 2)?.getAttribute("class");
  };
  openChart({ L0001: [0, 0], L0002: [500, 300] }, { paper: { ...startDocument.paper, cols: 2 } });
  changeDocument((project) => updateCards(project, [{ personId: "L0002", dataset: { birth: "昭和36年3月3日" } }]));
  // The mask gets the corners of the name as canvas points, in order around it and with nothing to
  // spare, so even a small shift of the name against it could show.
  const { left, top, right, bottom } = name().getBoundingClientRect();
  const points = [
    canvasPoint(left, top),
    canvasPoint(right, top),
    canvasPoint(right, bottom),
    canvasPoint(left, bottom),
  ];
  changeDocument((project) => ({ ...project, annotations: { items: [{ id: "ann-1", type: "mask", points }] } }));
  expect(seenThere()).toBe("mask-shape");

  await userEvent.click(byId("openPaperSettings"));
  await userEvent.fill(byId("paperCols"), "1");
  // 100 mm leave about 416 of the 794 pixels, which forces the cards to become narrower.
  await userEvent.fill(byId("marginRightMm"), "100");
  await userEvent.click(byId("applyPaperSettings"));
  expect(seenThere()).toBe("mask-shape");
});

test("without 自動調節 no card moves; 今の配置で自動調節 and 1枚 × 1枚に戻す leave the dialog open", async () => {
  const places = () => currentDocument().cards.map(({ style }) => style.left);
  await userEvent.click(byId("openPaperSettings"));
  await userEvent.fill(byId("paperCols"), "3");
  await userEvent.fill(byId("marginLeftMm"), "50");
  // The switch is on at the start, so this click turns it off.
  await userEvent.click(byId("autoFitToMargins"));
  await userEvent.click(byId("applyPaperSettings"));
  expect([places(), currentDocument().paper.cols]).toEqual([["100px", "1378px"], 3]);

  await userEvent.click(byId("openPaperSettings"));
  await userEvent.fill(byId("marginLeftMm"), "100");
  await userEvent.click(byId("fitNowBtn"));
  // The 100 was typed but not applied, so the stored 50 mm count: 50 × 794 / 210 is 189.05. The
  // second card keeps its distance of 1278 from the first.
  expect(places().map(Number.parseFloat)).toEqual([expect.closeTo(189.05), expect.closeTo(1467.05)]);
  await userEvent.click(byId("resetPaperSettings"));
  expect(currentDocument().paper).toEqual(startDocument.paper);
  expect(Number.parseFloat(places()[1]!)).toBeLessThan(794);
  await userEvent.click(byId("closePaperSettings"));
  expect(byId("paperSettingsModal").checkVisibility()).toBe(false);
});

test("a load shows margins as they were stored, and a frame without room not at all", () => {
  // 12.5 and 150 could not come from the dialog, which rounds and stops at 100; a load must keep
  // them.
  const margins = { top: 12.5, bottom: 0, right: 0, left: 150 };
  openChart({ L0001: [5, 5] }, { paper: { ...startDocument.paper, cols: 3, rows: 2, margins } });
  const frames = [...document.querySelectorAll<HTMLElement>(".margin-guide")];
  expect(frames.map((frame) => frame.checkVisibility())).toEqual(Array(6).fill(true));
  expect(byId("paperSummary").textContent).toContain("上12.5・下0・右0・左150mm");
  expect(currentDocument().cards[0]!.style.left).toBe("5px");
  // The sixth page is in the third column. Half a page is 397, and the remaining 1636 is twice
  // 818: a page of 794 and a gap of 24.
  expect(document.querySelectorAll<HTMLElement>(".page-center-guide")[5]!.style.left).toBe("2033px");

  // 150 and 60 mm use up the whole 210 mm of the page's width.
  openChart({}, { paper: { ...startDocument.paper, margins: { ...margins, right: 60 } } });
  expect(document.querySelector(".margin-guide")!.checkVisibility()).toBe(false);
});

test("cards beyond the paper can be reached by scrolling", async () => {
  openChart({ L0001: [3000, 2000] });
  await page.viewport(1400, 900);
  const viewport = byId("canvasViewport");
  // The whole card has to be within reach, not just its left edge at 3000.
  expect(viewport.scrollWidth).toBeGreaterThan(3210);
});
