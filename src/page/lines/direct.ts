/*
 * Works out the course of each line between a single parent and a child, including where it may be
 * dragged to. A child is matched first with the course for children on the right, then with the
 * one for children above, and otherwise gets a line of its own between the facing edges. The shape
 * functions return points and a shift; `directLines` adds key, class and the gaps measured at the
 * finished ends. Courses are planned elsewhere for the whole family, so lines of one bracket share
 * their upright.
 */
import { clamp } from "../base/numbers";
import { PITCH_X, PITCH_Y, type Point } from "../base/paper-geometry";
import type { RelationshipLayout } from "../document/types";
import type { BoxOf, CardBox } from "./card-box";
import { aboveKey, bracketShift, type Family, isOnTheRight, isStraightAbove, type Leaf } from "./courses/family";
import { cardMiddle, gapAt, isWithin, placeOnSheet } from "./courses/gaps";
import { horizontal, kindClass, linePart, type RelationshipLine, vertical } from "./line";
import type { PlannedChild, SingleParentPlan } from "./plan";
import {
  gapsBetween,
  gapToCard,
  gapWithin,
  LEAST_SEGMENT,
  lineOffset,
  pixelAlignCoordinate,
  shiftFrom,
} from "./shifts";

/**
 * The lines from one parent to the children whom no couple shares. Those to children on the right bend at one x and look
 * like a bracket, unless there is a single child, beside the parent. A child above is reached from the left.
 */
export function directLines(
  { parentId, bracketKey, children }: SingleParentPlan,
  courseOf: (key: string) => Family | undefined,
  boxOf: BoxOf,
  layout: RelationshipLayout,
): RelationshipLine[] {
  const parent = boxOf(parentId);
  // Either course may be undefined; its children then fall through to `ownShape`.
  const onTheRight = courseOf(bracketKey);
  const above = courseOf(aboveKey(bracketKey));
  const shapeOf = ({ id, key }: PlannedChild): Shape => {
    const ends: Ends = {
      parent,
      child: boxOf(id),
      startGap: gapToCard(layout, key, "start"),
      endGap: gapToCard(layout, key, "end"),
    };
    // Needs a leaf for each child that passes the matching test below. The courses must therefore
    // sort children by the same tests.
    const leafIn = (course: Family) => course.leaves.find((leaf) => leaf.childId === id)!;
    if (onTheRight !== undefined && isOnTheRight(parent, ends.child)) {
      return bracketShape(ends, onTheRight, leafIn(onTheRight), key, layout);
    }
    if (above !== undefined && isStraightAbove(parent, ends.child)) {
      return shapeFromBelow(ends, above, leafIn(above), key, layout);
    }
    return ownShape(ends, key, layout);
  };
  return children.map((child) => {
    const classes = [kindClass(child.isAdopted)];
    const shape = shapeOf(child);
    // Measured on the finished points and not taken from the layout, because a shape may shorten a
    // gap that does not fit.
    const gaps = { start: gapBeside(parent, shape.points[0]!), end: gapBeside(boxOf(child.id), shape.points.at(-1)!) };
    return linePart({ key: child.key, classes, gaps, ...shape });
  });
}

/** How far a line ends from the edge of a card. */
function gapBeside({ left, top, right, bottom }: CardBox, { x, y }: Point): number {
  // A distance is positive only on the side where the point lies outside. For a right edge at 100
  // and a point at x 104, level with the card, the result is 4; a point inside the card gives 0.
  const edges = [left - x, x - right, top - y, y - bottom];
  return Math.max(0, ...edges.map(pixelAlignCoordinate));
}

interface Ends {
  readonly parent: CardBox;
  readonly child: CardBox;
  readonly startGap: number;
  readonly endGap: number;
}

/**
 * What the shape functions decide. `shift` tells what a drag changes, `dragTarget` to which
 * bracket the line belongs.
 */
