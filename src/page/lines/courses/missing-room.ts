import { startDocument } from "../../document/start";
import type { CardBox } from "../card-box";
import type { LinePlan } from "../plan";
import { lineCourses } from "./courses";
import { RIGHT_CLEARANCE } from "./uprights";

/** Left of a column of cards, so many px are missing for the lines that stand there. */
export interface MissingRoom {
  /** Where the cards of the column begin. */
  readonly left: number;
  readonly px: number;
}

/**
 * How much further right columns would have to stand, each with all columns behind it, from left to right. The boxes are
 * given by person ID. What the user moved by hand plays no part.
 */
export function missingRoom(plan: LinePlan, boxes: ReadonlyMap<string, CardBox>): readonly MissingRoom[] {
  const missing = new Map<number, number>();
  for (const { x, max } of lineCourses(plan, boxes, startDocument.relationshipLayout).uprights) {
    const left = max + RIGHT_CLEARANCE;
    if (x > max) missing.set(left, Math.max(x - max, missing.get(left) ?? 0));
  }
  return [...missing].map(([left, px]) => ({ left, px })).sort((a, b) => a.left - b.left);
}
