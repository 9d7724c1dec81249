/*
 * Presents the timings of the main operations twice: as lines for the text report and as a panel
 * for the screen. Both take their operations from one table and their counter texts from counts(),
 * and differ in separators and layout. The part on the last save of a person is not in the timings
 * passed in but is fetched through lastWork() when the report is made, and is left out while there
 * has been no such save.
 */
import { element } from "../../base/elements";
import { box, folded, line, panel } from "./boxes";
import { type Lines, list, section } from "./lines";
import { type InspectorResult, lastWork } from "./run";
import { count, ms } from "./values";

/* How long the program's main operations took, in both reports. */

type Times = NonNullable<InspectorResult["operationPerformanceStatus"]>;

/** How often an operation ran, and how long it took. */
export interface Metric {
  readonly count: number;
  readonly lastMs: number;
  readonly averageMs: number;
  readonly maxMs: number;
}

/**
 * The ledger report uses this too. A metric with a count of 0 is treated like a missing one, so
 * its zero times never look like measurements.
 */
export function metricLine(label: string, metric: Metric | undefined): string {
  if (!metric?.count) return `${label}：未計測`;
  const { lastMs, averageMs, maxMs } = metric;
  return `${label}：${ms(lastMs)}（回数${metric.count}／平均${ms(averageMs)}／最大${ms(maxMs)}）`;
}

/**
 * Decides which operations are reported, and in what order, in both reports. The type is the key
 * into the metrics. The target is display text for the tile; nothing here compares a time with it.
 */
const OPERATIONS = [
  { type: "editor-open", label: "人物編集パネル表示", target: "2秒以内" },
  { type: "person-save", label: "人物情報保存", target: "3秒以内" },
  { type: "relationship-lines", label: "関係線1回描画", target: "500ms以内" },
  { type: "card-drag", label: "カード移動", target: "500ms以内" },
  { type: "auto-layout", label: "自動整列本体", target: "15秒以内" },
  { type: "collect-state", label: "保存データ収集", target: "5秒以内" },
  { type: "encrypt-state", label: "暗号化データ生成", target: "10秒以内" },
  { type: "parse-loaded-state", label: "読込データ解析・復号", target: "10秒以内" },
  { type: "restore-state", label: "カード・画面復元", target: "12秒以内" },
] as const;

/**
 * Shared so that the list has the same title in both reports.
 */
const RECORDS = "直近の通常操作記録（最大10件）";

export function operationLines(times: Times, result: InspectorResult): Lines {
  const metrics: Readonly<Partial<Record<string, Metric>>> = times.metrics ?? {};
  // The requests lack their subject because the screen shows them right below the drawings; the
  // text report therefore puts "関係線" before them.
  const { drawings, requests, reads } = counts(times);
  return [
    ...section("200人通常運用・性能監査", [
      `総合判定：${times.overallStatus || "計測待機中"}`,
      `計測対象人物：${count(times.personCount)}人`,
      `計測記録：${count(times.recordCount)}件`,
      ...OPERATIONS.map(({ label, type }) => metricLine(label, metrics[type])),
      drawings.join("／"),
      `関係線${requests.join("／")}`,
      reads.join("／"),
      ...saveLines(result),
      "保存データへの書戻し：なし",
    ]),
    ...list(RECORDS, recordTexts(times)),
  ];
}

/**
 * The tone is always green; slowness is shown by an extra class and the badge, not by the tone.
 */
export function operationsPanel(times: Times): HTMLElement {
  const { drawings, requests, reads } = counts(times);
  const head = {
    heading: "200人通常操作・関係線高速化性能計測",
    description:
      "関係線描画要求を統合し、人物関係読取りキャッシュを描画にも適用します。計測結果はメモリのみで、保存データには追加しません。",
    badge: times.overallStatus || "計測待機中",
  };
  const block = panel(
    "green",
    head,
    box("relationship-inspector-timings", ...OPERATIONS.map((operation) => tile(operation, times.metrics))),
    line(`計測対象人物：${count(times.personCount)}人`, `記録：${count(times.recordCount)}件`),
    line(drawings.join("・")),
    line(requests.join("・")),
    line(reads.join("・"), "保存データへの書戻し：なし"),
    ...saveBox(),
    ...folded(RECORDS, recordTexts(times)),
  );
  // The comparison turns a missing hasWarning into false. With undefined as its second argument,
  // toggle() would act as if it had none and add the class.
  block.classList.toggle("slow", times.hasWarning === true);
  return block;
}

