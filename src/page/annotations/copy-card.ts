import { canvasSize, snapCanvasCardToGrid } from "../base/paper-geometry";
import { cardSize } from "../canvas/card-elements";
import { PINNED } from "../canvas/pins";
import { addCards, findCard, personIdOf, placeOf, placeStyle, updateCards, withClass } from "../document/cards";
import type { CardData, ProjectDocument } from "../document/types";
import { SPECIAL_RELATIONS } from "../heirs/descent/special-relations";
import { expectedRelation } from "../heirs/estimated-relations";
import { nextPersonIds } from "../persons/person-ids";
import { withRelationWordsSince } from "../persons/relation-words";
import { relationsOf } from "../persons/relations";
import { rowsOf, withRows } from "../persons/rows";
import { changeStoredRows, storedPersonId } from "../persons/stored-rows";

/** So far right and down from the card that is copied, before the grid. */
const SHIFT = 24;

/**
 * The project with a copy of a card beside it, for a new person who has the same parents but no children: two fathers
 * would otherwise have the same ones. 廃除 was decided for the other one alone; 継親子 and 嫡母庶子 are his, too, and a
 * second record would keep them in force when he loses his.
 */
export function withCopiedPerson(
  project: ProjectDocument,
  personId: string,
): { readonly document: ProjectDocument; readonly personId: string } {
  const card = findCard(project, personId)!;
  const [copyId] = nextPersonIds(project, 1) as [string];
  const { left, top } = placeOf(card);
  const place = { left: left + SHIFT, top: top + SHIFT };
  const {
    zkPinned,
    disinheritance,
    disinheritanceScoped,
    [SPECIAL_RELATIONS]: _,
    ...data
  } = withoutChildren(project, personId, card.dataset);
  const name = data.name?.trim();
  const copy = {
    stateId: "",
    className: withClass(card, PINNED, false),
    style: { ...card.style, ...placeStyle(snapCanvasCardToGrid(place, cardSize(personId), canvasSize(project.paper))) },
    dataset: { ...data, cardStateId: "", ledgerId: copyId, ...(name ? { name: `${name}（複製）` } : {}) },
  };
  const copied = withRowsOfParents(addCards(project, [copy]), copyId);
  return { document: withRelationWordsSince(project, copied, expectedRelation, [copyId]), personId: copyId };
}

/** A relation stands on both cards. */
function withRowsOfParents(project: ProjectDocument, childId: string): ProjectDocument {
  const relations = relationsOf(project);
  const parents = relations.parentsOf(childId).flatMap(({ personId }) => findCard(project, personId) ?? []);
  return updateCards(
    project,
    parents.map((card) => {
      const row = relations.childrenOf(personIdOf(card)).filter(({ personId }) => personId === childId);
      return withRows(card, "children", [...rowsOf(card.dataset, "children"), ...row]);
    }),
  );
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
