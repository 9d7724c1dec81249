import { clamp } from "../base/numbers";
import type { RelationshipLayout } from "../document/types";
import type { BoxOf, CardBox } from "./card-box";
import { horizontal, kindClass, type LineShift, linePart, type RelationshipLine, vertical } from "./line";
import { type MarriageShape, marriageShape } from "./marriages";
import type { BundlePlan, PlannedChild } from "./plan";
import { getCardEdgeConnectionGapPx, lineOffset, pixelAlignCoordinate } from "./shifts";

/** A trunk stands this far left of the first child's middle, and of its card. */
const BRANCH_LENGTH = 118;
const CHILD_CLEARANCE = 20;
/** A moved trunk keeps this distance from the marriage and from the first child. */
const TRUNK_CLEARANCE = 18;
/** Between the trunks of two couples that share a person. */
const TRUNK_SPACING = 12;

/**
 * The lines from a couple to its common children: a stem from the marriage to a trunk, and a leaf to each child. Until
 * the user moves it, the trunk stands `automaticShift` away from its usual place.
 */
export function bundleLines(
  { key, marriage, children }: BundlePlan,
  boxOf: BoxOf,
  layout: RelationshipLayout,
  automaticShift: number,
): RelationshipLine[] {
  const couple = marriageShape(marriage, boxOf, layout);
  const joined = children
    .map((child) => ({ ...child, box: boxOf(child.id) }))
    .sort((a, b) => a.box.cy - b.box.cy || a.box.cx - b.box.cx);
  const trunk = trunkOf(key, couple, joined, layout, automaticShift);
  const [child, ...others] = joined;
  return child !== undefined && others.length === 0
    ? singleChildLines(key, couple, child, trunk, layout)
    : siblingLines(key, couple, joined, trunk, layout);
}

/** Couples that share a person get trunks side by side, or half-siblings would look like full ones. */
export function automaticTrunkShifts(
  bundles: readonly BundlePlan[],
  { bundleHorizontalOffsets }: RelationshipLayout,
): ReadonlyMap<BundlePlan, number> {
  const taken = new Map<string, number[]>();
  const shifts = new Map<BundlePlan, number>();
  for (const bundle of bundles.toSorted((a, b) => Number(a.marriage.isFormer) - Number(b.marriage.isFormer))) {
    const parents = [bundle.marriage.a, bundle.marriage.b];
    const others = parents.flatMap((id) => taken.get(id) ?? []);
    let shift = 0;
    while (others.includes(shift)) shift -= TRUNK_SPACING;
    shifts.set(bundle, shift);
    const actual = bundleHorizontalOffsets[bundle.key] ?? shift;
    for (const id of parents) taken.set(id, [...(taken.get(id) ?? []), actual]);
  }
  return shifts;
}

interface JoinedChild extends PlannedChild {
  readonly box: CardBox;
}

interface Trunk {
  readonly x: number;
  /** Where the stem leaves the marriage: at its outer line. */
  readonly stemX: number;
  readonly shift: LineShift;
}

function trunkOf(
  key: string,
  { primaryX, secondaryX }: MarriageShape,
  children: readonly JoinedChild[],
  { bundleHorizontalOffsets }: RelationshipLayout,
  automaticShift: number,
): Trunk {
  const firstLeft = Math.min(...children.map(({ box }) => box.left));
  const firstMiddle = Math.min(...children.map(({ box }) => box.cx));
  const usualX = pixelAlignCoordinate(Math.min(firstMiddle - BRANCH_LENGTH, firstLeft - CHILD_CLEARANCE));
  const marriageX = pixelAlignCoordinate((primaryX + secondaryX) / 2);
  const max = pixelAlignCoordinate(firstLeft - TRUNK_CLEARANCE) - usualX;
  const min = Math.min(max, marriageX + TRUNK_CLEARANCE - usualX);
  const value = bundleHorizontalOffsets[key] ?? Math.max(automaticShift, Math.min(0, min));
  const x = pixelAlignCoordinate(usualX + value);
  return {
    x,
    stemX: x >= marriageX ? secondaryX : primaryX,
    shift: { key, field: "trunk", value, min, max },
  };
}

