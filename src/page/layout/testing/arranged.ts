import { startDocument } from "../../document/start";
import { type CardBox, cardBox } from "../../lines/card-box";
import { linesBetween } from "../../lines/chart-lines";
import type { RelationshipLine } from "../../lines/line";
import { linePlan } from "../../lines/plan";
import type { Relations } from "../../persons/model";
import { arrange } from "../arrangement";

/** Arranges persons whose cards have these widths, one after the other and again from the first, and draws their lines. The margins are in mm. */
export function arrangedChart(
  relations: Relations,
  widths: readonly number[],
  margin: number,
): { readonly boxes: ReadonlyMap<string, CardBox>; readonly lines: readonly RelationshipLine[] } {
  const cards = new Map(
    relations.persons.map(({ id }, place) => {
      return [id, { left: 0, top: 0, width: widths[place % widths.length]!, height: 82, isPinned: false }];
    }),
  );
  const { places } = arrange(relations, cards, { top: margin, bottom: margin, left: margin, right: margin });
  const boxes = new Map([...places].map(([id, place]) => [id, cardBox(place, cards.get(id)!)]));
  return { boxes, lines: linesBetween(boxes, linePlan(relations), startDocument.relationshipLayout) };
}
