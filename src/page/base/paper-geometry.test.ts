/*
 * Checks the layout arithmetic of pages and cards against fixed numbers. One page with its gap
 * takes 818 px across and 1147 px down, and the expected corners are multiples of these.
 */
import { expect, test } from "vitest";
import { canvasSize, nearestPageOrigin, pageOrigins, snapCanvasCardToGrid } from "./paper-geometry";

const card = { width: 210, height: 82 };

test("pages stand side by side with gaps between them only", () => {
  expect(canvasSize({ cols: 1, rows: 1 })).toEqual({ width: 794, height: 1123 });
  expect(canvasSize({ cols: 10, rows: 10 })).toEqual({ width: 8156, height: 11446 });
  expect(pageOrigins({ cols: 3, rows: 2 })[5]).toEqual({ left: 1636, top: 1147 });
});

// Half of 818 is 409 and Math.round takes a half upwards, so 408 stays on the first page and 409
// goes to the second.
test.each([
  ["just before the middle of the first page", 408, 573, 0, 0],
  ["from the middle on", 409, 574, 818, 1147],
  ["left of the paper", -500, -900, 0, 0],
  ["beyond any paper", 20000, 0, 19632, 0],
])("nearest page: %s", (_, left, top, pageLeft, pageTop) => {
  expect(nearestPageOrigin({ left, top })).toEqual({ left: pageLeft, top: pageTop });
});

// At 500 the nearest page starts at 818: the offset of −318 px is about −84.1 mm and rounds to
// −84.
test.each([
  ["millimetres of its page across and down", 100, 100, 26 * (794 / 210), 26 * (1123 / 297)],
  ["the grid of the second page", 500, 100, 818 - 84 * (794 / 210), 26 * (1123 / 297)],
  ["the far edge, off the grid", 5000, 5000, 1612 - 210, 1123 - 82],
  ["the near edge", -50, -50, 0, 0],
])("a card goes to %s", (_, left, top, snappedLeft, snappedTop) => {
  const place = snapCanvasCardToGrid({ left, top }, card, canvasSize({ cols: 2, rows: 1 }));
  expect(place.left).toBeCloseTo(snappedLeft, 9);
  expect(place.top).toBeCloseTo(snappedTop, 9);
});

// The upper limit is 794 − 900 = −106, so the limit at 0 has to be applied last.
test("a card larger than the canvas stands at its edge", () => {
  const place = snapCanvasCardToGrid({ left: 30, top: 30 }, { width: 900, height: 82 }, { width: 794, height: 1123 });
  expect(place.left).toBe(0);
});
