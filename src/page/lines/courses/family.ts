import { clamp } from "../../base/numbers";
import { PITCH_Y, type Point } from "../../base/paper-geometry";
import type { RelationshipLayout } from "../../document/types";
import type { BoxOf, CardBox } from "../card-box";

import type { MarriageShape } from "../marriages";
import type { BundlePlan, PlannedChild, SingleParentPlan } from "../plan";
import { lineOffset, pixelAlignCoordinate, shiftFrom } from "../shifts";
import type { Field } from "./field";
import { cardMiddle, isWithin, placeOnSheet } from "./gaps";

/**
 * One couple's common children, or one single parent's, whose lines look for their places: a stem from the parents, an
 * upright, and a leaf to each child. Each step reads what the steps before have found.
 */
export interface Family {
  /** Of the couple's lines or of the single parent's bracket. */
  readonly key: string;
  /** Of two uprights that could change places, the one with the lower rank stands nearer to the children. */
  readonly rank: 0 | 1 | 2;
  /** Where the stem begins. It runs level to the upright, at `usualY` if no gap between two sheets is there. */
  readonly stem: Point & { readonly usualY: number };
  /** The parents' cards reach so far to the right. */
  readonly parentsRight: number;
  /** Of the double line in which the stem begins. */
  readonly marriageKey?: string;
  /** Where the upright stands by itself, with nothing in its way. */
  readonly usualX: number;
  x: number;
  /** Where the user put the upright. It makes way only for what would hide it. */
  readonly fixedX?: number;
  readonly leaves: readonly Leaf[];
}

export interface Leaf {
  readonly childId: string;
  readonly box: CardBox;
  /** What the user moved it up or down. */
  readonly dy: number;
  /** It goes straight on from a stem that meets the child's card, or misses it by so little. Other leaves never do. */
  readonly straightWithin?: number;
  /** The part of the card's edge that it has for itself. */
  band: Readonly<{ top: number; bottom: number }>;
  /** The height at which it meets the child's card when the user has not moved it, and from which a move counts. */
  y: number;
  usualY: number;
  /** Past what is in its way it runs at another height, to an upright of its own. */
  detour?: { x: number; readonly y: number };
}

/** An upright stands this far left of the first child's middle, and of its card. */
const BRANCH_LENGTH = 118;
export const CHILD_CLEARANCE = 20;
/** An upright that cannot stand in its usual place keeps so far from the cards on its left. */
export const LEFT_CLEARANCE = 16;
/** and, where there is little room, at least so far from those on both sides: on its left another line may begin. */
export const LEAST_CLEARANCE = 10;
/** A moved stem keeps so far from the ends of the marriage line. */
const STEM_CLEARANCE = 6;
/** A parent's middle may lie so far above or below a child for a straight line. */
const BESIDE_TOLERANCE = 4;
/** Below a card that stands above the parent's, the line runs at most so far from the parent. */
const MOST_ABOVE_PARENT = 22;

export function coupleFamily(
  { key, marriage, children }: BundlePlan,
  shape: MarriageShape,
  boxOf: BoxOf,
  layout: RelationshipLayout,
): Family {
  const isOnlyChild = children.length === 1;
  const leaves = children.map((child) =>
    leafOf(child, boxOf, lineOffset(layout, child.key).dy, isOnlyChild ? 0 : undefined),
  );
  const firstMiddle = Math.min(...leaves.map(({ box }) => box.cx));
  const usualX = pixelAlignCoordinate(Math.min(firstMiddle - BRANCH_LENGTH, firstLeft(leaves) - CHILD_CLEARANCE));
  const stored = layout.bundleHorizontalOffsets[key];
  const { y, usualY } = coupleStem(key, shape, isOnlyChild, layout);
  const x = pixelAlignCoordinate(usualX + (stored ?? 0));
  return {
    key,
    rank: marriage.isFormer ? 1 : 0,
    stem: { x: pixelAlignCoordinate((shape.primaryX + shape.secondaryX) / 2), y, usualY },
    parentsRight: Math.max(boxOf(marriage.a).right, boxOf(marriage.b).right),
    marriageKey: marriage.key,
    usualX,
    x,
    fixedX: stored === undefined ? undefined : x,
    leaves,
  };
}

/** Where the stem leaves the double line. It moves along the marriage, and would come from one parent alone at its ends. */
export function coupleStem(
  bundleKey: string,
  { startY, endY, stemY, usualStemY }: MarriageShape,
  isOnlyChild: boolean,
  layout: RelationshipLayout,
) {
  const key = `${bundleKey}:${isOnlyChild ? "single-stem" : "stem"}`;
  const [top, bottom] = [Math.min(startY, endY), Math.max(startY, endY)];
  // Where a card stands across the marriage, the usual place can lie beyond its ends, but an only child's stem stays.
  const usual = isOnlyChild ? clamp(usualStemY, top, bottom) : usualStemY;
  const min = Math.min(top + STEM_CLEARANCE, usual) - usualStemY;
  const max = Math.max(bottom - STEM_CLEARANCE, usual) - usualStemY;
  const stored = clamp(lineOffset(layout, key).dy, min, max);
  const shift = { key, field: "dy", value: shiftFrom(usualStemY, stemY, stored), min, max } as const;
  return { y: usualStemY + shift.value, usualY: usualStemY + stored, shift };
}

