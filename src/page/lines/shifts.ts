import { clamp } from "../base/numbers";
import { GAP_EXTRA } from "../document/sections";
import type { RelationshipLayout, RelationshipLineOffset } from "../document/types";
import type { LineEnd, LineShift } from "./line";

/** Between the end of a line and its card, before the user changes it. */
const RELATIONSHIP_CARD_LINE_GAP_PX = 4;

/** What is stored for a line part. One without a record stands where it belongs. */
export function lineOffset({ relationshipLineOffsets }: RelationshipLayout, key: string): RelationshipLineOffset {
  return relationshipLineOffsets[key] ?? UNMOVED;
}

/** What the user added to the gap at one end of a line. */
export function gapExtraOf(layout: RelationshipLayout, key: string, end: LineEnd): number {
  const { gapStart, gapEnd } = lineOffset(layout, key);
  return clamp(end === "start" ? gapStart : gapEnd, GAP_EXTRA.min, GAP_EXTRA.max);
}

export function gapToCard(layout: RelationshipLayout, key: string, end: LineEnd): number {
  return RELATIONSHIP_CARD_LINE_GAP_PX + gapExtraOf(layout, key, end);
}

/** How far a line stands from its usual place: as far as the user moved it, else where nothing is in its way. */
export function shiftFrom(usual: number, free: number, stored: number): number {
  return stored === 0 ? free - usual : stored;
}

/** The layout with another value for a shift, whole and within its bounds; the same layout when that changes nothing. */
export function withShift(layout: RelationshipLayout, shift: LineShift, value: number): RelationshipLayout {
  const { key, field, min, max } = shift;
  const whole = pixelAlignCoordinate(clamp(value, min, max));
  if (whole === shift.value) return layout;
  if (field !== "trunk") return withOffset(layout, key, { [field]: whole });
  return { ...layout, bundleHorizontalOffsets: { ...layout.bundleHorizontalOffsets, [key]: whole } };
}

/** The same for what is added to the gap at one end of a line. */
export function withGapExtra(layout: RelationshipLayout, key: string, end: LineEnd, extra: number): RelationshipLayout {
  const whole = pixelAlignCoordinate(clamp(extra, GAP_EXTRA.min, GAP_EXTRA.max));
  if (whole === gapExtraOf(layout, key, end)) return layout;
  return withOffset(layout, key, end === "start" ? { gapStart: whole } : { gapEnd: whole });
}

/** The nearest whole number, halves upward, also below zero. What is no finite number is 0. */
export function pixelAlignCoordinate(value: number): number {
  return Number.isFinite(value) ? Math.round(value) + 0 : 0;
}

const UNMOVED: RelationshipLineOffset = { dx: 0, dy: 0, elbowDx: 0, gapStart: 0, gapEnd: 0 };

function withOffset(
  layout: RelationshipLayout,
  key: string,
  change: Partial<RelationshipLineOffset>,
): RelationshipLayout {
  const record = { ...lineOffset(layout, key), ...change };
  return { ...layout, relationshipLineOffsets: { ...layout.relationshipLineOffsets, [key]: record } };
}
