/*
 * Carries the marriages of a saved person over to the partners' cards. The rows are read from the
 * document, so the saved card must already be in it; the draft tells what was taken out or
 * emptied. Removed partners are dealt with first, then row by row the partner's card, the
 * partner's children and any marriage that the new one displaces, each step building on the
 * document of the last.
 */
import { findCard } from "../../document/cards";
import type { Card, ProjectDocument } from "../../document/types";
import type { Person, SpouseEntry } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { knownSex, newRow, withRows } from "../../persons/rows";
import type { Draft } from "../draft";
import { changeCards, personIn, rowFor, takenOut, withoutPerson, withRow } from "./linked-cards";
import { withParentWord } from "./parents-and-children";
import { emptiedDates, sharedDates } from "./shared-dates";

/** The marriages of the saved person on the cards of his spouses, and of whom they were married to until now. */
export function withSpouses(document: ProjectDocument, draft: Draft): ProjectDocument {
  const self = personIn(document, draft.personId);
  const relations = relationsOf(document);
  let next = changeCards(document, takenOut(draft, "spouseEntries"), (card, { spouseEntries }) =>
    withRows(card, "spouseEntries", withoutPerson(spouseEntries, self.id)),
  );
  for (const row of self.spouseEntries) {
    const emptied = emptiedDates(draft, "spouseEntries", row.personId);
    // A current marriage ends the partner's other current ones; a former one ends none. If 妻 has 夫
    // and 別の夫 as current and 夫 is saved, this is ["別の夫"].
    const displaced = row.status === "former" ? [] : currentSpouses(relations.spousesOf(row.personId), self);
    next = changeCards(next, [row.personId], (card, partner) => {
      const own = rowFor(self, partner.spouseEntries);
      const rows = endMarriages(partner.spouseEntries, displaced);
      const married = withRows(card, "spouseEntries", withRow(rows, partnerRow(self, row, own, emptied)));
      return row.status === "current" ? withOtherSex(married, partner, self) : married;
    });
    // Where no card is found both sides are undefined and equal, so nothing is renewed.
    const [before, after] = [document, next].map((state) => findCard(state, row.personId)?.dataset);
    if (after?.sex !== before?.sex) next = withParentWords(next, row.personId);
    // The displaced partners' cards must follow, or one side would say current and the other
    // former.
    next = changeCards(next, displaced, (card, { spouseEntries }) =>
      withRows(card, "spouseEntries", endMarriages(spouseEntries, [row.personId])),
    );
  }
  return next;
}

function partnerRow(
  self: Person,
  row: SpouseEntry,
  own: SpouseEntry | undefined,
  emptied: readonly string[],
): SpouseEntry {
  // The partner's own row is the base, so memo, registers and flags stay; name, status and dates
  // are laid over it.
  const partner = own ?? newRow("spouseEntries", { personId: self.id, reciprocalLink: true });
  const dates = sharedDates(["marriageDate", "divorceDate"], { row, own, emptied });
  return { ...partner, name: self.name, status: row.status, ...dates };
}

function currentSpouses(rows: readonly SpouseEntry[], self: Person): readonly string[] {
  return rows
    .filter(({ personId, status }) => status === "current" && personId !== "" && personId !== self.id)
    .map(({ personId }) => personId);
}

function endMarriages(rows: readonly SpouseEntry[], partnerIds: readonly string[]): readonly SpouseEntry[] {
  return rows.map((row) => (partnerIds.includes(row.personId) ? { ...row, status: "former" } : row));
}

/** Only an unknown sex follows from the spouse's. */
function withOtherSex(card: Card, partner: Person, self: Person): Card {
  // Two known sexes stay as they are, even when they are the same.
  const sex = knownSex(self);
  if (sex === undefined || knownSex(partner) !== undefined) return card;
  return { ...card, dataset: { ...card.dataset, sex: sex === "男" ? "女" : "男" } };
}

/** His children's cards call a person by the sex that has just become known. */
function withParentWords(document: ProjectDocument, personId: string): ProjectDocument {
  // Read after the change, so the children get the new word.
  const { sex } = personIn(document, personId);
  return relationsOf(document)
    .childrenOf(personId)
    .reduce((next, row) => withParentWord(next, personId, row.personId, sex), document);
}
