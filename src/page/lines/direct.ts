import { clamp } from "../base/numbers";
import type { Point } from "../base/paper-geometry";
import type { RelationshipLayout } from "../document/types";
import type { BoxOf, CardBox } from "./card-box";
import { horizontal, kindClass, type LineShift, linePart, type RelationshipLine, vertical } from "./line";
import type { SingleParentPlan } from "./plan";
import { getCardEdgeConnectionGapPx, lineOffset, pixelAlignCoordinate } from "./shifts";

/** A moved bracket keeps this distance from the parent and from the first child. */
const SINGLE_PARENT_BRACKET_MIN_SEGMENT_PX = 24;
/** What is left of a segment when the gap at its card would reach beyond the bend. */
const LEAST_SEGMENT = 4;
/** So far above or below a child the parent's middle may lie for a straight line. */
const BESIDE_TOLERANCE = 4;

/**
 * The lines from one parent to the children whom no couple shares. Those to children on the right bend at one x and look
 * like a bracket, unless there is a single child, beside the parent.
 */
export function directLines(
  { parentId, bracketKey, children }: SingleParentPlan,
  boxOf: BoxOf,
  layout: RelationshipLayout,
): RelationshipLine[] {
  const parent = boxOf(parentId);
  const onTheRight = children.map(({ id }) => boxOf(id)).filter((child) => isOnTheRight(parent, child));
  const [first, ...others] = onTheRight;
  const bracket =
    first !== undefined && (others.length > 0 || !isBeside(parent, first))
      ? bracketOf(parent, onTheRight, bracketKey, layout)
      : undefined;

  return children.map(({ id, key, isAdopted }) => {
    const ends: Ends = {
      parent,
      child: boxOf(id),
      startGap: getCardEdgeConnectionGapPx(layout, key, "start"),
      endGap: getCardEdgeConnectionGapPx(layout, key, "end"),
    };
    const shape =
      bracket !== undefined && isOnTheRight(parent, ends.child)
        ? { ...bracketShape(ends, bracket), dragTarget: bracketKey }
        : ownShape(ends, key, layout);
    return linePart({ key, classes: [kindClass(isAdopted)], gaps: ["start", "end"], ...shape });
  });
}

interface Ends {
  readonly parent: CardBox;
  readonly child: CardBox;
  readonly startGap: number;
  readonly endGap: number;
}

interface Bracket {
  readonly x: number;
  readonly shift: LineShift;
}

type Shape = Pick<RelationshipLine, "points" | "axis" | "shift">;

function isOnTheRight(parent: CardBox, child: CardBox): boolean {
  return child.left >= pixelAlignCoordinate(parent.right) + 2;
}

function isBeside(parent: CardBox, child: CardBox): boolean {
  const y = pixelAlignCoordinate(parent.cy);
  return (
    y >= pixelAlignCoordinate(child.top) - BESIDE_TOLERANCE &&
    y <= pixelAlignCoordinate(child.bottom) + BESIDE_TOLERANCE
  );
}

/** Its usual place is halfway between the parent and the first child. */
function bracketOf(parent: CardBox, children: readonly CardBox[], key: string, layout: RelationshipLayout): Bracket {
  const from = pixelAlignCoordinate(parent.right);
  const to = pixelAlignCoordinate(Math.min(...children.map((child) => child.left)));
  const usualX = pixelAlignCoordinate((from + to) / 2);
  const min = Math.min(0, from + SINGLE_PARENT_BRACKET_MIN_SEGMENT_PX - usualX);
  const max = Math.max(0, to - SINGLE_PARENT_BRACKET_MIN_SEGMENT_PX - usualX);
  const value = clamp(lineOffset(layout, key).elbowDx, min, max);
  return { x: usualX + value, shift: { key, field: "elbowDx", value, min, max } };
}

/** A child beside the parent keeps a straight line, which the bracket does not move. */
function bracketShape({ parent, child, startGap, endGap }: Ends, { x, shift }: Bracket): Shape {
  const startX = pixelAlignCoordinate(parent.right) + startGap;
  const endX = pixelAlignCoordinate(child.left) - endGap;
  const y = pixelAlignCoordinate(parent.cy);
  if (isBeside(parent, child)) return horizontal(startX, y, endX);
  const from = { x: Math.min(startX, x - LEAST_SEGMENT), y };
  const to = { x: Math.max(endX, x + LEAST_SEGMENT), y: pixelAlignCoordinate(child.cy) };
  return { points: acrossAt(x, from, to), shift };
}

/** Between the edges that face each other. */
function ownShape(ends: Ends, key: string, layout: RelationshipLayout): Shape {
  const { from, to, isUpright } = facingPoints(ends);
  const { dx, dy, elbowDx } = lineOffset(layout, key);
  const free = { key, min: -Infinity, max: Infinity };
  if (from.y === to.y) {
    return { ...horizontal(from.x, from.y + dy, to.x), shift: { ...free, field: "dy", value: dy } };
  }
  if (from.x === to.x) {
    return { ...vertical(from.x + dx, from.y, to.y), shift: { ...free, field: "dx", value: dx } };
  }
  if (isUpright) {
    const y = pixelAlignCoordinate((from.y + to.y) / 2);
    return { points: [from, { x: from.x, y }, { x: to.x, y }, to] };
  }
  const x = pixelAlignCoordinate((from.x + to.x) / 2) + elbowDx;
  return { points: acrossAt(x, from, to), shift: { ...free, field: "elbowDx", value: elbowDx } };
}

function acrossAt(x: number, from: Point, to: Point): readonly Point[] {
  return [from, { x, y: from.y }, { x, y: to.y }, to];
}

interface Facing {
  readonly from: Point;
  readonly to: Point;
  /** One card stands above the other. */
  readonly isUpright?: boolean;
}

/** Where the line leaves the parent and meets the child. Cards that overlap are joined from middle to middle. */
function facingPoints({ parent, child, startGap, endGap }: Ends): Facing {
  const [startX, startY] = [pixelAlignCoordinate(parent.cx), pixelAlignCoordinate(parent.cy)];
  const [endX, endY] = [pixelAlignCoordinate(child.cx), pixelAlignCoordinate(child.cy)];
  if (child.left >= parent.right) {
    const straightY = pixelAlignCoordinate(clamp(startY, child.top, child.bottom));
    const [fromY, toY] = isBeside(parent, child) ? [straightY, straightY] : [startY, endY];
    return {
      from: { x: pixelAlignCoordinate(parent.right) + startGap, y: fromY },
      to: { x: pixelAlignCoordinate(child.left) - endGap, y: toY },
    };
  }
  if (parent.left >= child.right) {
    return {
      from: { x: pixelAlignCoordinate(parent.left) - startGap, y: startY },
      to: { x: pixelAlignCoordinate(child.right) + endGap, y: endY },
    };
  }
  if (child.top >= parent.bottom) {
    return {
      from: { x: startX, y: pixelAlignCoordinate(parent.bottom) + startGap },
      to: { x: endX, y: pixelAlignCoordinate(child.top) - endGap },
      isUpright: true,
    };
  }
  if (parent.top >= child.bottom) {
    return {
      from: { x: startX, y: pixelAlignCoordinate(parent.top) - startGap },
      to: { x: endX, y: pixelAlignCoordinate(child.bottom) + endGap },
      isUpright: true,
    };
  }
  return { from: { x: startX, y: startY }, to: { x: endX, y: endY } };
}
