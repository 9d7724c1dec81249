/*
 * Checks what a press, drag or double click on the paper does to objects, cards and pictures.
 * Pointer events are sent at places on the chart, and the outcome is read from the selection, the
 * stored records and the number of undo steps. A fresh chart with two cards, a title, a text, a
 * mask and a picture is opened before each test; some tests then open their own instead. The
 * numbers in the tests follow from the places of these objects.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { changeSelection, type Selection, selection } from "../document/selection";
import { changeDocument, currentDocument, performUndo, undoStepCount } from "../document/store";
import type { OpenRecord } from "../document/types";
import { relationshipLines } from "../lines/chart-lines";
import { drawnLines } from "../lines/layer";
import { openFamily } from "../lines/testing/lines";
import { openChart, startPage } from "../testing/start-page";
import { editItem } from "./edit";
import { addItems, annotationItems } from "./state";
import { click, doubleClick, drag, point } from "./testing/pointer";

beforeAll(startPage);

const PNG =
  "data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==";
/**
 * Covers 300 to 500 across and 300 to 342 down, so a press at 320, 310 means the title. In the
 * same way 320, 410 means the text, 350, 520 the mask and 620, 310 the picture.
 */
const title = { id: "ann-1", type: "title", text: "題", x: 300, y: 300, w: 200, h: 42 };
const text = { id: "ann-2", type: "text", text: "注", x: 300, y: 400, w: 200, h: 44 };
const mask = {
  id: "ann-3",
  type: "mask",
  points: [
    { x: 300, y: 500 },
    { x: 400, y: 500 },
    { x: 350, y: 560 },
  ],
};
const image = { id: "zk-image-1", src: PNG, x: 600, y: 300, w: 100, h: 50 };

const chart = (items: readonly OpenRecord[] = [title, text, mask]) =>
  openChart(
    { L0001: [0, 0], L0002: [300, 0] },
    { annotations: { items }, rasterizedImages: { items: [image], nextId: 2 } },
  );
const select = (wanted: Partial<Selection>) => changeSelection((now) => ({ ...now, ...wanted }));
/**
 * The record as it is stored, so a comparison with the item given at the start shows any field
 * that was touched.
 */
const stored = (id: string) => currentDocument().annotations?.items.find((item) => item.id === id);
const placeOf = (id: string) => [stored(id)?.x, stored(id)?.y];
const lefts = () => currentDocument().cards.map(({ style }) => Number.parseFloat(style.left));

beforeEach(() => chart());

/**
 * A selection with every field empty. Expected values are spread over it, so a field that a test
 * does not name must have been cleared.
 */
const nothing = { focus: "", cards: [], annotations: [], linked: false, line: "", image: "" };
const group = { focus: "L0001", cards: ["L0001", "L0002"] };

// Each row has the place of the click, the selection before it and what is left of it. A click on
// an object clears a single focused card, but keeps a group of several cards and only ends its
// link. A click on a picture or on the empty paper clears the group as well.
test.each<[string, readonly [number, number], Partial<Selection>, Partial<Selection>]>([
  ["a card, with an object selected", [350, 40], { annotations: ["ann-1"] }, { focus: "L0002" }],
  ["a card, with a picture selected", [350, 40], { image: "zk-image-1" }, { focus: "L0002" }],
  ["an object, with a card selected", [320, 310], { focus: "L0002" }, { annotations: ["ann-1"] }],
  [
    "an object, with a linked group",
    [320, 310],
    { ...group, annotations: ["ann-2"], linked: true },
    { ...group, annotations: ["ann-1"] },
  ],
  ["an object, with a picture selected", [320, 310], { image: "zk-image-1" }, { annotations: ["ann-1"] }],
  [
    "a mask that is selected with others",
    [350, 520],
    { ...group, annotations: ["ann-1", "ann-3"], linked: true },
    { ...group, annotations: ["ann-3"] },
  ],
  ["a picture", [620, 310], { ...group, annotations: ["ann-1"], linked: true }, { image: "zk-image-1" }],
  ["the empty paper", [700, 700], { ...group, annotations: ["ann-1"], linked: true }, {}],
  ["the empty paper, with a picture selected", [700, 700], { image: "zk-image-1" }, {}],
])("a click selects %s", (_, at, before, after) => {
  select(before);
  click(at);
  expect(selection()).toEqual({ ...nothing, ...after });
});

