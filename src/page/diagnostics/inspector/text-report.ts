import { type InspectorResult, lastWork } from "./run";
import {
  auditKind,
  count,
  difference,
  fallbackOf,
  flag,
  issueText,
  localTime,
  mismatchLists,
  ms,
  OPERATIONS,
  relationReads,
  stateOf,
} from "./values";

/** A result as plain text. It names persons: it is for the user's own clipboard. */
export function resultToText(result: InspectorResult, work = lastWork()): string {
  const { errors, warnings, info } = result;
  return [
    ...head(result),
    ...list("エラー", errors.map(issueText)),
    ...list("警告", warnings.map(issueText)),
    ...list("情報", info.map(issueText)),
    ...commonModel(result),
    ...commonReferences(result),
    ...relationUpdates(result),
    ...inheritance(result.inheritanceComparisonStatus),
    ...operations(result, work),
    ...ledger(result.ledgerPerformanceStatus),
  ].join("\n");
}

type Lines = readonly string[];

interface Status {
  readonly label?: string;
  readonly mode?: string;
  readonly reason?: string;
}

function section(heading: string, lines: Lines): Lines {
  return ["", `【${heading}】`, ...lines];
}

function list(heading: string, items: Lines): Lines {
  return section(heading, items.length === 0 ? ["なし"] : items.map((item, place) => `${place + 1}. ${item}`));
}

/** Nothing without a status. */
function statusSection<Known extends Status>(
  heading: string,
  status: Known | undefined,
  linesOf: (status: Known) => Lines,
): Lines {
  return status === undefined ? [] : section(heading, [...linesOf(status), ...reasonLine(status)]);
}

function reasonLine({ reason }: Status): Lines {
  return reason ? [`理由：${reason}`] : [];
}

function head({ summary }: InspectorResult): Lines {
  return [
    "ゼルコーラ\u3000ID・人物関係検査結果",
    "改修版識別：Stage4A-8 管理台帳読込全件スナップショット・様式1表示安定化版 V8",
    "運用状態：管理台帳読込全件スナップショット・様式1表示安定化候補（Stage4A-6 200人対応正式安定版を基礎）",
    "安全退避機構：共通データ生成失敗時に有効／詳細監査は別実行",
    "監査履歴保存：メモリのみ（保存データへの追加なし）",
    `検査日時：${localTime(summary.checkedAt)}`,
    `人物数：${summary.personCount}`,
    `有効ID数：${summary.validIdCount}`,
    `配偶者関係数：${summary.spouseRelationCount}`,
    `親子関係数：${summary.parentChildRelationCount}`,
    `養親子・縁組関係数：${summary.adoptionRelationCount}`,
    `エラー：${summary.errorCount}件`,
    `警告：${summary.warningCount}件`,
  ];
}

function commonModel({ commonRelationshipModel: model, commonModelComparison: comparison }: InspectorResult): Lines {
  if (model?.summary === undefined) return [];
  const { summary, generatedAt, unresolvedRelations } = model;
  return [
    ...section("共通人物関係データ（読み取り専用）", [
      `生成日時：${localTime(generatedAt)}`,
      `人物数：${summary.personCount}`,
      `配偶者関係数：${summary.spouseRelationCount}`,
      `親子関係数：${summary.parentChildRelationCount}`,
      `養親子・縁組関係数：${summary.adoptionRelationCount}`,
      `未解決参照：${count(summary.unresolvedRelationCount)}件`,
      `現在の検査結果との不一致：${count(comparison?.mismatchCount)}件`,
      "書戻し：なし",
    ]),
    ...list("共通データ比較", (comparison?.mismatches ?? []).map(issueText)),
    ...list("未解決参照", (unresolvedRelations ?? []).map(issueText)),
  ];
}

