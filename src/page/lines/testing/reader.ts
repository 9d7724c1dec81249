import { clamp } from "../../base/numbers";
import { PAGE_HEIGHT, PAGE_WIDTH, PITCH_X, PITCH_Y } from "../../base/paper-geometry";
import { type CardBox, cardBox } from "../card-box";
import type { RelationshipLine } from "../line";

/** What a chart says: "夫 = 妻" for a marriage, "父 → 子" for a parent and a child. */
export interface ReadChart {
  readonly marriages: readonly string[];
  readonly parentLinks: readonly string[];
}

/**
 * Reads a chart as somebody does who has its sheets edge to edge on a table, sees cards and lines and knows nothing else.
 * Lines that seem to belong together do. A child to whom a line leads that comes from nobody has the parent "?".
 */
export function readChart(
  lines: readonly Pick<RelationshipLine, "points">[],
  cards: ReadonlyMap<string, CardBox>,
): ReadChart {
  const boxes = new Map([...cards].map(([id, card]) => [id, cardOnSheets(card)]));
  const pieces = lines
    .flatMap(piecesOf)
    .flatMap(pieceOnSheets)
    .flatMap((piece) => visibleParts(piece, [...boxes.values()]));
  const marriages = new Set<string>();
  for (const [place, a] of pieces.entries()) {
    for (const b of pieces.slice(place + 1)) {
      if (!isDoubleLine(a, b)) continue;
      const couple = [a.from, a.to].flatMap((y) => cardsAt(boxes, (box) => isAtUprightEnd(box, a.at, y)));
      if (couple.length === 2) marriages.add(marriageText(couple[0]!, couple[1]!));
    }
  }

  const parentLinks = new Set<string>();
  for (const group of groupsOf(pieces)) {
    const children = new Set<string>();
    const parents = new Set<string>();
    for (const { axis, at, from, to } of group) {
      if (axis === "vertical") {
        for (const y of [from, to]) {
          for (const id of cardsAt(boxes, (box) => isAtUprightEnd(box, at, y))) parents.add(id);
        }
      } else {
        const isLevel = (box: CardBox) => at >= box.top - CARD_GAP && at <= box.bottom + CARD_GAP;
        for (const id of cardsAt(boxes, (box) => isLevel(box) && isAtCard(to, box.left))) children.add(id);
        for (const id of cardsAt(boxes, (box) => isLevel(box) && isAtCard(from, box.right))) parents.add(id);
      }
    }
    for (const child of children) {
      for (const parent of parents.size === 0 ? ["?"] : parents) parentLinks.add(parentText(parent, child));
    }
  }
  return { marriages: [...marriages].sort(), parentLinks: [...parentLinks].sort() };
}

export function marriageText(a: string, b: string): string {
  return [a, b].sort().join(" = ");
}

export function parentText(parent: string, child: string): string {
  return `${parent} → ${child}`;
}

/** A straight piece of a line, from the smaller coordinate to the larger one. */
interface Piece {
  readonly axis: "horizontal" | "vertical";
  readonly at: number;
  readonly from: number;
  readonly to: number;
}

/** A line ends so near to its card. */
const CARD_GAP = 5;
const TOUCHING = 3;
const SAME_LINE = 6;
/** Side by side, two lines look like one if less lies between them. */
const APART = 8;

function piecesOf({ points }: Pick<RelationshipLine, "points">): readonly Piece[] {
  return points.slice(1).flatMap((to, place): readonly Piece[] => {
    const from = points[place]!;
    if (from.x !== to.x && from.y !== to.y) throw new Error("A line is neither level nor upright.");
    if (from.x !== to.x) {
      return [{ axis: "horizontal", at: from.y, from: Math.min(from.x, to.x), to: Math.max(from.x, to.x) }];
    }
    if (from.y === to.y) return [];
    return [{ axis: "vertical", at: from.x, from: Math.min(from.y, to.y), to: Math.max(from.y, to.y) }];
  });
}

/** Printers leave 4 mm at the edges of a sheet. A line that runs there is not seen, one that crosses it goes on. */
const WHITE = 15;

