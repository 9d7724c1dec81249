import { NO_NAME } from "../../persons/rows";
import type {
  BulkInheritanceDisplayStatus,
  InheritanceStage,
  InheritanceValue,
  NextSuccessionSummary,
  SuccessionDeath,
} from "../inheritance-value";

/** Says to which form, and with several inheritances to which of them, relation, candidate and share belong. */
export function stageLabel(stage: InheritanceStage | undefined): string {
  return stage !== undefined && stage.order > 0 ? `${stage.order}次・様式2` : "様式2";
}

/** Whose candidates are shown, as the empty list and the window of a single calculation say it. */
export function successionHint(stage: InheritanceStage): string {
  const inheritance = `${inheritanceName(stage)}${stage.decedentName === "" ? "" : `：${stage.decedentName}`}`;
  if (stage.candidateIds.length > 0) return `${inheritance}の相続人候補を表示しています。`;
  return stage.isOpen
    ? `${inheritance}の相続人は確定していません。管理台帳の様式2の確認事項をご確認ください。`
    : `${inheritance}の相続人候補はありません。`;
}

/** The banner about the calculation: how far a bulk calculation got, and which stage is shown. */
export function successionLines({ stage, bulkStatus }: InheritanceValue): readonly string[] {
  return [
    ...(bulkStatus === undefined ? [] : [bulkLine(bulkStatus)]),
    ...(stage === undefined ? [] : [`現在表示：${shownStage(stage)}`]),
  ];
}

/** The banner about further inheritances: those that a bulk calculation has been through, else those that lie ahead. */
export function nextSuccessionTexts({ nextSuccession, bulkStatus }: InheritanceValue):
  | {
      readonly count: string;
      readonly items: readonly string[];
    }
  | undefined {
  if (bulkStatus !== undefined && bulkStatus.items.length > 0) {
    const items = bulkStatus.items.map((item) => ({ ...item, order: Math.max(2, item.order) }));
    const orders = items.map(({ order }) => order);
    const [first, last] = [Math.min(...orders), Math.max(...orders)];
    const range = first === last ? `${first}次` : `${first}次～${last}次`;
    return {
      count: `計算済みの数次相続：${items.length}件（${range}${restOfSteps(bulkStatus)}）`,
      items: items.map((item) => deathParts(`${item.order}次・計算済み`, item).join("")),
    };
  }
  if (nextSuccession === undefined || nextSuccession.count === 0) return undefined;
  const order = `${nextSuccession.nextOrderBase}次${bulkStatus === undefined ? "" : "・計算済み"}`;
  return {
    count: `${nextSuccessionCount(nextSuccession)}${bulkStatus === undefined ? "" : `（${progress(bulkStatus)}）`}。`,
    items: nextSuccession.items.map((item) => deathParts(order, item).join("")),
  };
}

/** How many inheritances follow, without the full stop. */
export function nextSuccessionCount({ count, nextOrderBase }: NextSuccessionSummary): string {
  return `${nextOrderBase}次相続が${count}件発生しています`;
}

/** A death that opens an inheritance: the order, the name and the date, to be shown one after the other. */
export function deathParts(order: string, { name, death }: SuccessionDeath): readonly [string, string, string] {
  return [`【${order}】`, name || NO_NAME, `（死亡：${death || "不明"}）`];
}

/** Follows the name of an inheritance that is what a former house head left when he died. */
export function estateLabel(isEstateAtDeath: boolean): string {
  return isEstateAtDeath ? "（死亡時財産）" : "";
}

function inheritanceName({ order, isEstateAtDeath }: InheritanceStage): string {
  return `${order > 0 ? `${order}次` : ""}相続${estateLabel(isEstateAtDeath)}`;
}

function shownStage(stage: InheritanceStage): string {
  if (stage.decedentName === "" || stage.candidateIds.length === 0) return successionHint(stage);
  return `${inheritanceName(stage)}（被相続人：${stage.decedentName}）の相続人候補`;
}

function bulkLine({ mode, stepCount, maxOrder, pendingCount }: BulkInheritanceDisplayStatus): string {
  if (mode === "complete") return `一括相続計算済み：数次相続${stepCount}件を${maxOrder}次まで計算しました。`;
  if (mode === "safety") return `一括相続計算未完了：${maxOrder}次まで計算しました。入力関係の確認が必要です。`;
  return `一括相続計算途中：${maxOrder}次まで計算済み／続き${pendingCount}件`;
}

function restOfSteps({ mode, pendingCount }: BulkInheritanceDisplayStatus): string {
  switch (mode) {
    case "complete":
      return "";
    case "safety":
      return "・確認が必要";
    case "partial":
      return `・続き${pendingCount}件`;
    case "supplement25-paused":
      return `・確認待ち${pendingCount}件`;
  }
}

function progress({ mode, maxOrder, pendingCount, pausedStepOrder }: BulkInheritanceDisplayStatus): string {
  switch (mode) {
    case "complete":
      return "計算済み";
    case "safety":
      return `${maxOrder}次まで計算・確認が必要`;
    case "partial":
      return `${maxOrder}次まで計算済み・続き${pendingCount}件`;
    case "supplement25-paused":
      return `${pausedStepOrder > 0 ? `${pausedStepOrder}次` : "次段階"}の適用確認待ち・続き${pendingCount}件`;
  }
}
