/*
 * Saves a longer memo through the editor and checks where the grown card then ends on its sheet.
 * The tests open a chart with L0001 at 1020, save with `saveMemo` and measure with `heights`. All
 * helpers work on the one open document, so a chart must be open before a memo is saved.
 */
import { beforeAll, expect, test } from "vitest";
import { cardSize } from "../canvas/card-elements";
import { type CardPatch, findCard, placeOf, updateCards } from "../document/cards";
import { changeDocument, currentDocument, performUndo, undoStepCount } from "../document/store";
import { pointsOf } from "../document/values";
import { changeDraft, hideEditorModal, openEditor, saveEditor } from "../editor/session";
import { openChart, startPage } from "../testing/start-page";

beforeAll(startPage);

/** Where a card stands, and where it ends. */
function heights(personId: string): readonly [top: number, bottom: number] {
  // The top comes from the document, the height from the card on the canvas. Both ends are rounded
  // because a moved card stands on a millimetre line, which need not be a whole px.
  const { top } = placeOf(findCard(currentDocument(), personId)!);
  return [Math.round(top), Math.round(top + cardSize(personId).height)];
}

/** 保存 with a メモ that is shown. */
function saveMemo(personId: string, memo: string): void {
  openEditor(personId);
  changeDraft((draft) => ({ ...draft, fields: { ...draft.fields, memo, memoShow: "1" } }));
  saveEditor();
  hideEditorModal();
}

const SIX_LINES = Array(6).fill("遠方").join("\n");

test("a card that grows beyond its sheet moves up with its mask, in the undo step of 保存", () => {
  const points = [
    { x: 0, y: 1020 },
    { x: 210, y: 1020 },
    { x: 210, y: 1100 },
    { x: 0, y: 1100 },
  ];
  openChart({ L0001: [0, 1020] }, { annotations: { items: [{ id: "ann-1", type: "mask", points }] } });
  saveMemo("L0001", SIX_LINES);
  const [top, bottom] = heights("L0001");
  // At 82 px the card ended at 1102, in the margin but still within the sheet's 1123. Grown, it
  // takes the lowest grid line that lets it end by 1099, so it ends less than one step above that.
  expect(bottom).toBeLessThanOrEqual(1099);
  expect(bottom).toBeGreaterThan(1094);
  const masked = pointsOf(currentDocument().annotations!.items[0]!.points).map(({ y }) => y);
  expect([Math.min(...masked) > top, Math.max(...masked) < bottom]).toEqual([true, true]);
  expect(undoStepCount()).toBe(1);
  performUndo();
  expect(heights("L0001")).toEqual([1020, 1102]);
});

// The fourth value is the top of L0002. At 890 and 82 px high it ends at 972, and with the gap of
// 12 L0001 may begin no higher than 984, so it ends in the margin. At 930 that room is gone, and
// L0001 takes the lowest line on which the sheet holds it whole.
test.each<[string, Omit<CardPatch, "personId">, string, number, (bottom: number) => boolean]>([
  ["leaves room below another card", {}, SIX_LINES, 890, (bottom) => bottom > 1099 && bottom <= 1123],
  ["is whole on the sheet even if it then covers another", {}, SIX_LINES, 930, (end) => end > 1119 && end <= 1123],
  ["stays where it is pinned", { dataset: { zkPinned: "1" } }, SIX_LINES, 0, (bottom) => bottom > 1123],
  ["stays if its own width has room", { style: { width: "600px" } }, "遠方".repeat(18), 0, (end) => end === 1102],
])("a card that grows %s", (_, patch, memo, above, isRight) => {
  openChart({ L0001: [0, 1020], L0002: [0, above] });
  // The pin or the width is set before the editor opens, so the save itself brings nothing but the
  // memo.
  changeDocument((project) => updateCards(project, [{ personId: "L0001", ...patch }]));
  saveMemo("L0001", memo);
  expect(heights("L0001")[1]).toSatisfy(isRight);
});
