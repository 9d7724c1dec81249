/** Lengths on the chart are canvas px: screen px at zoom 1. */
export interface Size {
  readonly width: number;
  readonly height: number;
}

/** Where the top left corner of something stands on the canvas. */
export interface Place {
  readonly left: number;
  readonly top: number;
}

/** A rectangle, before anything turns it. */
export type Box = Place & Size;

export interface Point {
  readonly x: number;
  readonly y: number;
}

/** How many A4 pages the paper has across and down. */
export interface PageCounts {
  readonly cols: number;
  readonly rows: number;
}

export const PAGE_WIDTH = 794;
export const PAGE_HEIGHT = 1123;
export const PAGE_GAP = 24;
/** From one page's corner to the next one's. */
export const PITCH_X = PAGE_WIDTH + PAGE_GAP;
export const PITCH_Y = PAGE_HEIGHT + PAGE_GAP;

/** Across and down differ a little: neither is ever used for the other. */
export const MM_TO_PX_X = PAGE_WIDTH / 210;
export const MM_TO_PX_Y = PAGE_HEIGHT / 297;

export function pxToMmX(px: number): number {
  return px / MM_TO_PX_X;
}

export function pxToMmY(px: number): number {
  return px / MM_TO_PX_Y;
}

export function pageCountOf({ cols, rows }: PageCounts): number {
  return cols * rows;
}

/** The whole block of pages. There is no gap at its outer edges. */
export function canvasSize({ cols, rows }: PageCounts): Size {
  return { width: PITCH_X * cols - PAGE_GAP, height: PITCH_Y * rows - PAGE_GAP };
}

/** The corners of all pages, row by row. */
export function pageOrigins({ cols, rows }: PageCounts): readonly Place[] {
  return Array.from({ length: cols * rows }, (_, page) => ({
    left: PITCH_X * (page % cols),
    top: PITCH_Y * Math.floor(page / cols),
  }));
}

/** From the middle of a page on it is the next page's corner, even where the paper has no next page. */
export function nearestPageOrigin({ left, top }: Place): Place {
  return {
    left: PITCH_X * Math.max(0, Math.round(left / PITCH_X)),
    top: PITCH_Y * Math.max(0, Math.round(top / PITCH_Y)),
  };
}

/** On the 1 mm grid of the nearest page, but never outside the canvas; at its far edges a card may stand off the grid. */
export function snapCanvasCardToGrid(place: Place, card: Size, canvas: Size): Place {
  const page = nearestPageOrigin(place);
  const snapped = {
    left: page.left + Math.round((place.left - page.left) / MM_TO_PX_X) * MM_TO_PX_X,
    top: page.top + Math.round((place.top - page.top) / MM_TO_PX_Y) * MM_TO_PX_Y,
  };
  return clampCanvasCard(snapped, card, canvas);
}

/** A card larger than the canvas stands at its left or top edge. */
export function clampCanvasCard({ left, top }: Place, card: Size, canvas: Size): Place {
  return {
    left: Math.max(0, Math.min(left, canvas.width - card.width)),
    top: Math.max(0, Math.min(top, canvas.height - card.height)),
  };
}

export function middleOf({ left, top, width, height }: Box): Point {
  return { x: left + width / 2, y: top + height / 2 };
}

/** Whether two boxes have some room in common. A common edge is none. */
export function isTouching(a: Box, b: Box): boolean {
  const isAcross = a.left < b.left + b.width && b.left < a.left + a.width;
  return isAcross && a.top < b.top + b.height && b.top < a.top + a.height;
}
