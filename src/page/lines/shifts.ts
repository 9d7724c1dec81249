import { clamp } from "../base/numbers";
import { GAP_EXTRA } from "../document/sections";
import type { RelationshipLayout, RelationshipLineOffset } from "../document/types";
import type { LineEnd, LineShift } from "./line";

/** Between the end of a line and its card, before the user changes it. */
export const RELATIONSHIP_CARD_LINE_GAP_PX = 4;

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

/** What is left of a line, or of its part between a card and the next bend, however wide the gaps are. */
export const LEAST_SEGMENT = 4;

/** The gap at a card when the line has so much room there. What the user added to it gives way. */
export function gapWithin(room: number, gap: number): number {
  return Math.min(gap, Math.max(RELATIONSHIP_CARD_LINE_GAP_PX, room - LEAST_SEGMENT));
}

/** The gaps at both ends of a line between two cards that are so far apart. That at the child gives way last. */
export function gapsBetween(distance: number, startGap: number, endGap: number): readonly [start: number, end: number] {
  const end = gapWithin(distance - RELATIONSHIP_CARD_LINE_GAP_PX, endGap);
  return [gapWithin(distance - end, startGap), end];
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
