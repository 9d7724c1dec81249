import type { Point } from "./paper-geometry";

/** Whether a point lies inside an outline that may cross itself: what is enclosed twice is outside again. */
export function pointInPolygon(point: Point, polygon: readonly Point[]): boolean {
  return crossings(point, polygon).length % 2 === 1;
}

/** Whether a filled outline covers a point. What is enclosed twice is covered, as the canvas fills it. */
export function isInFill(point: Point, polygon: readonly Point[]): boolean {
  return crossings(point, polygon).reduce((sum, direction) => sum + direction, 0) !== 0;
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
