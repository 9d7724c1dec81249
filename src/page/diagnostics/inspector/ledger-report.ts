/*
 * Renders the ledger's timings as two sections of the text report: totals, one line for each known
 * operation and the cache counters, then the recent records. It only formats what the status
 * holds. Anything may be missing from that status, so counters, metrics and records each have a
 * fallback.
 */
import { type Lines, list, section } from "./lines";
import { metricLine } from "./operations-report";
import type { InspectorResult } from "./run";
import { count, ms } from "./values";

/** How long the operations of the ledger took. The screen does not show it. */
export function ledgerLines(times: NonNullable<InspectorResult["ledgerPerformanceStatus"]>): Lines {
  // Without counters an empty object stands in, so every lookup below gives undefined, which
  // count() accepts.
  const counters: Partial<NonNullable<typeof times.counters>> = times.counters ?? {};
  const rows = [
    `台帳キャッシュ：様式1行ヒット${count(counters.form1DataCacheHit)}回`,
    `再集約${count(counters.form1DataCacheMiss)}回`,
    `様式2行ヒット${count(counters.form2RowsCacheHit)}回`,
    `再集約${count(counters.form2RowsCacheMiss)}回`,
  ];
  const views = [
    `様式DOMキャッシュ：再表示${count(counters.viewNodeCacheHit)}回`,
    `未作成${count(counters.viewNodeCacheMiss)}回`,
    `セッション無効化${count(counters.ledgerSessionInvalidations)}回`,
  ];
  const index = [
    `高速索引：ヒット${count(counters.fastEngineCacheHit)}回`,
    `再構築${count(counters.fastEngineRebuild)}回`,
    `読取り専用一時破棄${count(counters.transientFastEngineClear)}回`,
  ];
  // The label wins over the type, and a general word stands in when both are empty. The view is
  // appended only where the details name one.
  const records = (times.recentRecords ?? []).map(
    ({ label, type, durationMs, details }) =>
      `${label || type || "台帳処理"}：${ms(durationMs)}${details.view ? `／${details.view}` : ""}`,
  );
  return [
    ...section("管理台帳・性能計測", [
      "初回表示方式：保存状態ストアから基本列50件を即時表示／詳細列はアイドル時間に後読込／全画面進捗なし",
      `総合判定：${times.overallStatus || "計測待機中"}`,
      `計測対象人物：${count(times.personCount)}人`,
      `計測記録：${count(times.recordCount)}件`,
      ...Object.entries(LEDGER_OPERATIONS).map(([type, label]) => metricLine(label, times.metrics?.[type])),
      rows.join("／"),
      views.join("／"),
      index.join("／"),
      `様式3：計算済み様式2行の再利用${count(counters.form3CurrentRowsReuse)}回`,
      "計測記録の保存データへの書戻し：なし",
    ]),
    ...list("直近の管理台帳記録（最大12件）", records),
  ];
}

/**
 * The keys have to equal the operation types under which the metrics are stored; a key without a
 * metric still gets its line, reading "未計測". The order here is the order of the lines.
 */
const LEDGER_OPERATIONS = {
  "ledger-open": "管理台帳を開く",
  "base-cache-rebuild": "基礎キャッシュ準備",
  "light-signature": "軽量署名作成",
  "fast-signature": "高速エンジン署名作成",
  "fast-engine-index": "高速エンジン索引準備",
  "form1-rows": "様式1データ集約",
  "form1-view": "様式1画面生成",
  "form2-rows": "様式2データ集約",
  "form2-dom": "様式2 DOM反映",
  "form2-view": "様式2表示全体（集約含む）",
  "form2-notice": "様式2集約表示全体",
  "form3-blocks": "様式3データ集約",
  "form3-dom": "様式3 DOM反映",
  "form3-view": "様式3表示全体（集約含む）",
  "view-cache-restore": "作成済み様式の再表示",
  "form4-view": "様式4画面生成",
  "view-switch": "様式切替",
};
