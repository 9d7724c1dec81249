import { fieldsOf, isRecord } from "#shared/fields";
import {
  type KosekiStatus,
  PERSON_INDEX_CASE_MEMO_MAX,
  sanitizeFiscalYear,
  sanitizeGroupName,
  sanitizeProgress,
  trimIndexText,
} from "#shared/person-index";

/** What is kept for a case beside its records. */
export interface PersonIndexCaseInfo {
  readonly kosekiStatus: KosekiStatus | null;
  /** When `kosekiStatus` was counted. */
  readonly registeredAt: string;
  readonly memo: string;
  readonly fiscalYear: string;
  readonly groupName: string;
  readonly progress: string;
  /** When the case was last exported with its group; empty for never. */
  readonly exportedAt: string;
}

export function sanitizeCaseInfo(source: unknown): PersonIndexCaseInfo {
  const info = fieldsOf(source);
  return {
    kosekiStatus: sanitizeKosekiStatus(info.kosekiStatus),
    registeredAt: trimIndexText(info.registeredAt),
    memo: trimIndexText(info.memo, PERSON_INDEX_CASE_MEMO_MAX),
    fiscalYear: sanitizeFiscalYear(info.fiscalYear),
    groupName: sanitizeGroupName(info.groupName),
    progress: sanitizeProgress(info.progress),
    exportedAt: trimIndexText(info.exportedAt),
  };
}

/** Null when there are no counts, or when they do not add up. */
export function sanitizeKosekiStatus(source: unknown): KosekiStatus | null {
  if (!isRecord(source)) return null;
  const status = {
    total: countOf(source.total),
    obtained: countOf(source.obtained),
    requesting: countOf(source.requesting),
    pending: countOf(source.pending),
  };
  return status.obtained + status.requesting + status.pending === status.total ? status : null;
}

function countOf(value: unknown): number {
  const count = Math.floor(Number(trimIndexText(value)));
  return Number.isFinite(count) ? Math.min(Math.max(count, 0), 1_000_000) : 0;
}
