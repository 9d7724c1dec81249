/*
 * Drives the commands for selected cards and objects through real palette buttons and keys, then
 * checks document, selection, messages and undo steps. The page starts once, and each test gets a
 * fresh chart of two cards with one text and one mask; tests about relatives open a family in its
 * place. Undo counts are therefore counted from the opening. Questions and refusals appear in a
 * dialog, which has to be closed before a test goes on.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { changeSelection, type Selection, selectCard, selection } from "../document/selection";
import { currentDocument, performUndo, undoStepCount } from "../document/store";
import { specialRelationData } from "../heirs/testing/special-relation";
import { openFamily } from "../lines/testing/lines";
import { relationsOf } from "../persons/relations";
import { openChart, startPage } from "../testing/start-page";
import { paletteButton } from "./palette/markup";

beforeAll(startPage);

/**
 * The two differ on purpose: the title has a position and is hidden, while the mask has only
 * points and no `hidden` field at all.
 */
const items = [
  { id: "ann-1", type: "title", text: "題", x: 300, y: 300, w: 200, h: 42, hidden: true },
  { id: "ann-2", type: "mask", points: [{ x: 1, y: 1 }] },
];

beforeEach(() => openChart({ L0001: [0, 0], L0002: [300, 0] }, { annotations: { items } }));

const press = (action: string) => paletteButton(action).click();
/**
 * Merges into the present selection, so fields that are not named keep what earlier steps left.
 * Tests that need no group therefore pass `cards: []` themselves.
 */
const select = (wanted: Partial<Selection>) => changeSelection((now) => ({ ...now, ...wanted }));
const stored = () => currentDocument().annotations?.items ?? [];
const cards = () => currentDocument().cards;
/**
 * Gives undefined while no dialog is open, which is how tests see that nothing was asked.
 */
const message = () => document.querySelector(".modal-backdrop.open .zk-app-alert-text")?.textContent;

/**
 * Waits for the text before it sends the key, and then until the dialog is gone, so that the next
 * press does not meet an open one. Enter accepts, Escape refuses.
 */
async function dismiss(text: string, key = "{Enter}"): Promise<void> {
  await eventually(() => expect(message()).toContain(text));
  await userEvent.keyboard(key);
  await eventually(() => expect(message()).toBeUndefined());
}

test("copies of objects stand beside them, hidden ones hidden, masks exactly on theirs, and are selected alone", () => {
  // A focused card is selected too, yet only the objects are copied, because they come first. The
  // focus is empty afterwards.
  select({ focus: "L0001", annotations: ["ann-1", "ann-2"] });
  press("duplicate");
  // The title moves by 18 px each way, 300 to 318. The mask has no x and y to shift. The highest
  // ID in use is 2, so the copies become 3 and 4.
  expect(stored().slice(2)).toEqual([
    { ...items[0], id: "ann-3", x: 318, y: 318 },
    { ...items[1], id: "ann-4" },
  ]);
  expect([selection().focus, selection().annotations, undoStepCount()]).toEqual(["", ["ann-3", "ann-4"], 1]);
});

test("a copied father has the same parents, but no children, no 廃除 and no 継親子", () => {
  const adoptions = [
    { partnerLedgerId: "C", adoptionRole: "adopter" },
    { partnerLedgerId: "A", adoptionRole: "adoptee" },
  ];
  const stepchild = specialRelationData({ childId: "B", specialParentId: "A" });
  // None of these fields may appear on the copy; the check below goes through their names.
  const left = { zkPinned: "1", disinheritance: "1", disinheritanceScoped: '{"A|auto":"1"}', ...stepchild };
  const data = { name: "父", adoptionEntries: JSON.stringify(adoptions), ...left };
  // Three generations: A is the parent of B, and B of C. B is copied, so the copy must hang below
  // A but not above C.
  openFamily({ A: { children: ["B"] }, B: { children: ["C"], data } }, {});
  select({ focus: "B", cards: [] });
  press("duplicate");
  const copy = cards().at(-1)!.dataset;
  const relations = relationsOf(currentDocument());
  // Of the two adoption entries only the second stays, in which the person is the adopted one. The
  // first would make the copy a parent of C.
  expect(copy).toMatchObject({
    name: "父（複製）",
    children: "[]",
    adoptionEntries: JSON.stringify(adoptions.slice(1)),
  });
  expect(Object.keys(left).filter((field) => field in copy)).toEqual([]);
  expect(relations.parentsOf("C").map(({ personId }) => personId)).toEqual(["B"]);
  expect(relations.parentsOf(copy.ledgerId!).map(({ personId }) => personId)).toEqual(["A"]);
  // The copy stands after the person it was made from among the children of A, so A's card changes
  // in the same undo step.
  expect(relations.person("A")!.children.map(({ personId }) => personId)).toEqual(["B", copy.ledgerId]);
  expect([selection().focus, undoStepCount()]).toEqual([copy.ledgerId, 1]);
});