type Shape = Pick<RelationshipLine, "points" | "axis" | "shift"> & Partial<Pick<RelationshipLine, "dragTarget">>;

/** A child beside the parent keeps a straight line, which the bracket does not move. Alone, it moves up and down. */
function bracketShape(
  { parent, child, startGap, endGap }: Ends,
  course: Family,
  leaf: Leaf,
  key: string,
  layout: RelationshipLayout,
): Shape {
  const { x, stem, leaves } = course;
  const childX = pixelAlignCoordinate(child.left);
  // A leaf at the height of the stem needs no upright, unless it has a detour to make.
  const isStraight = leaf.y === stem.y && leaf.detour === undefined;
  // On a straight line both gaps share one stretch, so they are fitted together. A bent line has
  // an upright between its ends and takes each gap as stored.
  const [start, end] = isStraight ? gapsBetween(childX - stem.x, startGap, endGap) : [startGap, endGap];
  const [startX, endX] = [stem.x + start, childX - end];
  if (isStraight && leaves.length === 1) {
    // Held between the child's top and bottom, so that a stem above or below the card still gives
    // a line that meets it.
    const heightAt = (stemY: number) => pixelAlignCoordinate(clamp(stemY, child.top, child.bottom));
    const usualY = heightAt(stem.usualY);
    const value = shiftFrom(usualY, heightAt(stem.y), lineOffset(layout, key).dy);
    return {
      ...horizontal(startX, usualY + value, endX),
      shift: { key, field: "dy", value, min: -Infinity, max: Infinity },
    };
  }
  const { key: dragTarget } = course;
  // With other leaves in the bracket, this line gets no shift of its own, since moving it would
  // tear it off the common stem.
  if (isStraight) return { ...horizontal(startX, stem.y, endX), dragTarget };
  // The start stays at least `LEAST_SEGMENT` left of the upright, however wide the gap at the
  // parent is.
  const from = { x: Math.min(startX, x - LEAST_SEGMENT), y: stem.y };
  // The range comes from all leaves, as the shift is stored under the bracket's key and moves the
  // one upright of them all.
  const { usualX, min, max } = bracketShift(parent, leaves, dragTarget, layout);
  const value = x - usualX;
  return {
    points: bentCourse(from, x, leaf, endX),
    dragTarget,
    shift: { key: dragTarget, field: "elbowDx", value, min: Math.min(min, value), max: Math.max(max, value) },
  };
}

/** The line leaves the parent at the top and runs past the cards above on their left. */
function shapeFromBelow(
  { parent, child, startGap, endGap }: Ends,
  { x, usualX, stem }: Family,
  leaf: Leaf,
  key: string,
  layout: RelationshipLayout,
): Shape {
  // The shift counts from the usual x only where `gapAt` finds a gap for it; otherwise it counts
  // from the x that the course was given.
  const withoutGap = gapAt(usualX, PITCH_X) === undefined ? x : usualX;
  const value = shiftFrom(withoutGap, x, lineOffset(layout, key).elbowDx);
  const top = pixelAlignCoordinate(parent.top);
  // The line runs upwards, so a larger gap means a smaller y. `Math.max` keeps the start from
  // passing the height of the stem, where the line turns.
  const start = { x: stem.x, y: Math.max(stem.y, top - gapWithin(top - stem.y, startGap)) };
  const endX = pixelAlignCoordinate(child.left) - endGap;
  // The start is put before the corner at the stem, which makes one upright piece out of the card
  // before the line goes level.
  return {
    points: [start, ...bentCourse({ x: stem.x, y: stem.y }, withoutGap + value, leaf, endX)],
    shift: { key, field: "elbowDx", value, min: -Infinity, max: Infinity },
  };
}

