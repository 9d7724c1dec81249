/*
 * Drives presses, drags and keys on a real page and checks what they leave in the chart document,
 * the selection and the undo steps. A fresh chart is opened before each test. Most tests send
 * pointer events straight to a card through the helpers below and then compare positions, which
 * the grid puts on whole millimetres. The later tests deal with pinned cards and with the block of
 * added cards, which a press selects again as a group until it is released.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { isDialogOpen } from "../base/dialogs";
import { byId } from "../base/elements";
import { removeCards } from "../document/cards";
import { changeSelection, selection, setGroupedCards } from "../document/selection";
import { startDocument } from "../document/start";
import { changeDocument, currentDocument, performUndo, undoStepCount } from "../document/store";
import { openChart, startPage } from "../testing/start-page";
import { addNewCanvasCard } from "./add-card";
import { finalizePendingImport, setImportTemporaryGroup } from "./pending-group";
import { setCardPinned } from "./pins";
import { setCanvasMode } from "./surface";

/**
 * Canvas px in a millimetre, about 3.78. Expected positions are written as whole millimetres: 400
 * px is 105.8 mm, which the grid makes 106 * MM, about 400.8 px.
 */
const MM = 794 / 210;

beforeAll(startPage);
beforeEach(() => {
  openChart({ L0001: [0, 0], L0002: [300, 0], L0003: [0, 300] });
  byId("snapDuringDragInput", HTMLInputElement).checked = true;
});

const cardOf = (personId: string) => byId("mainCanvas").querySelector<HTMLElement>(`[data-ledger-id=${personId}]`)!;
const lefts = () => currentDocument().cards.map(({ style }) => Number.parseFloat(style.left));
/**
 * The focus comes first, then the group, so a focused member of a group appears twice. A card
 * selected without a group gives one entry, and no selection gives one empty entry.
 */
const selected = () => [selection().focus, ...selection().cards];

function point(personId: string, type: string, x: number, more: PointerEventInit = {}) {
  // The left button is held unless `more` says otherwise. The result is that of dispatchEvent,
  // false when a listener has prevented the default.
  const event = { bubbles: true, cancelable: true, pointerId: 1, buttons: 1, clientX: 700 + x, clientY: 300, ...more };
  return cardOf(personId).dispatchEvent(new PointerEvent(type, event));
}

async function drag(personId: string, distance: number) {
  point(personId, "pointerdown", 0);
  point(personId, "pointermove", distance);
  // A move shows its effect in the next animation frame, so the tests wait for one before they
  // look at the cards.
  await new Promise(requestAnimationFrame);
}

/**
 * The release carries the x of the press, not that of the last move. The cards are still expected
 * where the last pointermove took them.
 */
const release = (personId: string) => point(personId, "pointerup", 0, { buttons: 0 });

test("a press selects; in a group it moves the focus, and a release without movement selects that card alone", () => {
  point("L0002", "pointerdown", 0);
  expect(selected()).toEqual(["L0002"]);
  release("L0002");
  setGroupedCards(["L0001", "L0002"]);
  changeSelection((now) => ({ ...now, line: "a line" }));
  point("L0002", "pointerdown", 0);
  // Pressing a member keeps the group, moves the focus and drops the line. The group shrinks to
  // that card at the release, since a drag may still follow the press.
  expect([selected(), selection().line]).toEqual([["L0002", "L0001", "L0002"], ""]);
  release("L0002");
  expect(selected()).toEqual(["L0002"]);
  // The right button leaves the selection alone, because L0001 is not in an added block.
  point("L0001", "pointerdown", 0, { button: 2, buttons: 2 });
  expect(selected()).toEqual(["L0002"]);
});

test.each([
  ["on the paper", "mainCanvas", 500],
  ["beside the paper", "canvasViewport", 5],
])("a click beside cards and lines clears both: %s", async (_, place, at) => {
  changeSelection((now) => ({ ...now, focus: "L0001", line: "a line" }));
  await userEvent.click(byId(place), { position: { x: at, y: at } });
  expect(selection()).toMatchObject({ focus: "", line: "" });
});

test("a group moves on the grid as one undo step, each card within the paper; below 3 canvas px nothing moves", async () => {
  setGroupedCards(["L0001", "L0002"]);
  await drag("L0001", 3);
  expect(lefts()).toEqual([0, 300, 0]);
  point("L0001", "pointermove", 10);
  await new Promise(requestAnimationFrame);
  expect(cardOf("L0002").classList).toContain("dragging");
  // No frame is awaited after this move, so the release itself has to bring in the last position.
  point("L0001", "pointermove", 400);
  release("L0001");
  // L0002 would reach 700 but stops at 584, where its right edge meets the paper's, while L0001
  // goes on to 106 mm. In a plain group each card is limited for itself.
  expect(lefts()).toEqual([expect.closeTo(106 * MM), 794 - 210, 0]);
  expect([selected(), cardOf("L0002").classList.contains("dragging")]).toEqual([["L0001", "L0001", "L0002"], false]);
  performUndo();
  expect([lefts(), undoStepCount()]).toEqual([[0, 300, 0], 0]);
});

