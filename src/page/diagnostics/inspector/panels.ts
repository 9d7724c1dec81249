import { element } from "../../base/elements";
import { type InspectorResult, lastWork } from "./run";
import {
  auditKind,
  count,
  difference,
  fallbackOf,
  flag,
  localTime,
  mismatchLists,
  ms,
  OPERATIONS,
  relationReads,
  stateOf,
} from "./values";

/** A result as the screen shows it, from top to bottom. A feature without a status has no panel. */
export function resultPanels(result: InspectorResult): readonly HTMLElement[] {
  const { errors, warnings, info, commonRelationshipModel, commonModelComparison } = result;
  return [
    ...summary(result),
    ...commonModel(result),
    ...commonReferences(result),
    ...relationUpdates(result),
    ...inheritance(result.inheritanceComparisonStatus),
    ...operations(result.operationPerformanceStatus),
    issues("エラー", errors),
    issues("警告", warnings),
    issues("情報", info),
    ...(commonRelationshipModel === undefined
      ? []
      : [
          issues("共通データ比較", commonModelComparison?.mismatches ?? []),
          issues("共通データの未解決参照", commonRelationshipModel.unresolvedRelations ?? []),
        ]),
  ];
}

type Texts = readonly string[];

function box(className: string, ...content: readonly (Node | string)[]): HTMLElement {
  return element("div", { class: className }, ...content);
}

function line(...items: Texts): HTMLElement {
  return box("relationship-inspector-line", items.join("\u3000／\u3000"));
}

function tile(className: string, value: number | undefined, caption: string): HTMLElement {
  return box(className, element("strong", {}, count(value)), element("span", {}, caption));
}

function summary({ summary }: InspectorResult): readonly HTMLElement[] {
  return [
    box(
      "relationship-inspector-summary",
      tile("relationship-inspector-stat", summary.personCount, "人物数"),
      tile("relationship-inspector-stat", summary.validIdCount, "有効ID数"),
      tile("relationship-inspector-stat error", summary.errorCount, "エラー"),
      tile("relationship-inspector-stat warning", summary.warningCount, "警告"),
    ),
    line(
      `検査日時：${localTime(summary.checkedAt)}`,
      `配偶者関係：${count(summary.spouseRelationCount)}件`,
      `親子関係：${count(summary.parentChildRelationCount)}件`,
      `養親子・縁組：${count(summary.adoptionRelationCount)}件`,
    ),
  ];
}

interface PanelHead {
  readonly heading: string;
  readonly description: string;
  readonly badge: string;
}

type Tone = "green" | "blue" | "orange";

function panel(tone: Tone, { heading, description, badge }: PanelHead, ...content: readonly HTMLElement[]) {
  const titles = element("div", {}, element("h3", {}, heading), element("p", { class: "hint" }, description));
  return element(
    "section",
    { class: `relationship-inspector-panel ${tone}` },
    box("relationship-common-model-head", titles, element("span", { class: "relationship-common-model-badge" }, badge)),
    ...content,
  );
}

function commonModel({ commonRelationshipModel, commonModelComparison }: InspectorResult): readonly HTMLElement[] {
  if (commonRelationshipModel?.summary === undefined) return [];
  const { summary, generatedAt } = commonRelationshipModel;
  const [unresolved, mismatches] = [summary.unresolvedRelationCount, commonModelComparison?.mismatchCount];
  const stat = (value: number | undefined, caption: string) => tile("relationship-common-model-stat", value, caption);
  const problems = [
    ...(mismatches ? [`既存検査との不一致：${mismatches}件`] : []),
    ...(unresolved ? [`未解決参照：${unresolved}件`] : []),
  ].join("\u3000／\u3000");
  const block = panel(
    "green",
    {
      heading: "共通人物関係データ",
      description:
        "人物カードをledgerIdで読み取り、内部メモリ上に構築しました。既存機能・保存データへの書戻しはありません。",
      badge: "読み取り専用",
    },
    box(
      "relationship-common-model-grid",
      stat(summary.personCount, "人物"),
      stat(summary.spouseRelationCount, "配偶者関係"),
      stat(summary.parentChildRelationCount, "親子関係"),
      stat(summary.adoptionRelationCount, "養親子・縁組"),
      stat(unresolved, "未解決参照"),
      stat(mismatches, "検査との不一致"),
    ),
    line(`生成日時：${localTime(generatedAt)}`, "照合キー：ledgerIdのみ", "氏名：表示用のみ", "書戻し：なし"),
    ...(problems === ""
      ? []
      : [box("relationship-common-model-alert", `${problems}。自動修正や書戻しは行っていません。`)]),
  );
  block.classList.add("relationship-common-model");
  return [block];
}