/** The stem moves along the marriage, and the leaf goes straight on from it where that meets the child's card. */
function singleChildLines(
  key: string,
  { startY, endY }: MarriageShape,
  child: JoinedChild,
  trunk: Trunk,
  layout: RelationshipLayout,
): RelationshipLine[] {
  const stemKey = `${key}:single-stem`;
  const middle = pixelAlignCoordinate((startY + endY) / 2);
  const min = Math.min(startY, endY) - middle;
  const max = Math.max(startY, endY) - middle;
  const stemShift = clamp(lineOffset(layout, stemKey).dy, min, max);
  const stemY = middle + stemShift;

  const { top, bottom, cy } = child.box;
  const meetsCard = stemY >= pixelAlignCoordinate(top) && stemY <= pixelAlignCoordinate(bottom);
  const leaf = leafShape(child, meetsCard ? stemY : pixelAlignCoordinate(cy), layout);

  const kind = kindClass(child.isAdopted);
  const fixed = [kind, "single-child-fixed"];
  return [
    linePart({
      key: stemKey,
      group: key,
      ...horizontal(trunk.stemX, stemY, trunk.x),
      classes: [kind, "single-child-stem"],
      shift: { key: stemKey, field: "dy", value: stemShift, min, max },
    }),
    linePart({
      key: `${key}:single-trunk`,
      group: key,
      ...vertical(trunk.x, stemY, leaf.y),
      classes: fixed,
      shift: trunk.shift,
    }),
    { ...leafLine(child, leaf, trunk, layout), group: key, classes: fixed },
  ];
}

/** The trunk reaches from the stem to every leaf. */
function siblingLines(
  key: string,
  { startY, endY }: MarriageShape,
  children: readonly JoinedChild[],
  trunk: Trunk,
  layout: RelationshipLayout,
): RelationshipLine[] {
  const stemKey = `${key}:stem`;
  const stemShift = lineOffset(layout, stemKey).dy;
  const stemY = pixelAlignCoordinate((startY + endY) / 2) + stemShift;
  const leaves = children.map((child) => {
    return { child, shape: leafShape(child, pixelAlignCoordinate(child.box.cy), layout) };
  });
  const heights = [stemY, ...leaves.map(({ shape }) => shape.y)];
  const kind = kindClass(children.every((child) => child.isAdopted));
  return [
    linePart({
      key: stemKey,
      ...horizontal(trunk.stemX, stemY, trunk.x),
      classes: [kind],
      shift: { key: stemKey, field: "dy", value: stemShift, min: -Infinity, max: Infinity },
    }),
    linePart({
      key: `${key}:trunk`,
      ...vertical(trunk.x, Math.min(...heights), Math.max(...heights)),
      classes: [kind, "sibling-trunk"],
      shift: trunk.shift,
    }),
    ...leaves.map(({ child, shape }) => leafLine(child, shape, trunk, layout)),
  ];
}

interface LeafShape {
  readonly y: number;
  readonly shift: LineShift;
}

/** Wherever the user moves it, a leaf ends at its child's card. `usualY` lies on that card. */
function leafShape({ key, box }: JoinedChild, usualY: number, layout: RelationshipLayout): LeafShape {
  const half = box.height / 2;
  const fromMiddle = usualY - pixelAlignCoordinate(box.cy);
  const min = -pixelAlignCoordinate(half) - fromMiddle;
  const max = pixelAlignCoordinate(half) - fromMiddle;
  const value = clamp(lineOffset(layout, key).dy, min, max);
  const y = pixelAlignCoordinate(usualY + clamp(value, -half - fromMiddle, half - fromMiddle));
  return { y, shift: { key, field: "dy", value, min, max } };
}

function leafLine(
  { key, box, isAdopted }: JoinedChild,
  { y, shift }: LeafShape,
  trunk: Trunk,
  layout: RelationshipLayout,
): RelationshipLine {
  const cardX = pixelAlignCoordinate(box.left) - getCardEdgeConnectionGapPx(layout, key, "end");
  return linePart({ key, ...horizontal(trunk.x, y, cardX), classes: [kindClass(isAdopted)], shift, gaps: ["end"] });
}
