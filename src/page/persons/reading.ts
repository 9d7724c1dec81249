import { groupBy } from "../base/group-by";
import { personIdOf, updateCards } from "../document/cards";
import type { Card, CardData, OpenRecord, ProjectDocument } from "../document/types";
import { isDecedent } from "./person";
import { nextPersonIds } from "./person-ids";
import { RELATION_LISTS } from "./references";
import { hasName } from "./rows";
import {
  changeStoredRows,
  isMisplacedSpecialRelation,
  isNameOnlyRow,
  NAMING,
  serializeStoredArray,
  specialRelationId,
  storedName,
  storedRowsOf,
  storedText,
} from "./stored-rows";

/** Brings files of older versions to the present form. What is in order already stays the same document. */
export function putPersonsInOrder(document: ProjectDocument): ProjectDocument {
  const steps = [withOwnIds, withSpouseRows, withSpecialRelationsInPlace, withIdsForNames, withWholeDecedent];
  return steps.reduce((result, step) => step(result), document);
}

/** Of several cards with one ID the first keeps it, and the rows go on naming that one. */
function withOwnIds(document: ProjectDocument): ProjectDocument {
  const seen = new Set([""]);
  const repeated = document.cards.filter((card) => {
    const id = personIdOf(card);
    const isTaken = seen.has(id);
    seen.add(id);
    return isTaken;
  });
  const ids = repeated.length === 0 ? [] : nextPersonIds(document, repeated.length);
  const newIds = new Map(repeated.map((card, index) => [card, ids[index]!]));
  return changeData(document, (data, card) => {
    const ledgerId = newIds.get(card) ?? personIdOf(card);
    return ledgerId === data.ledgerId ? data : { ...data, ledgerId };
  });
}

/** Very old files have the marriages under `spouses`, or only a name under `spouse`. */
function withSpouseRows(document: ProjectDocument): ProjectDocument {
  return changeData(document, (data) => {
    const left = data.spouse === undefined ? data : withoutSpouse(data);
    if (data.spouseEntries !== undefined) return left;
    const name = storedText(data.spouse);
    const marriage = name === "" || name === "未選択" ? [] : [{ name, status: "current" }];
    const rows = storedRowsOf(data, "spouses");
    const old = rows.length > 0 ? rows : marriage;
    return old.length === 0 ? left : { ...left, spouseEntries: serializeStoredArray(old) };
  });
}

function withoutSpouse({ spouse, ...left }: CardData): CardData {
  return left;
}

/** Old versions copied special relation records among the spouse rows. They belong on the child's card. */
function withSpecialRelationsInPlace(document: ProjectDocument): ProjectDocument {
  const misplaced: OpenRecord[] = [];
  const cleaned = changeData(document, (data) =>
    changeStoredRows(data, "spouseEntries", (row) => {
      if (!isMisplacedSpecialRelation(row)) return row;
      misplaced.push(specialRelationOf(row));
      return undefined;
    }),
  );
  if (misplaced.length === 0) return document;
  const byChild = groupBy(misplaced, (record) => storedText(record.childId));
  return changeData(cleaned, (data) => {
    const records = [...storedRowsOf(data, "oldLawSpecialRelations")];
    const known = new Set(records.map((record) => identityOf(record, data)));
    const missing = (byChild.get(data.ledgerId ?? "") ?? []).filter((record) => {
      const identity = identityOf(record, data);
      const isNew = identity !== "" && storedText(record.id) !== "" && !known.has(identity);
      known.add(identity);
      return isNew;
    });
    if (missing.length === 0) return data;
    return { ...data, oldLawSpecialRelations: serializeStoredArray([...records, ...missing]) };
  });
}

/** The record without what made a spouse row of it. */
function specialRelationOf(row: OpenRecord): OpenRecord {
  const { name, spouseId, ledgerId, partnerLedgerId, partnerId, status, reciprocalLink, dateSyncEnabled, ...record } =
    row;
  return { ...record, id: specialRelationId(row) };
}

/** Records with the same type, child and special parent are one legal relation; empty when any of them is missing. */
function identityOf(record: OpenRecord, owner: CardData): string {
  const child = storedText(record.childId) || storedText(owner.ledgerId);
  const parts = [storedText(record.type), child, storedText(record.specialParentId)];
  return parts.includes("") ? "" : parts.join("|");
}

/** A name becomes an ID where exactly one person bears it, and it is not the person himself. */
function withIdsForNames(document: ProjectDocument): ProjectDocument {
  const bearers = new Map<string, string | undefined>();
  for (const card of document.cards) {
    const name = card.dataset.name?.trim() ?? "";
    bearers.set(name, bearers.has(name) ? undefined : personIdOf(card));
  }
  return changeData(document, (data) => {
    const idOf = (name: string) => {
      const id = hasName({ name }) ? bearers.get(name) : undefined;
      return id === data.ledgerId ? undefined : id;
    };
    let result = data;
    for (const list of RELATION_LISTS) {
      result = changeStoredRows(result, list, (row) => {
        const id = isNameOnlyRow(list, row) ? idOf(storedName(row)) : undefined;
        if (id === undefined) return row;
        return { ...row, ...Object.fromEntries(NAMING[list]!.ids.map((field) => [field, id])) };
      });
    }
    const from = storedText(data.oldLawFromLedgerId) === "" ? idOf(storedText(data.oldLawFromName)) : undefined;
    return from === undefined ? result : { ...result, oldLawFromLedgerId: from };
  });
}

/** The decedent has two marks. One alone is enough, as long as nobody else has any. */
function withWholeDecedent(document: ProjectDocument): ProjectDocument {
  const marked = document.cards.filter((card) => isDecedent(card.dataset));
  if (marked.length !== 1) return document;
  return changeData(document, (data, card) => {
    if (card !== marked[0] || (data.relation === "被相続人" && data.isDecedent === "1")) return data;
    return { ...data, relation: "被相続人", isDecedent: "1" };
  });
}

function changeData(document: ProjectDocument, change: (data: CardData, card: Card) => CardData): ProjectDocument {
  const changed = document.cards.flatMap((card) => {
    const dataset = change(card.dataset, card);
    return dataset === card.dataset ? [] : { ...card, dataset };
  });
  return updateCards(document, changed);
}
