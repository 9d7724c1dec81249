/*
 * Pins down to the pixel how cards give way to pinned ones and spread within a column; the cards
 * are changed in place, so the tops are read back from them.
 */
import { expect, test } from "vitest";
import { separateFromPinnedCards, spaceColumns } from "./spacing";

function card(left: number, top: number, isPinned = false) {
  return { left, top, width: 200, height: 100, isPinned };
}

test.each([
  ["whose middle is higher goes up", [249], [250], [128]],
  ["whose middle is level goes down", [250], [250], [372]],
  ["which only stands too near moves too", [371], [250], [372]],
  ["which keeps 22 px stays", [372], [250], [372]],
  ["makes the next one go down", [260, 380], [250], [372, 494]],
  ["goes past one pinned card after the other", [310], [250, 360], [482]],
])("beside a pinned card, a card %s", (_, movable, pinned, expected) => {
  const cards = movable.map((top) => card(0, top));
  // A card ends at 200 and the pinned one begins at 221, so 21 px lie between them, one too few.
  separateFromPinnedCards([...cards, ...pinned.map((top) => card(221, top, true))]);
  expect(cards.map(({ top }) => top)).toEqual(expected);
});

test("cards of one column keep 18 px between them; pinned ones are passed over", () => {
  // Lefts 16 and 24 both round to column 2, but 26 to column 3, so only the second card moves: 0 +
  // 100 + 18 = 118.
  const cards = [card(16, 0), card(24, 110), card(26, 110), card(16, 500), card(16, 510, true)];
  spaceColumns(cards);
  expect(cards.map(({ top }) => top)).toEqual([0, 118, 110, 500, 510]);
});