// The group row leaves the focus empty, so the refusal must come before the focused card is looked
// up. In the last row C's own card says nothing of a spouse; only B names C.
test.each([
  ["a group, also of one card", { cards: ["B"] }, "範囲設定されたカードは複製出来ません"],
  ["the decedent by the flag alone", { focus: "A" }, "被相続人設定されたカードは複製出来ません"],
  [
    "a spouse whom only the partner's card names",
    { focus: "C" },
    "配偶者設定されている人物は、補助パレットから複製できません。",
  ],
])("a card is not copied: %s", async (_, wanted, text) => {
  openFamily({ A: { data: { isDecedent: "1" } }, B: { spouse: "C" }, C: {} }, {});
  select({ focus: "", ...wanted });
  press("duplicate");
  await dismiss(text);
  expect(cards()).toHaveLength(3);
});

test("objects are shown or hidden one by one; cards all together", () => {
  const hidden = () => cards().map(({ className }) => className.includes("card-hidden"));
  select({ annotations: ["ann-1", "ann-2"] });
  press("toggle-visibility");
  // Each object is turned round for itself: the hidden title appears, and the mask, whose missing
  // field counts as shown, disappears.
  expect(stored().map((item) => item.hidden)).toEqual([false, true]);
  selectCard("L0002");
  select({ annotations: [] });
  press("toggle-visibility");
  // L0002 is already hidden and L0001 is not. A mixed group is hidden as a whole first; only when
  // all are hidden does the next press show them.
  select({ focus: "L0001", cards: ["L0001", "L0002"] });
  press("toggle-visibility");
  expect(hidden()).toEqual([true, true]);
  press("toggle-visibility");
  expect([hidden(), undoStepCount()]).toEqual([[false, false], 4]);
  select({ focus: "", cards: [] });
  // With nothing selected no card is found, the document stays the same, and no fifth undo step
  // arises.
  press("toggle-visibility");
  expect(undoStepCount()).toBe(4);
});

test.each(["Delete", "削除"])(
  "%s takes away the objects, and no group that only stayed marked beside them",
  async (how) => {
    // The group is marked but not linked, so only the object is meant and no question comes up.
    select({ focus: "L0001", cards: ["L0001", "L0002"], annotations: ["ann-1"] });
    if (how === "Delete") await userEvent.keyboard("{Delete}");
    else press("delete");
    expect([stored(), message()]).toEqual([[items[1]], undefined]);
    performUndo();
    expect(stored()).toEqual(items);
  },
);

// The last number serves twice: as the cards left and as the undo steps. A group takes both cards
// and leaves no step; a single card leaves one card and one step.
test.each<[string, Partial<Selection>, string, number]>([
  ["a group", { cards: ["L0001", "L0002"], linked: true }, "範囲選択した人物カードを削除します。", 0],
  ["a card", { cards: [] }, "選択されている人物カードを削除します。", 1],
])(
  "削除 on objects and %s asks first; then all goes in one step, or nothing",
  async (_, selected, question, undoSteps) => {
    const before = currentDocument();
    select({ focus: "L0001", annotations: ["ann-1", "ann-2"], ...selected });
    press("delete");
    await dismiss(question, "{Escape}");
    // Compared by identity: after a refusal not even an equal copy of the document may have taken
    // its place.
    expect([currentDocument() === before, undoStepCount()]).toEqual([true, 0]);
    press("delete");
    await dismiss(question);
    await eventually(() => expect(stored()).toEqual([]));
    expect([cards().length, undoStepCount()]).toEqual([undoSteps, undoSteps]);
    performUndo();
    // Undo brings back the very same document after a single card, and nothing after a group.
    expect(currentDocument() === before).toBe(undoSteps === 1);
  },
);

test("全選択 takes everything but pictures, and everything off again; Q and E do the same", async () => {
  press("select-all-objects");
  const all = { focus: "L0001", cards: ["L0001", "L0002"], annotations: ["ann-1", "ann-2"], linked: true };
  expect(selection()).toMatchObject(all);
  press("select-all-objects");
  expect(selection()).toMatchObject({ focus: "", cards: [], annotations: [], linked: false });
  // Q is held down while E is pressed; both are released afterwards.
  await userEvent.keyboard("{q>}{e>}{/e}{/q}");
  expect(selection()).toMatchObject(all);
});

test("the text on a card is shifted by 2 px, and a mixed selection becomes wholly pinned, each as one step", async () => {
  selectCard("L0001");
  // Five presses of 2 px to the left give -10, and each press is a step of its own.
  for (let step = 0; step < 5; step += 1) press("text-left");
  press("text-down");
  expect(cards()[0]!.dataset).toMatchObject({ textOffsetLeft: "-10", textOffsetTop: "2" });
  press("text-reset");
  // Resetting removes the field instead of storing a zero.
  expect(Object.keys(cards()[0]!.dataset)).not.toContain("textOffsetLeft");

  const pin = paletteButton("pin-toggle");
  press("pin-toggle");
  expect(pin.textContent).toBe("📌 ピン解除");
  // One card is pinned and the other is not, so the button offers to pin. It would offer to unpin
  // only for a wholly pinned selection.
  select({ cards: ["L0001", "L0002"] });
  expect(pin.textContent).toBe("📌 ピン止め");
  press("pin-toggle");
  expect(cards().map(({ dataset }) => dataset.zkPinned)).toEqual(["1", "1"]);
  // Five to the left, one down, one reset and two pinnings make nine.
  expect(undoStepCount()).toBe(9);
  selectCard("");
  press("pin-toggle");
  await dismiss("ピン止めするカードを選択してください。");
});
