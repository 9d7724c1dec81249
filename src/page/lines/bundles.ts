/*
 * Turns one couple's course, whose places are already settled, into drawable lines: a level stem
 * out of the marriage, a vertical trunk, and a leaf to each child. Nothing is placed anew here.
 * Each line also carries a shift, which names the stored key and field behind its position, the
 * present value and the limits for moving it. An only child's lines differ in their keys and
 * classes and share one group.
 */
import type { Point } from "../base/paper-geometry";
import type { RelationshipLayout } from "../document/types";
import { coupleStem, type Family, firstLeft, type Leaf, leafStart, movedLeaf } from "./courses/family";
import { horizontal, kindClass, type LineShift, linePart, type RelationshipLine, vertical } from "./line";
import type { MarriageShape } from "./marriages";
import type { BundlePlan, PlannedChild } from "./plan";
import { gapToCard, gapWithin, pixelAlignCoordinate } from "./shifts";

/** A moved trunk keeps this distance from the marriage and from the first child. */
const TRUNK_CLEARANCE = 18;

/** The lines from a couple to its common children: a stem from the marriage to a trunk, and a leaf to each child. */
export function bundleLines(
  { key, children }: BundlePlan,
  course: Family,
  marriage: MarriageShape,
  layout: RelationshipLayout,
): RelationshipLine[] {
  // Children and leaves belong together by index, so they are paired before sorting. Sorted by
  // height, then from left to right.
  const leaves = children
    .map((child, place) => ({ child, leaf: course.leaves[place]! }))
    .sort((a, b) => a.leaf.box.cy - b.leaf.box.cy || a.leaf.box.cx - b.leaf.box.cx);
  const isOnlyChild = leaves.length === 1;
  const kind = kindClass(children.every((child) => child.isAdopted));
  const { x, stem } = course;
  const { shift } = coupleStem(key, marriage, isOnlyChild, layout);
  // The stem begins at the side of the double line that faces the trunk, so it does not cross the
  // space between the two strokes.
  const stemX = x >= stem.x ? marriage.secondaryX : marriage.primaryX;
  const heights = [stem.y, ...leaves.map(({ leaf }) => leafStart(leaf))];
  // With several children the trunk spans all heights: a stem at 100 and leaves at 40 and 160 give
  // 40 to 160. An only child's trunk runs from stem to leaf, even upwards.
  const trunk = isOnlyChild
    ? vertical(x, heights[0]!, heights[1]!)
    : vertical(x, Math.min(...heights), Math.max(...heights));
  const lines = [
    linePart({
      key: shift.key,
      ...horizontal(stemX, stem.y, x),
      classes: isOnlyChild ? [kind, "single-child-stem"] : [kind],
      shift,
    }),
    linePart({
      key: `${key}:${isOnlyChild ? "single-trunk" : "trunk"}`,
      ...trunk,
      classes: [kind, isOnlyChild ? "single-child-fixed" : "sibling-trunk"],
      shift: trunkShift(course),
    }),
    ...leaves.map(({ child, leaf }) => leafLine(child, leaf, x, layout)),
  ];
  if (!isOnlyChild) return lines;
  const [stemPart, ...fixed] = lines;
  return [
    { ...stemPart!, group: key },
    ...fixed.map((line) => ({ ...line, group: key, classes: [kind, "single-child-fixed"] })),
  ];
}

/** Between the marriage and the first child. Where the trunk stands by itself it may stay. */
function trunkShift({ key, x, usualX, stem, leaves }: Family): LineShift {
  // With the stem at 100, the first child at 300 and the usual place at 200, the limits are about
  // -82 and 82. A trunk that already stands outside them widens them to its own value, so min <=
  // value <= max holds.
  const value = x - usualX;
  const most = pixelAlignCoordinate(firstLeft(leaves) - TRUNK_CLEARANCE) - usualX;
  const least = Math.min(most, stem.x + TRUNK_CLEARANCE - usualX);
  return { key, field: "trunk", value, min: Math.min(least, value), max: Math.max(most, value) };
}

function leafLine(
  { key, isAdopted }: PlannedChild,
  leaf: Leaf,
  trunkX: number,
  layout: RelationshipLayout,
): RelationshipLine {
  const { y, value, min, max } = movedLeaf(leaf);
  const cardX = pixelAlignCoordinate(leaf.box.left);
  // After a detour the last stretch begins at the detour's own upright, so the gap has only that
  // length to fit in.
  const gap = gapWithin(cardX - (leaf.detour?.x ?? trunkX), gapToCard(layout, key, "end"));
  return linePart({
    key,
    ...leafCourse(leaf, trunkX, y, cardX - gap),
    classes: [kindClass(isAdopted)],
    shift: { key, field: "dy", value, min, max },
    gaps: { end: gap },
  });
}

function leafCourse(
  { detour }: Leaf,
  fromX: number,
  y: number,
  toX: number,
): Pick<RelationshipLine, "axis" | "points"> {
  if (detour === undefined) return horizontal(fromX, y, toX);
  // From a trunk at 200, a detour at (280, 50) and a card end at (296, 120) give (200, 50), (280,
  // 50), (280, 120), (296, 120).
  return { points: [{ x: fromX, y: detour.y }, ...detourPoints(detour, y), { x: toX, y }] };
}

/** The two corners of a detour that ends at this height. */
function detourPoints({ x, y }: Point, toY: number): readonly Point[] {
  return [
    { x, y },
    { x, y: toY },
  ];
}
