import { startDocument } from "../../document/start";
import type { CardBox } from "../card-box";
import type { LinePlan } from "../plan";
import { lineCourses } from "./courses";
import type { MissingRoom } from "./uprights";

/**
 * How much further right columns would have to stand, each with all columns behind it, from left to right. The boxes are
 * given by person ID. What the user moved by hand plays no part.
 */
export function missingRoom(plan: LinePlan, boxes: ReadonlyMap<string, CardBox>): readonly MissingRoom[] {
  const missing = new Map<number, number>();
  for (const { left, px } of lineCourses(plan, boxes, startDocument.relationshipLayout).missingRoom) {
    missing.set(left, Math.max(px, missing.get(left) ?? 0));
  }
  return [...missing].map(([left, px]) => ({ left, px })).sort((a, b) => a.left - b.left);
}
