import { withPlainLetters } from "#shared/letter-forms";
import { type StoredPersonIndexRecord, trimIndexText } from "#shared/person-index";
import { rememberFor } from "#shared/remember";
import { normalizePersonSearchText, normalizeSearchText } from "#shared/search-text";
import { compareNaturally } from "./cases";
import { caseIdOf, limitedPersonId, type PersonIndexData, updateTimeOf } from "./document";

type Stored = StoredPersonIndexRecord;
type FieldName = keyof Stored;

/** The fields to which a search can be limited. */
const SINGLE_FIELDS: readonly FieldName[] = [
  "caseId",
  "caseName",
  "personId",
  "name",
  "kana",
  "birth",
  "death",
  "address",
  "honseki",
  "regAddress",
];
const ALL_FIELDS: readonly FieldName[] = [...SINGLE_FIELDS, "displayRelation", "memo"];
const NAME_FIELDS: readonly FieldName[] = ["name", "kana"];

/**
 * The records that hold every word of the query, the newest first. In names and readings another spelling is found as
 * well. Any `field` that cannot be searched alone means all.
 */
export function filterPersonIndexRecords({ records }: PersonIndexData, query: unknown, field: unknown): Stored[] {
  const single = SINGLE_FIELDS.find((name) => name === field);
  const textOf = single === undefined ? fullTextOf : (record: Stored) => normalizeIndexSearchText(record[single]);
  const namesOf = single === undefined ? allNamesOf : (record: Stored) => namesIn(record, [single]);
  const words = searchWords(query).map((text) => ({ text, name: normalizePersonSearchText(text) }));
  const matches = (record: Stored) => {
    const recordText = textOf(record);
    return words.every(
      ({ text, name }) => recordText.includes(text) || (name !== "" && namesOf(record).includes(name)),
    );
  };
  return [...records.values()]
    .filter((record) => words.length === 0 || matches(record))
    .map((record) => ({
      record,
      time: updateTimeOf(record),
      caseId: caseIdOf(record),
      personId: limitedPersonId(record.personId),
    }))
    .sort((a, b) => b.time - a.time || compareNaturally(a.caseId, b.caseId) || compareNaturally(a.personId, b.personId))
    .map(({ record }) => record);
}

/** What a query looks for: each of its first twelve words must occur in a search text. */
export function searchWords(query: unknown): readonly string[] {
  return normalizeIndexSearchText(query).match(/\S+/g)?.slice(0, 12) ?? [];
}

/**
 * Texts as the search compares them: letter case, full and half width and the forms of one letter make no difference. No
 * word reaches across two of them.
 */
export function normalizeIndexSearchText(...values: readonly unknown[]): string {
  return withPlainLetters(normalizeSearchText(values.map((value) => trimIndexText(value, 12000)).join("\n")));
}

const fullTextOf = rememberFor((record: Stored) =>
  normalizeIndexSearchText(...ALL_FIELDS.map((field) => record[field])),
);
const allNamesOf = rememberFor((record: Stored) => namesIn(record, NAME_FIELDS));

/** Name and reading as far as they are among the fields, each on a line of its own. */
function namesIn(record: Stored, fields: readonly FieldName[]): string {
  const names = fields.filter((field) => NAME_FIELDS.includes(field));
  return withPlainLetters(names.map((field) => normalizePersonSearchText(trimIndexText(record[field]))).join("\n"));
}
