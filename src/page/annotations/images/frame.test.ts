/*
 * Checks the geometry of the capture frame as plain calculations, without a page. The expected
 * numbers follow from pages of 794 by 1123 px with gaps of 24 px, so a second page starts at 818
 * or 1147.
 */
import { expect, test } from "vitest";
import type { Box } from "../../base/paper-geometry";
import { firstFrame, getNearestPaperRect, type Handle, moveCaptureFrame, resizeCaptureFrame } from "./frame";

const PAGES = { cols: 2, rows: 2 };
const box = (left: number, top: number, width: number, height: number): Box => ({ left, top, width, height });

test("a capture begins in the middle of the page", () => {
  // The exact top is (1123 - 320) / 2 = 401.5, which is rounded up.
  expect(firstFrame(getNearestPaperRect({ x: 0, y: 0 }, PAGES))).toEqual(box(187, 402, 420, 320));
  expect(firstFrame(getNearestPaperRect({ x: 900, y: 0 }, PAGES))).toEqual(box(1005, 402, 420, 320));
});

// At 806 and 1135 the point is 12 px past the page, exactly half the gap, and still belongs to it;
// one px more changes the page. Points outside the paper go to the first or last page.
test.each([
  [{ x: -50, y: -50 }, 0, 0],
  [{ x: 806, y: 1135 }, 0, 0],
  [{ x: 807, y: 1136 }, 818, 1147],
  [{ x: 99999, y: 99999 }, 818, 1147],
])("the nearest page of %o", (point, left, top) => {
  expect(getNearestPaperRect(point, PAGES)).toEqual(box(left, top, 794, 1123));
});

test("only a frame moved as a whole changes the page, 12 px past the edge", () => {
  const frame = box(394, 0, 400, 100);
  // The middle starts at 594 and reaches 806, still the first page, where the left edge is held at
  // 794 - 400 = 394.
  expect(moveCaptureFrame(frame, 212, 0, PAGES).left).toBe(394);
  expect(moveCaptureFrame(frame, 213, 0, PAGES).left).toBe(818);
  expect(resizeCaptureFrame("e", frame, 900, 0, PAGES)).toEqual(frame);
});

// Half a page is 445831 square px. A side gives way alone: at height 1000 the width becomes 445.8,
// so 446. A corner shrinks both by the same factor: 794 by 1123 becomes 561 by 794.
test.each<[string, Handle, Box, number, number, Box]>([
  ["smaller than the smallest, from the left", "nw", box(100, 100, 200, 200), 500, 500, box(220, 240, 80, 60)],
  ["smaller than the smallest, from the right", "se", box(100, 100, 200, 200), -500, -500, box(100, 100, 80, 60)],
  ["a side beyond half a page", "e", box(0, 0, 400, 1000), 394, 0, box(0, 0, 446, 1000)],
  ["a side beyond half a page, from the left", "w", box(394, 0, 400, 1000), -394, 0, box(348, 0, 446, 1000)],
  ["top or bottom beyond half a page", "s", box(0, 0, 794, 400), 0, 700, box(0, 0, 794, 562)],
  ["a corner beyond half a page", "se", box(0, 0, 400, 400), 394, 723, box(0, 0, 561, 794)],
  ["past the edge of the page", "nw", box(10, 10, 200, 200), -500, -500, box(0, 0, 210, 210)],
])("a frame is pulled: %s", (_, handle, frame, dx, dy, expected) => {
  expect(resizeCaptureFrame(handle, frame, dx, dy, PAGES)).toEqual(expected);
});
