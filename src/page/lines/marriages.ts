import { PITCH_X, PITCH_Y } from "../base/paper-geometry";
import type { RelationshipLayout } from "../document/types";
import type { BoxOf, CardBox } from "./card-box";
import type { Field } from "./courses/field";
import { isWithin, placeOnSheet } from "./courses/gaps";
import { linePart, type RelationshipLine, vertical } from "./line";
import type { MarriagePlan } from "./plan";
import { lineOffset, pixelAlignCoordinate } from "./shifts";

/** From the second line of a couple to the first. */
const MARRIAGE_SECONDARY_OFFSET_X = 5;
const FORMER_MARRIAGE_SECONDARY_OFFSET_X = 7;
/** A double line that passes cards keeps this distance from them. */
const CARD_CLEARANCE = 6;
/** Between partners who stand closer there is no other card. */
const LEAST_CARD_HEIGHT = 40;

/** Where the double line between two spouses stands. */
export interface MarriageShape {
  readonly primaryX: number;
  readonly secondaryX: number;
  /** Where the first line would stand if nothing were in its way and nobody had moved it. */
  readonly usualX: number;
  /** At the upper card and at the lower one; of cards side by side the second may be the smaller. */
  readonly startY: number;
  readonly endY: number;
  /** Where the line to the children leaves it, and where it would if no gap between two sheets were there. */
  readonly stemY: number;
  readonly usualStemY: number;
}

/** `isOnlyMarriage` tells whether a person has no other one: past another partner, the children's line leaves beside that person. */
export function marriageShape(
  marriage: MarriagePlan,
  boxOf: BoxOf,
  layout: RelationshipLayout,
  cards: Field<CardBox>,
  isOnlyMarriage: (personId: string) => boolean,
): MarriageShape {
  const isInOrder = boxOf(marriage.a).cy <= boxOf(marriage.b).cy;
  const [upperId, lowerId] = isInOrder ? [marriage.a, marriage.b] : [marriage.b, marriage.a];
  const [upper, lower] = [boxOf(upperId), boxOf(lowerId)];
  const left = Math.max(upper.left, lower.left);
  const right = Math.min(upper.right, lower.right);
  const startY = pixelAlignCoordinate(upper.bottom);
  const endY = pixelAlignCoordinate(lower.top);
  const usualX = pixelAlignCoordinate(left <= right ? (left + right) / 2 : (upper.cx + lower.cx) / 2);
  const spacing = marriage.isFormer ? FORMER_MARRIAGE_SECONDARY_OFFSET_X : MARRIAGE_SECONDARY_OFFSET_X;

  const between =
    left < right && endY - startY > LEAST_CARD_HEIGHT
      ? cards.in({ left, right, top: startY + 1, bottom: endY - 1 })
      : [];
  const { dx } = lineOffset(layout, marriage.key);
  const besideCards = freeX(left, right, spacing, between) ?? usualX;
  const heights = { top: Math.min(startY, endY) + 1, bottom: Math.max(startY, endY) - 1 };
  const passed = (x: number) => cards.in({ ...heights, left: x, right: x + spacing });
  const isFree = (x: number) => passed(x).every((card) => passed(besideCards).includes(card));
  const primaryX = dx === 0 ? placeOnSheet(besideCards, PITCH_X, isFree, spacing) : usualX + dx;
  const isBesideLower = !isOnlyMarriage(upperId) && isOnlyMarriage(lowerId);
  const [from, to] = isBesideLower
    ? [endY, Math.max(startY, ...between.map((card) => card.bottom))]
    : [startY, Math.min(endY, ...between.map((card) => card.top))];
  // Otherwise the next marriage of the two begins its own stem in the middle of the same gap.
  const isAlone = between.length === 0 || isOnlyMarriage(upperId) || isOnlyMarriage(lowerId);
  const usualStemY = pixelAlignCoordinate(from + (to - from) / (isAlone ? 2 : 4));
  return {
    primaryX,
    secondaryX: primaryX + spacing,
    usualX,
    startY,
    endY,
    stemY: placeOnSheet(usualStemY, PITCH_Y, isWithin(from, to)),
    usualStemY,
  };
}

/** The middle of the first strip beside the cards in which a double line has room; undefined when there is none or no need. */
function freeX(left: number, right: number, spacing: number, cards: readonly CardBox[]): number | undefined {
  if (cards.length === 0) return undefined;
  let from = left;
  for (const card of cards.toSorted((a, b) => a.left - b.left)) {
    if (card.left - from >= spacing + 2 * CARD_CLEARANCE) return pixelAlignCoordinate((from + card.left - spacing) / 2);
    from = Math.max(from, card.right);
  }
  return right - from >= spacing + 2 * CARD_CLEARANCE ? pixelAlignCoordinate((from + right - spacing) / 2) : undefined;
}

/** The two lines of a marriage. */
export function marriageLines({ key, isFormer }: MarriagePlan, shape: MarriageShape): RelationshipLine[] {
  const { primaryX, secondaryX, usualX, startY, endY } = shape;
  const line = (part: "primary" | "secondary", x: number) =>
    linePart({
      key: `${key}:${part}`,
      dragTarget: key,
      group: key,
      ...vertical(x, startY, endY),
      classes: [`${isFormer ? "former-" : ""}marriage-${part}`],
      shift: { key, field: "dx", value: primaryX - usualX, min: -Infinity, max: Infinity },
    });
  return [line("primary", primaryX), line("secondary", secondaryX)];
}
