/*
 * Takes the references to persons who are gone out of a project and reports what was removed. Each
 * remaining card passes through its rows, then its single ID fields, then its scoped flags; after
 * a deletion its printed dates are adjusted as well. Stored lines and register requests are
 * cleaned last, and only for deleted persons. Steps hand back the same data object when they
 * change nothing, and the count of updated cards relies on that.
 */
import { personIdOf } from "../document/cards";
import type { CardData, OpenRecord, ProjectDocument } from "../document/types";
import { recordsOf } from "../document/values";
import { personsInLineKey, withoutStoredLines } from "./line-keys";
import type { RowList } from "./model";
import { withoutLostDates } from "./printed-dates";
import { decedentOf, RELATION_LISTS, SCOPED_FLAGS, SPECIAL_PARTIES, scopedFlags } from "./references";
import { registersIn } from "./registers";
import { changeStoredRows, PERSON_ID_FIELDS, storedPersonId, storedText } from "./stored-rows";

/** What a clean-up did. */
export interface ReferenceCleanupStatus {
  /**
   * ISO time from the caller, or empty when none was given.
   */
  readonly checkedAt: string;
  /**
   * Follows `pruneMissing` alone, also when deleted IDs are given with it.
   */
  readonly mode: "card-delete-cleanup" | "load-orphan-cleanup";
  readonly deletedPersonIds: readonly string[];
  readonly updatedCardCount: number;
  /**
   * Counts rows and special relation records that went as a whole. Cleared fields, flags and rows
   * that keep their registers are not in it, so it can be 0 although cards were updated.
   */
  readonly removedReferenceCount: number;
  /**
   * By the name of the list; a list that lost nothing has no entry.
   */
  readonly removedByField: Readonly<Record<string, number>>;
  /**
   * True when at least one card changed.
   */
  readonly writeBack: boolean;
}

interface ReferenceCleanup {
  readonly deletedIds?: Iterable<string>;
  /** Also what names persons who have no card. */
  readonly pruneMissing?: boolean;
  readonly checkedAt?: Date;
}

/**
 * Takes away what names deleted persons, and with `pruneMissing` what names persons who have no card. Rows without an
 * ID stay: a name finds nobody. The deleted persons' own cards are left alone.
 */
export function withoutReferencesTo(
  document: ProjectDocument,
  { deletedIds = [], pruneMissing = false, checkedAt }: ReferenceCleanup,
): { readonly document: ProjectDocument; readonly status: ReferenceCleanupStatus } {
  const deleted = new Set([...deletedIds].map((id) => id.trim()).filter((id) => id !== ""));
  const present = new Set(document.cards.map(personIdOf));
  // An empty ID is never gone. This keeps rows that have only a name, even with `pruneMissing`.
  const isGone = (id: string) => id !== "" && (deleted.has(id) || (pruneMissing && !present.has(id)));

  const removedByField: Record<string, number> = {};
  const cards = document.cards.map((card) => {
    if (deleted.has(personIdOf(card))) return card;
    const remaining = withoutRows(card.dataset, isGone, (list) => {
      removedByField[list] = (removedByField[list] ?? 0) + 1;
    });
    // Flags go by the deleted IDs only; a person who merely has no card does not cost anybody a
    // flag.
    const dataset = withoutScopedFlags(withoutSingleIds(remaining, isGone), deleted);
    if (dataset === card.dataset) return card;
    const left = { ...card, dataset };
    // Where nobody was deleted, the printed date lines stay as they are stored, even if a row
    // went.
    return deleted.size === 0 ? left : withoutLostDates(card, left);
  });

  const updatedCardCount = cards.filter((card, index) => card !== document.cards[index]).length;
  // Without deletions an unchanged project comes back as the same object. After a deletion it is
  // always a new one, because the traces are filtered too.
  const cleaned = updatedCardCount === 0 ? document : { ...document, cards };
  return {
    document: deleted.size === 0 ? cleaned : withoutTraces(cleaned, deleted),
    status: {
      checkedAt: checkedAt?.toISOString() ?? "",
      mode: pruneMissing ? "load-orphan-cleanup" : "card-delete-cleanup",
      deletedPersonIds: [...deleted],
      updatedCardCount,
      removedReferenceCount: Object.values(removedByField).reduce((sum, count) => sum + count, 0),
      removedByField,
      writeBack: updatedCardCount > 0,
    },
  };
}