function commonReferences(result: InspectorResult): Lines {
  return [
    ...statusSection("関係線・共通人物関係データ参照", result.relationshipLineCommonStatus, (status) => [
      `参照状態：${stateOf(status)}`,
      `従来方式との不一致：${count(status.mismatchCount)}区分`,
      `書戻し：${flag(status.writeBack)}`,
    ]),
    ...statusSection("自動整列・共通人物関係データ参照", result.autoLayoutCommonStatus, (status) => [
      `参照状態：${stateOf(status)}`,
      `従来方式との不一致：${count(status.mismatchCount)}区分`,
      "人物関係への書戻し：なし",
      "整列実行時の更新：カード位置のみ",
    ]),
    ...statusSection("続柄・親族関係計算・共通人物関係データ参照", result.kinshipCommonStatus, (status) => [
      `参照状態：${stateOf(status)}`,
      `比較対象人物：${count(status.comparedPersonCount)}人`,
      `続柄不一致：${count(status.relationMismatchCount)}人`,
      `親族区分不一致：${count(status.kinshipMismatchCount)}人`,
      "人物関係への書戻し：なし",
      "相続人判定・法定相続分：共通人物関係データ本番参照（不一致時は従来方式へ退避）",
    ]),
  ];
}

function relationUpdates(result: InspectorResult): Lines {
  return [
    ...statusSection("親子関係・共通更新API（本番適用）", result.parentChildUpdateApiStatus, (status) => [
      `適用状態：${stateOf(status)}`,
      `対象人物ID：${status.targetLedgerId || "未実行"}`,
      `設定した子：${count(status.desiredChildCount)}人`,
      `設定した親：${count(status.desiredParentCount)}人`,
      `比較対象親子エッジ：${count(status.comparedEdgeCount)}件`,
      `不一致：${count(status.mismatchCount)}件`,
      `ID未解決入力：${count(status.unresolvedInputCount)}件`,
      `更新カード：${count(status.changedCardCount)}枚`,
      `親子関係への書戻し：${flag(status.parentChildWriteBack)}`,
      "養親子・縁組への書戻し：別API（改修3A-3）が担当／配偶者への書戻し：別API（改修3A-4）が担当",
      `従来方式への退避：${flag(status.fallbackUsed)}`,
    ]),
    ...statusSection("養親子・縁組関係・共通更新API（本番適用）", result.adoptionUpdateApiStatus, (status) => [
      `適用状態：${stateOf(status)}`,
      `対象人物ID：${status.targetLedgerId || "未実行"}`,
      `設定した養親子・縁組：${count(status.desiredAdoptionCount)}件`,
      `比較対象関係エッジ：${count(status.comparedEdgeCount)}件`,
      `不一致：${count(status.mismatchCount)}件`,
      `日付不一致：${count(status.dateMismatchCount)}件`,
      `ID未解決入力：${count(status.unresolvedInputCount)}件`,
      `入力競合：${count(status.conflictCount)}件`,
      `更新カード：${count(status.changedCardCount)}枚`,
      `養親子・縁組への書戻し：${flag(status.adoptionWriteBack)}`,
      "実親子関係への書戻し：なし（改修3A-2が担当）",
      "配偶者への書戻し：別API（改修3A-4）が担当",
      `従来方式への退避：${flag(status.fallbackUsed)}`,
    ]),
    ...statusSection("配偶者関係・共通更新API（本番適用）", result.spouseUpdateApiStatus, (status) => [
      `適用状態：${stateOf(status)}`,
      `対象人物ID：${status.targetLedgerId || "未実行"}`,
      `現配偶者：${count(status.desiredCurrentCount)}人`,
      `前配偶者：${count(status.desiredFormerCount)}人`,
      `比較対象配偶者エッジ：${count(status.comparedEdgeCount)}件`,
      `不一致：${count(status.mismatchCount)}件`,
      `日付・区分不一致：${count(status.dateMismatchCount)}件`,
      `ID未解決入力：${count(status.unresolvedInputCount)}件`,
      `入力競合：${count(status.conflictCount)}件`,
      `更新カード：${count(status.changedCardCount)}枚`,
      `配偶者関係への書戻し：${flag(status.spouseWriteBack)}`,
      "実親子・養親子／縁組への書戻し：なし（各専用APIが担当）",
      `従来方式への退避：${flag(status.fallbackUsed)}`,
    ]),
    ...statusSection("共通関係更新API（全関係・影運転比較）", result.relationshipUpdateApiStatus, (status) => [
      `比較状態：${stateOf(status)}`,
      `対象人物ID：${status.targetLedgerId || "未実行"}`,
      `比較対象関係：${count(status.comparedEdgeCount)}件`,
      `不一致：${count(status.mismatchCount)}件`,
      `不足関係：${count(status.missingCount)}件`,
      `余分な関係：${count(status.unexpectedCount)}件`,
      `ID未解決入力：${count(status.unresolvedInputCount)}件`,
      "影運転比較からの書戻し：なし",
    ]),
  ];
}

