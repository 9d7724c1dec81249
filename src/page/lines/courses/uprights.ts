import type { CardBox } from "../card-box";
import { pixelAlignCoordinate } from "../shifts";
import type { Barrier } from "./detours";
import { type Family, firstLeft, LEFT_CLEARANCE, type Leaf, leafStart, movedLeaf } from "./family";
import type { Field } from "./field";

/** Between two uprights whose heights overlap, or almost do. */
const SPACING = 12;
const ALMOST = 8;
/** An upright that makes way keeps so far from the children on its right. */
export const RIGHT_CLEARANCE = 12;
/** Farther left no card matters to an upright. */
const WIDTH_OF_GAP = 150;
/** No line leaves the paper. */
const PAPER_EDGE = 4;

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
  readonly wantedX: number;
  /** Between the cards on both sides. */
  readonly min: number;
  readonly max: number;
  readonly isFixed: boolean;
  readonly neighbours: Upright[];
  /** Place from the right. */
  rank: number;
  x: number;
}

/** Moves uprights that would be taken for one. Gives all of them; one that finds no room stands right of its `max`. */
export function spaceUprights(
  families: readonly Family[],
  cards: Field<CardBox>,
  marriages: Field<Barrier>,
): readonly Upright[] {
  const uprights = families.flatMap((family) => uprightsOf(family, cards, marriages));
  joinNeighbours(uprights);
  const order = uprights.toSorted((a, b) => sideOf(b) - sideOf(a) || a.family.rank - b.family.rank);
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

function uprightsOf(family: Family, cards: Field<CardBox>, marriages: Field<Barrier>): readonly Upright[] {
  const { stem, x, leaves, isFixed } = family;
  const starts = leaves.map(leafStart);
  const main = upright({
    family,
    comesAt: stem.y,
    comesFromRight: stem.x > x,
    goesAt: starts,
    wantedX: x,
    max: firstLeft(leaves) - RIGHT_CLEARANCE,
    isFixed,
  });
  const ofDetours = leaves.flatMap((leaf) =>
    leaf.detour === undefined
      ? []
      : upright({
          family,
          leaf,
          comesAt: leaf.detour.y,
          comesFromRight: false,
          goesAt: [movedLeaf(leaf).y],
          wantedX: leaf.detour.x,
          max: leaf.box.left - RIGHT_CLEARANCE,
          isFixed: false,
        }),
  );
  return [main, ...ofDetours];

  function upright(part: Omit<Upright, "top" | "bottom" | "min" | "x" | "neighbours" | "rank">): Upright {
    const heights = [part.comesAt, ...part.goesAt];
    const [top, bottom] = [Math.min(...heights), Math.max(...heights)];
    const { wantedX } = part;
    const around = { top: top - ALMOST, bottom: bottom + ALMOST };
    const onTheLeft = cards.in({ ...around, left: wantedX - WIDTH_OF_GAP, right: wantedX });
    const leftEdges = onTheLeft.map(({ right }) => right).filter((right) => right <= wantedX);
    const passing = marriages.in({ ...around, left: wantedX, right: part.max + RIGHT_CLEARANCE });
    const rightEdges = passing.map(({ cardsLeft }) => cardsLeft - RIGHT_CLEARANCE);
    const min = Math.min(wantedX, Math.max(PAPER_EDGE, pixelAlignCoordinate(Math.max(...leftEdges) + LEFT_CLEARANCE)));
    const max = Math.max(wantedX, pixelAlignCoordinate(Math.min(part.max, ...rightEdges)));
    return { ...part, top, bottom, min, max, neighbours: [], rank: 0, x: part.wantedX };
  }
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
  }
  for (const upright of order.toReversed()) {
    if (upright.isFixed) continue;
    upright.x = Math.max(upright.x, upright.min);
    for (const other of upright.neighbours) {
      if (other.rank > upright.rank) upright.x = Math.max(upright.x, other.x + SPACING);
    }
  }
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
    if (left === undefined || left.isFixed || right.x - left.x > SPACING) continue;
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
