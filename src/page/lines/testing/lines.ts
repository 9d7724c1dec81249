import { placeStyle, updateCards } from "../../document/cards";
import { replaceDocument } from "../../document/store";
import type { ProjectDocument } from "../../document/types";
import { type Family, familyDocument } from "../../persons/testing/family";
import { relationshipLines } from "../chart-lines";
import type { RelationshipLine } from "../line";

export type Places = Readonly<Record<string, readonly [left: number, top: number]>>;

/** Opens a chart with cards of 210 × 82 px at these places. */
export function openFamily(members: Family, places: Places, more: Partial<ProjectDocument> = {}): void {
  const moves = Object.entries(places).map(([personId, [left, top]]) => ({
    personId,
    style: placeStyle({ left, top }),
  }));
  replaceDocument({ ...updateCards(familyDocument(members), moves), ...more });
}

/** Where the lines run, as "x y" for each point, by own key. */
export function courses(lines: readonly RelationshipLine[] = relationshipLines()): Readonly<Record<string, string>> {
  return Object.fromEntries(lines.map(({ key, points }) => [key, points.map(({ x, y }) => `${x} ${y}`).join(" → ")]));
}
