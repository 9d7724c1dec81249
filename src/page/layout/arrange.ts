import { canvasSize, MM_TO_PX_X, MM_TO_PX_Y, snapCanvasCardToGrid } from "../base/paper-geometry";
import { cardSize } from "../canvas/card-elements";
import { finalizePendingImport } from "../canvas/pending-group";
import { isCardPinned } from "../canvas/pins";
import { personIdOf, placeOf, placeStyle, updateCards } from "../document/cards";
import { changeSelection } from "../document/selection";
import { changeDocument } from "../document/store";
import { timed } from "../document/timed";
import type { Card, ProjectDocument } from "../document/types";
import { relationsOf } from "../persons/relations";
import type { CardBox } from "./boxes";
import { placePersons } from "./place";

/** 整列: arranges the whole chart around the decedent's family. When every card stands right already, nothing changes. */
export function autoLayoutFamilyTree(): void {
  finalizePendingImport();
  changeSelection((now) => ({ ...now, line: "" }));
  timed("auto-layout", () => changeDocument(withArrangedCards));
}

function withArrangedCards(project: ProjectDocument): ProjectDocument {
  const { paper, cards } = project;
  const canvas = canvasSize(paper);
  const places = placePersons(relationsOf(project), new Map(cards.map((card) => [personIdOf(card), boxOf(card)])), {
    left: firstEdge(paper.margins.left * MM_TO_PX_X),
    top: firstEdge(paper.margins.top * MM_TO_PX_Y),
    snap: (place, card) => snapCanvasCardToGrid(place, card, canvas),
  });
  return updateCards(
    project,
    [...places].map(([personId, place]) => ({ personId, style: placeStyle(place) })),
  );
}

function firstEdge(margin: number): number {
  return Math.max(LEAST_MARGIN, margin + LEAST_MARGIN);
}

const LEAST_MARGIN = 24;

function boxOf(card: Card): CardBox {
  return { ...placeOf(card), ...cardSize(personIdOf(card)), isPinned: isCardPinned(card) };
}
