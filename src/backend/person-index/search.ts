import { type StoredPersonIndexRecord, trimIndexText } from "#shared/person-index";
import { compareNaturally } from "./cases";
import { caseIdOf, limitedPersonId, type PersonIndexData, updateTimeOf } from "./document";

type FieldName = keyof StoredPersonIndexRecord;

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

const fullTexts = new WeakMap<StoredPersonIndexRecord, string>();

/** The records that hold every word of the query, the newest first. Any `field` that cannot be searched alone means all. */
export function filterPersonIndexRecords(
  { records }: PersonIndexData,
  query: unknown,
  field: unknown,
): StoredPersonIndexRecord[] {
  const single = SINGLE_FIELDS.find((name) => name === field);
  const textOf = (record: StoredPersonIndexRecord) =>
    single === undefined ? fullTextOf(record) : normalizeIndexSearchText(record[single]);
  const words = searchWords(query);
  const matches = (record: StoredPersonIndexRecord) => {
    const text = textOf(record);
    return words.every((word) => text.includes(word));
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

/** Texts as the search compares them: letter case, full and half width make no difference. No word reaches across two of them. */
export function normalizeIndexSearchText(...values: readonly unknown[]): string {
  return values
    .map((value) => trimIndexText(value, 12000))
    .join("\n")
    .normalize("NFKC")
    .toLowerCase();
}

function fullTextOf(record: StoredPersonIndexRecord): string {
  let text = fullTexts.get(record);
  if (text === undefined) {
    text = normalizeIndexSearchText(...ALL_FIELDS.map((name) => record[name]));
    fullTexts.set(record, text);
  }
  return text;
}
