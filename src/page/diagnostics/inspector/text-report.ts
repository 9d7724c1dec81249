/*
 * Turns an inspection result into lines and joins them with line breaks. The head and the three
 * lists of findings come first and are always there; the shared model, the features and the
 * statuses of audit, operations and ledger follow as far as the result has them. The helpers
 * return arrays of lines, so a part without data returns an empty array and leaves no trace.
 */
import { auditLines } from "./audit-report";
import { featuresOf, textRows } from "./features";
import { ledgerLines } from "./ledger-report";
import { type Lines, list, reasonLine, section } from "./lines";
import { operationLines } from "./operations-report";
import type { InspectorResult } from "./run";
import { count, localTime, stateOf } from "./values";

/** A result as plain text. It names persons: it is for the user's own clipboard. */
export function resultToText(result: InspectorResult): string {
  const { inheritanceComparisonStatus, operationPerformanceStatus, ledgerPerformanceStatus } = result;
  // The order here is the order of the text. Errors, warnings and information keep their headings
  // even when empty, with なし below.
  return [
    ...head(result),
    ...list("エラー", result.errors.map(issueText)),
    ...list("警告", result.warnings.map(issueText)),
    ...list("情報", result.info.map(issueText)),
    ...commonModel(result),
    ...featuresOf(result).flatMap(({ heading, stateLabel, status, rows }) =>
      section(heading, [`${stateLabel}：${stateOf(status)}`, ...textRows(rows), ...reasonLine(status)]),
    ),
    ...(inheritanceComparisonStatus ? auditLines(inheritanceComparisonStatus) : []),
    ...(operationPerformanceStatus ? operationLines(operationPerformanceStatus, result) : []),
    ...(ledgerPerformanceStatus ? ledgerLines(ledgerPerformanceStatus) : []),
  ].join("\n");
}

/**
 * Gives the code in brackets and then the message. The number before it, as in "1. [code]
 * message", comes from `list`.
 */
function issueText({ code, message }: { readonly code: string; readonly message: string }): string {
  return `[${code}] ${message}`;
}

/**
 * Five fixed lines, then time and counts. The test of the text skips exactly these five, so the
 * two must change together.
 */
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
  // Without a summary of the model, the two lists after it are dropped as well, even if a
  // comparison exists.
  if (model?.summary === undefined) return [];
  const { summary, generatedAt, unresolvedRelations } = model;
  // The comparison and the unresolved relations may be missing. The numbers then read 0件 and the
  // lists are empty, so a 0 for mismatches can also mean that nothing was compared.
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
