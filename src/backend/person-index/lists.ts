import type { Request } from "#shared/bridge";
import {
  PERSON_INDEX_PROGRESS_DEFAULTS,
  type PersonIndexCaseSummary,
  type PersonIndexGroupSummary,
  type PersonIndexProgressItem,
  type PersonIndexRecord,
  type StoredPersonIndexRecord,
  sanitizeFiscalYear,
  sanitizeGroupName,
  sanitizeProgress,
} from "#shared/person-index";
import { collectPersonIndexCases, compareNaturally } from "./cases";
import type { PersonIndexData } from "./document";
import { filterPersonIndexRecords, normalizeIndexSearchText, searchWords } from "./search";

export function search(index: PersonIndexData, request: Request<"personIndexBridge.search">) {
  const { items, ...slice } = sliceOf(filterPersonIndexRecords(index, request.query, request.field), request);
  return { ...slice, results: items.map(plainRecord), updatedAt: index.updatedAt };
}

/** The known fields, as texts and truth values. One from an imported file can hold anything, also what never reaches the page. */
function plainRecord(record: StoredPersonIndexRecord): StoredPersonIndexRecord {
  const fields = RECORD_FIELDS.filter((name) => record[name] !== undefined && typeof record[name] !== "object");
  return Object.fromEntries(
    fields.map((name) => [name, typeof record[name] === "boolean" ? record[name] : String(record[name])]),
  );
}

/** A filter acts by being there: an empty one selects the cases without a value. */
export function listCases(index: PersonIndexData, request: Request<"personIndexBridge.listCases">) {
  const cases = collectPersonIndexCases(index);
  const year = "filterFiscalYear" in request ? sanitizeFiscalYear(request.filterFiscalYear) : undefined;
  const group = "filterGroupName" in request ? sanitizeGroupName(request.filterGroupName) : undefined;
  const progress = "filterProgress" in request ? sanitizeProgress(request.filterProgress) : undefined;
  const words = searchWords(request.query);
  const selected = cases.filter(
    (item) =>
      item.fiscalYear === (year ?? item.fiscalYear) &&
      item.groupName === (group ?? item.groupName) &&
      item.progress === (progress ?? item.progress) &&
      words.every((word) => normalizeIndexSearchText(item.caseId, item.caseName).includes(word)),
  );
  const { items, ...slice } = sliceOf(selected, request);
  return {
    ...slice,
    totalCases: cases.length,
    cases: items,
    globalMemo: index.globalMemo,
    updatedAt: index.updatedAt,
  };
}

/** The latest year first and the cases without a year last; the same for the names within a year. */
export function listGroups(index: PersonIndexData) {
  const cases = collectPersonIndexCases(index);
  const members = new Map<string, PersonIndexCaseSummary[]>();
  for (const item of cases) {
    const key = `${item.fiscalYear}\u001f${item.groupName}`;
    const group = members.get(key);
    if (group === undefined) members.set(key, [item]);
    else group.push(item);
  }
  const groups = [...members.values()].map(summarizeGroup).sort(compareGroups);
  return { groups, totalCases: cases.length };
}

/** The default words in their order, then the others by how often they occur, then the cases without a word. */
export function listProgress(index: PersonIndexData) {
  const cases = collectPersonIndexCases(index);
  const counts = new Map(["", ...PERSON_INDEX_PROGRESS_DEFAULTS].map((word) => [word, 0]));
  for (const { progress } of cases) counts.set(progress, (counts.get(progress) ?? 0) + 1);
  const itemOf = (progress: string): PersonIndexProgressItem => ({
    progress,
    count: counts.get(progress) ?? 0,
    isDefault: PERSON_INDEX_PROGRESS_DEFAULTS.includes(progress),
  });
  const others = [...counts.keys()].map(itemOf).filter(({ progress, isDefault }) => progress !== "" && !isDefault);
  others.sort((a, b) => b.count - a.count || compareNaturally(a.progress, b.progress));
  return { items: [...PERSON_INDEX_PROGRESS_DEFAULTS.map(itemOf), ...others, itemOf("")], totalCases: cases.length };
}

function summarizeGroup(cases: readonly PersonIndexCaseSummary[]): PersonIndexGroupSummary {
  const { fiscalYear, groupName } = cases[0]!;
  // A case that was never exported has the empty text, which comes first.
  const [exportedAt = ""] = cases.map((item) => item.exportedAt).sort();
  return { fiscalYear, groupName, count: cases.length, exportedAt };
}

function compareGroups(a: PersonIndexGroupSummary, b: PersonIndexGroupSummary): number {
  if (a.fiscalYear !== b.fiscalYear) return a.fiscalYear < b.fiscalYear ? 1 : -1;
  if (a.groupName === "" || b.groupName === "") return a.groupName === "" ? 1 : -1;
  return compareNaturally(a.groupName, b.groupName);
}

const RECORD_FIELDS = [
  "recordKey",
  "caseId",
  "caseName",
  "personId",
  "decedent",
  "name",
  "kana",
  "sex",
  "displayRelation",
  "birth",
  "death",
  "address",
  "honseki",
  "regAddress",
  "kosekiObtained",
  "memo",
  "sourceFileName",
  "sourceFilePath",
  "createdAt",
  "updatedAt",
] as const satisfies readonly (keyof PersonIndexRecord)[];

/** The part of a list that was asked for, never more than 100 items. */
function sliceOf<Item>(items: readonly Item[], request: { readonly offset?: number; readonly limit?: number }) {
  const offset = Math.max(Math.floor(request.offset || 0), 0);
  const limit = Math.min(Math.max(Math.floor(request.limit || 50), 1), 100);
  return { total: items.length, offset, limit, items: items.slice(offset, offset + limit) };
}
