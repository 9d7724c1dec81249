import { PAGE_GAP, PITCH_X, PITCH_Y, type Point } from "../../base/paper-geometry";
import type { CardBox } from "../card-box";
import { pixelAlignCoordinate } from "../shifts";

/** Printers leave 4 mm white at the edges of a sheet. */
export const WHITE_EDGE = 15;
/** No line runs nearer to the edge by itself. */
export const PAPER_EDGE = WHITE_EDGE + 1;
/** Where cards leave no room for that, a line is still on the sheet. */
export const LEAST_PAPER_EDGE = 4;

/** Between these two places, of which each is still on a sheet, a line would be on none. Before the first sheet is nothing. */
interface Gap {
  readonly before: number;
  readonly behind: number;
}

/** The gap around a place for lines that take so much `width`. `pitch` is that of the sheets across or down. */
export function gapAt(place: number, pitch: number, edge = PAPER_EDGE, width = 0): Gap | undefined {
  const gap = gapBefore(Math.max(0, Math.round((place + PAGE_GAP / 2) / pitch)), pitch, edge, width);
  return place > gap.before && place < gap.behind ? gap : undefined;
}

/** All gaps between sheets that reach into a stretch. */
export function gapsIn(from: number, to: number, pitch: number): readonly Gap[] {
  const first = Math.max(1, Math.floor((from - PAPER_EDGE) / pitch) + 1);
  const behind = Math.ceil((to + PAGE_GAP + PAPER_EDGE) / pitch);
  return Array.from({ length: behind - first }, (_, place) => gapBefore(first + place, pitch));
}

function gapBefore(sheet: number, pitch: number, edge = PAPER_EDGE, width = 0): Gap {
  const before = sheet === 0 ? -Infinity : sheet * pitch - PAGE_GAP - edge - width;
  return { before, behind: sheet * pitch + edge };
}

/** The place itself or, in a gap, the nearer one beside it that is free. Where neither is, the line stays in the gap. */
export function placeOnSheet(place: number, pitch: number, isFree: (place: number) => boolean, width?: number): number {
  const beside = (edge: number) => placeBesideGap(place, pitch, isFree, edge, width);
  return beside(PAPER_EDGE) ?? beside(LEAST_PAPER_EDGE) ?? place;
}

/** The same for lines that keep so far from the edge; undefined where nothing is free. */
export function placeBesideGap(
  place: number,
  pitch: number,
  isFree: (place: number) => boolean,
  edge: number,
  width?: number,
): number | undefined {
  const gap = gapAt(place, pitch, edge, width);
  if (gap === undefined) return place;
  const { before, behind } = gap;
  const inOrder = place - before < behind - place ? [before, behind] : [behind, before];
  return inOrder.find((each) => each > 0 && isFree(each));
}

/** Whether a place lies between two others, in whatever order, or on one of them. */
export function isWithin(one: number, other: number): (place: number) => boolean {
  return (place) => place >= Math.min(one, other) && place <= Math.max(one, other);
}

/** The middle of a card or, where a gap runs through it, the nearest place beside that. */
export function cardMiddle({ left, top, right, bottom, cx, cy }: CardBox): Point {
  return {
    x: placeOnSheet(pixelAlignCoordinate(cx), PITCH_X, isWithin(left, right)),
    y: placeOnSheet(pixelAlignCoordinate(cy), PITCH_Y, isWithin(top, bottom)),
  };
}
