/*
 * Measures how long the ledger's operations take and sums this up for the diagnostics. The forms
 * run their work through timeLedger or hand in a duration by recordLedgerTime, and the form host
 * reports whether a view was reused. getStatus computes its figures from the kept records on every
 * call; only the counters are held here.
 */
import { createOperationTimes, type OperationRecord } from "../base/operation-times";
import { currentDocument } from "../document/store";

/**
 * Thresholds are in milliseconds. A kind without one still gets its metrics but can never be
 * listed as exceeded.
 */
const KINDS = {
  "ledger-open": { label: "管理台帳を開く", threshold: 1200 },
  "base-cache-rebuild": { label: "基礎キャッシュ準備" },
  "light-signature": { label: "軽量署名作成" },
  "fast-signature": { label: "高速エンジン署名作成" },
  "fast-engine-index": { label: "高速エンジン索引準備" },
  "form1-rows": { label: "様式1データ集約" },
  "form1-view": { label: "様式1画面生成", threshold: 1200 },
  "form2-rows": { label: "様式2データ集約" },
  "form2-view": { label: "様式2表示全体（集約含む）" },
  "form2-dom": { label: "様式2 DOM反映", threshold: 800 },
  "form2-notice": { label: "様式2集約表示全体", threshold: 2500 },
  "form3-blocks": { label: "様式3データ集約" },
  "form3-view": { label: "様式3表示全体（集約含む）", threshold: 2500 },
  "form3-dom": { label: "様式3 DOM反映", threshold: 800 },
  "view-cache-restore": { label: "作成済み様式の再表示" },
  "form4-view": { label: "様式4画面生成", threshold: 1800 },
  "view-switch": { label: "様式切替", threshold: 2500 },
} as const;

type Kind = keyof typeof KINDS;

/** What the ledger can count; the others belong to machinery that this program does without, and stay at 0. */
const NO_COUNTS = {
  form1DataCacheHit: 0,
  form1DataCacheMiss: 0,
  fastEngineCacheHit: 0,
  fastEngineRebuild: 0,
  deferredManageFlushSkipped: 0,
  viewNodeCacheHit: 0,
  viewNodeCacheMiss: 0,
  ledgerSessionInvalidations: 0,
  form2RowsCacheHit: 0,
  form2RowsCacheMiss: 0,
  form3CurrentRowsReuse: 0,
  transientFastEngineClear: 0,
};

const times = createOperationTimes<Kind>({
  kinds: KINDS,
  kept: 160,
  // Passed as a function, so that it gives the number of cards when called and not the one at
  // loading.
  personCount: () => currentDocument().cards.length,
});
let counts = NO_COUNTS;

export const { timed: timeLedger, record: recordLedgerTime } = times;

/** A form that is shown again comes back as it was, or is built. */
export function countShownForm(cameBack: boolean): void {
  const name = cameBack ? "viewNodeCacheHit" : "viewNodeCacheMiss";
  // A new object each time: NO_COUNTS keeps its zeros for clear, and a status given out earlier
  // keeps its numbers.
  counts = { ...counts, [name]: counts[name] + 1 };
}

/** How long the ledger's operations took. Names and texts are a format of the diagnostics. */
export const ledgerPerformance = Object.freeze({
  getStatus() {
    const records = times.records();
    const metrics = Object.fromEntries((Object.keys(KINDS) as Kind[]).map((kind) => [kind, metricOf(records, kind)]));
    const thresholds = Object.fromEntries(
      Object.entries(KINDS).flatMap(([kind, about]) => ("threshold" in about ? [[kind, about.threshold]] : [])),
    );
    // `exceeded` looks at the last duration only, and it must be above the threshold: a form2-dom
    // of 800 passes, 801 does not. One slow run is forgotten as soon as a quicker one follows.
    return {
      checkedAt: new Date().toISOString(),
      personCount: currentDocument().cards.length,
      recordCount: records.length,
      overallStatus: times.judgement().overallStatus,
      exceeded: Object.keys(thresholds).filter((kind) => metrics[kind]!.lastMs > thresholds[kind]!),
      thresholds,
      metrics,
      counters: counts,
      recentRecords: records.slice(-12).map(shownRecord),
    };
  },
  clear() {
    // Records and counters are held apart, so both have to be emptied.
    times.clear();
    counts = NO_COUNTS;
  },
  record: times.record,
});

/**
 * Durations of 100 and then 300 give a total of 400, an average of 200, and 300 as greatest and
 * last. A kind without records gives 0 throughout; the 0 in Math.max is needed, as the maximum of
 * nothing is -Infinity.
 */
function metricOf(records: readonly OperationRecord[], kind: Kind) {
  const durations = records.filter(({ type }) => type === kind).map(({ durationMs }) => durationMs);
  const totalMs = durations.reduce((sum, duration) => sum + duration, 0);
  return {
    count: durations.length,
    totalMs,
    averageMs: durations.length === 0 ? 0 : totalMs / durations.length,
    maxMs: Math.max(0, ...durations),
    lastMs: durations.at(-1) ?? 0,
  };
}

function shownRecord({ type, label, durationMs, checkedAt, details }: OperationRecord) {
  return { type, label, durationMs, at: checkedAt, details };
}
