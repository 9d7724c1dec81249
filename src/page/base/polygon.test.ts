/*
 * Compares the two rules for what an outline encloses on the same points: pointInPolygon goes by
 * an odd number of crossings, isInFill by a sum of directions that is not 0. The star is where
 * they part.
 */
import { expect, test } from "vitest";
import type { Point } from "./paper-geometry";
import { isInFill, pointInPolygon, pointsBox } from "./polygon";

const outline = (...places: readonly [number, number][]): readonly Point[] => places.map(([x, y]) => ({ x, y }));
const square = outline([0, 0], [10, 0], [10, 10], [0, 10]);
/** A star of five lines: its middle is enclosed twice. */
const star = outline([50, 0], [79, 90], [2, 35], [98, 35], [21, 90]);

// Right of (50, 50) the star has two edges, at x ≈ 66 and x = 77, both running down: the count 2
// is even, but the sum is 2. Right of (20, 10) one runs up and one down, so the sum is 0 as well.
test.each([
  ["inside", square, { x: 5, y: 5 }, true, true],
  ["outside", square, { x: 11, y: 5 }, false, false],
  ["above, in line with an edge", square, { x: 0, y: -1 }, false, false],
  ["drawn the other way round", square.toReversed(), { x: 5, y: 5 }, true, true],
  ["the point of a star", star, { x: 50, y: 20 }, true, true],
  ["the middle of a star", star, { x: 50, y: 50 }, false, true],
  ["between the points of a star", star, { x: 20, y: 10 }, false, false],
  ["no place", square, { x: Number.NaN, y: Number.NaN }, false, false],
  ["no outline", [], { x: 5, y: 5 }, false, false],
])("%s", (_, polygon, point, inside, filled) => {
  expect([pointInPolygon(point, polygon), isInFill(point, polygon)]).toEqual([inside, filled]);
});

// Spreading this many points into the arguments of one Math.min call can overflow the stack.
test("an outline of any number of points has a box", () => {
  const many = Array.from({ length: 200_000 }, (_, index) => ({ x: index, y: -index }));
  expect(pointsBox(many)).toEqual({ left: 0, top: -199_999, width: 199_999, height: 199_999 });
});