/** Level to the upright, and from there to the child. */
function bentCourse(from: Point, x: number, { y, detour }: Leaf, endX: number): readonly Point[] {
  // The last piece keeps its least length even if the child's edge or its gap leaves less room;
  // the end then moves to the right.
  if (detour === undefined) return acrossAt(x, from, { x: Math.max(endX, x + LEAST_SEGMENT), y });
  const to = { x: Math.max(endX, detour.x + LEAST_SEGMENT), y };
  // With a detour the line changes its upright: along x to the height of the detour, across to
  // `detour.x`, then on to the height of the leaf.
  return [...acrossAt(x, from, { x: detour.x, y: detour.y }), { x: detour.x, y }, to];
}

/** Between the edges that face each other. */
function ownShape(ends: Ends, key: string, layout: RelationshipLayout): Shape {
  const { from, to, isUpright } = facingPoints(ends);
  const { dx, dy, elbowDx } = lineOffset(layout, key);
  const free = { key, min: -Infinity, max: Infinity };
  // Level ends come first, then ends at the same x; each gives one straight piece that moves at
  // right angles to itself. Only what is left needs a bend.
  if (from.y === to.y) {
    const usualY = pixelAlignCoordinate(ends.parent.cy);
    const value = shiftFrom(usualY, from.y, dy);
    return { ...horizontal(from.x, usualY + value, to.x), shift: { ...free, field: "dy", value } };
  }
  if (from.x === to.x) {
    const usualX = pixelAlignCoordinate(ends.parent.cx);
    const value = shiftFrom(usualX, from.x, dx);
    return { ...vertical(usualX + value, from.y, to.y), shift: { ...free, field: "dx", value } };
  }
  // This shape has no `shift`, so a drag on it leaves the layout as it is unless it takes one of
  // the gaps.
  if (isUpright) {
    const y = placeOnSheet(pixelAlignCoordinate((from.y + to.y) / 2), PITCH_Y, isWithin(from.y, to.y));
    return { points: [from, { x: from.x, y }, { x: to.x, y }, to] };
  }
  const usualX = pixelAlignCoordinate((from.x + to.x) / 2);
  // The stored `elbowDx` is applied to the middle between the ends, after the usual x was looked
  // for on the sheet within those ends.
  const value = shiftFrom(usualX, placeOnSheet(usualX, PITCH_X, isWithin(from.x, to.x)), elbowDx);
  return { points: acrossAt(usualX + value, from, to), shift: { ...free, field: "elbowDx", value } };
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

/** Where the line leaves the parent and meets a child who stands on the left or below. Cards that overlap are joined from middle to middle. */
function facingPoints({ parent, child, startGap, endGap }: Ends): Facing {
  const { x: startX, y: startY } = cardMiddle(parent);
  const { x: endX, y: endY } = cardMiddle(child);
  // `way` turns the distance positive in both directions. With the parent's edge at 500, the
  // child's at 300, `way` -1 and gaps of 4, the length is 200 and the ends are 496 and 304.
  const between = (parentEdge: number, childEdge: number, way: 1 | -1) => {
    const [start, end] = gapsBetween(way * (childEdge - parentEdge), startGap, endGap);
    return [parentEdge + way * start, childEdge - way * end] as const;
  };
  // Sides are tried before the vertical case, so a child both to the right and below is joined to
  // the parent's right edge.
  if (child.left >= parent.right) {
    const [fromX, toX] = between(pixelAlignCoordinate(parent.right), pixelAlignCoordinate(child.left), 1);
    return { from: { x: fromX, y: startY }, to: { x: toX, y: endY } };
  }
  if (parent.left >= child.right) {
    const [fromX, toX] = between(pixelAlignCoordinate(parent.left), pixelAlignCoordinate(child.right), -1);
    return { from: { x: fromX, y: startY }, to: { x: toX, y: endY } };
  }
  if (child.top >= parent.bottom) {
    const [fromY, toY] = between(pixelAlignCoordinate(parent.bottom), pixelAlignCoordinate(child.top), 1);
    return { from: { x: startX, y: fromY }, to: { x: endX, y: toY }, isUpright: true };
  }
  return { from: { x: startX, y: startY }, to: { x: endX, y: endY } };
}
