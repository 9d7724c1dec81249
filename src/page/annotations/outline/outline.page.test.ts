/*
 * Draws outlines with pointer events in a browser page and reads the outcome from the document,
 * the selection and the palette buttons. A tool is started by its button, fed with points by
 * clicks, and closed by a double click or by YES after a right click. The chart is opened anew
 * before each test, so ids, item counts and undo steps start from a known state.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { byId } from "../../base/elements";
import type { Point } from "../../base/paper-geometry";
import { canvasPoint, setCanvasMode } from "../../canvas/surface";
import { changeSelection, selection } from "../../document/selection";
import { startDocument } from "../../document/start";
import { changeDocument, currentDocument, performUndo, undoStepCount } from "../../document/store";
import { openChart, startPage } from "../../testing/start-page";
import { paletteButton } from "../palette/markup";
import { removeItems } from "../state";
import { click, doubleClick, drag, point } from "../testing/pointer";

beforeAll(startPage);

const title = { id: "ann-1", type: "title", text: "題", x: 250, y: 300, w: 140, h: 42 };
/**
 * One point is the least with which readItem still gives a mask. It lies inside the range drawn
 * below, so that it stays unselected is due to its kind.
 */
const mask = { id: "ann-2", type: "mask", points: [{ x: 260, y: 310 }] };

beforeEach(() => {
  openChart({ L0001: [250, 100], L0002: [500, 100], L0003: [250, 500] }, { annotations: { items: [title, mask] } });
});

/**
 * Asks the store again at each call, so an expectation after an undo or a move sees the present
 * items.
 */
const items = () => currentDocument().annotations?.items ?? [];
const points = (name: string) => document.querySelectorAll(`.${name}-point`).length;
const start = (action: string) => paletteButton(action).click();
const draw = (...outline: readonly (readonly [number, number])[]) => {
  for (const at of outline) click(at);
};

test("a double click closes a mask, which is selected, and one step to undo", () => {
  start("mask-add");
  expect(paletteButton("mask-add").classList).toContain("active");
  draw([240, 90], [420, 90], [300, 170]);
  // Its two clicks add a fourth and a fifth point at the same place; closing takes both off again,
  // so five points become the three drawn.
  doubleClick([600, 600]);
  expect(items().at(-1)).toEqual({
    id: "ann-3",
    type: "mask",
    points: [
      { x: 240, y: 90 },
      { x: 420, y: 90 },
      { x: 300, y: 170 },
    ],
    hides: ["L0001 relation", "L0001 name"],
  });
  expect([selection().annotations, undoStepCount(), byId("mainCanvas").dataset.mode]).toEqual([["ann-3"], 1, ""]);
  expect(paletteButton("mask-add").classList).not.toContain("active");
  performUndo();
  expect(items()).toHaveLength(2);
});

test("a double click takes away only what it has set itself, and leaves three points; with fewer nothing comes of it", () => {
  const drawn = (outline: readonly (readonly [number, number])[], last: readonly [number, number]) => {
    start("mask-add");
    draw(...outline);
    doubleClick(last);
    return (items().at(-1)!.points as Point[]).map(({ x }) => x);
  };
  // One point and two from the double click make three. Nothing is taken off, since the outline
  // may not fall below three.
  expect(drawn([[240, 90]], [600, 600])).toEqual([240, 600, 600]);
  // Here 2 + 2 = 4 points: one of the pair goes, then the limit of three keeps the other.
  expect(
    drawn(
      [
        [240, 90],
        [420, 90],
      ],
      [600, 600],
    ),
  ).toEqual([240, 420, 600]);
  const four = [
    [240, 90],
    [420, 90],
    [420, 170],
    [300, 170],
  ] as const;
  // With 4 + 2 = 6 points both of the pair can go, and the four drawn remain.
  expect(drawn(four, [600, 600])).toEqual([240, 420, 420, 300]);
  expect(drawn(four, [300, 170])).toEqual([240, 420, 420]);
  const count = items().length;
  start("mask-add");
  click([240, 90]);
  point("contextmenu", [240, 90]);
  // YES ends the mode although one point is too few, and done is not called, so the count of items
  // stays.
  document.querySelector<HTMLElement>(".mask-confirm .yes")!.click();
  expect([items().length, byId("mainCanvas").dataset.mode]).toEqual([count, ""]);
});