test("the distance is in canvas px at every zoom", async () => {
  openChart({ L0001: [0, 0] }, { display: { ...startDocument.display, zoomScale: 0.5 } });
  // At half zoom 19 mm on the screen are 38 mm on the canvas.
  await drag("L0001", 19 * MM);
  release("L0001");
  expect(lefts()).toEqual([expect.closeTo(38 * MM)]);
});

test("Escape calls a drag off: nothing has moved, nothing is to undo, the group is still selected", async () => {
  setGroupedCards(["L0001", "L0002"]);
  await drag("L0001", 100);
  // The document already changes during the drag, under an undo step of its own. Escape has to
  // take back both.
  expect(undoStepCount()).toBe(1);
  await userEvent.keyboard("{Escape}");
  expect([lefts(), undoStepCount(), selected()]).toEqual([[0, 300, 0], 0, ["L0001", "L0001", "L0002"]]);
});

test("while a card is dragged, no key changes the chart, but the centre guides can be seen", async () => {
  setCardPinned(["L0001"], true);
  await drag("L0002", 50);
  // Tries undo, delete and two pairs of held keys in the middle of the drag. B and N stay down
  // until the guides have been checked.
  await userEvent.keyboard("{Control>}z{/Control}{Delete}{q>}{w>}{/w}{/q}{b>}{n>}");
  expect(byId("pageCenterGuideLayer").classList).toContain("is-visible");
  await userEvent.keyboard("{/n}{/b}");
  release("L0002");
  expect([lefts()[1], selected(), isDialogOpen()]).toEqual([expect.closeTo(93 * MM), ["L0002"], false]);
  // Takes back the drag as one step. The step that remains is the pinning from before it, which
  // Ctrl+Z during the drag must not have undone.
  performUndo();
  expect([lefts(), undoStepCount()]).toEqual([[0, 300, 0], 1]);
});

test("without snapping during the drag, cards follow freely and go to the grid at the release", async () => {
  byId("snapDuringDragInput", HTMLInputElement).checked = false;
  await drag("L0001", 50.5);
  expect(lefts()[0]).toBe(50.5);
  release("L0001");
  // 50.5 px is 13.4 mm, so the release moves the card back to 13 mm. The free movement and this
  // last snap are one undo step.
  expect(lefts()[0]).toBeCloseTo(13 * MM);
  performUndo();
  expect(lefts()[0]).toBe(0);
});

test("linked annotations go as far as the pressed card, in whole px", async () => {
  const items = [
    { id: "a", x: 10, y: 20, text: "注" },
    { id: "b", points: [{ x: 5, y: 5 }], closed: true },
    { id: "c", x: 1, y: 1 },
  ];
  changeDocument((project) => ({ ...project, annotations: { items } }));
  setGroupedCards(["L0001", "L0002"]);
  changeSelection((now) => ({ ...now, annotations: ["a", "b"], linked: true }));
  await drag("L0001", 40);
  release("L0001");
  // The pressed card goes from 0 to 11 mm, which is 41.6 px, so the annotations move by 42: 10
  // becomes 52 and 5 becomes 47. The third one was not selected and stays.
  expect(currentDocument().annotations?.items).toEqual([
    { id: "a", x: 52, y: 20, text: "注" },
    { id: "b", points: [{ x: 47, y: 5 }], closed: true },
    items[2],
  ]);
  expect(selection()).toMatchObject({ cards: ["L0001", "L0002"], annotations: ["a", "b"], linked: true });
});

test.each([
  ["cards with which a mask goes", { annotations: ["a"], linked: true }, []],
  ["added persons", {}, ["L0001", "L0002", "L0003"]],
])("%s stop together where the first of them reaches the edge of the paper", async (_, selected, added) => {
  const mask = { id: "a", points: [{ x: 5, y: 5 }] };
  changeDocument((project) => ({ ...project, annotations: { items: [mask] } }));
  setGroupedCards(["L0001", "L0002", "L0003"]);
  changeSelection((now) => ({ ...now, ...selected }));
  setImportTemporaryGroup(added);
  await drag("L0001", 400);
  release("L0001");
  // L0002 has 584 - 300 = 284 px left to the edge, and that limits all three, so their distances
  // stay the same. The mask moves by the same 284, but stays put when it is not selected.
  expect(lefts()).toEqual([284, 584, 284]);
  expect(currentDocument().annotations!.items).toEqual([
    added.length > 0 ? mask : { id: "a", points: [{ x: 289, y: 5 }] },
  ]);
  // On the way back the cards at 284 reach the left edge first, so everything returns by exactly
  // 284.
  await drag("L0002", -900);
  release("L0002");
  expect(lefts()).toEqual([0, 300, 0]);
  finalizePendingImport();
});

