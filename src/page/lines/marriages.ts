import type { RelationshipLayout } from "../document/types";
import type { BoxOf } from "./card-box";
import { linePart, type RelationshipLine, vertical } from "./line";
import type { MarriagePlan } from "./plan";
import { lineOffset, pixelAlignCoordinate } from "./shifts";

/** From the second line of a couple to the first. */
const MARRIAGE_SECONDARY_OFFSET_X = 5;
const FORMER_MARRIAGE_SECONDARY_OFFSET_X = 7;

/** Where the double line between two spouses stands. */
export interface MarriageShape {
  readonly primaryX: number;
  readonly secondaryX: number;
  /** At the upper card and at the lower one; of cards side by side the second may be the smaller. */
  readonly startY: number;
  readonly endY: number;
}

export function marriageShape(marriage: MarriagePlan, boxOf: BoxOf, layout: RelationshipLayout): MarriageShape {
  const [a, b] = [boxOf(marriage.a), boxOf(marriage.b)];
  const [upper, lower] = a.cy <= b.cy ? [a, b] : [b, a];
  const left = Math.max(a.left, b.left);
  const right = Math.min(a.right, b.right);
  const x = pixelAlignCoordinate(left <= right ? (left + right) / 2 : (a.cx + b.cx) / 2);
  const primaryX = x + lineOffset(layout, marriage.key).dx;
  return {
    primaryX,
    secondaryX: primaryX + (marriage.isFormer ? FORMER_MARRIAGE_SECONDARY_OFFSET_X : MARRIAGE_SECONDARY_OFFSET_X),
    startY: pixelAlignCoordinate(upper.bottom),
    endY: pixelAlignCoordinate(lower.top),
  };
}

/** The two lines of a marriage. */
export function marriageLines(marriage: MarriagePlan, boxOf: BoxOf, layout: RelationshipLayout): RelationshipLine[] {
  const { key, isFormer } = marriage;
  const { primaryX, secondaryX, startY, endY } = marriageShape(marriage, boxOf, layout);
  const line = (part: "primary" | "secondary", x: number) =>
    linePart({
      key: `${key}:${part}`,
      dragTarget: key,
      group: key,
      ...vertical(x, startY, endY),
      classes: [`${isFormer ? "former-" : ""}marriage-${part}`],
      shift: { key, field: "dx", value: lineOffset(layout, key).dx, min: -Infinity, max: Infinity },
    });
  return [line("primary", primaryX), line("secondary", secondaryX)];
}
