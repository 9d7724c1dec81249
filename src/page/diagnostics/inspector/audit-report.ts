/*
 * Presents one inheritance audit twice: `auditLines` as lines of text, `auditPanel` as elements
 * for the screen. Both draw on the same helpers for the outcome, the kind of run, the fallback and
 * the history counts, but lay out and word the details separately, so a new field usually has to
 * be added to both. Nearly every audit field may be absent, and each place that shows one chooses
 * its own substitute. Nothing here calculates or changes the audit.
 */
import { element } from "../../base/elements";
import { box, folded, line, panel, SEPARATOR, toneOf } from "./boxes";
import { type Row, screenRows, textRows } from "./features";
import { type Lines, list, reasonLine, section } from "./lines";
import { mismatchLists } from "./mismatches";
import type { InspectorResult } from "./run";
import { count, difference, flag, ms, stateOf } from "./values";

/* The comparison of an inheritance in both reports. */

type Audit = NonNullable<InspectorResult["inheritanceComparisonStatus"]>;

const HEADING = "相続人判定・法定相続分・共通人物関係データ本番参照";
const HISTORY = "直近の相続監査履歴（最大5件）";

export function auditLines(audit: Audit): Lines {
  // One line per earlier run, with fields joined by ／. `||` is used so that an empty string gets
  // the substitute as well as a missing value. The screen version below leaves out the execution
  // source and the word データ before the signature.
  const runs = (audit.auditHistoryPreview ?? []).map((run) =>
    [
      run.auditId || "未記録",
      `人物${count(run.personCountAtExecution)}人`,
      `データ${run.dataSignature || "未生成"}`,
      ms(run.executionDurationMs),
      `退避${run.fallbackCategory || "なし"}`,
      `不一致${count(run.mismatchCount)}件`,
      run.executionSource || "未記録",
    ].join("／"),
  );
  // In these modes the mismatch details are left out altogether. A missing mode becomes an empty
  // string, which is not in the list, so the details are then included.
  const mismatches = NOT_COMPARED.includes(audit.mode ?? "") ? [] : mismatchLists(audit);
  return [
    ...section(`${HEADING}（性能計測・詳細監査）`, [
      `本番参照状態：${stateOf(audit)}`,
      ...textRows(outcome(audit)),
      ...recordLines(audit),
      ...timeLines(audit),
      ...continuityLines(audit),
      ...reasonLine(audit),
    ]),
    ...list(HISTORY, runs),
    ...mismatches.flatMap(({ title, items }) =>
      list(
        `${title}の詳細`,
        items.map((item) => `${item.who}：${item.difference}`),
      ),
    ),
  ];
}

/**
 * Declared below `auditLines`, which works because the list is read when the function runs and not
 * while the module is loading.
 */
const NOT_COMPARED = ["production-pending", "production-running", "production-ready"];

export function auditPanel(audit: Audit): HTMLElement {
  const runs = (audit.auditHistoryPreview ?? []).map((run) =>
    [
      run.auditId || "未記録",
      `人物${count(run.personCountAtExecution)}人`,
      run.dataSignature || "未生成",
      ms(run.executionDurationMs),
      `退避${run.fallbackCategory || "なし"}`,
      `不一致${count(run.mismatchCount)}件`,
    ].join("／"),
  );
  // The tone also decides about the mismatch boxes: a blue panel has none. The text version goes
  // by `NOT_COMPARED` instead, so a change to one condition does not reach the other.
  const tone = toneOf(audit.mode);
  // Fixed wording that does not depend on this audit; its actual state is in the badge.
  const description =
    "100人以上の通常相続は共通データ高速参照とし、従来方式との全件比較は詳細監査として分離します。共通データ生成失敗時、または詳細監査不一致時は従来方式へ安全退避します。";
  return panel(
    tone,
    { heading: HEADING, description, badge: stateOf(audit) },
    line(...screenRows(outcome(audit)), ...reasonLine(audit)),
    recordBox(audit),
    ...timesBox(audit),
    ...folded(HISTORY, runs),
    ...(tone === "blue" ? [] : mismatchBoxes(audit)),
  );
}

/**
 * Each row holds two labels, one per report, and a value. The second label of 相続結果表示 already
 * covers the calculation, so the row after it leaves its own empty. The あり and なし values are
 * constants and are not read from the audit. The decedent's row is added only when there is an ID.
 */