interface Status {
  readonly label?: string;
  readonly mode?: string;
  readonly reason?: string;
}

const IN_USE = new Set(["common-model", "production-match", "production-fast-verified", "shadow-match"]);
const WAITING = new Set([
  ...["production-ready", "production-pending", "production-running", "production-fast-unverified"],
  "shadow-ready",
]);

/** Green: the common data agree and are used. Blue: nothing was compared yet. */
function toneOf({ mode = "" }: Status): Tone {
  if (IN_USE.has(mode)) return "green";
  return WAITING.has(mode) ? "blue" : "orange";
}

function statusPanel<Known extends Status>(
  heading: string,
  description: string,
  status: Known | undefined,
  itemsOf: (status: Known) => Texts,
  ...content: readonly HTMLElement[]
): readonly HTMLElement[] {
  if (status === undefined) return [];
  const reason = status.reason ? [`理由：${status.reason}`] : [];
  const head = { heading, description, badge: stateOf(status) };
  return [panel(toneOf(status), head, line(...itemsOf(status), ...reason), ...content)];
}

function commonReferences(result: InspectorResult): readonly HTMLElement[] {
  return [
    ...statusPanel(
      "関係線・共通人物関係データ参照",
      "従来方式との描画プランを比較し、一致した場合だけ共通データを使用します。",
      result.relationshipLineCommonStatus,
      (status) => [`従来方式との不一致：${count(status.mismatchCount)}区分`, `書戻し：${flag(status.writeBack)}`],
    ),
    ...statusPanel(
      "自動整列・共通人物関係データ参照",
      "従来方式との整列プランを比較し、一致した場合だけ共通データを使用します。ピン止めと配置仕様は従来どおりです。",
      result.autoLayoutCommonStatus,
      (status) => [
        `従来方式との不一致：${count(status.mismatchCount)}区分`,
        "人物関係への書戻し：なし",
        "整列実行時：カード位置のみ更新",
      ],
    ),
    ...statusPanel(
      "続柄・親族関係計算・共通人物関係データ参照",
      "被相続人から見た続柄と親族区分を従来方式と全人物で比較し、一致した場合だけカードの自動続柄表示に共通データを使用します。",
      result.kinshipCommonStatus,
      (status) => [
        `比較対象：${count(status.comparedPersonCount)}人`,
        `続柄不一致：${count(status.relationMismatchCount)}人`,
        `親族区分不一致：${count(status.kinshipMismatchCount)}人`,
        "人物関係への書戻し：なし",
        "相続人判定・法定相続分：共通人物関係データ本番参照（不一致時は従来方式へ退避）",
      ],
    ),
  ];
}

function relationUpdates(result: InspectorResult): readonly HTMLElement[] {
  return [
    ...statusPanel(
      "親子関係・共通更新API（本番適用）",
      "人物保存時に、実親子関係だけをledgerIdで相互更新します。養親子／縁組は改修3A-3、配偶者は改修3A-4の各専用APIが担当します。不一致時は従来保存結果へ復元します。",
      result.parentChildUpdateApiStatus,
      (status) => [
        `対象ID：${status.targetLedgerId || "未実行"}`,
        `子：${count(status.desiredChildCount)}人`,
        `親：${count(status.desiredParentCount)}人`,
        `親子エッジ：${count(status.comparedEdgeCount)}件`,
        `不一致：${count(status.mismatchCount)}件`,
        `ID未解決：${count(status.unresolvedInputCount)}件`,
        `更新カード：${count(status.changedCardCount)}枚`,
        `親子書戻し：${flag(status.parentChildWriteBack)}`,
        `従来退避：${flag(status.fallbackUsed)}`,
      ],
    ),
    ...statusPanel(
      "養親子・縁組関係・共通更新API（本番適用）",
      "人物保存時に、養親子関係と縁組情報をledgerIdで相互更新します。縁組日・離縁日と共有設定を保持し、不一致時は従来保存結果へ復元します。",
      result.adoptionUpdateApiStatus,
      (status) => [
        `対象ID：${status.targetLedgerId || "未実行"}`,
        `養親子・縁組：${count(status.desiredAdoptionCount)}件`,
        `関係エッジ：${count(status.comparedEdgeCount)}件`,
        `不一致：${count(status.mismatchCount)}件`,
        `日付不一致：${count(status.dateMismatchCount)}件`,
        `ID未解決：${count(status.unresolvedInputCount)}件`,
        `入力競合：${count(status.conflictCount)}件`,
        `更新カード：${count(status.changedCardCount)}枚`,
        `書戻し：${flag(status.adoptionWriteBack)}`,
        `従来退避：${flag(status.fallbackUsed)}`,
      ],
    ),
    ...statusPanel(
      "配偶者関係・共通更新API（本番適用）",
      "人物保存時に、現配偶者1人・前配偶者複数人をledgerIdで相互更新します。婚姻日・離婚日は共有ONの行だけ相手側へ反映し、不一致時は従来保存結果へ復元します。",
      result.spouseUpdateApiStatus,
      (status) => [
        `対象ID：${status.targetLedgerId || "未実行"}`,
        `現：${count(status.desiredCurrentCount)}人`,
        `前：${count(status.desiredFormerCount)}人`,
        `配偶者エッジ：${count(status.comparedEdgeCount)}件`,
        `不一致：${count(status.mismatchCount)}件`,
        `日付・区分不一致：${count(status.dateMismatchCount)}件`,
        `ID未解決：${count(status.unresolvedInputCount)}件`,
        `入力競合：${count(status.conflictCount)}件`,
        `更新カード：${count(status.changedCardCount)}枚`,
        `書戻し：${flag(status.spouseWriteBack)}`,
        `従来退避：${flag(status.fallbackUsed)}`,
      ],
    ),
    ...statusPanel(
      "共通関係更新API（全関係・影運転比較）",
      "人物保存時に、配偶者・親・子・養親子/縁組の直接関係について、APIの予定結果と保存後結果をledgerIdで比較します。親子の本番API適用後も回帰比較を継続します。",
      result.relationshipUpdateApiStatus,
      (status) => [
        `対象ID：${status.targetLedgerId || "未実行"}`,
        `比較関係：${count(status.comparedEdgeCount)}件`,
        `不一致：${count(status.mismatchCount)}件`,
        `不足：${count(status.missingCount)}件`,
        `余分：${count(status.unexpectedCount)}件`,
        `ID未解決：${count(status.unresolvedInputCount)}件`,
        "書戻し：なし",
      ],
    ),
  ];
}