/** One direction of the sheets. What lies in the gap behind a sheet is on none. */
interface Sheets {
  readonly length: number;
  readonly pitch: number;
}

const ACROSS: Sheets = { length: PAGE_WIDTH, pitch: PITCH_X };
const DOWN: Sheets = { length: PAGE_HEIGHT, pitch: PITCH_Y };

/** Where a place of the canvas lies when no gap is left between the sheets; a place in a gap lies on the seam. */
function onSheets(place: number, { length, pitch }: Sheets): number {
  const sheet = Math.max(0, Math.floor(place / pitch));
  return sheet * length + clamp(place - sheet * pitch, 0, length);
}

function cardOnSheets({ left, top, right, bottom }: CardBox): CardBox {
  const place = { left: onSheets(left, ACROSS), top: onSheets(top, DOWN) };
  return cardBox(place, { width: onSheets(right, ACROSS) - place.left, height: onSheets(bottom, DOWN) - place.top });
}

function pieceOnSheets({ axis, at, from, to }: Piece): readonly Piece[] {
  const [across, along] = axis === "vertical" ? [ACROSS, DOWN] : [DOWN, ACROSS];
  const within = at % across.pitch;
  if (within < WHITE || within > across.length - WHITE) return [];
  const piece = { axis, at: onSheets(at, across), from: onSheets(from, along), to: onSheets(to, along) };
  return piece.from < piece.to ? [piece] : [];
}

/** Cards hide what runs beneath them. */
function visibleParts(piece: Piece, boxes: readonly CardBox[]): readonly Piece[] {
  let parts: readonly Piece[] = [piece];
  for (const box of boxes) {
    const [low, high, start, end] =
      piece.axis === "horizontal"
        ? [box.top, box.bottom, box.left, box.right]
        : [box.left, box.right, box.top, box.bottom];
    if (piece.at <= low || piece.at >= high) continue;
    parts = parts.flatMap((part) =>
      part.to <= start || part.from >= end
        ? part
        : [
            { ...part, to: start },
            { ...part, from: end },
          ].filter(({ from, to }) => from < to),
    );
  }
  return parts;
}

function isDoubleLine(a: Piece, b: Piece): boolean {
  const isUpright = a.axis === "vertical" && b.axis === "vertical";
  return isUpright && [5, 7].includes(Math.abs(a.at - b.at)) && a.from === b.from && a.to === b.to;
}

function cardsAt(boxes: ReadonlyMap<string, CardBox>, isThere: (box: CardBox) => boolean): readonly string[] {
  return [...boxes].filter(([, box]) => isThere(box)).map(([id]) => id);
}

/** Whether an upright line at this x ends at the card's upper or lower edge. */
function isAtUprightEnd(box: CardBox, x: number, y: number): boolean {
  return x >= box.left && x <= box.right && (isAtCard(y, box.top) || isAtCard(y, box.bottom));
}

function isAtCard(end: number, edge: number): boolean {
  return Math.abs(end - edge) <= CARD_GAP;
}

function groupsOf(pieces: readonly Piece[]): readonly (readonly Piece[])[] {
  const left = new Set(pieces);
  const groups: Piece[][] = [];
  for (const first of left) {
    const group = [first];
    left.delete(first);
    for (const piece of group) {
      for (const other of left) {
        if (!belongTogether(piece, other)) continue;
        left.delete(other);
        group.push(other);
      }
    }
    groups.push(group);
  }
  return groups;
}

function belongTogether(a: Piece, b: Piece): boolean {
  if (a.axis === b.axis) {
    const apart = Math.abs(a.at - b.at);
    const between = Math.max(a.from, b.from) - Math.min(a.to, b.to);
    return (apart <= TOUCHING && between <= SAME_LINE) || (apart < APART && between < 0);
  }
  return endTouches(a, b) || endTouches(b, a);
}

/** Whether an end of one piece touches the other, which runs across it. */
function endTouches({ at, from, to }: Piece, across: Piece): boolean {
  const isWithin = at >= across.from - TOUCHING && at <= across.to + TOUCHING;
  return isWithin && [from, to].some((end) => Math.abs(end - across.at) <= TOUCHING);
}