type Audit = NonNullable<InspectorResult["inheritanceComparisonStatus"]>;

const NOT_YET_COMPARED = ["production-pending", "production-running", "production-ready"];

function inheritance(audit: Audit | undefined): Lines {
  if (audit === undefined) return [];
  const heading = "相続人判定・法定相続分・共通人物関係データ本番参照（性能計測・詳細監査）";
  const history = (audit.auditHistoryPreview ?? []).map((run) =>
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
  const mismatches = NOT_YET_COMPARED.includes(audit.mode ?? "") ? [] : mismatchLists(audit);
  return [
    ...statusSection(heading, audit, (status) => [...outcome(status), ...auditTimes(status), ...continuity(status)]),
    ...list("直近の相続監査履歴（最大5件）", history),
    ...mismatches.flatMap(({ title, items }) =>
      list(
        `${title}の詳細`,
        items.map((item) => `${item.who}：${item.difference}`),
      ),
    ),
  ];
}

function outcome(audit: Audit): Lines {
  const relations = [
    `共通データ関係件数：配偶者${count(audit.commonSpouseRelationCount)}件`,
    `親子${count(audit.commonParentChildRelationCount)}件`,
    `養親子・縁組${count(audit.commonAdoptionRelationCount)}件`,
    `未解決${count(audit.commonUnresolvedRelationCount)}件`,
  ];
  return [
    `本番参照状態：${stateOf(audit)}`,
    `比較対象人物：${count(audit.comparedPersonCount)}人`,
    `相続人候補不一致：${count(audit.candidateMismatchCount)}人`,
    `順位不一致：${count(audit.rankMismatchCount)}人`,
    `代襲関係不一致：${count(audit.representationMismatchCount)}人`,
    `法定相続分不一致：${count(audit.legalShareMismatchCount)}人`,
    `共通データを本番結果に使用：${flag(audit.commonDataUsed)}`,
    `従来方式への安全退避：${flag(audit.fallbackUsed)}`,
    "相続結果表示への使用：あり",
    "相続計算への使用：あり",
    "人物関係・保存データへの書戻し：なし",
    ...(audit.decedentLedgerId ? [`比較対象被相続人ID：${audit.decedentLedgerId}`] : []),
    `監査記録ID：${audit.auditId || "未記録"}`,
    `実行経路：${audit.executionSource || "未記録"}`,
    `実行時人物数：${count(audit.personCountAtExecution)}人`,
    `対象データ識別：${audit.dataSignature || "未生成"}`,
    relations.join("／"),
  ];
}

function auditTimes(audit: Audit): Lines {
  const { performanceBreakdown = {} } = audit;
  const time = (label: string, field: string) => {
    const value = performanceBreakdown[field];
    return typeof value === "number" ? [`性能内訳・${label}：${ms(value)}`] : [];
  };
  return [
    `処理時間：${ms(audit.executionDurationMs)}`,
    `処理区分：${auditKind(audit)}`,
    ...time("カード収集／署名", "collectSignatureMs"),
    ...time("共通関係モデル準備", "commonContextMs"),
    ...time("従来方式計算", "legacyShadowMs"),
    ...time("共通方式計算", "commonProductionMs"),
    ...time("結果比較", "comparisonMs"),
    ...(typeof performanceBreakdown.relationCacheHits === "number" ? [relationReads(audit)] : []),
    ...time("合計", "totalMs"),
  ];
}

function continuity(audit: Audit): Lines {
  const [before, delta] = audit.hasPreviousSameDataAudit
    ? [ms(audit.previousSameDataDurationMs), difference(audit.durationDeltaMs)]
    : ["算出対象なし", "算出対象なし"];
  const history = [
    `監査履歴：${count(audit.auditHistoryCount)}件`,
    `安全退避${count(audit.fallbackHistoryCount)}件`,
    `不一致${count(audit.mismatchHistoryCount)}件`,
  ];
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
    history.join("／"),
  ];
}

