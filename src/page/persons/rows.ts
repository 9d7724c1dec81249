import type { Card, CardData, OpenRecord } from "../document/types";
import { canonicalRelationRow, sameRelationValue } from "./canonical";
import type { ParentLink, Person, RowList, RowLists } from "./model";
import { readRow } from "./row-fields";
import { dedupeRelationRowsByIdentity, dedupeSpouseEntries } from "./row-merging";
import { isNameOnlyRow, NAMING, PERSON_ID_FIELDS, serializeStoredArray, storedRowsOf, storedText } from "./stored-rows";

type RowOf<List extends RowList> = RowLists[List];

/** The rows of one list of a card. Spouses, children and parents are listed once each, and never the person himself. */
export function rowsOf<List extends RowList>(data: CardData, list: List): readonly RowOf<List>[] {
  const rows = storedRowsOf(data, list).map((row) => readRow(list, row));
  return ownRows(data, list, rows);
}

/** A new row, with whatever of its fields is known. */
export function newRow<List extends RowList>(
  list: List,
  fields: Partial<Omit<RowOf<List>, "stored">> & { readonly personId: string },
): RowOf<List> {
  return readRow(list, storedRow(list, {}, fields));
}

/**
 * The card with these rows in one of its lists; the same card when they mean what it already says. Rows of spouses,
 * children and parents that have a name but no ID stay in the file whatever the new rows are: no dialog shows them.
 */
export function withRows<List extends RowList>(card: Card, list: List, rows: readonly RowOf<List>[]): Card {
  const data = card.dataset;
  const next = ownRows(data, list, rows).map((row) => storedRow(list, row.stored, row));
  const now = rowsOf(data, list).map((row) => storedRow(list, row.stored, row));
  if (sameRows(list, now, next)) return card;
  const unseen = tidy[list] ? storedRowsOf(data, list).filter((row) => isNameOnlyRow(list, row)) : [];
  return { ...card, dataset: { ...data, [list]: serializeStoredArray([...next, ...unseen]) } };
}

/** Whether a child or parent row is an adoption. */
export function isAdoptive(row: { readonly status?: string; readonly relation?: string }): boolean {
  return /養|adopt/i.test(`${row.status ?? ""} ${row.relation ?? ""}`);
}

/** One card that says so is enough. */
export function isAdoptiveLink({ rowOnParent, rowOnChild }: ParentLink): boolean {
  return isAdoptive(rowOnParent ?? {}) || isAdoptive(rowOnChild ?? {});
}

/** The 子区分 of a child row. An old file may have the adoption in 続柄 alone. */
export function childStatusOf(row: { readonly status: string; readonly relation: string }): string {
  return row.status || (isAdoptive(row) ? row.relation : "");
}

/** False for an empty name and for the one that a card gets when it is saved without a name. */
export function hasName(person: { readonly name: string }): boolean {
  return person.name !== "" && person.name !== "氏名未入力";
}

/** What the user reads in the place of a name. */
export const NO_NAME = "（氏名未入力）";

/** The sex of a person, or undefined when it is not known. */
export function knownSex(person: Pick<Person, "sex">): "男" | "女" | undefined {
  return person.sex === "不明" ? undefined : person.sex;
}

/** Fields that a row has only while they say something; they are texts in the file. */
const MARKS = new Set(["reciprocalLink", "autoLinkedFromSpouse", "noSpouseCoParent", "spouseJointAdoption"]);

/** Where an old file has the date of an adoption in 縁組情報 alone, a blank one here would mean that it was deleted. */
const LATE_DATES = new Set(["adoptionDate", "dissolutionDate"]);

const tidy: { readonly [List in RowList]?: (rows: readonly RowOf<List>[]) => readonly RowOf<List>[] } = {
  spouseEntries: dedupeSpouseEntries,
  children: dedupeRelationRowsByIdentity,
  parents: dedupeRelationRowsByIdentity,
};

function ownRows<List extends RowList>(
  data: CardData,
  list: List,
  rows: readonly RowOf<List>[],
): readonly RowOf<List>[] {
  const id = storedText(data.ledgerId);
  return tidy[list]?.(rows.filter((row) => row.personId === "" || row.personId !== id)) ?? rows;
}

function storedRow(list: RowList, stored: OpenRecord, row: object): OpenRecord {
  const { personId, name, stored: _, ...fields } = row as OpenRecord;
  const result: Record<string, unknown> = { ...stored };
  const naming = NAMING[list];
  if (naming !== undefined) {
    const written = [naming.name, ...naming.ids];
    for (const field of ["name", "partnerName", ...PERSON_ID_FIELDS[list]]) {
      if (!written.includes(field)) delete result[field];
    }
    result[naming.name] = name ?? "";
    for (const field of naming.ids) result[field] = personId ?? "";
  }
  for (const [field, value] of Object.entries(fields)) {
    if (value === "" && LATE_DATES.has(field) && !(field in stored)) continue;
    if (!MARKS.has(field)) result[field] = value;
    else if (value === "" || value === false) delete result[field];
    else result[field] = value === true ? "1" : value;
  }
  return result;
}

function sameRows(list: RowList, now: readonly OpenRecord[], next: readonly OpenRecord[]): boolean {
  if (NAMING[list] === undefined) {
    return JSON.stringify(now.map(canonicalRelationRow)) === JSON.stringify(next.map(canonicalRelationRow));
  }
  // A presumed link that the user confirmed is no change of the relation, but has to be stored.
  const withMark = (row: OpenRecord) => ({ ...row, presumed: row.autoLinkedFromSpouse });
  return sameRelationValue(now.map(withMark), next.map(withMark));
}
