/*
 * Sets a new audit record beside the kept ones and derives what a report says about continuity:
 * whether data and kind of run changed, how the duration relates to earlier runs, and how many
 * fallbacks and mismatches there were. Duration is compared among records with the same data
 * signature and the same category, where the category follows from `auditMode` and also sets the
 * time limit. Nothing is stored here; the caller passes the history without the new record and
 * keeps the result.
 */
import type { AuditStatus } from "./status";

/** What a record needs to be compared with others. */
export interface TimedStatus extends AuditStatus {
  readonly auditId: string;
  readonly dataSignature: string;
  readonly executionDurationMs: number;
}

/** A record beside those before it, the oldest first: is the data the same, and did it take as long as usual? */
export function compareWithEarlierAudits(earlier: readonly TimedStatus[], record: TimedStatus) {
  const category = categoryOf(record);
  const isAlike = (other: TimedStatus) =>
    other.dataSignature === record.dataSignature && categoryOf(other) === category;
  // `previous` is the last record of whatever kind and serves the two consistency texts;
  // `previousAlike` may lie further back and serves the durations.
  const previous = earlier.at(-1);
  const alike = earlier.filter(isAlike);
  const previousAlike = alike.at(-1);
  // Records without a measured time would pull the median down. They still count as
  // `previousAlike`: after 100 ms and 0 ms, a run of 200 ms has the median 100 but the delta 200.
  const durations = alike.map((other) => other.executionDurationMs).filter((duration) => duration > 0);
  // The new record counts too, and with twenty earlier ones the oldest drops out, so the totals
  // below fit the history as it will be kept.
  const all = [...earlier, record].slice(-MAX_HISTORY);
  // `consecutiveSameDataCount` includes the new record: with three earlier ones, the last unlike
  // one at index 1, it is 3 - 1 = 2. If all are alike, `findLastIndex` gives -1 and the count is
  // one more than their number.
  return {
    previousAuditId: previous?.auditId ?? "なし",
    previousSameDataAuditId: previousAlike?.auditId ?? "なし",
    hasPreviousSameDataAudit: previousAlike !== undefined,
    hasSameDataPerformanceBaseline: durations.length > 0,
    previousSameDataDurationMs: previousAlike?.executionDurationMs ?? 0,
    durationDeltaMs: previousAlike ? tenths(record.executionDurationMs - previousAlike.executionDurationMs) : 0,
    sameDataMedianMs: tenths(median(durations)),
    dataSignatureConsistency: change(
      previous,
      previous?.dataSignature === record.dataSignature,
      "同一データ",
      "データ切替",
    ),
    auditModeConsistency: change(previous, previous && categoryOf(previous) === category, "同一区分", "処理区分切替"),
    performanceComparisonMode: CATEGORIES[category].label,
    consecutiveSameDataCount: earlier.length - earlier.findLastIndex((other) => !isAlike(other)),
    auditIdRenewed: previous?.auditId !== record.auditId,
    fallbackHistoryCount: all.filter((other) => other.fallbackUsed).length,
    mismatchHistoryCount: all.filter((other) => (other.mismatchCount ?? 0) > 0).length,
    performanceStatus: judgeDuration(
      record.executionDurationMs,
      CATEGORIES[category].limitSeconds,
      durations.length > 0,
    ),
  };
}

/** How many records are kept. */
export const MAX_HISTORY = 20;

export function tenths(milliseconds: number): number {
  return Math.round(milliseconds * 10) / 10;
}

const CATEGORIES = {
  "normal-shadow": { label: "通常相続（影運転比較）", limitSeconds: 10 },
  "normal-fast": { label: "通常相続（高速参照）", limitSeconds: 5 },
  "detailed-shadow": { label: "詳細監査（全件比較）", limitSeconds: 10 },
};

/**
 * A missing or unknown mode counts as `normal-shadow`, and so does `normal-shadow-fallback`. The
 * prefix test puts `normal-fast-fallback` with the fast runs.
 */
function categoryOf({ auditMode = "" }: AuditStatus): keyof typeof CATEGORIES {
  if (auditMode === "detailed-shadow") return auditMode;
  return auditMode.startsWith("normal-fast") ? "normal-fast" : "normal-shadow";
}

function change(previous: unknown, isSame: boolean | undefined, same: string, different: string): string {
  if (previous === undefined) return "初回記録";
  return isSame ? same : different;
}

function judgeDuration(durationMs: number, limitSeconds: number, hasBaseline: boolean): string {
  // The limit itself is already too long: 10000 ms at 10 seconds is reported, 9999 ms is not. This
  // comes before the question of a baseline, so even a first run can be reported.
  if (durationMs >= limitSeconds * 1000) return `要確認（${limitSeconds}秒以上）`;
  return hasBaseline ? "正常範囲" : "基準蓄積中";
}

function median(values: readonly number[]): number {
  const sorted = values.toSorted((a, b) => a - b);
  const middle = sorted.length / 2;
  // Four values give `middle` 2 and the indexes 1 and 2; three give 1.5 and index 1 twice. An
  // empty list has neither index, so both defaults apply and the median is 0.
  const [low = 0, high = 0] = [sorted[Math.ceil(middle) - 1], sorted[Math.floor(middle)]];
  return (low + high) / 2;
}