test("a range selects the cards and objects in it, but no masks; they move together", async () => {
  start("range-move");
  // Its right side at 470 stops short of L0002, which starts at 500, and its lowest point at 400
  // is above L0003 at 500. The title's middle, 250 + 70 by 300 + 21, is inside.
  draw([240, 90], [470, 90], [470, 400], [200, 380]);
  // The press lands on the fourth point, so the drag moves that point; the right click must then
  // hit it at its new place.
  await drag([200, 380], [240, 400]);
  point("contextmenu", [240, 400]);
  document.querySelector<HTMLElement>(".range-confirm .yes")!.click();
  expect(selection()).toMatchObject({ focus: "L0001", cards: ["L0001"], annotations: ["ann-1"], linked: true });
  // Pulling the title by 10 px each way takes the card along, because a range with both cards and
  // objects in it links them.
  await drag([260, 310], [270, 320]);
  const [left] = currentDocument().cards.map(({ style }) => style.left);
  expect([left, items()[0]?.x, items()[1]]).toEqual(["260px", 260, mask]);
});

test("a range with nothing in it clears both selections", () => {
  // An object is selected beforehand, so that the empty result shows a selection being cleared.
  changeSelection((now) => ({ ...now, annotations: ["ann-1"] }));
  start("range-move");
  draw([600, 600], [700, 600], [700, 700]);
  doubleClick([600, 700]);
  expect(selection()).toMatchObject({ focus: "", cards: [], annotations: [], linked: false });
});

test("while an outline is drawn a press only sets points; Escape, another tool and an empty mode end it", async () => {
  start("range-move");
  // The two places lie over the card L0001 and over the title, yet the overlay takes both presses
  // and the focus stays as it was.
  draw([260, 110], [260, 310]);
  expect([points("range"), selection().focus]).toEqual([2, "L0001"]);
  start("mask-add");
  expect([points("range"), points("mask")]).toEqual([0, 0]);
  click([260, 110]);
  await userEvent.keyboard("{Escape}");
  expect([points("mask"), byId("mainCanvas").dataset.mode, items().length]).toEqual([0, "", 2]);
  start("mask-add");
  click([260, 110]);
  setCanvasMode("");
  expect([points("mask"), document.querySelector(".mask-overlay")?.checkVisibility()]).toEqual([0, false]);
});

test.each(["Ctrl+Z", "元に戻す"])("%s ends an outline and takes nothing else back", async (how) => {
  const undo = () => (how === "Ctrl+Z" ? userEvent.keyboard("{Control>}z{/Control}") : byId("undoBtn").click());
  // Leaves one step that could be undone. Were the undo to reach the document while an outline is
  // drawn, the count would go from 1 back to 2.
  changeDocument((project) => removeItems(project, ["ann-1"]));
  for (const tool of ["mask-add", "range-move"]) {
    start(tool);
    click([260, 110]);
    await undo();
    expect([byId("mainCanvas").dataset.mode, items().length]).toEqual(["", 1]);
  }
  await undo();
  expect(items()).toHaveLength(2);
});

test("a right click opens no menu of the browser; it asks beside a point and nowhere else", () => {
  const confirm = document.querySelector<HTMLElement>(".range-confirm")!;
  start("range-move");
  draw([260, 110], [460, 110]);
  point("contextmenu", [260, 110]);
  expect(confirm.checkVisibility()).toBe(true);
  // No point is within reach here, so the index asked about becomes −1 and the question is hidden.
  point("contextmenu", [600, 600]);
  expect(confirm.checkVisibility()).toBe(false);
  point("contextmenu", [260, 110]);
  confirm.querySelector<HTMLElement>(".no")!.click();
  // NO withdraws the question alone; both points stay and drawing can go on.
  expect([confirm.checkVisibility(), points("range")]).toEqual([false, 2]);
});

test("the question beside a point at the edge stands inside the window", () => {
  openChart({}, { paper: { ...startDocument.paper, cols: 3 } });
  start("mask-add");
  // The question would start 14 px right of the point, which leaves about 11 px of the window, so
  // it has to be pushed back inside.
  const { x, y } = canvasPoint(window.innerWidth - 25, window.innerHeight - 25);
  click([x, y]);
  point("contextmenu", [x, y]);
  const { right, bottom } = document.querySelector(".mask-confirm")!.getBoundingClientRect();
  expect([right < window.innerWidth, bottom < window.innerHeight]).toEqual([true, true]);
});
