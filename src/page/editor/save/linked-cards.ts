import { findCard, updateCards } from "../../document/cards";
import type { Card, ProjectDocument } from "../../document/types";
import type { Person, RowList } from "../../persons/model";
import { personOf } from "../../persons/person";
import type { Draft } from "../draft";
import type { PersonList } from "../draft-rows";

/** The document with each of these persons' cards changed; who is not on the chart is passed over. */
export function changeCards(
  document: ProjectDocument,
  personIds: Iterable<string>,
  change: (card: Card, person: Person) => Card,
): ProjectDocument {
  const changed = [...new Set(personIds)].flatMap((id) => {
    const card = findCard(document, id);
    return card === undefined ? [] : change(card, personOf(card));
  });
  return updateCards(document, changed);
}

/** Those whose rows in any of these lists are others than before. */
export function cardsWithOtherRows(
  before: ProjectDocument,
  after: ProjectDocument,
  lists: readonly RowList[],
): readonly Card[] {
  return after.cards.filter((card, index) => {
    const data = before.cards[index]!.dataset;
    return card.dataset !== data && lists.some((list) => card.dataset[list] !== data[list]);
  });
}

export function personIn(document: ProjectDocument, id: string): Person {
  return personOf(findCard(document, id)!);
}

/** The rows with this one in the place of the one for the same person, else behind all that name somebody. */
export function withRow<Row extends { readonly personId: string }>(rows: readonly Row[], row: Row): readonly Row[] {
  if (rows.some(({ personId }) => personId === row.personId)) {
    return rows.map((other) => (other.personId === row.personId ? row : other));
  }
  const end = rows.findLastIndex(({ personId }) => personId !== "") + 1;
  return rows.toSpliced(end, 0, row);
}

export function withoutPerson<Row extends { readonly personId: string }>(
  rows: readonly Row[],
  id: string,
): readonly Row[] {
  return rows.filter(({ personId }) => personId !== id);
}

/** Whom the user took out of a list since the opening. */
export function takenOut(draft: Draft, list: PersonList): readonly string[] {
  const left = new Set(["", ...draft[list].map((row) => row.personId)]);
  return draft.opened[list].map((row) => row.personId).filter((id) => !left.has(id));
}

export function rowFor<Row extends { readonly personId: string }>(
  { id }: Person,
  rows: readonly Row[],
): Row | undefined {
  return rows.find(({ personId }) => personId === id);
}
