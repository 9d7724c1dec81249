import { groupBy } from "../base/group-by";
import type { Relations } from "../persons/model";
import type { CardBox } from "./boxes";

/** The cards of one generation that are not pinned, from the top. */
export interface Column {
  left: number;
  right: number;
  readonly cards: readonly CardBox[];
}

/** From left to right. Partners belong to the column of their couple; columns that overlap are one. */
export function columnsOf(cards: Iterable<CardBox>): readonly Column[] {
  const movable = [...cards].filter((card) => !card.isPinned);
  const columns: { left: number; right: number; cards: CardBox[] }[] = [];
  const byLeft = [...groupBy(movable, (card) => (card.head ?? card).left)].sort(([a], [b]) => a - b);
  for (const [, group] of byLeft) {
    const left = Math.min(...group.map((card) => card.left));
    const right = Math.max(...group.map((card) => card.left + card.width));
    const before = columns.at(-1);
    if (before === undefined || left >= before.right) {
      columns.push({ left, right, cards: [...group] });
    } else {
      before.cards.push(...group);
      before.right = Math.max(before.right, right);
    }
  }
  for (const { cards } of columns) cards.sort((a, b) => a.top - b.top);
  return columns;
}

export function moveColumn(column: Column, dx: number): void {
  for (const card of column.cards) card.left += dx;
  column.left += dx;
  column.right += dx;
}

/** So far the cards between two partners step aside, that their double line passes on the left. */
const STEP_ASIDE = 32;

/** Sets the cards between partners who do not stand next to each other to the right, once for each marriage that passes them. */
export function makeWayForMarriages(
  { marriages }: Relations,
  boxes: ReadonlyMap<string, CardBox>,
  columns: readonly Column[],
): void {
  const columnOf = new Map(columns.flatMap((column) => column.cards.map((card) => [card, column])));
  const steps = new Map<CardBox, number>();
  for (const { a, b } of marriages) {
    const [one, other] = [boxes.get(a)!, boxes.get(b)!];
    const column = columnOf.get(one);
    if (column === undefined || column !== columnOf.get(other)) continue;
    const [upper, lower] = one.top <= other.top ? [one, other] : [other, one];
    for (const card of column.cards.slice(column.cards.indexOf(upper) + 1, column.cards.indexOf(lower))) {
      steps.set(card, (steps.get(card) ?? 0) + 1);
    }
  }
  for (const [card, count] of steps) card.left += STEP_ASIDE * count;

  let shift = 0;
  for (const column of columns) {
    const right = Math.max(...column.cards.map((card) => card.left + card.width));
    const wider = right - column.right;
    column.right = right;
    moveColumn(column, shift);
    shift += wider;
  }
}