interface Metric {
  readonly count: number;
  readonly lastMs: number;
  readonly averageMs: number;
  readonly maxMs: number;
}

function metricLine(label: string, metric: Metric | undefined): string {
  if (!metric?.count) return `${label}：未計測`;
  const { lastMs, averageMs, maxMs } = metric;
  return `${label}：${ms(lastMs)}（回数${metric.count}／平均${ms(averageMs)}／最大${ms(maxMs)}）`;
}

function operations(result: InspectorResult, { save, load }: ReturnType<typeof lastWork>): Lines {
  const times = result.operationPerformanceStatus;
  if (times === undefined) return [];
  const metrics: Readonly<Partial<Record<string, Metric>>> = times.metrics ?? {};
  const { parentChildUpdateApiStatus, adoptionUpdateApiStatus, spouseUpdateApiStatus } = result;
  const changedCards = [parentChildUpdateApiStatus, adoptionUpdateApiStatus, spouseUpdateApiStatus].reduce(
    (sum, status) => sum + (status?.changedCardCount ?? 0),
    0,
  );
  const drawings = [
    `関係線描画実行：${count(times.relationshipRenderCount)}回`,
    `累計${ms(times.relationshipRenderTotalMs)}`,
    `最大${ms(times.relationshipRenderMaxMs)}`,
  ];
  const requests = [
    `関係線描画要求：${count(times.relationshipRenderRequestCount)}回`,
    `統合${count(times.relationshipRenderCoalescedCount)}回`,
    `バッチ保留${count(times.relationshipRenderDeferredCount)}回`,
    `描画中抑止${count(times.relationshipRenderSuppressedDuringRenderCount)}回`,
    `描画直後抑止${count(times.relationshipRenderSuppressedPostRenderCount)}回`,
  ];
  const reads = [
    `人物関係読取り（通常操作累計）：キャッシュヒット${count(times.relationCacheHits)}回`,
    `生成${count(times.relationCacheMisses)}回`,
    `対象${count(times.relationCacheCardCount)}人`,
  ];
  const records = (times.recentRecords ?? []).map(({ label, type, durationMs, details }) => {
    const drawn = typeof details.renderCount === "number" ? `／線描画${details.renderCount}回` : "";
    return `${label || type || "操作"}：${ms(durationMs)}${drawn}`;
  });
  return [
    ...section("200人通常運用・性能監査", [
      `総合判定：${times.overallStatus || "計測待機中"}`,
      `計測対象人物：${count(times.personCount)}人`,
      `計測記録：${count(times.recordCount)}件`,
      ...OPERATIONS.map(({ label, type }) => metricLine(label, metrics[type])),
      drawings.join("／"),
      requests.join("／"),
      reads.join("／"),
      ...(save === undefined
        ? []
        : [
            `人物保存トランザクション：${ms(save.durationMs)}／キャッシュヒット${save.cacheHits}回／生成${save.cacheGenerations}回`,
            `読込直後関係比較基準：${load?.personCount ? "準備済み" : "未準備"}／対象${count(load?.personCount)}枚／作成${ms(load?.durationMs)}／書戻しなし`,
            [
              `関係正規化：${ms(save.normalize.durationMs)}`,
              `確認対象${save.normalize.personCount}枚`,
              `正規化書換え${save.normalize.changedCardCount}枚`,
              `関係API実変更${changedCards}枚`,
            ].join("／"),
          ]),
      "保存データへの書戻し：なし",
    ]),
    ...list("直近の通常操作記録（最大10件）", records),
  ];
}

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

function ledger(times: InspectorResult["ledgerPerformanceStatus"]): Lines {
  if (times === undefined) return [];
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
