import { MM_TO_PX_X, MM_TO_PX_Y, PAGE_GAP, PAGE_HEIGHT, PAGE_WIDTH, type PageCounts } from "../base/paper-geometry";
import type { PaperMargins } from "../document/types";
import { type CardBox, isCloserThan, MINIMUM_CARD_GAP } from "./boxes";
import type { Column } from "./columns";

/** One direction of the paper: all sheets are alike. In canvas px from the edge of a sheet, but `pitch` and `step`. */
interface Sheets {
  /** From one sheet to the next. */
  readonly pitch: number;
  /** One millimetre of the grid. */
  readonly step: number;
  /** Cards stand between these. */
  readonly from: number;
  readonly to: number;
  /** Columns and rows begin here. */
  readonly start: number;
}

const LEAST_MARGIN = 24;

/** Sheets from left to right. */
export function sheetsAcross({ left, right }: PaperMargins): Sheets {
  return sheets(PAGE_WIDTH, MM_TO_PX_X, left, right);
}

export function sheetsDown({ top, bottom }: PaperMargins): Sheets {
  return sheets(PAGE_HEIGHT, MM_TO_PX_Y, top, bottom);
}

function sheets(length: number, step: number, before: number, after: number): Sheets {
  return {
    pitch: length + PAGE_GAP,
    step,
    from: Math.max(LEAST_MARGIN, before * step),
    to: length - Math.max(LEAST_MARGIN, after * step),
    start: Math.max(LEAST_MARGIN, before * step + LEAST_MARGIN),
  };
}

/**
 * Puts columns and rows that would lie across a margin or a seam on the next sheet, with all that follow. Every card comes
 * to stand on the grid.
 */
export function putOnSheets(
  columns: readonly Column[],
  { left, right, top, bottom }: PaperMargins,
  pinned: readonly CardBox[],
): void {
  const across = sheetsAcross({ left, right, top, bottom });
  const down = sheetsDown({ left, right, top, bottom });
  let shift = 0;
  for (const column of columns) {
    const width = column.right - column.left;
    const place = onOneSheet(across, column.left + shift, width);
    shift = place - column.left;
    const snapped = onGrid(across, place, width);
    for (const card of column.cards) card.left = onGrid(across, snapped + card.left - column.left, card.width);
    Object.assign(column, { left: snapped, right: snapped + width });
    putRows(column.cards, down, pinned);
  }
}

/** Partners stay together if one sheet can hold them. */
function putRows(cards: readonly CardBox[], down: Sheets, pinned: readonly CardBox[]): void {
  let shift = 0;
  let free = 0;
  for (const unit of unitsOf(cards)) {
    const parts = heightOf(unit) <= down.to - down.from ? [unit] : unit.map((card) => [card]);
    for (const part of parts) {
      const { top } = part[0]!;
      shift = clearPlace(part, Math.max(top + shift, free), down, pinned) - top;
      for (const card of part) card.top = onGrid(down, card.top + shift, card.height);
      free = Math.max(...part.map((card) => card.top + card.height)) + MINIMUM_CARD_GAP - down.step;
    }
  }
}

/** The next place from `top` on where none of these cards leaves the sheet or comes too near to a pinned one. */
function clearPlace(cards: readonly CardBox[], top: number, down: Sheets, pinned: readonly CardBox[]): number {
  const height = heightOf(cards);
  let place = onOneSheet(down, top, height);
  for (;;) {
    const shift = place - cards[0]!.top;
    const inTheWay = pinned.filter((other) =>
      cards.some((card) => isCloserThan(MINIMUM_CARD_GAP - down.step, { ...card, top: card.top + shift }, other)),
    );
    if (inTheWay.length === 0) return place;
    const below = Math.max(...inTheWay.map((other) => other.top + other.height)) + MINIMUM_CARD_GAP;
    place = onOneSheet(down, Math.max(place + 1, below), height);
  }
}

function heightOf(cards: readonly CardBox[]): number {
  const last = cards.at(-1)!;
  return last.top + last.height - cards[0]!.top;
}

function unitsOf(cards: readonly CardBox[]): readonly (readonly CardBox[])[] {
  const units: CardBox[][] = [];
  for (const card of cards) {
    const last = units.at(-1);
    const head = card.head ?? card;
    if (last !== undefined && (last[0]!.head ?? last[0]) === head) last.push(card);
    else units.push([card]);
  }
  return units;
}

/** The place itself, or the start of the next sheet if this one ends before `length` does. What no sheet can hold begins one. */
function onOneSheet({ pitch, step, from, to, start }: Sheets, place: number, length: number): number {
  const sheet = Math.max(0, Math.floor(place / pitch));
  const within = place - sheet * pitch;
  if (within < from) return sheet * pitch + start;
  return within < start + step || within + length <= to ? place : (sheet + 1) * pitch + start;
}

/** On the nearest line of the sheet's grid that is not beyond its area. */
function onGrid({ pitch, step, from, to }: Sheets, place: number, length: number): number {
  const sheet = Math.max(0, Math.floor(place / pitch));
  const within = place - sheet * pitch;
  let lines = Math.round(within / step);
  if (lines * step + length > to) lines = Math.floor((to - length) / step);
  if (lines * step < from) lines = Math.ceil(from / step);
  return sheet * pitch + lines * step;
}

/** How many sheets the cards reach. One that is larger than a sheet does not count for the next. */
export function sheetsNeeded(cards: Iterable<CardBox>): PageCounts {
  let [cols, rows] = [1, 1];
  for (const { left, top } of cards) {
    cols = Math.max(cols, Math.floor(left / (PAGE_WIDTH + PAGE_GAP)) + 1);
    rows = Math.max(rows, Math.floor(top / (PAGE_HEIGHT + PAGE_GAP)) + 1);
  }
  return { cols, rows };
}
