import type { Point } from "../base/paper-geometry";
import type { RelationshipLineOffset } from "../document/types";

/** The first point of a line, at the parent, or the last one, at the child. */
export type LineEnd = "start" | "end";

/** One part of the lines between the cards, as the canvas and every output draw it. */
export interface RelationshipLine {
  /** Names this part alone: it is selected and hidden by it, and its gaps are stored under it. */
  readonly key: string;
  /** Parts with the same one move together. */
  readonly dragTarget: string;
  /** Parts with the same one are marked, hidden and shown together. */
  readonly group: string;
  /** Whole numbers, with every shift applied. */
  readonly points: readonly Point[];
  /** "adoption" is dashed, "sibling-trunk" heavier in Word. */
  readonly classes: readonly string[];
  /** The direction in which it runs; none for a bent line. */
  readonly axis?: "horizontal" | "vertical";
  /** What a drag across it changes; none for a line that stays where it is. */
  readonly shift?: LineShift;
  /** The ends at a card, whose gap the user can change, with the gap as it acts now, whatever is stored. */
  readonly gaps: Partial<Readonly<Record<LineEnd, number>>>;
  /** Pale on the canvas, and in no output. */
  readonly hidden: boolean;
}

/** One number of the project's `relationshipLayout`. */
export interface LineShift {
  readonly key: string;
  /** "trunk": in `bundleHorizontalOffsets`; else a field of the key's record in `relationshipLineOffsets`. */
  readonly field: keyof Pick<RelationshipLineOffset, "dx" | "dy" | "elbowDx"> | "trunk";
  /** As it acts now, whatever is stored. */
  readonly value: number;
  readonly min: number;
  readonly max: number;
}

/** A part that belongs to no others, unless `part` says so. */
export function linePart(
  part: Pick<RelationshipLine, "key" | "points" | "classes"> & Partial<RelationshipLine>,
): RelationshipLine {
  return { dragTarget: part.key, group: part.key, gaps: {}, hidden: false, ...part };
}

export function horizontal(fromX: number, y: number, toX: number): Pick<RelationshipLine, "axis" | "points"> {
  return {
    axis: "horizontal",
    points: [
      { x: fromX, y },
      { x: toX, y },
    ],
  };
}

export function vertical(x: number, fromY: number, toY: number): Pick<RelationshipLine, "axis" | "points"> {
  return {
    axis: "vertical",
    points: [
      { x, y: fromY },
      { x, y: toY },
    ],
  };
}

/** The class of a line that leads to a child. */
export function kindClass(isAdopted: boolean): string {
  return isAdopted ? "adoption" : "parent-child";
}
