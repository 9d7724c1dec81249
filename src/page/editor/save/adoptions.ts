import { findCard } from "../../document/cards";
import type { Card, OpenRecord, ProjectDocument } from "../../document/types";
import type { ChildEntry, ParentEntry } from "../../persons/model";
import { isAdoptive, newRow } from "../../persons/rows";
import {
  changeStoredRows,
  parseStoredArray,
  parseStoredRows,
  serializeStoredArray,
  storedPersonId,
  storedText,
} from "../../persons/stored-rows";
import type { Draft } from "../draft";
import { blankRow, type ChildRow, type ParentRow } from "../draft-rows";
import { refusalOf } from "../refusals";
import { changeCards, personIn } from "./linked-cards";
import { emptiedDates, sharedDates } from "./shared-dates";

type FamilyRow = ChildEntry | ParentEntry;

/** 縁組情報 of both cards has an entry for every adoption of the saved person, and none for one that is over. */
export function withAdoptions(document: ProjectDocument, draft: Draft): ProjectDocument {
  const self = personIn(document, draft.personId);
  let next = document;
  for (const list of ["children", "parents"] as const) {
    const adoptions: readonly FamilyRow[] = self[list].filter(isAdoptive);
    const pair = (id: string) => (list === "children" ? ([self.id, id] as const) : ([id, self.id] as const));
    for (const { personId } of draft.opened[list].filter(isAdoptive)) {
      if (!adoptions.some((row) => row.personId === personId)) next = withoutEntries(next, ...pair(personId));
    }
    for (const row of adoptions) {
      const emptied = emptiedDates(draft, list, row.personId);
      const changes = areDatesChanged(draft, list, row.personId) ? { emptied } : "none";
      next = withAdoptionEntries(next, ...pair(row.personId), row, changes);
    }
  }
  return next;
}

/**
 * Both cards get an entry for the adoption, with the dates of the adoptive row beside it and the flags of `row`. Where
 * there is one, it gets the dates of `row` as far as they are shared, unless the user changed none.
 */
export function withAdoptionEntries(
  document: ProjectDocument,
  adopterId: string,
  adopteeId: string,
  row: FamilyRow,
  changes: "none" | { readonly emptied: readonly string[] } = { emptied: [] },
): ProjectDocument {
  return changeCards(document, [adopterId, adopteeId], (card, person) => {
    const isAdopter = person.id === adopterId;
    const personId = isAdopter ? adopteeId : adopterId;
    const isEntry = entryTest(adopterId, adopteeId);
    if (parseStoredRows(card.dataset.adoptionEntries).some(isEntry)) {
      if (changes === "none") return card;
      const isOwn = personId === row.personId;
      const shared = { ...row, dateSyncEnabled: isOwn || row.dateSyncEnabled };
      return changeEntries(card, isEntry, (entry) => withDates(entry, shared, changes.emptied));
    }
    const rows: readonly FamilyRow[] = isAdopter ? person.children : person.parents;
    const { name, adoptionDate, dissolutionDate } = rows.find((other) => other.personId === personId)!;
    const { adoptionDateEnabled, dissolutionDateEnabled, dateSyncEnabled } = row;
    const flags = { adoptionDateEnabled, dissolutionDateEnabled, dateSyncEnabled };
    const adoptionRole = isAdopter ? "adopter" : "adoptee";
    const dates = { adoptionDate, dissolutionDate };
    const { stored } = newRow("adoptionEntries", { personId, name, adoptionRole, ...dates, ...flags });
    const adoptionEntries = serializeStoredArray([...parseStoredArray(card.dataset.adoptionEntries), stored]);
    return { ...card, dataset: { ...card.dataset, adoptionEntries } };
  });
}

function withDates(entry: OpenRecord, row: FamilyRow, emptied: readonly string[]): OpenRecord {
  const own = { adoptionDate: storedText(entry.adoptionDate), dissolutionDate: storedText(entry.dissolutionDate) };
  const dates = sharedDates(DATES, { row, own, emptied });
  return DATES.every((date) => dates[date] === own[date]) ? entry : { ...entry, ...dates };
}

