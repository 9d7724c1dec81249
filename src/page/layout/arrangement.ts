import { MM_TO_PX_X, type PageCounts, type Place } from "../base/paper-geometry";
import type { PaperMargins } from "../document/types";
import { cardBox } from "../lines/card-box";
import { missingRoom } from "../lines/courses/missing-room";
import { linePlan } from "../lines/plan";
import type { Relations } from "../persons/model";
import type { CardBox } from "./boxes";
import { columnsOf, makeWayForMarriages, moveColumn } from "./columns";
import { placePersons } from "./place";
import { putOnSheets, sheetsAcross, sheetsDown, sheetsNeeded } from "./sheets";

export interface Arrangement {
  /** Of every card that is not pinned, by person ID. */
  readonly places: ReadonlyMap<string, Place>;
  /** How many sheets that takes across and down. */
  readonly sheets: PageCounts;
}

/** More room for the lines can shift columns to the next sheet, and lines then need room elsewhere. */
const MOST_ROUNDS = 4;

/** Finds a place for each card that is not pinned, on as many sheets as it takes. The cards are given by person ID. */
export function arrange(
  relations: Relations,
  cards: ReadonlyMap<string, Readonly<CardBox>>,
  margins: PaperMargins,
): Arrangement {
  const start = { left: sheetsAcross(margins).start, top: sheetsDown(margins).start };
  const boxes = placePersons(relations, cards, start);
  const columns = columnsOf(boxes.values());
  makeWayForMarriages(relations, boxes, columns);

  const pinned = [...boxes.values()].filter((box) => box.isPinned);
  for (let round = 0; round < MOST_ROUNDS; round += 1) {
    putOnSheets(columns, margins, pinned);
    const lineBoxes = new Map([...boxes].map(([id, box]) => [id, cardBox(box, box)]));
    const missing = missingRoom(linePlan(relations), lineBoxes);
    if (missing.length === 0) break;
    for (const { left, px } of missing.toReversed()) {
      const first = columns.findIndex((column) => column.right > left);
      for (const column of columns.slice(first)) moveColumn(column, Math.ceil(px / MM_TO_PX_X) * MM_TO_PX_X);
    }
  }
  const movable = [...boxes].filter(([, box]) => !box.isPinned);
  return {
    places: new Map(movable.map(([id, { left, top }]) => [id, { left, top }])),
    sheets: sheetsNeeded(movable.map(([, box]) => box)),
  };
}