test("a line takes the selection from objects; an object takes it from the line", async () => {
  openFamily({ A: { spouse: "B" } }, { A: [0, 0], B: [0, 300] });
  // Lines are drawn some time after the chart is opened, so the test waits until all of them are
  // there.
  await eventually(() => expect(drawnLines()).toHaveLength(relationshipLines().length));
  changeDocument((project) => addItems(project, [title]));
  select({ annotations: ["ann-1"], focus: "" });
  const [line] = drawnLines();
  // The cards stand one above the other, at 0 and 300, and the height 200 is between them, where
  // only the line can be hit.
  click([line!.points[0]!.x, 200]);
  expect(selection()).toEqual({ ...nothing, line: line!.key });
  click([320, 310]);
  expect(selection()).toEqual({ ...nothing, annotations: ["ann-1"] });
});

test("Shift adds an object at its release or takes it away, and leaves all else", () => {
  select({ ...group, annotations: ["ann-1"], linked: true });
  point("pointerdown", [320, 410], { shiftKey: true });
  // The press alone must change nothing: with Shift the choice falls at the release, when it is
  // known that no drag came of it.
  expect(selection().annotations).toEqual(["ann-1"]);
  point("pointerup", [320, 410], { shiftKey: true, buttons: 0 });
  expect(selection()).toMatchObject({ ...group, annotations: ["ann-1", "ann-2"], linked: true });
  click([320, 310], { shiftKey: true });
  expect(selection()).toMatchObject({ annotations: ["ann-2"], linked: true });
});

test("the middle button moves the view, also above an object", async () => {
  // `button` 1 is the middle button, and 4 is its bit in `buttons`. An object answers only to
  // button 0.
  await drag([320, 310], [400, 400], { button: 1, buttons: 4 });
  expect([placeOf("ann-1"), selection().annotations]).toEqual([[300, 300], []]);
});

test("selected objects move with the pointer, each as far as the paper reaches; masks stay, unless they are pressed", async () => {
  select({ focus: "", annotations: ["ann-1", "ann-2", "ann-3"] });
  // A movement of 2 px each way is below the 3 px at which a drag begins. It counts as a click,
  // which leaves only the pressed object selected and makes no undo step.
  await drag([320, 310], [322, 308]);
  expect([selection().annotations, undoStepCount()]).toEqual([["ann-1"], 0]);

  select({ annotations: ["ann-1", "ann-2", "ann-3"] });
  // By 3 and −300 the title comes to lie exactly at the upper edge and the text at 100. The mask
  // is selected too, but is left out of the move.
  await drag([320, 310], [323, 10]);
  expect([placeOf("ann-1"), placeOf("ann-2"), stored("ann-3")]).toEqual([[303, 0], [303, 100], mask]);
  expect([selection().annotations.length, undoStepCount()]).toEqual([3, 1]);

  // The pointer goes 340 to the left, but the leftmost corner has only 300 to go. The shift is
  // limited before it is applied to the points, so the mask keeps its shape.
  await drag([350, 520], [10, 530]);
  expect(stored("ann-3")?.points).toEqual([
    { x: 0, y: 510 },
    { x: 100, y: 510 },
    { x: 50, y: 570 },
  ]);
  performUndo();
  performUndo();
  expect([placeOf("ann-1"), stored("ann-3"), undoStepCount()]).toEqual([[300, 300], mask, 0]);
});

test("a linked selection moves as one, within one limit and off the grid; Escape brings it back", async () => {
  select({ ...group, annotations: ["ann-1", "ann-3"], linked: true });
  // In a linked selection the mask moves with the rest. The cards land on 5 and 305, as they are
  // not drawn to the grid here.
  await drag([320, 310], [325, 313]);
  expect([lefts(), placeOf("ann-1"), stored("ann-3")?.points]).toEqual([
    [5, 305],
    [305, 303],
    mask.points.map(({ x, y }) => ({ x: x + 5, y: y + 3 })),
  ]);
  // The pointer goes 300 to the left, but the first card stands at 5. That limit holds for all, so
  // each moves by 5 only and the distances stay.
  await drag([320, 313], [20, 313]);
  expect([lefts(), placeOf("ann-1")]).toEqual([
    [0, 300],
    [300, 303],
  ]);
  expect([selection().linked, undoStepCount()]).toEqual([true, 2]);

  const before = currentDocument();
  point("pointerdown", [320, 313]);
  point("pointermove", [420, 413]);
  // The movement is shown at the next frame, while the button is still down; only then is there
  // something for Escape to take back.
  await new Promise(requestAnimationFrame);
  expect(lefts()).toEqual([100, 400]);
  await userEvent.keyboard("{Escape}");
  // The same document object as before the press, not merely an equal one, and no undo step for
  // the broken off drag.
  expect([currentDocument() === before, undoStepCount(), selection().linked]).toEqual([true, 2, true]);
});

