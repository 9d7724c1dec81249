/*
 * Presses, drags and hovers over a drawn chart in a real browser and checks which line or card
 * reacts, where the lines then run and what the project records. The page starts once; before each
 * test the same family of two parents and two children is opened again, with an empty undo
 * history. Expected courses are in canvas px, and the pointer places equal them only at zoom 1.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { byId } from "../base/elements";
import { findCard } from "../document/cards";
import { selectCard, selection } from "../document/selection";
import { startDocument } from "../document/start";
import { clearUndo, currentDocument, performUndo, undoStepCount } from "../document/store";
import { startPage } from "../testing/start-page";
import { relationshipLines } from "./chart-lines";
import { drawnLines } from "./layer";
import { toggleLightweightMode } from "./lightweight";
import { courses, openFamily } from "./testing/lines";

beforeAll(startPage);

/** The trunk stands at x 380 from 141 to 291, between a stem at y 191 and the leaves; each leaf ends at x 396. */
beforeEach(async () => {
  await open();
});

async function open(zoomScale = 1): Promise<void> {
  openFamily(
    { A: { spouse: "B", children: ["C", "D"] }, B: { children: ["C", "D"] } },
    { A: [0, 50], B: [0, 250], C: [400, 100], D: [400, 250] },
    { display: { ...startDocument.display, zoomScale } },
  );
  clearUndo();
  // A press looks for its line among the drawn ones, so the canvas must have caught up with the
  // new family first.
  await eventually(() => expect(drawnLines()).toEqual(relationshipLines()));
  // Nothing may still be moving when the pointer goes to a fixed place.
  await Promise.all(
    canvas()
      .getAnimations()
      .map(({ finished }) => finished),
  );
}

type Place = readonly [x: number, y: number];
const canvas = () => byId("mainCanvas");
/**
 * Counted from the upper left corner of the canvas element, in px of the screen.
 */
const at = ([x, y]: Place) => ({ x, y });

const click = (place: Place, button: "left" | "middle" = "left") =>
  userEvent.click(canvas(), { position: at(place), button });
const drag = (from: Place, to: Place) =>
  userEvent.dragAndDrop(canvas(), canvas(), { sourcePosition: at(from), targetPosition: at(to) });
const leftOf = (personId: string) => Number.parseFloat(findCard(currentDocument(), personId)!.style.left);

test("a press takes the line near it, on a card the card, and with the middle button neither", async () => {
  selectCard("A");
  // 20 px left of the trunk is still near enough. Taking a line leaves the focus on A, while the
  // press on empty canvas below clears both.
  await click([360, 250]);
  expect(selection()).toMatchObject({ line: "bundle:A+B:trunk", focus: "A" });
  await click([100, 700]);
  expect(selection()).toMatchObject({ line: "", focus: "" });
  await click([360, 250], "middle");
  expect(selection().line).toBe("");
  await click([360, 250]);
  await click([500, 130]);
  expect(selection()).toMatchObject({ line: "", focus: "C" });
});

test("the end of a line can be taken through its card: closed, the gap can be opened again, and the card stays", async () => {
  // 44 px to the right would lead to x 440, but the line stops at 400, the left edge of the card.
  await drag([396, 141], [440, 141]);
  expect(courses(drawnLines())["bundle:A+B:child:C"]).toBe("380 141 → 400 141");
  // x 410 lies inside card C, yet the press takes the line's end: 400 - 12 = 388. The 19 px
  // downwards have no effect on a line that moves sideways.
  await drag([410, 141], [398, 160]);
  expect(courses(drawnLines())["bundle:A+B:child:C"]).toBe("380 141 → 388 141");
  expect([selection().line, leftOf("C"), undoStepCount()]).toEqual(["bundle:A+B:child:C", 400, 2]);
  await userEvent.dblClick(canvas(), { position: { x: 402, y: 141 } });
  expect(byId("editorModal").classList).toContain("open");
  // The page outlives the test, and an open editor would be there for the next one.
  await userEvent.click(byId("closeModal"));
});

