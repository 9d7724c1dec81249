import type { Box, Point } from "./paper-geometry";

/** Whether a point lies inside an outline that may cross itself: what is enclosed twice is outside again. */
export function pointInPolygon(point: Point, polygon: readonly Point[]): boolean {
  return crossings(point, polygon).length % 2 === 1;
}

/** Whether a filled outline covers a point. What is enclosed twice is covered, as the canvas fills it. */
export function isInFill(point: Point, polygon: readonly Point[]): boolean {
  return crossings(point, polygon).reduce((sum, direction) => sum + direction, 0) !== 0;
}

/** The smallest upright box around points. */
export function pointsBox(points: readonly Point[]): Box {
  let [left, top, right, bottom] = [Infinity, Infinity, -Infinity, -Infinity];
  for (const { x, y } of points) {
    [left, right] = [Math.min(left, x), Math.max(right, x)];
    [top, bottom] = [Math.min(top, y), Math.max(bottom, y)];
  }
  return { left, top, width: right - left, height: bottom - top };
}

/** The edges to the right of a point, at its height: 1 for each that runs down, −1 for each that runs up. */
function crossings({ x, y }: Point, polygon: readonly Point[]): readonly number[] {
  return polygon.flatMap((to, index) => {
    const from = polygon.at(index - 1)!;
    if (from.y > y === to.y > y) return [];
    const edgeX = from.x + ((to.x - from.x) * (y - from.y)) / (to.y - from.y);
    return x < edgeX ? [to.y > from.y ? 1 : -1] : [];
  });
}