/** What becomes of the children of a single parent: those on the right, those above, and those whom no upright reaches. */
export function singleParentFamilies(
  { parentId, bracketKey, children }: SingleParentPlan,
  boxOf: BoxOf,
  layout: RelationshipLayout,
  cards: Field<CardBox>,
): readonly Family[] {
  const parent = boxOf(parentId);
  const families: Family[] = [];
  const onTheRight = children.filter(({ id }) => isOnTheRight(parent, boxOf(id)));
  if (onTheRight.length > 0) {
    const leaves = onTheRight.map((child) => leafOf(child, boxOf, 0, BESIDE_TOLERANCE));
    const { usualX, value } = bracketShift(parent, leaves, bracketKey, layout);
    const usualY = pixelAlignCoordinate(parent.cy);
    const isMoved = onTheRight.length === 1 && lineOffset(layout, onTheRight[0]!.key).dy !== 0;
    families.push({
      key: bracketKey,
      rank: 2,
      stem: { x: pixelAlignCoordinate(parent.right), y: isMoved ? usualY : cardMiddle(parent).y, usualY },
      parentsRight: parent.right,
      usualX,
      x: usualX + value,
      fixedX: value !== 0 && value === lineOffset(layout, bracketKey).elbowDx ? usualX + value : undefined,
      leaves,
    });
  }
  const above = children.filter(({ id }) => isStraightAbove(parent, boxOf(id)));
  if (above.length > 0) {
    const leaves = above.map((child) => leafOf(child, boxOf, 0));
    const x = pixelAlignCoordinate(firstLeft(leaves) - CHILD_CLEARANCE);
    const { left, right, top } = parent;
    const next = Math.max(
      top - 2 * MOST_ABOVE_PARENT,
      ...cards
        .in({ left, right, top: top - 2 * MOST_ABOVE_PARENT, bottom: top })
        .map((card) => Math.min(top, card.bottom)),
    );
    const usualY = pixelAlignCoordinate((top + next) / 2);
    const y = placeOnSheet(usualY, PITCH_Y, isWithin(next, top));
    families.push({
      key: aboveKey(bracketKey),
      rank: 2,
      stem: { x: cardMiddle(parent).x, y, usualY },
      parentsRight: parent.right,
      usualX: x,
      x,
      leaves,
    });
  }
  return families;
}

/** Names the lines from a parent to children who stand above; nothing is stored under it. */
export function aboveKey(bracketKey: string): string {
  return `${bracketKey}:above`;
}

/** A moved bracket keeps this distance from the parent and from the first child. */
const SINGLE_PARENT_BRACKET_MIN_SEGMENT_PX = 24;

/** The usual place of a bracket is halfway between the parent and the first child. */
export function bracketShift(
  parent: CardBox,
  leaves: readonly Pick<Leaf, "box">[],
  key: string,
  layout: RelationshipLayout,
) {
  const from = pixelAlignCoordinate(parent.right);
  const to = pixelAlignCoordinate(firstLeft(leaves));
  const usualX = pixelAlignCoordinate((from + to) / 2);
  const min = Math.min(0, from + SINGLE_PARENT_BRACKET_MIN_SEGMENT_PX - usualX);
  const max = Math.max(0, to - SINGLE_PARENT_BRACKET_MIN_SEGMENT_PX - usualX);
  return { usualX, key, field: "elbowDx", value: clamp(lineOffset(layout, key).elbowDx, min, max), min, max } as const;
}

export function isOnTheRight(parent: CardBox, child: CardBox): boolean {
  return child.left >= pixelAlignCoordinate(parent.right) + 2;
}

export function isStraightAbove(parent: CardBox, child: CardBox): boolean {
  return parent.top >= child.bottom && parent.left < child.right && child.left < parent.right;
}

export function firstLeft(leaves: readonly Pick<Leaf, "box">[]): number {
  return Math.min(...leaves.map(({ box }) => box.left));
}

/** The height at which a leaf meets the child when the user has moved it by `dy`, anywhere on the card. */
export function movedLeaf({ box, y, usualY, dy }: Pick<Leaf, "box" | "y" | "usualY" | "dy">) {
  const half = box.height / 2;
  const fromMiddle = usualY - pixelAlignCoordinate(box.cy);
  const min = -pixelAlignCoordinate(half) - fromMiddle;
  const max = pixelAlignCoordinate(half) - fromMiddle;
  const value = shiftFrom(usualY, y, clamp(dy, min, max));
  return { y: pixelAlignCoordinate(usualY + clamp(value, -half - fromMiddle, half - fromMiddle)), value, min, max };
}

/** Where a leaf begins, at the upright. */
export function leafStart(leaf: Leaf): number {
  return leaf.detour?.y ?? movedLeaf(leaf).y;
}

function leafOf({ id }: PlannedChild, boxOf: BoxOf, dy: number, straightWithin?: number): Leaf {
  const box = boxOf(id);
  const y = pixelAlignCoordinate(box.cy);
  return { childId: id, box, dy, straightWithin, y, usualY: y, band: box };
}