test("a drag is one undo step, with the same lines on the canvas and in the outputs", async () => {
  const before = currentDocument();
  const lines = courses();
  // The trunk goes from 380 to 380 - 40 = 340 and ignores the 5 px downwards; the stem, which ends
  // at the trunk, becomes shorter.
  await drag([380, 240], [340, 245]);
  expect(courses()["bundle:A+B:trunk"]).toBe("340 141 → 340 291");
  expect(courses()["bundle:A+B:stem"]).toBe("110 191 → 340 191");
  expect(drawnLines()).toEqual(relationshipLines());
  expect([undoStepCount(), selection().line]).toEqual([1, "bundle:A+B:trunk"]);
  performUndo();
  expect([currentDocument(), courses()]).toEqual([before, lines]);
});

test("a marriage takes the stem along while it moves, in canvas px at every zoom; Escape puts both back", async () => {
  await open(0.5);
  const before = currentDocument();
  const { left, top } = canvas().getBoundingClientRect();
  const point = (type: string, x: number) => {
    // `button` is left at its default of 0, which `pressLine` requires. At zoom 0.5 the 70 px down
    // are 140 in the canvas, between the two parents' cards.
    const event = { bubbles: true, pointerId: 1, buttons: 1, clientX: left + x, clientY: top + 70 };
    byId("relationshipLayer", SVGElement).dispatchEvent(new PointerEvent(type, event));
  };
  point("pointerdown", 52);
  // 10 px on the screen are 20 in the canvas: the first line goes from 105 to 85, the second
  // stands 5 further right at 90, and there the stem begins.
  point("pointermove", 42);
  await new Promise(requestAnimationFrame);
  expect(document.body.className).toContain("relationship-line-dragging");
  expect(courses(drawnLines())).toMatchObject({
    "marriage:A↔B:primary": "85 132 → 85 250",
    "bundle:A+B:stem": "90 191 → 380 191",
  });
  // The very same object: until the release only the drawing changes.
  expect(currentDocument()).toBe(before);
  await userEvent.keyboard("{Escape}");
  expect([drawnLines(), currentDocument()]).toEqual([relationshipLines(), before]);
  expect(document.body.className).not.toContain("relationship-line-dragging");
});

test("clicks on lines change nothing in the project", async () => {
  const before = currentDocument();
  // One place each on the marriage, the stem, the trunk and the two leaves. That a line is
  // selected shows that the click did not miss.
  for (const place of [
    [107, 140],
    [200, 191],
    [380, 250],
    [390, 291],
    [396, 141],
  ] as const) {
    await click(place);
    expect(selection().line).not.toBe("");
  }
  expect([currentDocument() === before, undoStepCount()]).toEqual([true, 0]);
});

test("the line that a press would take shows it beforehand", async () => {
  const hovered = () =>
    [...document.querySelectorAll(".relationship-hovered")].map((line) => line.getAttribute("data-relationship-key"));
  // 9 px below the stem. Hovering uses the same search as a press, so a place inside card C marks
  // nothing.
  await userEvent.hover(canvas(), { position: { x: 300, y: 200 } });
  expect(hovered()).toEqual(["bundle:A+B:stem"]);
  await userEvent.hover(canvas(), { position: { x: 500, y: 130 } });
  expect(hovered()).toEqual([]);
});

test("during 軽量 the edge of a card belongs to the card, also where a line ends", async () => {
  // The faked clock also runs on with real time, so that waits within the page still end; the
  // jumps of 3000 ms get pending timeouts over with.
  vi.useFakeTimers({ toFake: ["setTimeout", "clearTimeout"], shouldAdvanceTime: true });
  await toggleLightweightMode();
  await drag([402, 141], [442, 141]);
  expect([selection().line, leftOf("C") > 420]).toEqual(["", true]);
  await vi.advanceTimersByTimeAsync(3000);
  // The mode is switched off again, because it would keep the lines from being taken in later
  // tests.
  await toggleLightweightMode();
  await vi.advanceTimersByTimeAsync(3000);
  vi.useRealTimers();
});