function outcome(audit: Audit): readonly Row[] {
  return [
    ["比較対象人物", "比較対象", `${count(audit.comparedPersonCount)}人`],
    ["相続人候補不一致", "候補不一致", `${count(audit.candidateMismatchCount)}人`],
    ["順位不一致", "順位不一致", `${count(audit.rankMismatchCount)}人`],
    ["代襲関係不一致", "代襲不一致", `${count(audit.representationMismatchCount)}人`],
    ["法定相続分不一致", "法定相続分不一致", `${count(audit.legalShareMismatchCount)}人`],
    ["共通データを本番結果に使用", "共通データ本番使用", flag(audit.commonDataUsed)],
    ["従来方式への安全退避", "従来方式への退避", flag(audit.fallbackUsed)],
    ["相続結果表示への使用", "相続結果表示・相続計算への使用", "あり"],
    ["相続計算への使用", "", "あり"],
    ["人物関係・保存データへの書戻し", "書戻し", "なし"],
    ...(audit.decedentLedgerId ? ([["比較対象被相続人ID", "被相続人ID", audit.decedentLedgerId]] as const) : []),
  ];
}

function recordLines(audit: Audit): Lines {
  // Collected separately because the four counts form a single line, joined by ／.
  const relations = [
    `共通データ関係件数：配偶者${count(audit.commonSpouseRelationCount)}件`,
    `親子${count(audit.commonParentChildRelationCount)}件`,
    `養親子・縁組${count(audit.commonAdoptionRelationCount)}件`,
    `未解決${count(audit.commonUnresolvedRelationCount)}件`,
  ];
  return [
    `監査記録ID：${audit.auditId || "未記録"}`,
    `実行経路：${audit.executionSource || "未記録"}`,
    `実行時人物数：${count(audit.personCountAtExecution)}人`,
    `対象データ識別：${audit.dataSignature || "未生成"}`,
    relations.join("／"),
    `処理時間：${ms(audit.executionDurationMs)}`,
  ];
}

function timeLines(audit: Audit): Lines {
  const { performanceBreakdown = {} } = audit;
  // Returns an array so that a time that was not measured adds no line at all. A measured 0 is a
  // number and does get its line; the screen version instead shows missing times as 0.
  const time = (label: string, field: string) => {
    const value = performanceBreakdown[field];
    return typeof value === "number" ? [`性能内訳・${label}：${ms(value)}`] : [];
  };
  return [
    `処理区分：${kindOf(audit)}`,
    ...time("カード収集／署名", "collectSignatureMs"),
    ...time("共通関係モデル準備", "commonContextMs"),
    ...time("従来方式計算", "legacyShadowMs"),
    ...time("共通方式計算", "commonProductionMs"),
    ...time("結果比較", "comparisonMs"),
    ...(typeof performanceBreakdown.relationCacheHits === "number" ? [relationReads(audit)] : []),
    ...time("合計", "totalMs"),
  ];
}

/**
 * Compares this run with earlier ones. Absent judgements read 未判定 and absent IDs なし.
 */
function continuityLines(audit: Audit): Lines {
  // Without an earlier audit of the same data there is nothing to subtract from, so both lines say
  // so instead of showing a time.
  const [before, delta] = audit.hasPreviousSameDataAudit
    ? [ms(audit.previousSameDataDurationMs), difference(audit.durationDeltaMs)]
    : ["算出対象なし", "算出対象なし"];
  // A missing or zero count of consecutive runs is shown as 1, which counts the present run. Only
  // an explicit `false` in `auditIdRenewed` gives 要確認; a missing value reads 正常.
  return [
    `安全退避区分：${fallbackOf(audit)}`,
    `連続実行判定：${audit.dataSignatureConsistency || "未判定"}／${audit.auditModeConsistency || "未判定"}`,
    `性能比較区分：${audit.performanceComparisonMode || "未判定"}`,
    `前回監査記録ID：${audit.previousAuditId || "なし"}`,
    `前回同一データ監査ID：${audit.previousSameDataAuditId || "なし"}`,
    `同一データ連続実行：${audit.consecutiveSameDataCount || 1}回`,
    `監査ID更新：${audit.auditIdRenewed === false ? "要確認" : "正常"}`,
    `前回同一データ処理時間：${before}`,
    `前回同一データとの差：${delta}`,
    `同一データ処理時間中央値：${audit.hasSameDataPerformanceBaseline ? ms(audit.sameDataMedianMs) : "基準未作成"}`,
    `処理時間判定：${audit.performanceStatus || "未判定"}`,
    historyCounts(audit).join("／"),
  ];
}

/**
 * The screen counterpart of `recordLines` and `continuityLines` together, in one box and with
 * shorter labels. Unlike the text, it hands the previous time, the difference and the median
 * straight to the formatters, without first asking whether a baseline exists.
 */
