import { rememberFor } from "#shared/remember";
import type { Point } from "../base/paper-geometry";
import type { OpenRecord } from "../document/types";
import { numberOf, pointsOf, textOf } from "../document/values";

export const LINE_TYPES = ["spouse", "parent-child", "adoption", "wave", "sibling"] as const;
export type LineType = (typeof LINE_TYPES)[number];

export const TEXT_KINDS = ["title", "text", "okugaki", "sticky"] as const;
export type TextKind = (typeof TEXT_KINDS)[number];

export type StampType = "none" | "x" | "circle";
export type Stamp = "" | "×" | "○";

interface Placed {
  readonly id: string;
  /** Pale on the canvas, and in no output. */
  readonly hidden: boolean;
  readonly left: number;
  readonly top: number;
  /** As stored; 0 when the file has none. */
  readonly width: number;
  readonly height: number;
}

export interface TextItem extends Placed {
  readonly kind: TextKind;
  readonly text: string;
  /** Before the text; only a text has one. */
  readonly stampType: StampType;
  /** In points; 0 when the file has none. */
  readonly fontSize: number;
  /** Takes the font size of the paper in place of its own. */
  readonly followsPaper: boolean;
  readonly bold: boolean;
  readonly whiteBackground: boolean;
}

export interface LineItem extends Placed {
  readonly kind: "line";
  readonly lineType: LineType | undefined;
  /** Degrees about the middle of the box. */
  readonly rotation: number;
  readonly whiteBackground: boolean;
}

export interface MaskItem extends Pick<Placed, "id" | "hidden"> {
  readonly kind: "mask";
  readonly points: readonly Point[];
}

export type AnnotationItem = TextItem | LineItem | MaskItem;

/**
 * What the program understands of a stored object. None for a kind that it does not know, and for a mask without points, which
 * waits for a text that its card does not show now: such an object is only kept.
 */
export const readItem = rememberFor((record: OpenRecord): AnnotationItem | undefined => {
  const { type } = record;
  const common = { id: textOf(record.id), hidden: Boolean(record.hidden) };
  if (type === "mask") {
    const points = pointsOf(record.points);
    return points.length === 0 ? undefined : { ...common, kind: type, points };
  }
  const placed = {
    ...common,
    left: numberOf(record.x) ?? 0,
    top: numberOf(record.y) ?? 0,
    width: numberOf(record.w) ?? 0,
    height: numberOf(record.h) ?? 0,
  };
  if (type === "line") {
    return {
      ...placed,
      kind: type,
      lineType: LINE_TYPES.find((known) => known === record.lineType),
      rotation: numberOf(record.rotation) ?? 0,
      whiteBackground: Boolean(record.whiteBackground),
    };
  }
  const kind = TEXT_KINDS.find((known) => known === type);
  if (kind === undefined) return undefined;
  return {
    ...placed,
    kind,
    text: textOf(record.text),
    stampType: kind === "text" ? normalizeStampType(record.stampType) : "none",
    fontSize: Math.max(0, numberOf(record.fontSize) ?? 0),
    followsPaper: kind !== "sticky" && Boolean(record.usePaperFontSize),
    bold: Boolean(record.bold),
    whiteBackground: (kind === "title" || kind === "text") && Boolean(record.whiteBackground),
  };
});

export function normalizeStampType(stored: unknown): StampType {
  return stored === "x" || stored === "circle" ? stored : "none";
}

export const STAMPS: Readonly<Record<StampType, Stamp>> = { none: "", x: "×", circle: "○" };