test("a card beyond the edge pulls its whole group back at the first movement", async () => {
  openChart({ L0001: [600, 0] }, { annotations: { items: [{ ...title, x: 20 }] } });
  select({ focus: "L0001", cards: ["L0001"], annotations: ["ann-1"], linked: true });
  // The pointer goes right, yet everything moves 16 to the left: the card from 600 to 584, where
  // it fits on the paper, and the title from 20 to 4. For a card that is already beyond the edge,
  // the limit of the common shift is negative.
  await drag([40, 310], [90, 310]);
  expect([lefts(), placeOf("ann-1")[0]]).toEqual([[584], 4]);
});

test("the handle changes the width, and the height with it; the left edge stays", async () => {
  chart([{ id: "ann-1", type: "text", text: "あ".repeat(20), fontSize: 12, x: 500, y: 300, w: 336, h: 44 }]);
  // The handle sits at the right edge, 500 + 336, and halfway down, 300 + 44 / 2. Pulled 136 to
  // the left the box is 200 wide. Twenty characters of 12 px need 240, so the text breaks into a
  // second line and the height grows to 60.
  await drag([836, 322], [700, 322]);
  expect(stored("ann-1")).toMatchObject({ w: 200, h: 60, x: 500 });
  // With a height of 60 the middle of the handle has moved down to 330.
  await drag([700, 330], [790, 330]);
  expect(stored("ann-1")).toMatchObject({ w: 290, x: 500 });
  // Pulled far beyond the left edge, the box stops at a width of 24 instead of turning over.
  await drag([790, 322], [100, 322]);
  expect(stored("ann-1")).toMatchObject({ w: 24, x: 500 });
  // Pulling the handle selects nothing, and each of the three pulls is an undo step of its own.
  expect([selection().annotations, undoStepCount()]).toEqual([[], 3]);
});

test("only the double click opens the editor, whose answer is one undo step", async () => {
  doubleClick([320, 310]);
  const dialog = () => document.querySelector<HTMLElement>(".title-dialog-overlay.open");
  expect(dialog()?.querySelector("input")?.value).toBe("題");
  // What is typed replaces the old text, and Enter confirms, as a title has a single line.
  await userEvent.keyboard("題名{Enter}");
  await eventually(() =>
    expect(stored("ann-1")).toMatchObject({ text: "題名", usePaperFontSize: false, fontSize: 18 }),
  );
  expect([dialog(), undoStepCount()]).toEqual([null, 1]);
});

// The first item ends exactly at the lower edge, 1051 + 72 = 1123, so any further line pushes it
// out. The second has no stored height, so it has to be measured as drawn.
test.each([
  ["奥書き", { id: "ann-1", type: "okugaki", text: "作成日\n作成者", fontSize: 12, x: 300, y: 1051, w: 327, h: 72 }],
  ["a note, by the height that it then has", { id: "ann-1", type: "sticky", text: "要確認", x: 300, y: 1051 }],
])("what has outgrown the paper is put back onto it, in the same undo step: %s", async (_, item) => {
  chart([item]);
  // Not awaited, because the answer comes only after the keys below have been typed into the
  // dialog.
  void editItem(annotationItems(currentDocument())[0]!);
  // Enter breaks the line in these texts; Control and Enter confirm.
  await userEvent.keyboard("{Control>}{End}{/Control}{Enter}一{Enter}二{Enter}三{Control>}{Enter}{/Control}");
  await eventually(() => expect(stored("ann-1")?.text).toBe(`${item.text}\n一\n二\n三`));
  const { offsetTop, offsetHeight } = document.querySelector<HTMLElement>("[data-id=ann-1]")!;
  // The lower edge is at 1123 again, so the item was moved up by what it had grown. One undo step
  // holds both the text and the move.
  expect([offsetTop + offsetHeight, undoStepCount()]).toEqual([1123, 1]);
});

test.each([
  ["a title", title, "被相続人　〇〇〇〇　法定相続情報"],
  ["a text", text, "(申出人)      以下余白       (２/２) ①へ続く"],
  ["a text with a stamp, which stands alone", { ...text, stampType: "x" }, ""],
  ["a note", { ...text, type: "sticky" }, ""],
])(
  "what is emptied says the usual text, unless there is something else to see of it: %s",
  async (_, item, expected) => {
    chart([item]);
    const { x, y } = item;
    // A point just inside the upper left corner, which lies on the item whatever its height is.
    doubleClick([x + 20, y + 10]);
    await userEvent.keyboard("{Control>}a{/Control}{Delete}{Control>}{Enter}{/Control}");
    await eventually(() => expect(stored(item.id)?.text).toBe(expected));
  },
);
