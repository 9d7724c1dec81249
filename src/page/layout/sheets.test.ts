/*
 * Checks how columns and rows are moved off margins and seams onto the next sheet, past pinned
 * cards and onto the millimetre grid. Most tests build cards by hand and send them through
 * `placed`, which gives sheet numbers and offsets within the sheet; the last runs the whole
 * `arrange`. Distances are compared with a tolerance of `GRID`, since cards are snapped one by
 * one.
 */
import { expect, test } from "vitest";
import { MM_TO_PX_X, MM_TO_PX_Y } from "../base/paper-geometry";
import { family } from "../persons/testing/family";
import { arrange } from "./arrangement";
import type { CardBox } from "./boxes";
import { columnsOf } from "./columns";
import { putOnSheets, sheetsNeeded } from "./sheets";

const MARGINS = { top: 15, bottom: 15, left: 15, right: 15 };
/** One millimetre of the grid, rounded up. */
const GRID = 4;

function card(left: number, top: number, more: Partial<CardBox> = {}): CardBox {
  return { left, top, width: 210, height: 82, isPinned: false, ...more };
}

/** On which sheet, counted from 0, each card comes to stand, and how many px below or right of its corner. */
function placed(cards: readonly CardBox[]) {
  const pinned = cards.filter((each) => each.isPinned);
  // Changes the cards in place, so the places are read from the same objects afterwards.
  putOnSheets(columnsOf(cards), MARGINS, pinned);
  return cards.map(({ left, top }) => {
    const [column, row] = [Math.floor(left / 818), Math.floor(top / 1147)];
    return { column, row, left: Math.round(left - 818 * column), top: Math.round(top - 1147 * row) };
  });
}

test("a column that would lie across a margin begins on the next sheet, and all behind it follow", () => {
  // The third card would end at 611 + 210 = 821, past 818 where the next sheet begins. The shift
  // that moves it is kept for the fourth, so their distance of 265 lasts.
  const found = placed([card(81, 81), card(346, 81), card(611, 81), card(876, 81)]);
  expect(found.map(({ column }) => column)).toEqual([0, 0, 1, 1]);
  expect(found[2]!.left).toBeGreaterThanOrEqual(15 * MM_TO_PX_X);
  expect(Math.abs(found[3]!.left - found[2]!.left - 265)).toBeLessThanOrEqual(GRID);
});

test("a row that would leave the sheet goes to the next with its partner, and those below follow", () => {
  // Alone, the head would fit, as it ends at 982. Its partner would end at 1114, within the lower
  // margin, and the shared `head` makes both one unit that moves together.
  const head = card(81, 900);
  const found = placed([card(81, 81), head, card(81, 1032, { head }), card(81, 1158)]);
  expect(found.map(({ row }) => row)).toEqual([0, 1, 1, 1]);
  expect(found[1]!.top).toBeGreaterThanOrEqual(15 * MM_TO_PX_Y);
  expect(Math.abs(found[2]!.top - found[1]!.top - 132)).toBeLessThanOrEqual(GRID);
  expect(Math.abs(found[3]!.top - found[1]!.top - 258)).toBeLessThanOrEqual(GRID);
});

test("a pinned card stays, and the others step past it", () => {
  // It covers 200–282. The card at 81 ends at 163 and is clear of it, while the one at 207 must go
  // below.
  const pinned = card(100, 200, { isPinned: true });
  const [, above, below] = placed([pinned, card(81, 81), card(81, 207)]);
  expect(pinned).toMatchObject({ left: 100, top: 200 });
  expect(above!.top + 82).toBeLessThan(200);
  expect(below!.top).toBeGreaterThan(282);
});

test("a card that is larger than a sheet stands in its corner and needs no other sheet", () => {
  const large = card(81, 81, { width: 900, height: 1200 });
  expect(placed([large])).toEqual([expect.objectContaining({ column: 0, row: 0 })]);
  // Counts by the left upper corner, so the part that hangs over the edge asks for no further
  // sheet.
  expect(sheetsNeeded([large])).toEqual({ cols: 1, rows: 1 });
});

test("partners who do not stand next to each other keep a free strip at their left", () => {
  const wives = ["先妻", "次妻", "現妻"];
  const relations = family({
    太郎: { decedent: true, spouses: wives.map((id) => [id, { status: id === "現妻" ? "current" : "former" }]) },
  });
  const cards = new Map(relations.persons.map(({ id }) => [id, card(0, 0)]));
  const { places } = arrange(relations, cards, MARGINS);
  const left = (id: string) => places.get(id)!.left;
  const inOrder = [...places.keys()].sort((a, b) => places.get(a)!.top - places.get(b)!.top);
  // The order of the two former wives is left open. Whichever stands between the topmost and 太郎 is
  // set 32 px to the right, which leaves the strip free beside it.
  expect(inOrder.slice(2)).toEqual(["太郎", "現妻"]);
  expect([left(inOrder[0]!), left("現妻")]).toEqual([left("太郎"), left("太郎")]);
  expect(Math.abs(left(inOrder[1]!) - left("太郎") - 32)).toBeLessThanOrEqual(GRID);
});