function withoutRows(data: CardData, isGone: (id: string) => boolean, removed: (list: string) => void): CardData {
  let result = data;
  for (const list of RELATION_LISTS) {
    result = changeStoredRows(result, list, (row) => {
      if (!isGone(storedPersonId(list, row))) return row;
      // A marriage may survive without its partner; it is then changed but not counted as removed.
      const left = withoutPartner(list, row);
      if (left === undefined) removed(list);
      return left;
    });
  }
  // What a register says stays true without the person.
  result = changeStoredRows(result, "kosekiEntries", (row) => {
    // Only the ID fields that name the person are dropped; the rest of the record stays. With
    // L0007 gone, a record loses its `headPersonId` and nothing else.
    const fields = Object.entries(row);
    const left = fields.filter(([field, value]) => !isKosekiId(field) || !isGone(storedText(value)));
    return left.length === fields.length ? row : Object.fromEntries(left);
  });
  return changeStoredRows(result, "oldLawSpecialRelations", (record) => {
    // A record without a `childId` belongs to the person on whose card it stands.
    const child = storedText(record.childId) || storedText(data.ledgerId);
    // One missing party ends the whole record, while a missing grandchild below only shortens its
    // list.
    if ([child, ...SPECIAL_PARTIES.map((field) => storedText(record[field]))].some(isGone)) {
      removed("oldLawSpecialRelations");
      return undefined;
    }
    const all = recordsOf(record.grandchildren);
    // A grandchild needs an ID of his own to stay. An empty `parentId` does no harm, because an
    // empty ID is never gone.
    const grandchildren = all.filter(({ childId, parentId }) => {
      const parent = storedText(parentId);
      return storedText(childId) !== "" && !isGone(storedText(childId)) && (parent === child || !isGone(parent));
    });
    return grandchildren.length === all.length ? record : { ...record, grandchildren };
  });
}

/**
 * What is left of a row without its person: the registers of a marriage and its dates, as 解除 leaves them, else nothing. The
 * card prints none of these dates.
 */
export function withoutPartner(list: RowList, row: OpenRecord): OpenRecord | undefined {
  // Only a spouse row with at least one register key can outlive its person; rows of the other
  // lists go entirely.
  const holdsRegister = list === "spouseEntries" && registersIn(list, row).some(({ key }) => key !== "");
  if (!holdsRegister) return undefined;
  return Object.fromEntries(Object.entries(row).filter(([field]) => !OF_PARTNER.has(field)));
}

/**
 * The ticks of the dates go with the partner, but the dates themselves stay. Printing takes ticked
 * dates only, so none of them appears on the card.
 */
const OF_PARTNER = new Set([
  ...PERSON_ID_FIELDS.spouseEntries,
  ...["name", "partnerName", "status", "reciprocalLink", "marriageDateEnabled", "divorceDateEnabled"],
]);

function isKosekiId(field: string): boolean {
  return PERSON_ID_FIELDS.kosekiEntries.includes(field);
}

/** Without the person from whom somebody received, the whole designation says nothing. That he was house head stays true. */
function withoutSingleIds(data: CardData, isGone: (id: string) => boolean): CardData {
  let result = data;
  if (isGone(storedText(data.oldLawFromLedgerId))) {
    const designation = { oldLawFromLedgerId: "", oldLawFromName: "", oldLawReceiveType: "", oldLawReceiveEnabled: "" };
    // Read from the old data, since the designation empties both fields. With "1" and "katoku" the
    // card gets `oldLawKoshu` "1"; otherwise that field is not touched.
    const isHouseHead =
      storedText(data.oldLawReceiveEnabled) === "1" && storedText(data.oldLawReceiveType) === "katoku";
    result = { ...result, ...designation, ...(isHouseHead && { oldLawKoshu: "1" }) };
  }
  // Independent of the designation above: this field may name another person.
  if (isGone(storedText(data.adoptionPopupTargetLedgerId))) result = { ...result, adoptionPopupTargetLedgerId: "" };
  return result;
}

function withoutScopedFlags(data: CardData, deleted: ReadonlySet<string>): CardData {
  let result = data;
  for (const field of SCOPED_FLAGS) {
    const flags = Object.entries(scopedFlags(data[field]));
    const left = flags.filter(([key]) => !deleted.has(decedentOf(key)));
    // Leaves the stored text as it is, so that a card does not count as changed merely because its
    // flags were written anew.
    if (left.length === flags.length) continue;
    // When the last flag goes, the field becomes an empty text and not "{}".
    result = { ...result, [field]: left.length === 0 ? "" : JSON.stringify(Object.fromEntries(left)) };
  }
  return result;
}

/** Adjusted and hidden lines, and register requests. */
function withoutTraces(document: ProjectDocument, deleted: ReadonlySet<string>): ProjectDocument {
  // A line is forgotten as soon as one of the persons in its key was deleted, even if the others
  // remain.
  const left = withoutStoredLines(document, (key) => personsInLineKey(key).some((id) => deleted.has(id)));
  return {
    ...left,
    kosekiRequestRows: document.kosekiRequestRows.filter((row) => !deleted.has(storedText(row.ledgerId))),
  };
}