type Audit = NonNullable<InspectorResult["inheritanceComparisonStatus"]>;

function inheritance(audit: Audit | undefined): readonly HTMLElement[] {
  if (audit === undefined) return [];
  const { performanceBreakdown = {}, auditHistoryPreview = [] } = audit;
  const history = auditHistoryPreview.map((run) =>
    [
      run.auditId || "未記録",
      `人物${count(run.personCountAtExecution)}人`,
      run.dataSignature || "未生成",
      ms(run.executionDurationMs),
      `退避${run.fallbackCategory || "なし"}`,
      `不一致${count(run.mismatchCount)}件`,
    ].join("／"),
  );
  return statusPanel(
    "相続人判定・法定相続分・共通人物関係データ本番参照",
    "100人以上の通常相続は共通データ高速参照とし、従来方式との全件比較は詳細監査として分離します。共通データ生成失敗時、または詳細監査不一致時は従来方式へ安全退避します。",
    audit,
    () => [
      `比較対象：${count(audit.comparedPersonCount)}人`,
      `候補不一致：${count(audit.candidateMismatchCount)}人`,
      `順位不一致：${count(audit.rankMismatchCount)}人`,
      `代襲不一致：${count(audit.representationMismatchCount)}人`,
      `法定相続分不一致：${count(audit.legalShareMismatchCount)}人`,
      `共通データ本番使用：${flag(audit.commonDataUsed)}`,
      `従来方式への退避：${flag(audit.fallbackUsed)}`,
      "相続結果表示・相続計算への使用：あり",
      "書戻し：なし",
      ...(audit.decedentLedgerId ? [`被相続人ID：${audit.decedentLedgerId}`] : []),
    ],
    auditRecord(audit),
    ...(Object.keys(performanceBreakdown).length === 0 ? [] : [auditTimes(audit, performanceBreakdown)]),
    ...folded("直近の相続監査履歴（最大5件）", history),
    ...(WAITING.has(audit.mode ?? "") ? [] : mismatches(audit)),
  );
}

function auditRecord(audit: Audit): HTMLElement {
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
  const history = [
    `監査履歴：${count(audit.auditHistoryCount)}件`,
    `安全退避${count(audit.fallbackHistoryCount)}件`,
    `不一致${count(audit.mismatchHistoryCount)}件`,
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
    line(history.join("・")),
  );
}

function auditTimes(audit: Audit, times: NonNullable<Audit["performanceBreakdown"]>): HTMLElement {
  const time = (label: string, field: string) => `${label}：${ms(Number(times[field]) || 0)}`;
  return box(
    "relationship-inspector-times",
    box(
      "relationship-inspector-line",
      element("strong", {}, "性能内訳"),
      `\u3000／\u3000処理区分：${auditKind(audit)}`,
    ),
    line(time("カード収集／署名", "collectSignatureMs"), time("共通関係モデル準備", "commonContextMs")),
    line(
      time("従来方式計算", "legacyShadowMs"),
      time("共通方式計算", "commonProductionMs"),
      time("結果比較", "comparisonMs"),
    ),
    line(relationReads(audit)),
    line(`合計：${ms(Number(times.totalMs) || audit.executionDurationMs)}`),
  );
}

