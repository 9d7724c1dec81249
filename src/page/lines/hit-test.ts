import { clamp } from "../base/numbers";
import type { Point } from "../base/paper-geometry";
import type { LineEnd, RelationshipLine } from "./line";

/** What a press takes: a line at one of its segments or, with `end`, the gap between that end and its card. */
export interface LineHit {
  readonly line: RelationshipLine;
  /** The direction of the segment. */
  readonly axis?: "horizontal" | "vertical";
  readonly end?: LineEnd;
}

/** Where a press looks for lines. */
interface PressPlace {
  /** In canvas px. */
  readonly point: Point;
  readonly zoom: number;
  /** The line in whose band the pointer is. */
  readonly under?: RelationshipLine;
  readonly selected?: RelationshipLine;
}

/** So near to the end of a line, in canvas px, a press takes the gap there. */
const RELATIONSHIP_GAP_HANDLE_PX = 14;

/** The nearest end whose gap can be dragged. Where several lines begin, it is that of the selected one. */
export function findLineEnd(lines: readonly RelationshipLine[], { point, selected }: PressPlace): LineHit | undefined {
  let best: LineHit | undefined;
  let least = RELATIONSHIP_GAP_HANDLE_PX;
  for (const line of lines) {
    for (const end of ["start", "end"] as const) {
      if (line.gaps[end] === undefined) continue;
      const { x, y } = line.points.at(end === "start" ? 0 : -1)!;
      const distance = Math.hypot(point.x - x, point.y - y);
      if (distance > least || (distance === least && best !== undefined && line.key !== selected?.key)) continue;
      best = { line, end };
      least = distance;
    }
  }
  return best;
}

/** What one line is ahead of another, in window px. */
const AHEAD = { horizontal: 10, under: 2, selected: 3 };
/** Two lines are equally near up to this difference; then a horizontal one wins. */
const TOLERANCE = 0.25;
/** The lines of a very small chart stay apart from each other. */
const LEAST_ZOOM = 0.25;

/**
 * The line that a press on free canvas means, hidden or not: the nearest one within reach, else the one in whose band the
 * press is.
 */
export function findLineNear(
  lines: readonly RelationshipLine[],
  { point, zoom, under, selected }: PressPlace,
): LineHit | undefined {
  let best: LineHit | undefined;
  let bestScore = 0;
  for (const line of lines) {
    const nearest = nearestSegment(line, point);
    if (nearest === undefined) continue;
    const { axis } = nearest;
    const distance = nearest.distance * Math.max(LEAST_ZOOM, zoom);
    if (distance > reachOf(line, axis)) continue;
    let score = distance;
    if (axis === "horizontal") score -= AHEAD.horizontal;
    if (line.group === under?.group) score -= AHEAD.under;
    if (line.group === selected?.group) score -= AHEAD.selected;
    const isBetter =
      best === undefined ||
      score < bestScore - TOLERANCE ||
      (score <= bestScore + TOLERANCE && axis === "horizontal" && best.line.axis !== "horizontal");
    if (!isBetter) continue;
    best = { line, axis };
    bestScore = score;
  }
  return best ?? (under && { line: under, axis: nearestSegment(under, point)?.axis });
}

/** In window px. */
function reachOf({ key }: RelationshipLine, axis: "horizontal" | "vertical"): number {
  if (key.startsWith("marriage:")) return 76;
  return axis === "horizontal" ? 56 : 34;
}

interface NearSegment {
  readonly axis: "horizontal" | "vertical";
  readonly distance: number;
}

/** The first of equally near ones. None for a line without length. */
function nearestSegment({ points }: RelationshipLine, point: Point): NearSegment | undefined {
  let nearest: NearSegment | undefined;
  for (const [place, from] of points.entries()) {
    const to = points[place + 1];
    if (to === undefined || (from.x === to.x && from.y === to.y)) continue;
    const distance = distanceToSegment(point, from, to);
    if (nearest !== undefined && distance >= nearest.distance) continue;
    nearest = { axis: Math.abs(to.x - from.x) >= Math.abs(to.y - from.y) ? "horizontal" : "vertical", distance };
  }
  return nearest;
}

function distanceToSegment({ x, y }: Point, from: Point, to: Point): number {
  const [dx, dy] = [to.x - from.x, to.y - from.y];
  const part = clamp(((x - from.x) * dx + (y - from.y) * dy) / (dx * dx + dy * dy), 0, 1);
  return Math.hypot(x - from.x - part * dx, y - from.y - part * dy);
}
