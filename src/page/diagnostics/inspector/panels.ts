/*
 * Lays out an inspector result as a flat list of elements for the screen. Figures and the common
 * data come first, then one panel for each feature with a status, the inheritance audit and the
 * timings, and last the lists of issues. Each helper returns either an element or a list that may
 * be empty, and resultPanels spreads them in display order. The result is only read, so the panels
 * can be built again from the same one.
 */
import { element } from "../../base/elements";
import { auditPanel } from "./audit-report";
import { box, line, panel, SEPARATOR, toneOf } from "./boxes";
import { type Feature, featuresOf, screenRows } from "./features";
import { reasonLine } from "./lines";
import { operationsPanel } from "./operations-report";
import type { InspectorResult } from "./run";
import { count, localTime, stateOf } from "./values";

/** A result as the screen shows it, from top to bottom. A feature without a status has no panel. */
export function resultPanels(result: InspectorResult): readonly HTMLElement[] {
  const { commonRelationshipModel, commonModelComparison } = result;
  const { inheritanceComparisonStatus, operationPerformanceStatus } = result;
  // The order here is the order on the screen. The three lists of errors, warnings and information
  // are always there, even when empty, while the last two need a common model. If the model is
  // there but the comparison is not, its list appears with 0 entries.
  return [
    ...summary(result),
    ...commonModel(result),
    ...featuresOf(result).map(featurePanel),
    ...(inheritanceComparisonStatus ? [auditPanel(inheritanceComparisonStatus)] : []),
    ...(operationPerformanceStatus ? [operationsPanel(operationPerformanceStatus)] : []),
    issues("エラー", result.errors),
    issues("警告", result.warnings),
    issues("情報", result.info),
    ...(commonRelationshipModel === undefined
      ? []
      : [
          issues("共通データ比較", commonModelComparison?.mismatches ?? []),
          issues("共通データの未解決参照", commonRelationshipModel.unresolvedRelations ?? []),
        ]),
  ];
}

/**
 * Badge, tone and reason all come from the status. The reason is spread in after the rows, so it
 * becomes the last item of the same line, or adds nothing when it is empty.
 */
function featurePanel({ heading, description, status, rows }: Feature): HTMLElement {
  const head = { heading, description, badge: stateOf(status) };
  return panel(toneOf(status.mode), head, line(...screenRows(rows), ...reasonLine(status)));
}

/**
 * The class name is passed in because the summary and the common model style their tiles
 * differently; it may hold several classes, as in "relationship-inspector-stat error".
 */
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

/**
 * Gives nothing when the model or its summary is missing. The issue lists in resultPanels test the
 * model alone, so they can appear without this panel.
 */
function commonModel({ commonRelationshipModel, commonModelComparison }: InspectorResult): readonly HTMLElement[] {
  if (commonRelationshipModel?.summary === undefined) return [];
  const { summary, generatedAt } = commonRelationshipModel;
  // Kept apart because both numbers are used twice: in the tiles, which show them in any case, and
  // in the alert, which needs them to be above 0.
  const [unresolved, mismatches] = [summary.unresolvedRelationCount, commonModelComparison?.mismatchCount];
  const stat = (value: number | undefined, caption: string) => tile("relationship-common-model-stat", value, caption);
  // Zero and undefined both leave a problem out. With 0 mismatches and 3 unresolved references the
  // text is "未解決参照：3件"; with neither it is "" and the alert box is not built.
  const problems = [
    ...(mismatches ? [`既存検査との不一致：${mismatches}件`] : []),
    ...(unresolved ? [`未解決参照：${unresolved}件`] : []),
  ].join(SEPARATOR);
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
  // Added afterwards because panel() sets only its base class and the tone.
  block.classList.add("relationship-common-model");
  return [block];
}

/**
 * The shape that errors, warnings, information, mismatches and unresolved references must share to
 * be listed by issues().
 */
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
  // The number in the heading is the length of the list, so it agrees with the items below it. An
  // empty list keeps its section and says "なし", which tells the reader that nothing was found.
  return element(
    "section",
    { class: "relationship-inspector-section" },
    element("h3", {}, `${title}（${found.length}件）`),
    found.length === 0
      ? box("relationship-inspector-empty", "なし")
      : element("ul", { class: "relationship-inspector-list" }, ...items),
  );
}