test("a pinned card can be dragged", async () => {
  openChart({ L0001: [10, 0], L0002: [310, 0] });
  setCardPinned(["L0002"], true);
  expect(cardOf("L0002").classList).toContain("zk-card-pinned");
  await drag("L0002", 10);
  release("L0002");
  // 310 + 10 = 320 px is 84.6 mm, hence 85.
  expect(lefts()[1]).toBeCloseTo(85 * MM);
  setCardPinned(["L0002"], false);
  expect(cardOf("L0002").className).toBe("person open-editor selected");
  // Pinning, dragging and releasing the pin are three separate steps.
  for (let step = 0; step < 3; step += 1) performUndo();
  expect([lefts(), undoStepCount()]).toEqual([[10, 310], 0]);
});

test("while the pointer draws on the canvas, cards stay as they are", async () => {
  setCanvasMode("mask");
  await drag("L0002", 100);
  release("L0002");
  cardOf("L0002").dispatchEvent(new MouseEvent("dblclick", { bubbles: true }));
  setCanvasMode("");
  // The selection is still the one the chart was opened with: neither the press nor the double
  // click reached L0002.
  expect([selected(), lefts()]).toEqual([["L0001"], [0, 300, 0]]);
});

test("added cards are a block again at every press, until they are released", async () => {
  setImportTemporaryGroup(["L0002", "L0003", "L0099"]);
  // L0099 is not on the chart and is left out of the block.
  expect(selected()).toEqual(["L0002", "L0002", "L0003"]);
  await userEvent.click(cardOf("L0003"));
  expect(selected()).toEqual(["L0003"]);
  await drag("L0002", 40);
  release("L0002");
  // L0002 goes from 300 to 90 mm, about 340.3. L0003 moves by the same 40.3 px and so ends beside
  // the grid: the pressed card is snapped, and the block keeps its shape.
  expect(lefts()).toEqual([0, expect.closeTo(90 * MM), expect.closeTo(90 * MM - 300)]);

  await userEvent.click(cardOf("L0001"));
  const rightPress = (personId: string) => point(personId, "pointerdown", 0, { button: 2, buttons: 2 });
  rightPress("L0002");
  expect(selected()).toEqual(["L0002", "L0002", "L0003"]);
  // The right press before this one was on another card, so it does not count as the first of two.
  // The question comes with the second press on L0003.
  rightPress("L0003");
  const isAsked = () => document.getElementById("zkImportReleaseConfirmBackdrop")?.checkVisibility() ?? false;
  expect(isAsked()).toBe(false);
  rightPress("L0003");
  // False means that the browser's own menu was prevented on a card of the block.
  expect([isAsked(), point("L0003", "contextmenu", 0)]).toEqual([true, false]);
  await userEvent.keyboard("{Enter}");
  await eventually(() => expect(selected()).toEqual([""]));
  // The block is gone after the answer, so finalizing again reports false.
  expect([isAsked(), finalizePendingImport(), cardOf("L0002").className]).toEqual([false, false, "person open-editor"]);
});

test("an added card looks like one, also while it is selected and pinned", () => {
  setCardPinned(["L0002"], true);
  setImportTemporaryGroup(["L0002"]);
  expect(getComputedStyle(cardOf("L0002")).outlineColor).toBe("rgb(37, 99, 235)");
  expect(getComputedStyle(cardOf("L0002"), "::after").content).toBe('"追加読込"');
});

test("a new block ends the older one, an empty one does not; an undo ends it", () => {
  const marked = () =>
    [...document.querySelectorAll<HTMLElement>(".imported-card-pending")].map((card) => card.dataset.name);
  setImportTemporaryGroup(["L0001"]);
  setImportTemporaryGroup(["L0002", "L0003"]);
  // None of these IDs is on the chart, so the block counts as empty and the older one stays.
  setImportTemporaryGroup(["L0099"]);
  expect(marked()).toEqual(["L0002", "L0003"]);
  setCardPinned(["L0001"], true);
  performUndo();
  expect([marked(), finalizePendingImport(), selected()]).toEqual([[], false, ["L0001"]]);
});

test("a new person who gets the ID of a deleted member does not join the block", () => {
  setImportTemporaryGroup(["L0002", "L0003"]);
  changeDocument((project) => removeCards(project, new Set(["L0003"])));
  // The new card takes over the ID that was freed. Membership must therefore not outlive the
  // deleted card, or the next press would draw the newcomer into the block.
  expect(addNewCanvasCard()).toBe("L0003");
  expect(cardOf("L0003").className).toBe("person open-editor selected");
  point("L0002", "pointerdown", 0, { button: 2, buttons: 2 });
  expect(selected()).toEqual(["L0002", "L0002"]);
});