function mismatches(audit: Audit): readonly HTMLElement[] {
  return mismatchLists(audit)
    .filter(({ items }) => items.length > 0)
    .map(({ title, items }) =>
      box(
        "relationship-inspector-record",
        element("h4", {}, `${title}（${items.length}人）`),
        element(
          "ul",
          {},
          ...items.map(({ who, difference }) => element("li", {}, element("strong", {}, who), `：${difference}`)),
        ),
      ),
    );
}

/** A list that the user unfolds; nothing without items. */
function folded(title: string, items: Texts): readonly HTMLElement[] {
  if (items.length === 0) return [];
  const entries = element("ol", {}, ...items.map((item) => element("li", {}, item)));
  return [element("details", {}, element("summary", {}, title), entries)];
}

function operations(times: InspectorResult["operationPerformanceStatus"]): readonly HTMLElement[] {
  if (times === undefined) return [];
  const { save, load } = lastWork();
  const records = (times.recentRecords ?? []).map(({ label, type, durationMs, details }) => {
    const drawn = Number.isFinite(details.renderCount) ? `／線描画${details.renderCount}回` : "";
    return `${label || type}：${ms(durationMs)}${drawn}`;
  });
  const drawings = [
    `関係線描画実行：${count(times.relationshipRenderCount)}回`,
    `累計${ms(times.relationshipRenderTotalMs)}`,
    `最大${ms(times.relationshipRenderMaxMs)}`,
  ];
  const requests = [
    `描画要求：${count(times.relationshipRenderRequestCount)}回`,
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
  const saved = save && [
    `人物保存トランザクション：${ms(save.durationMs)}`,
    `キャッシュヒット${save.cacheHits}回`,
    `生成${save.cacheGenerations}回`,
    `関係正規化${ms(save.normalize.durationMs)}`,
    `確認対象${save.normalize.personCount}枚`,
    `正規化実変更${save.normalize.changedCardCount}枚`,
    `読込直後比較基準${load?.personCount ? "準備済み" : "未準備"}${count(load?.personCount)}枚（書戻しなし）`,
  ];
  const block = panel(
    "green",
    {
      heading: "200人通常操作・関係線高速化性能計測",
      description:
        "関係線描画要求を統合し、人物関係読取りキャッシュを描画にも適用します。計測結果はメモリのみで、保存データには追加しません。",
      badge: times.overallStatus || "計測待機中",
    },
    box("relationship-inspector-timings", ...OPERATIONS.map((operation) => timing(operation, times.metrics))),
    line(`計測対象人物：${count(times.personCount)}人`, `記録：${count(times.recordCount)}件`),
    line(drawings.join("・")),
    line(requests.join("・")),
    line(reads.join("・"), "保存データへの書戻し：なし"),
    ...(saved ? [line(saved.join("・"))] : []),
    ...folded("直近の通常操作記録（最大10件）", records),
  );
  block.classList.toggle("slow", times.hasWarning === true);
  return [block];
}

interface Metric {
  readonly count: number;
  readonly lastMs: number;
  readonly averageMs: number;
  readonly maxMs: number;
}

function timing(
  { type, label, target }: (typeof OPERATIONS)[number],
  metrics: Readonly<Partial<Record<string, Metric>>> = {},
): HTMLElement {
  const metric = metrics[type];
  const isMeasured = metric !== undefined && metric.count > 0;
  const more = isMeasured
    ? `回数${metric.count}・平均${ms(metric.averageMs)}・最大${ms(metric.maxMs)}`
    : "操作後に「通常操作計測を更新」を押してください";
  return box(
    "relationship-common-model-stat",
    element("b", {}, label),
    element("strong", {}, isMeasured ? ms(metric.lastMs) : "未計測"),
    element("span", {}, `${more}／目安${target}`),
  );
}

interface Issue {
  readonly code: string;
  readonly message: string;
}

function issues(title: string, found: readonly Issue[]): HTMLElement {
  const items = found.map(({ code, message }) =>
    element(
      "li",
      { class: "relationship-inspector-item" },
      element("code", { class: "relationship-inspector-code" }, code),
      message,
    ),
  );
  return element(
    "section",
    { class: "relationship-inspector-section" },
    element("h3", {}, `${title}（${found.length}件）`),
    found.length === 0
      ? box("relationship-inspector-empty", "なし")
      : element("ul", { class: "relationship-inspector-list" }, ...items),
  );
}
