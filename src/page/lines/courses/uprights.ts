import { clamp } from "../../base/numbers";
import { PITCH_X } from "../../base/paper-geometry";
import type { CardBox } from "../card-box";
import { pixelAlignCoordinate } from "../shifts";
import type { Barrier } from "./detours";
import { type Family, firstLeft, LEAST_CLEARANCE, LEFT_CLEARANCE, type Leaf, leafStart, movedLeaf } from "./family";
import type { Field } from "./field";
import { gapAt, isWithin, LEAST_PAPER_EDGE, PAPER_EDGE, placeBesideGap, WHITE_EDGE } from "./gaps";

/** Between two uprights whose heights overlap, or almost do. */
const SPACING = 12;
const ALMOST = 8;
/** An upright that makes way keeps so far from the children on its right. */
const RIGHT_CLEARANCE = 12;
/** Farther left no card matters to an upright. */
const WIDTH_OF_GAP = 150;

/** Left of a column of cards, so many px are missing for the lines that stand there. */
export interface MissingRoom {
  /** Where the cards of the column begin. */
  readonly left: number;
  readonly px: number;
}

/** The upright part of a family's lines, or of a leaf's detour. */
interface Upright {
  readonly family: Family;
  /** With a detour, when the upright belongs to that. */
  readonly leaf?: Leaf;
  /** The height at which a line comes to it, from the left unless it says otherwise, and those at which lines go on. */
  readonly comesAt: number;
  readonly comesFromRight: boolean;
  readonly goesAt: readonly number[];
  readonly top: number;
  readonly bottom: number;
  /** Where it stands by itself, and where it does while no other is near: on a sheet. */
  readonly usualX: number;
  wantedX: number;
  readonly isFixed: boolean;
  readonly neighbours: Upright[];
  /** The cards on both sides reach so far. */
  leftEdge: number;
  rightEdge: number;
  /** Between them it can make way. */
  min: number;
  max: number;
  /** Place from the right. */
  rank: number;
  x: number;
}

/**
 * Moves uprights that would be taken for one, or that no sheet would show. Gives the room that is missing for that. Those
 * without it stand nearer to the cards on their right or, if that is not enough, to the edges of the sheets.
 */
export function spaceUprights(
  families: readonly Family[],
  cards: Field<CardBox>,
  marriages: Field<Barrier>,
): readonly MissingRoom[] {
  const all = families.flatMap(uprightsOf);
  joinNeighbours(all);
  const uprights = all.filter(({ neighbours, usualX }) => neighbours.length > 0 || gapAt(usualX, PITCH_X));
  for (const upright of uprights) findRoom(upright, cards, marriages);
  placeAll(uprights, PAPER_EDGE);
  const missing = uprights
    .filter(({ x, max }) => x > max)
    .map(({ x, max }) => ({ left: max + RIGHT_CLEARANCE, px: x - max }));
  placeAll(crowdedAmong(uprights), LEAST_PAPER_EDGE);
  for (const upright of uprights) {
    const { family, leaf, x } = upright;
    const within = Math.min(x, furthestRight(upright));
    if (leaf === undefined) family.x = within;
    else leaf.detour!.x = within;
  }
  return missing;
}

/** Those that found no room, and all that could make some for them: their neighbours, the neighbours of these and so on. */
function crowdedAmong(uprights: readonly Upright[]): readonly Upright[] {
  const crowded = new Set(uprights.filter((upright) => upright.x > furthestRight(upright)));
  for (const { neighbours } of crowded) for (const neighbour of neighbours) crowded.add(neighbour);
  return [...crowded];
}

/** Without room, one may stand nearer to the cards on its right than others do. */
function furthestRight({ max, rightEdge }: Upright): number {
  return Math.max(max, rightEdge - LEAST_CLEARANCE);
}