/**
 * Returns pieces, not whole lines, because the text report joins them with "／" and the screen with
 * "・".
 */
function counts(times: Times) {
  return {
    drawings: [
      `関係線描画実行：${count(times.relationshipRenderCount)}回`,
      `累計${ms(times.relationshipRenderTotalMs)}`,
      `最大${ms(times.relationshipRenderMaxMs)}`,
    ],
    requests: [
      `描画要求：${count(times.relationshipRenderRequestCount)}回`,
      `統合${count(times.relationshipRenderCoalescedCount)}回`,
      `バッチ保留${count(times.relationshipRenderDeferredCount)}回`,
      `描画中抑止${count(times.relationshipRenderSuppressedDuringRenderCount)}回`,
      `描画直後抑止${count(times.relationshipRenderSuppressedPostRenderCount)}回`,
    ],
    reads: [
      `人物関係読取り（通常操作累計）：キャッシュヒット${count(times.relationCacheHits)}回`,
      `生成${count(times.relationCacheMisses)}回`,
      `対象${count(times.relationCacheCardCount)}人`,
    ],
  };
}

function recordTexts({ recentRecords = [] }: Times): readonly string[] {
  return recentRecords.map(({ label, type, durationMs, details }) => {
    // The type check lets a count of 0 through as "／線描画0回" and leaves the part out when the
    // details hold no number.
    const drawn = typeof details.renderCount === "number" ? `／線描画${details.renderCount}回` : "";
    return `${label || type || "操作"}：${ms(durationMs)}${drawn}`;
  });
}

/**
 * Mixes two sources: the save and the load are read now, while the card changes made by the update
 * APIs come from the result passed in.
 */
function saveLines(result: InspectorResult): Lines {
  const { save, load } = lastWork();
  if (save === undefined) return [];
  const { durationMs, cacheHits, cacheGenerations, normalize } = save;
  const updates = [result.parentChildUpdateApiStatus, result.adoptionUpdateApiStatus, result.spouseUpdateApiStatus];
  // Adds up the cards changed by the three update APIs; a missing status or count adds 0. With 2,
  // no status and 1 the sum is 3. A card changed by two of them counts twice.
  const changedCards = updates.reduce((sum, status) => sum + (status?.changedCardCount ?? 0), 0);
  // A load that found 0 persons reads "未準備", the same as no load at all.
  const readiness = load?.personCount ? "準備済み" : "未準備";
  const relations = [
    `関係正規化：${ms(normalize.durationMs)}`,
    `確認対象${normalize.personCount}枚`,
    `正規化書換え${normalize.changedCardCount}枚`,
    `関係API実変更${changedCards}枚`,
  ];
  return [
    `人物保存トランザクション：${ms(durationMs)}／キャッシュヒット${cacheHits}回／生成${cacheGenerations}回`,
    `読込直後関係比較基準：${readiness}／対象${count(load?.personCount)}枚／作成${ms(load?.durationMs)}／書戻しなし`,
    relations.join("／"),
  ];
}

/**
 * The short form of saveLines for the screen, without the cards changed by the update APIs, so it
 * needs no result. It gives a list so that the panel can spread nothing in before the first save.
 */
function saveBox(): readonly HTMLElement[] {
  const { save, load } = lastWork();
  if (save === undefined) return [];
  const texts = [
    `人物保存トランザクション：${ms(save.durationMs)}`,
    `キャッシュヒット${save.cacheHits}回`,
    `生成${save.cacheGenerations}回`,
    `関係正規化${ms(save.normalize.durationMs)}`,
    `確認対象${save.normalize.personCount}枚`,
    `正規化実変更${save.normalize.changedCardCount}枚`,
    `読込直後比較基準${load?.personCount ? "準備済み" : "未準備"}${count(load?.personCount)}枚（書戻しなし）`,
  ];
  return [line(texts.join("・"))];
}

function tile(
  { type, label, target }: (typeof OPERATIONS)[number],
  metrics: Readonly<Partial<Record<string, Metric>>> = {},
): HTMLElement {
  const metric = metrics[type];
  // The check for undefined also lets the type checker accept the reads of metric below, wherever
  // isMeasured holds.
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
