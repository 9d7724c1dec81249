import { clamp } from "../../base/numbers";
import { PITCH_X } from "../../base/paper-geometry";
import type { CardBox } from "../card-box";
import { pixelAlignCoordinate } from "../shifts";
import type { Barrier } from "./detours";
import { type Family, firstLeft, LEFT_CLEARANCE, type Leaf, leafStart, movedLeaf } from "./family";
import type { Field } from "./field";
import { gapAt, isWithin, PAPER_EDGE, placeOnSheet } from "./gaps";

/** Between two uprights whose heights overlap, or almost do. */
const SPACING = 12;
const ALMOST = 8;
/** An upright that makes way keeps so far from the children on its right. */
export const RIGHT_CLEARANCE = 12;
/** and at least so far from a card on its left, where that one's own line may begin. */
const LEAST_CLEARANCE = 10;
/** Farther left no card matters to an upright. */
const WIDTH_OF_GAP = 150;

/** The upright part of a family's lines, or of a leaf's detour. */
export interface Upright {
  readonly family: Family;
  /** With a detour, when the upright belongs to that. */
  readonly leaf?: Leaf;
  /** The height at which a line comes to it, from the left unless it says otherwise, and those at which lines go on. */
  readonly comesAt: number;
  readonly comesFromRight: boolean;
  readonly goesAt: readonly number[];
  readonly top: number;
  readonly bottom: number;
  /** Where it stands while no other is near. */
  wantedX: number;
  readonly isFixed: boolean;
  readonly neighbours: Upright[];
  /** Between the cards on both sides. */
  min: number;
  max: number;
  /** Place from the right. */
  rank: number;
  x: number;
}

/**
 * Moves uprights that would be taken for one, or that no sheet would show. Gives all that might have to move; one that
 * finds no room stands right of its `max`.
 */
export function spaceUprights(
  families: readonly Family[],
  cards: Field<CardBox>,
  marriages: Field<Barrier>,
): readonly Upright[] {
  const uprights = families.flatMap(uprightsOf);
  joinNeighbours(uprights);
  const movable = uprights.filter(({ neighbours, wantedX }) => neighbours.length > 0 || gapAt(wantedX, PITCH_X));
  for (const upright of movable) findRoom(upright, cards, marriages);
  const order = movable.sort((a, b) => sideOf(b) - sideOf(a) || a.family.rank - b.family.rank);
  place(order);
  for (let round = 0; round < MOST_ROUNDS && improve(order); round += 1) place(order);
  for (const { family, leaf, x, max } of order) {
    const within = Math.min(x, max);
    if (leaf === undefined) family.x = within;
    else leaf.detour!.x = within;
  }
  return order;
}

const MOST_ROUNDS = 8;

function uprightsOf(family: Family): readonly Upright[] {
  const { stem, x, leaves, isFixed } = family;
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
    wantedX: x,
    isFixed,
    neighbours: [],
    min: x,
    max: x,
    rank: 0,
    x,
  };
}

/** Finds out how far an upright can make way. Its own place is out of bounds only right behind a card. */
function findRoom(upright: Upright, cards: Field<CardBox>, marriages: Field<Barrier>): void {
  const { family, leaf, wantedX, isFixed } = upright;
  const right = leaf?.box.left ?? firstLeft(family.leaves);
  const heights = { top: upright.top - ALMOST, bottom: upright.bottom + ALMOST };
  const leftEdges = cards
    .in({ ...heights, left: wantedX - WIDTH_OF_GAP, right: wantedX })
    .map((card) => card.right)
    .filter((edge) => edge <= wantedX);
  const passing = marriages.in({ ...heights, left: wantedX, right });
  const max = pixelAlignCoordinate(Math.min(right, ...passing.map(({ cardsLeft }) => cardsLeft)) - RIGHT_CLEARANCE);
  const edge = pixelAlignCoordinate(Math.max(-LEFT_CLEARANCE, ...leftEdges));
  upright.min = clamp(gapAt(wantedX, PITCH_X)?.before ?? wantedX, edge + LEAST_CLEARANCE, edge + LEFT_CLEARANCE);
  upright.max = Math.max(PAPER_EDGE, wantedX, max);
  if (!isFixed) upright.wantedX = placeOnSheet(wantedX, PITCH_X, isWithin(upright.min, upright.max));
}

/** Finds out which uprights could be taken for one if they stood side by side. */
function joinNeighbours(uprights: readonly Upright[]): void {
  const fromLeft = uprights.toSorted((a, b) => a.wantedX - b.wantedX);
  for (const [place, a] of fromLeft.entries()) {
    for (let next = place + 1; next < fromLeft.length; next += 1) {
      const b = fromLeft[next]!;
      if (b.wantedX - a.wantedX > WIDTH_OF_GAP) break;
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
function place(order: readonly Upright[]): void {
  for (const [rank, upright] of order.entries()) upright.rank = rank;
  for (const upright of order) {
    if (upright.isFixed) continue;
    upright.x = upright.wantedX;
    for (const other of upright.neighbours) {
      if (other.rank < upright.rank) upright.x = Math.min(upright.x, other.x - SPACING);
    }
    upright.x = gapAt(upright.x, PITCH_X)?.before ?? upright.x;
  }
  for (const upright of order.toReversed()) {
    if (upright.isFixed) continue;
    upright.x = Math.max(upright.x, upright.min);
    for (const other of upright.neighbours) {
      if (other.rank > upright.rank) upright.x = Math.max(upright.x, other.x + SPACING);
    }
    upright.x = behindGap(upright.x);
  }
}

function behindGap(x: number): number {
  return gapAt(x, PITCH_X)?.behind ?? x;
}

/** Lets neighbours that stand close change places where that saves crossings. */
function improve(order: Upright[]): boolean {
  let isBetter = false;
  for (const right of order.slice()) {
    if (right.isFixed) continue;
    let left: Upright | undefined;
    for (const other of right.neighbours) {
      if (other.rank > right.rank && (left === undefined || other.rank < left.rank)) left = other;
    }
    if (left === undefined || left.isFixed || right.x > behindGap(left.x + SPACING)) continue;
    if (crossings(right, left) >= crossings(left, right)) continue;
    order.splice(order.indexOf(left), 1);
    order.splice(order.indexOf(right), 0, left);
    for (const [rank, upright] of order.entries()) upright.rank = rank;
    isBetter = true;
  }
  return isBetter;
}

/** How often the lines of two uprights cross when they stand in this order. */
function crossings(left: Upright, right: Upright): number {
  const crosses = (height: number, { top, bottom }: Upright) => Number(height > top && height < bottom);
  const leaves = left.goesAt.reduce((sum, height) => sum + crosses(height, right), 0);
  const stemOfRight = right.comesFromRight ? 0 : crosses(right.comesAt, left);
  const stemOfLeft = left.comesFromRight ? crosses(left.comesAt, right) : 0;
  return leaves + stemOfRight + stemOfLeft;
}