/** One that finds no room stands right of its `max`. */
function placeAll(uprights: readonly Upright[], paperEdge: number): void {
  for (const upright of uprights) setBounds(upright, paperEdge);
  const order = uprights.toSorted((a, b) => sideOf(b) - sideOf(a) || a.family.rank - b.family.rank);
  place(order, paperEdge);
  for (let round = 0; round < MOST_ROUNDS && improve(order, paperEdge); round += 1) place(order, paperEdge);
}

const MOST_ROUNDS = 8;

function uprightsOf(family: Family): readonly Upright[] {
  const { stem, x, leaves } = family;
  const isFixed = x === family.fixedX && gapAt(x, PITCH_X, WHITE_EDGE) === undefined;
  const uprights = [createUpright(family, undefined, x, stem.y, leaves.map(leafStart), isFixed)];
  for (const leaf of leaves) {
    const { detour } = leaf;
    if (detour === undefined) continue;
    uprights.push(createUpright(family, leaf, detour.x, detour.y, [movedLeaf(leaf).y], false));
  }
  return uprights;
}

function createUpright(
  family: Family,
  leaf: Leaf | undefined,
  x: number,
  comesAt: number,
  goesAt: readonly number[],
  isFixed: boolean,
): Upright {
  return {
    family,
    leaf,
    comesAt,
    comesFromRight: leaf === undefined && family.stem.x > x,
    goesAt,
    top: Math.min(comesAt, ...goesAt),
    bottom: Math.max(comesAt, ...goesAt),
    usualX: x,
    wantedX: x,
    isFixed,
    neighbours: [],
    leftEdge: x,
    rightEdge: x,
    min: x,
    max: x,
    rank: 0,
    x,
  };
}

/** Finds the cards between which an upright can make way. */
function findRoom(upright: Upright, cards: Field<CardBox>, marriages: Field<Barrier>): void {
  const { family, leaf, usualX, top, bottom } = upright;
  let leftEdge = -LEFT_CLEARANCE;
  let rightEdge = leaf?.box.left ?? firstLeft(family.leaves);
  const room = { left: usualX, right: rightEdge, top: top - ALMOST, bottom: bottom + ALMOST };
  for (const { cardsLeft } of marriages.in(room)) rightEdge = Math.min(rightEdge, cardsLeft);
  const around = { ...room, left: usualX - WIDTH_OF_GAP, right: Math.max(usualX, rightEdge) };
  for (const { left, right } of cards.in(around)) {
    if (right <= usualX) leftEdge = Math.max(leftEdge, right);
    if (left >= usualX + RIGHT_CLEARANCE) rightEdge = Math.min(rightEdge, left);
  }
  upright.leftEdge = pixelAlignCoordinate(leftEdge);
  upright.rightEdge = pixelAlignCoordinate(rightEdge);
}

/** Its own place is out of bounds only right behind a card. */
function setBounds(upright: Upright, paperEdge: number): void {
  const { usualX, leftEdge, rightEdge, isFixed } = upright;
  const beforeGap = gapAt(usualX, PITCH_X, paperEdge)?.before ?? usualX;
  upright.min = clamp(beforeGap, leftEdge + LEAST_CLEARANCE, leftEdge + LEFT_CLEARANCE);
  const max = rightEdge - RIGHT_CLEARANCE;
  // A card at the very edge of the paper leaves no room, however far others move.
  upright.max = Math.max(usualX, max < LEAST_PAPER_EDGE ? paperEdge : max);
  if (isFixed) return;
  upright.wantedX = placeBesideGap(usualX, PITCH_X, isWithin(upright.min, upright.max), paperEdge) ?? usualX;
}

/** Finds out which uprights could be taken for one if they stood side by side. */
function joinNeighbours(uprights: readonly Upright[]): void {
  const fromLeft = uprights.toSorted((a, b) => a.usualX - b.usualX);
  for (const [place, a] of fromLeft.entries()) {
    for (let next = place + 1; next < fromLeft.length; next += 1) {
      const b = fromLeft[next]!;
      if (b.usualX - a.usualX > WIDTH_OF_GAP) break;
      if (a.family === b.family || a.top >= b.bottom + ALMOST || b.top >= a.bottom + ALMOST) continue;
      a.neighbours.push(b);
      b.neighbours.push(a);
    }
  }
}

