import { clamp } from "../base/numbers";
import type { Box, Place, Point, Size } from "../base/paper-geometry";
import { pointsBox } from "../base/polygon";
import { placeStyle } from "../document/cards";
import type { LineItem, TextItem } from "./item";
import { lineSize } from "./line-shapes";
import { smallestSize } from "./text-box";

/** A movement, in canvas px. */
export interface Shift {
  readonly dx: number;
  readonly dy: number;
}

export interface ShiftLimit {
  readonly minDx: number;
  readonly maxDx: number;
  readonly minDy: number;
  readonly maxDy: number;
}

/** A box of the canvas as the style of an element in it. */
export function boxStyle(box: Box) {
  return { ...placeStyle(box), width: `${box.width}px`, height: `${box.height}px` };
}

/** The size of an object that nobody has drawn yet. */
export function defaultSize(item: TextItem | LineItem): Size {
  if (item.kind === "line") return lineSize(item);
  if (item.kind === "sticky") return STANDARD.sticky;
  const [standard, smallest] = [STANDARD[item.kind], smallestSize(item)];
  return {
    width: Math.max(smallest.width, item.width || standard.width),
    height: Math.max(smallest.height, item.height || standard.height),
  };
}

/** What a box covers once it is turned about its middle. */
export function turnedBox({ left, top, width, height }: Box, degrees: number): Box {
  const angle = (degrees * Math.PI) / 180;
  // A quarter turn has no cosine, whatever the rounding says.
  const [sin, cos] = [Math.abs(Math.sin(angle)), degrees % 180 === 90 ? 0 : Math.abs(Math.cos(angle))];
  const turned = { width: width * cos + height * sin, height: width * sin + height * cos };
  return { left: left + (width - turned.width) / 2, top: top + (height - turned.height) / 2, ...turned };
}

/** The nearest place at which the whole object, as it is seen, stands on the canvas. One too large stands at the left or top edge. */
export function clampItemToCanvas(box: Box, degrees: number, canvas: Size): Place {
  const seen = turnedBox(box, degrees);
  const { dx, dy } = clampShift(seen, { dx: 0, dy: 0 }, canvas);
  return { left: box.left + dx, top: box.top + dy };
}

/** As much of a shift as keeps an outline on the canvas with its shape. */
export function clampPointsOffset(points: readonly Point[], shift: Shift, canvas: Size): Shift {
  return points.length === 0 ? shift : clampShift(pointsBox(points), shift, canvas);
}

/** How far boxes can move together and all stay on the canvas; none when no movement brings all of them there. */
export function commonLimit(boxes: readonly Box[], canvas: Size): ShiftLimit | undefined {
  const limit = {
    minDx: Math.max(...boxes.map(({ left }) => -left)),
    maxDx: Math.min(...boxes.map(({ left, width }) => canvas.width - width - left)),
    minDy: Math.max(...boxes.map(({ top }) => -top)),
    maxDy: Math.min(...boxes.map(({ top, height }) => canvas.height - height - top)),
  };
  return limit.minDx > limit.maxDx || limit.minDy > limit.maxDy ? undefined : limit;
}

export function limitShift({ dx, dy }: Shift, limit: ShiftLimit | undefined): Shift {
  if (limit === undefined) return { dx, dy };
  return { dx: clamp(dx, limit.minDx, limit.maxDx), dy: clamp(dy, limit.minDy, limit.maxDy) };
}

const STANDARD: Readonly<Record<TextItem["kind"], Size>> = {
  title: { width: 180, height: 42 },
  text: { width: 260, height: 92 },
  okugaki: { width: 360, height: 110 },
  sticky: { width: 150, height: 92 },
};

function clampShift(box: Box, { dx, dy }: Shift, canvas: Size): Shift {
  return {
    dx: Math.max(-box.left, Math.min(dx, canvas.width - box.width - box.left)),
    dy: Math.max(-box.top, Math.min(dy, canvas.height - box.height - box.top)),
  };
}