/** Whether the adoption is new, or has other dates than when the dialog opened, or shares them only since then. */
function areDatesChanged(draft: Draft, list: "children" | "parents", personId: string): boolean {
  const [now, before] = [draft, draft.opened].map((lists) =>
    (lists[list] as readonly (ChildRow | ParentRow)[]).find((row) => row.personId === personId),
  );
  if (now === undefined || before === undefined || !isAdoptive(before)) return true;
  const isNewlyShared = now.isSharingConfirmed || (now.dateSyncEnabled && !before.dateSyncEnabled);
  return isNewlyShared || DATES.some((date) => now[date] !== before[date]);
}

const DATES = ["adoptionDate", "dissolutionDate"] as const;

/** Who adopted together did so on one day, which the user enters once. */
export function withJointAdoptionDates(draft: Draft): Draft {
  const parents = draft.parents.map((row) => {
    const isPartner = ({ jointAdopterId }: ParentRow) => jointAdopterId !== "" && jointAdopterId === row.personId;
    const partner = draft.parents.find(isPartner);
    if (partner === undefined) return row;
    const before = draft.opened.parents.find((of) => of.personId === partner.personId && isPartner(of));
    return { ...row, ...jointDates(row, partner, before) };
  });
  return { ...draft, parents };
}

/**
 * The dates of `row`, or those of its partner in a joint adoption when they are new there; `before` is the partner's row as it was,
 * if the two were joint already. An adult can leave one of the two alone: a 離縁 goes along only with the day of the adoption.
 */
export function jointDates(row: FamilyRow, partner: FamilyRow, before: FamilyRow | undefined) {
  const isNew = (date: (typeof DATES)[number]) => before === undefined || partner[date] !== before[date];
  const { adoptionDate, dissolutionDate } = row;
  if (adoptionDate !== "" || !isNew("adoptionDate")) return { adoptionDate, dissolutionDate };
  const isEndedToo = dissolutionDate === "" && isNew("dissolutionDate");
  return {
    adoptionDate: partner.adoptionDate,
    dissolutionDate: isEndedToo ? partner.dissolutionDate : dissolutionDate,
  };
}

/**
 * The draft with a row for every adoption that only 縁組情報 of an old file records: nobody sees that list any more, so
 * the adoption would be lost.
 */
export function withForgottenAdoptions(document: ProjectDocument, draft: Draft): Draft {
  const lists = [draft, draft.opened].flatMap((rows) => [...rows.children, ...rows.parents, ...rows.spouseEntries]);
  const known = new Set(lists.map(({ personId }) => personId));
  let result = draft;
  for (const entry of personIn(document, draft.personId).adoptionEntries) {
    const { adoptionRole, personId, name, adoptionDate, dissolutionDate } = entry;
    if (adoptionRole === "" || known.has(personId) || findCard(document, personId) === undefined) continue;
    known.add(personId);
    const { adoptionDateEnabled, dissolutionDateEnabled, dateSyncEnabled } = entry;
    const adoption = {
      personId,
      name,
      adoptionDate,
      dissolutionDate,
      adoptionDateEnabled,
      dissolutionDateEnabled,
      dateSyncEnabled,
    };
    const { children, parents } = result;
    const whole =
      adoptionRole === "adopter"
        ? { ...result, children: [...children, { ...blankRow("children", children), ...adoption, status: "養子" }] }
        : { ...result, parents: [...parents, { ...blankRow("parents", parents), ...adoption, relation: "養親" }] };
    // One that cannot be must not keep its person from being saved.
    if (refusalOf(document, whole) === undefined) result = whole;
  }
  return result;
}

function withoutEntries(document: ProjectDocument, adopterId: string, adopteeId: string): ProjectDocument {
  const isEntry = entryTest(adopterId, adopteeId);
  return changeCards(document, [adopterId, adopteeId], (card) => changeEntries(card, isEntry, () => undefined));
}

function changeEntries(
  card: Card,
  isEntry: (entry: OpenRecord) => boolean,
  change: (entry: OpenRecord) => OpenRecord | undefined,
): Card {
  const dataset = changeStoredRows(card.dataset, "adoptionEntries", (entry) =>
    isEntry(entry) ? change(entry) : entry,
  );
  return dataset === card.dataset ? card : { ...card, dataset };
}

/** Tells the entries of this adoption on either card. Whoever is the other one follows from the role. */
function entryTest(adopterId: string, adopteeId: string): (entry: OpenRecord) => boolean {
  return (entry) => {
    const role = storedText(entry.adoptionRole);
    const other = role === "adopter" ? adopteeId : role === "adoptee" ? adopterId : undefined;
    return other !== undefined && storedPersonId("adoptionEntries", entry) === other;
  };
}