/** Uprights stand in this order. One that has no room on the right of what the user put somewhere goes to its left. */
function sideOf({ wantedX, max, isFixed, neighbours }: Upright): number {
  if (isFixed) return wantedX;
  const inTheWay = neighbours.find((other) => {
    const isClose = other.isFixed && Math.abs(other.wantedX - wantedX) < SPACING;
    return isClose && (wantedX < other.wantedX || other.wantedX + SPACING > max);
  });
  return inTheWay === undefined ? wantedX : Math.min(wantedX, inTheWay.wantedX - 0.5);
}

/** From the right each makes way to the left; where that leads into the cards there, all step back. */
function place(order: readonly Upright[], paperEdge: number): void {
  for (const [rank, upright] of order.entries()) upright.rank = rank;
  for (const upright of order) {
    if (upright.isFixed) continue;
    upright.x = upright.wantedX;
    for (const other of upright.neighbours) {
      if (other.rank < upright.rank) upright.x = Math.min(upright.x, other.x - SPACING);
    }
    upright.x = gapAt(upright.x, PITCH_X, paperEdge)?.before ?? upright.x;
  }
  for (const upright of order.toReversed()) {
    if (upright.isFixed) continue;
    upright.x = Math.max(upright.x, upright.min);
    for (const other of upright.neighbours) {
      if (other.rank > upright.rank) upright.x = Math.max(upright.x, other.x + SPACING);
    }
    upright.x = behindGap(upright.x, paperEdge);
  }
}

function behindGap(x: number, paperEdge: number): number {
  return gapAt(x, PITCH_X, paperEdge)?.behind ?? x;
}

/** Lets neighbours change places where the chart is read better so. */
function improve(order: Upright[], paperEdge: number): boolean {
  let isBetter = false;
  for (const right of order.slice()) {
    const left = right.isFixed ? undefined : betterOnTheRight(right, paperEdge);
    if (left === undefined) continue;
    const [from, to] = [left.rank, right.rank];
    order.splice(from, 1);
    order.splice(to, 0, left);
    for (let rank = to; rank <= from; rank += 1) order[rank]!.rank = rank;
    isBetter = true;
  }
  return isBetter;
}

/** A neighbour on the left whose stem would be taken for this one's; else the next, if it is close and that saves crossings. */
function betterOnTheRight(upright: Upright, paperEdge: number): Upright | undefined {
  let next: Upright | undefined;
  for (const other of upright.neighbours) {
    if (other.rank < upright.rank) continue;
    if (!other.isFixed && haveOneStem(other, upright)) return other;
    if (next === undefined || other.rank < next.rank) next = other;
  }
  if (next === undefined || next.isFixed || upright.x > behindGap(next.x + SPACING, paperEdge)) return undefined;
  return crossings(upright, next) < crossings(next, upright) ? next : undefined;
}

/** Stems that come from both sides at one height run into each other. */
function haveOneStem(left: Upright, right: Upright): boolean {
  return left.comesFromRight && !right.comesFromRight && Math.abs(left.comesAt - right.comesAt) < ALMOST;
}

/** How often the lines of two uprights cross when they stand in this order. */
function crossings(left: Upright, right: Upright): number {
  const crosses = (height: number, { top, bottom }: Upright) => Number(height > top && height < bottom);
  const leaves = left.goesAt.reduce((sum, height) => sum + crosses(height, right), 0);
  const stemOfRight = right.comesFromRight ? 0 : crosses(right.comesAt, left);
  const stemOfLeft = left.comesFromRight ? crosses(left.comesAt, right) : 0;
  return leaves + stemOfRight + stemOfLeft;
}
