/*
 * Makes new project documents in which one card's list of special relations has a record added,
 * exchanged or taken out. The list is kept as serialized text in the card's dataset under
 * SPECIAL_RELATIONS, so a change parses it, edits it and writes it back. Nothing is stored here:
 * the caller passes the result on to changeDocument.
 */
import { findCard, updateCards } from "../../document/cards";
import type { CardData, OpenRecord, ProjectDocument } from "../../document/types";
import {
  isSameRelation,
  readRelation,
  SPECIAL_RELATIONS,
  type SpecialRelation,
} from "../../heirs/descent/special-relations";
import { changeStoredRows, parseStoredArray, serializeStoredArray } from "../../persons/stored-rows";

/** The document with a new record on the child's card. */
export function withRelation(document: ProjectDocument, childId: string, record: OpenRecord): ProjectDocument {
  return changeRecords(document, childId, (data) => ({
    ...data,
    [SPECIAL_RELATIONS]: serializeStoredArray([...parseStoredArray(data[SPECIAL_RELATIONS]), record]),
  }));
}

/** The document with another record in the place of the relation's, or without it. */
export function withRelationReplaced(
  document: ProjectDocument,
  relation: SpecialRelation,
  record?: OpenRecord,
): ProjectDocument {
  const { ownerId } = relation;
  return changeRecords(document, ownerId, (data) =>
    changeStoredRows(data, SPECIAL_RELATIONS, (row) => {
      // Rows are matched by what readRelation makes of them. One that it cannot read yields
      // undefined and goes back as it was, so an unreadable record survives changes to its
      // neighbours.
      const stored = readRelation(row, ownerId);
      return stored !== undefined && isSameRelation(stored, relation) ? record : row;
    }),
  );
}

function changeRecords(
  document: ProjectDocument,
  personId: string,
  change: (data: CardData) => CardData,
): ProjectDocument {
  const card = findCard(document, personId);
  // For an unknown person the very same document object comes back, unchanged.
  return card === undefined ? document : updateCards(document, [{ ...card, dataset: change(card.dataset) }]);
}
