import {
  PERSON_INDEX_CASE_NAME_MAX,
  type PersonIndexCaseSummary,
  type StoredPersonIndexRecord,
  sanitizeFiscalYear,
  sanitizeGroupName,
  trimIndexText,
} from "#shared/person-index";
import { getOrCompute } from "#shared/remember";
import { type PersonIndexCaseInfo, sanitizeCaseInfo } from "./case-info";
import { caseIdOf, type PersonIndexData, updateTimeOf } from "./document";

const NO_INFO = sanitizeCaseInfo(undefined);

/** How IDs and names are ordered wherever the index lists them: 2 comes before 10. */
export const { compare: compareNaturally } = new Intl.Collator("ja", { numeric: true });

export function caseInfo({ cases }: PersonIndexData, caseId: string): PersonIndexCaseInfo {
  return cases.get(caseId) ?? NO_INFO;
}

/** All cases in the order of their IDs. The name and the project file come from the newest record that has them. */
export function collectPersonIndexCases(index: PersonIndexData): PersonIndexCaseSummary[] {
  const cases = new Map<string, CaseOfRecords>();
  for (const record of index.records.values()) {
    const caseId = caseIdOf(record);
    if (caseId === "") continue;
    const known = cases.get(caseId);
    if (known === undefined) cases.set(caseId, { ...describe(record), personCount: 1 });
    else addRecord(known, record);
  }
  return [...cases]
    .sort(([a], [b]) => compareNaturally(a, b))
    .map(([caseId, { updateTime: _, ...summary }]) => {
      const { registeredAt, ...info } = caseInfo(index, caseId);
      return { caseId, ...summary, ...info, kosekiStatusAt: registeredAt };
    });
}

/** The names under which each case is registered; usually one. */
export function caseNames(records: Iterable<StoredPersonIndexRecord>): ReadonlyMap<string, ReadonlySet<string>> {
  const names = new Map<string, Set<string>>();
  for (const record of records) {
    const caseName = trimIndexText(record.caseName, PERSON_INDEX_CASE_NAME_MAX);
    if (caseName !== "") getOrCompute(names, caseIdOf(record), () => new Set()).add(caseName);
  }
  return names;
}

/** The cases of one year and name. Both empty name the cases without a group. */
export function casesOfGroup(
  index: PersonIndexData,
  group: { readonly fiscalYear?: string; readonly groupName?: string },
): PersonIndexCaseSummary[] {
  const fiscalYear = sanitizeFiscalYear(group.fiscalYear);
  const groupName = sanitizeGroupName(group.groupName);
  return collectPersonIndexCases(index).filter(
    (item) => item.fiscalYear === fiscalYear && item.groupName === groupName,
  );
}

/** What is kept for the cases that still have a record. A case loses its memo and its group with its last person. */
export function prunePersonIndexCases({ records, cases }: PersonIndexData): PersonIndexData["cases"] {
  const live = new Set([...records.values()].map(caseIdOf));
  return new Map([...cases].filter(([caseId]) => live.has(caseId)));
}

interface CaseOfRecords {
  caseName: string;
  personCount: number;
  updateTime: number;
  updatedAt: string;
  sourceFilePath: string;
  sourceFileName: string;
}

function addRecord(summary: CaseOfRecords, record: StoredPersonIndexRecord): void {
  summary.personCount += 1;
  if (updateTimeOf(record) < summary.updateTime) return;
  const { caseName, updateTime, updatedAt, sourceFilePath, sourceFileName } = describe(record);
  summary.updateTime = updateTime;
  summary.updatedAt = updatedAt || summary.updatedAt;
  summary.caseName = caseName || summary.caseName;
  if (sourceFilePath !== "") Object.assign(summary, { sourceFilePath, sourceFileName });
}

function describe(record: StoredPersonIndexRecord) {
  return {
    caseName: trimIndexText(record.caseName, PERSON_INDEX_CASE_NAME_MAX),
    updateTime: updateTimeOf(record),
    updatedAt: trimIndexText(record.updatedAt),
    sourceFilePath: trimIndexText(record.sourceFilePath),
    sourceFileName: trimIndexText(record.sourceFileName),
  };
}
