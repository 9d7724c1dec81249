import { type Box, PAGE_HEIGHT, PAGE_WIDTH, type Place, type Point } from "../../base/paper-geometry";
import { styleOf } from "./markup";

const POINTS_PER_MM = 72 / 25.4;

/** Across and down differ a little, as the mm of a sheet do. */
function pxToPtX(px: number): number {
  return (px * 210 * POINTS_PER_MM) / PAGE_WIDTH;
}

function pxToPtY(px: number): number {
  return (px * 297 * POINTS_PER_MM) / PAGE_HEIGHT;
}

/** Where a point of the canvas lies on a page, in points from the page's corner. */
export function pointOn(page: Place, { x, y }: Point): Point {
  return { x: pxToPtX(x - page.left), y: pxToPtY(y - page.top) };
}

export function boxOn(page: Place, { left, top, width, height }: Box): Box {
  const corner = pointOn(page, { x: left, y: top });
  return { left: corner.x, top: corner.y, width: pxToPtX(width), height: pxToPtY(height) };
}

/** The style of a shape that stands in this box of its page, in points. A higher level is in front. */
export function shapeStyle({ left, top, width, height }: Box, level: number): string {
  return styleOf({
    position: "absolute",
    left,
    top,
    width,
    height,
    "z-index": String(level),
    "mso-wrap-style": "none",
    "mso-position-horizontal-relative": "page",
    "mso-position-vertical-relative": "page",
  });
}
