/*
 * Derives a card's far edges and middle from its corner and size: left 10 and width 25 give right
 * 35 and cx 22.5, left for callers to align.
 */
import type { Place, Size } from "../base/paper-geometry";

/** Where a card stands, with its middle. Nothing is rounded. */
export interface CardBox extends Place, Size {
  readonly right: number;
  readonly bottom: number;
  readonly cx: number;
  readonly cy: number;
}

export type BoxOf = (personId: string) => CardBox;

export function cardBox({ left, top }: Place, { width, height }: Size): CardBox {
  return {
    left,
    top,
    width,
    height,
    right: left + width,
    bottom: top + height,
    cx: left + width / 2,
    cy: top + height / 2,
  };
}
