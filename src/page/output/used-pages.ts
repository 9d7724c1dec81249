import { clamp } from "../base/numbers";
import { type Box, PAGE_HEIGHT, PAGE_WIDTH, type PageCounts, PITCH_X, PITCH_Y } from "../base/paper-geometry";

/** The pages from the first one on that are needed for these boxes. The gap behind a page still counts with it. */
export function usedPages(boxes: readonly Box[], paper: PageCounts): PageCounts {
  const right = boxes.reduce((furthest, { left, width }) => Math.max(furthest, left + width), 1);
  const bottom = boxes.reduce((furthest, { top, height }) => Math.max(furthest, top + height), 1);
  return {
    cols: clamp(Math.floor((right - 1) / PITCH_X) + 1, 1, paper.cols),
    rows: clamp(Math.floor((bottom - 1) / PITCH_Y) + 1, 1, paper.rows),
  };
}

/** The numbers of the pages on which some of a box is seen, row by row from 0. One that only touches an edge is not. */
export function pagesUnder({ left, top, width, height }: Box, { cols, rows }: PageCounts): readonly number[] {
  const columns = reached(left, left + width, PITCH_X, PAGE_WIDTH, cols);
  return reached(top, top + height, PITCH_Y, PAGE_HEIGHT, rows).flatMap((row) =>
    columns.map((column) => row * cols + column),
  );
}

/** The one page that has a box where none may be repeated: that of its middle. None when nothing of it is seen there. */
export function owningPage(box: Box, pages: PageCounts): number | undefined {
  const column = clamp(Math.floor((box.left + box.width / 2) / PITCH_X), 0, pages.cols - 1);
  const row = clamp(Math.floor((box.top + box.height / 2) / PITCH_Y), 0, pages.rows - 1);
  return pagesUnder(box, pages).find((page) => page === row * pages.cols + column);
}

function reached(from: number, to: number, pitch: number, length: number, count: number): readonly number[] {
  const first = Math.max(0, Math.floor((from - length) / pitch) + 1);
  const last = Math.min(count - 1, Math.ceil(to / pitch) - 1);
  return Array.from({ length: Math.max(0, last - first + 1) }, (_, index) => first + index);
}
