import type { Request } from "#shared/bridge";
import { fieldsOf, isRecord } from "#shared/fields";
import {
  type PersonIndexCaseSummary,
  type StoredPersonIndexRecord,
  sanitizeFiscalYear,
  sanitizeGroupName,
} from "#shared/person-index";
import { sanitizeCaseInfo } from "./case-info";
import { caseInfo, casesOfGroup, collectPersonIndexCases, prunePersonIndexCases } from "./cases";
import { caseIdOf, limitedPersonId, type PersonIndexData, personIndexRecordKey } from "./document";
import type { Outcome, Save } from "./operations";

const PERSON_INDEX_EXPORT_FORMAT = "zelkora-person-index-export-v1";

/** Cases with their persons, as a file holds them for another user. */
export interface PersonIndexExportBundle {
  readonly format: typeof PERSON_INDEX_EXPORT_FORMAT;
  readonly version: 1;
  readonly exportedAt: string;
  readonly scope: "all" | "group";
  readonly fiscalYear: string;
  readonly groupName: string;
  readonly caseCount: number;
  readonly recordCount: number;
  /** Only with all cases: who reads a group keeps the own memo. */
  readonly globalMemo: string | null;
  readonly cases: readonly PersonIndexExportCase[];
  readonly records: readonly StoredPersonIndexRecord[];
}

type PersonIndexExportCase = Pick<
  PersonIndexCaseSummary,
  "caseId" | "fiscalYear" | "groupName" | "progress" | "memo" | "kosekiStatus" | "kosekiStatusAt"
>;

/** The cases of one group, or all cases when the request names neither a year nor a group name. */
export function createExportBundle(
  index: PersonIndexData,
  request: Request<"personIndexBridge.exportGroup">,
  exportedAt: string,
): PersonIndexExportBundle {
  const isGroup = "fiscalYear" in request || "groupName" in request;
  const cases = isGroup ? casesOfGroup(index, request) : collectPersonIndexCases(index);
  const caseIds = new Set(cases.map(({ caseId }) => caseId));
  const records = [...index.records.values()].filter((record) => caseIds.has(caseIdOf(record)));
  return {
    format: PERSON_INDEX_EXPORT_FORMAT,
    version: 1,
    exportedAt,
    scope: isGroup ? "group" : "all",
    fiscalYear: sanitizeFiscalYear(request.fiscalYear),
    groupName: sanitizeGroupName(request.groupName),
    caseCount: cases.length,
    recordCount: records.length,
    globalMemo: isGroup ? null : index.globalMemo,
    cases: cases.map(({ caseId, fiscalYear, groupName, progress, memo, kosekiStatus, kosekiStatusAt }) => ({
      caseId,
      fiscalYear,
      groupName,
      progress,
      memo,
      kosekiStatus,
      kosekiStatusAt,
    })),
    records,
  };
}

/** The index after its cases in the bundle were exported as a group. */
export function markExported(
  index: PersonIndexData,
  bundle: PersonIndexExportBundle,
  { updatedAt }: Save,
): PersonIndexData {
  const { exportedAt } = bundle;
  const marked = bundle.cases.map(({ caseId }) => [caseId, { ...caseInfo(index, caseId), exportedAt }] as const);
  return { ...index, cases: new Map([...index.cases, ...marked]), updatedAt };
}

/**
 * Adds what a bundle holds. Its records and what it says of its cases replace their counterparts whole, and nothing is ever
 * removed. The records stay as they are in the bundle.
 */
export function applyPersonIndexImportBundle(
  index: PersonIndexData,
  bundle: unknown,
  save: Save,
): Outcome<"personIndexBridge.importGroup"> {
  const { format, records: sent, cases: sentCases, globalMemo } = fieldsOf(bundle);
  if (format !== PERSON_INDEX_EXPORT_FORMAT || !Array.isArray(sent)) {
    throw new Error("この形式のファイルは読み込めません。");
  }

  const records = new Map(index.records);
  let [added, updated] = [0, 0];
  for (const record of sent.filter(isRecord)) {
    if (caseIdOf(record) === "" || limitedPersonId(record.personId) === "") continue;
    const key = personIndexRecordKey(record.caseId, record.personId);
    if (records.has(key)) updated += 1;
    else added += 1;
    records.set(key, record);
  }
  if (added + updated === 0) throw new Error("読み込める案件情報がありませんでした。");

  const cases = new Map(index.cases);
  for (const sentCase of Array.isArray(sentCases) ? sentCases.filter(isRecord) : []) {
    const info = { ...sentCase, registeredAt: sentCase.kosekiStatusAt, exportedAt: "" };
    cases.set(caseIdOf(sentCase), sanitizeCaseInfo(info));
  }

  const globalMemoImported = typeof globalMemo === "string" && globalMemo.trim() !== "";
  const merged = {
    ...index,
    records,
    cases,
    ...(globalMemoImported && { globalMemo }),
    updatedAt: save.updatedAt,
  };
  return {
    index: { ...merged, cases: prunePersonIndexCases(merged) },
    reply: { ok: true, added, updated, globalMemoImported, total: records.size, filePath: save.filePath },
  };
}
