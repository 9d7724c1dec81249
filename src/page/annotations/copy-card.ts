import { canvasSize, snapCanvasCardToGrid } from "../base/paper-geometry";
import { cardSize } from "../canvas/card-elements";
import { PINNED } from "../canvas/pins";
import { addCards, findCard, placeOf, placeStyle, withClass } from "../document/cards";
import type { CardData, ProjectDocument } from "../document/types";
import { expectedRelation } from "../heirs/estimated-relations";
import { nextPersonIds } from "../persons/person-ids";
import { withRelationWordsSince } from "../persons/relation-words";
import { relationsOf } from "../persons/relations";
import { changeStoredRows, storedPersonId } from "../persons/stored-rows";

/** So far right and down from the card that is copied, before the grid. */
const SHIFT = 24;

/**
 * The project with a copy of a card beside it, for a new person who has the same parents but no children: two fathers
 * would otherwise have the same ones.
 */
export function withCopiedPerson(
  project: ProjectDocument,
  personId: string,
): { readonly document: ProjectDocument; readonly personId: string } {
  const card = findCard(project, personId)!;
  const [copyId] = nextPersonIds(project, 1) as [string];
  const { left, top } = placeOf(card);
  const place = { left: left + SHIFT, top: top + SHIFT };
  const { zkPinned, ...data } = withoutChildren(project, personId, card.dataset);
  const name = data.name?.trim();
  const copy = {
    stateId: "",
    className: withClass(card, PINNED, false),
    style: { ...card.style, ...placeStyle(snapCanvasCardToGrid(place, cardSize(personId), canvasSize(project.paper))) },
    dataset: { ...data, cardStateId: "", ledgerId: copyId, ...(name ? { name: `${name}（複製）` } : {}) },
  };
  const copied = addCards(project, [copy]);
  return {
    document: withRelationWordsSince(project, copied, expectedRelation, [copyId]),
    personId: copyId,
  };
}

function withoutChildren(project: ProjectDocument, personId: string, data: CardData): CardData {
  const children = new Set(
    relationsOf(project)
      .childrenOf(personId)
      .map((row) => row.personId),
  );
  return {
    ...changeStoredRows(data, "adoptionEntries", (row) =>
      row.adoptionRole === "adopter" || children.has(storedPersonId("adoptionEntries", row)) ? undefined : row,
    ),
    children: "[]",
  };
}