function recordBox(audit: Audit): HTMLElement {
  const relations = [
    `共通データ件数：配偶者${count(audit.commonSpouseRelationCount)}件`,
    `親子${count(audit.commonParentChildRelationCount)}件`,
    `養親子／縁組${count(audit.commonAdoptionRelationCount)}件`,
    `未解決${count(audit.commonUnresolvedRelationCount)}件`,
  ];
  const inARow = [
    `連続実行：${audit.dataSignatureConsistency || "未判定"}`,
    audit.auditModeConsistency || "未判定",
    `同一データ同一区分${audit.consecutiveSameDataCount || 1}回`,
  ];
  return box(
    "relationship-inspector-record",
    line(
      `監査ID：${audit.auditId || "未記録"}`,
      `実行経路：${audit.executionSource || "未記録"}`,
      `実行時人物数：${count(audit.personCountAtExecution)}人`,
      `データ識別：${audit.dataSignature || "未生成"}`,
      `処理時間：${ms(audit.executionDurationMs)}`,
      `退避区分：${fallbackOf(audit)}`,
    ),
    line(relations.join("・")),
    line(
      inARow.join("・"),
      `前回監査ID：${audit.previousAuditId || "なし"}`,
      `監査ID更新：${audit.auditIdRenewed === false ? "要確認" : "正常"}`,
    ),
    line(`性能比較区分：${audit.performanceComparisonMode || "未判定"}`),
    line(
      `前回同一データ・同一区分：${ms(audit.previousSameDataDurationMs)}`,
      `差：${difference(audit.durationDeltaMs)}`,
      `中央値：${ms(audit.sameDataMedianMs)}`,
      `時間判定：${audit.performanceStatus || "未判定"}`,
    ),
    line(historyCounts(audit).join("・")),
  );
}

/**
 * Returns a list so that the panel can spread it: an empty breakdown yields no box instead of a
 * box full of zeros.
 */
function timesBox(audit: Audit): readonly HTMLElement[] {
  const { performanceBreakdown: times = {}, executionDurationMs } = audit;
  if (Object.keys(times).length === 0) return [];
  // A missing or non-numeric time becomes 0, so the lines keep the same entries once the box is
  // shown.
  const time = (label: string, field: string) => `${label}：${ms(Number(times[field]) || 0)}`;
  const title = element("strong", {}, "性能内訳");
  const lines = [
    box("relationship-inspector-line", title, `${SEPARATOR}処理区分：${kindOf(audit)}`),
    line(time("カード収集／署名", "collectSignatureMs"), time("共通関係モデル準備", "commonContextMs")),
    line(
      time("従来方式計算", "legacyShadowMs"),
      time("共通方式計算", "commonProductionMs"),
      time("結果比較", "comparisonMs"),
    ),
    line(relationReads(audit)),
    line(`合計：${ms(Number(times.totalMs) || executionDurationMs)}`),
  ];
  return [box("relationship-inspector-times", ...lines)];
}

/**
 * Kinds of mismatch without any person are dropped here, so no heading with 0人 appears.
 */
function mismatchBoxes(audit: Audit): readonly HTMLElement[] {
  return mismatchLists(audit)
    .filter(({ items }) => items.length > 0)
    .map(({ title, items }) => {
      // Text goes in as separate children, with only the person in bold.
      const entries = items.map((item) => element("li", {}, element("strong", {}, item.who), `：${item.difference}`));
      const heading = element("h4", {}, `${title}（${items.length}人）`);
      return box("relationship-inspector-record", heading, element("ul", {}, ...entries));
    });
}

/**
 * Tests the exact detailed mode first, then the prefix, so `normal-fast` with any ending counts as
 * fast. Everything else, including a missing mode, is called 影運転比較.
 */
function kindOf({ auditMode = "" }: Audit): string {
  if (auditMode === "detailed-shadow") return "詳細監査（全件比較）";
  return auditMode.startsWith("normal-fast") ? "通常相続・高速参照" : "通常相続・影運転比較";
}

/**
 * A recorded category wins even when `fallbackUsed` is not set; the flag alone gives only the
 * general wording.
 */
function fallbackOf({ fallbackCategory, fallbackUsed }: Audit): string {
  return fallbackCategory || (fallbackUsed ? "その他の安全退避" : "なし");
}

/**
 * Returned as separate parts because the text joins them with ／ and the screen with ・.
 */
function historyCounts(audit: Audit): readonly string[] {
  return [
    `監査履歴：${count(audit.auditHistoryCount)}件`,
    `安全退避${count(audit.fallbackHistoryCount)}件`,
    `不一致${count(audit.mismatchHistoryCount)}件`,
  ];
}

/**
 * No hits and no misses, together with `commonDataUsed`, means that the cache was not consulted
 * because the prepared data was used directly. With 0 hits, 0 misses, no card count and 120
 * persons it reports 対象120人; with 3 hits, 1 miss and 4 cards it reports ヒット3回／生成1回／対象4人. The text
 * report asks for this line only when a number of hits was recorded.
 */
function relationReads({ performanceBreakdown = {}, commonDataUsed, personCountAtExecution }: Audit): string {
  const { relationCacheHits: hits, relationCacheMisses: misses, relationCacheCardCount: cards } = performanceBreakdown;
  return !hits && !misses && commonDataUsed
    ? `人物関係データ：事前生成共通データを直接使用（対象${cards || personCountAtExecution || 0}人）`
    : `人物関係データキャッシュ：ヒット${hits || 0}回／生成${misses || 0}回／対象${cards || 0}人`;
}
