/*
 * Runs the 整列 button in a real page and checks where the cards end up, what happens to paper and
 * masks, and how many undo steps result. The page is started once and shared, so each test loads
 * its own project and clears the undo history before it clicks. Documents are compared by identity
 * where nothing may have changed or an undo must lead back to the very same state.
 */
import { beforeAll, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { byId } from "../base/elements";
import { MM_TO_PX_X, MM_TO_PX_Y } from "../base/paper-geometry";
import { hasPendingCards, setImportTemporaryGroup } from "../canvas/pending-group";
import { setCardPinned } from "../canvas/pins";
import { findCard, placeOf, placeStyle } from "../document/cards";
import { changeSelection, selection } from "../document/selection";
import { clearUndo, currentDocument, performUndo, replaceDocument, undoStepCount } from "../document/store";
import { familyDocument } from "../persons/testing/family";
import { startPage } from "../testing/start-page";

beforeAll(startPage);

/** In whole millimetres of the grid. */
function millimetres(personId: string): readonly [number, number] {
  const { left, top } = placeOf(findCard(currentDocument(), personId)!);
  return [left / MM_TO_PX_X, top / MM_TO_PX_Y];
}

test("整列 puts every card that is not pinned on the grid inside the margins, in one undo step", async () => {
  const project = familyDocument({ 太郎: { decedent: true, spouse: "花子", children: ["一郎", "次郎"] } });
  // Unequal margins, so that a mix-up of left and top would show: the first card is expected 6 mm
  // inside each, at 16 across and at least 26 down.
  const margins = { ...project.paper.margins, left: 10, top: 20 };
  replaceDocument({ ...project, paper: { ...project.paper, margins } });
  setImportTemporaryGroup(["一郎", "次郎"]);
  setCardPinned(["次郎"], true);
  changeSelection((now) => ({ ...now, line: "marriage:太郎↔花子" }));
  // Comes after the whole setup, so that the single step counted below can only be the
  // arrangement.
  clearUndo();
  const before = currentDocument();

  await userEvent.click(byId("autoLayoutBtn"));
  const [left, top] = millimetres("太郎");
  // Comparing `top` with its own rounded value checks that it lies on a whole millimetre, wherever
  // the card stands.
  expect([left, top]).toEqual([expect.closeTo(16), expect.closeTo(Math.round(top))]);
  expect(top).toBeGreaterThanOrEqual(26);
  expect(millimetres("花子")[0]).toBe(left);
  expect(millimetres("一郎")[0]).toBeGreaterThan(left + 55);
  expect(millimetres("次郎")).toEqual([0, 0]);
  // The run also ends the pending import and drops the selected line, without further undo steps.
  expect([hasPendingCards(), selection().line, undoStepCount()]).toEqual([false, "", 1]);

  const arranged = currentDocument();
  await userEvent.click(byId("autoLayoutBtn"));
  // A second run on an arranged chart must return the same document and add no step; otherwise the
  // one undo below would not reach `before`.
  expect(currentDocument()).toBe(arranged);
  performUndo();
  expect(currentDocument()).toBe(before);
});

test("paper that is too small grows when the user agrees, in one undo step with the cards; otherwise nothing moves", async () => {
  // Four generations in a row need four columns, more than one sheet holds across.
  const project = familyDocument({
    太郎: { decedent: true, children: ["子"] },
    子: { children: ["孫"] },
    孫: { children: ["曾孫"] },
  });
  const margins = { top: 15, bottom: 15, left: 15, right: 15 };
  replaceDocument({ ...project, paper: { ...project.paper, margins } });
  clearUndo();
  const before = currentDocument();

  await userEvent.click(byId("autoLayoutBtn"));
  await expect
    .element(byId("zkAppModalConfirmText"))
    .toHaveTextContent("用紙に収まりません。用紙を横2枚 × 縦1枚に増やして整列しますか？");
  await userEvent.click(byId("zkAppModalConfirmNo"));
  expect([currentDocument(), undoStepCount()]).toEqual([before, 0]);

  // Refusing changed nothing, so the same question comes again.
  await userEvent.click(byId("autoLayoutBtn"));
  await userEvent.click(byId("zkAppModalConfirmYes"));
  // The document changes only after the awaited answer has come back, which may be later than the
  // end of the click.
  await expect.poll(undoStepCount).toBe(1);
  expect(currentDocument().paper).toMatchObject({ cols: 2, rows: 1 });
  // Turns the left edge into the index of the sheet: below 818 gives 0, from there up to 1635
  // gives 1.
  const sheets = ["太郎", "子", "孫", "曾孫"].map((id) =>
    Math.floor(placeOf(findCard(currentDocument(), id)!).left / 818),
  );
  expect(sheets).toEqual([0, 0, 1, 1]);
  performUndo();
  expect(currentDocument()).toBe(before);
});

test("整列 takes a mask along with the card that it covers, in the same undo step", async () => {
  const project = familyDocument({ 太郎: { decedent: true, children: ["一郎"] } });
  const child = project.cards[1]!;
  // The child gets a known place, so that the distance it moves can be calculated afterwards.
  const cards = [project.cards[0]!, { ...child, style: { ...child.style, ...placeStyle({ left: 500, top: 700 }) } }];
  // The corner at 490, 690 lies 10 px outside the card's own corner at 500, 700.
  const points = [
    { x: 490, y: 690 },
    { x: 900, y: 690 },
    { x: 490, y: 1000 },
  ];
  replaceDocument({ ...project, cards, annotations: { items: [{ id: "ann-1", type: "mask", points }] } });
  clearUndo();
  const mask = () => currentDocument().annotations?.items[0]?.points;

  await userEvent.click(byId("autoLayoutBtn"));
  const { left, top } = placeOf(findCard(currentDocument(), "一郎")!);
  // The mask moves by whole pixels: if the card landed at left 230.4, -269.6 would round to -270
  // and x would go from 490 to 220.
  const [dx, dy] = [Math.round(left - 500), Math.round(top - 700)];
  // Had the card not moved, the comparison of the mask would pass without proving anything.
  expect([dx, dy]).not.toEqual([0, 0]);
  expect(mask()).toEqual(points.map(({ x, y }) => ({ x: x + dx, y: y + dy })));
  performUndo();
  expect([mask(), undoStepCount()]).toEqual([points, 0]);
});
