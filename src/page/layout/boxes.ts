import type { Size } from "../base/paper-geometry";

/** A card while the chart is arranged: each step reads where the steps before have put it. */
export interface CardBox extends Size {
  left: number;
  top: number;
  /** It never moves; the others make room. */
  readonly isPinned: boolean;
  /** The card above or below which it was put, as a partner. */
  head?: CardBox;
}

/** The least that lies between two cards of one column, and around one that joins them. */
export const MINIMUM_CARD_GAP = 18;

/** Whether less than `gap` lies between two cards, across and down. */
export function isCloserThan(gap: number, a: Readonly<CardBox>, b: Readonly<CardBox>): boolean {
  return (
    a.left < b.left + b.width + gap &&
    b.left < a.left + a.width + gap &&
    a.top < b.top + b.height + gap &&
    b.top < a.top + a.height + gap
  );
}
