import { currentDocument } from "../document/store";
import { relationsOf } from "../persons/relations";
import { type ChainStage, setCalculation } from "./calculation";
import { stageRows } from "./stage-rows";

/** "stopped": by 中止 or 戻る, or there was nothing to calculate. "busy": another run is not over yet. */
export type RunResult = "done" | "stopped" | "busy";

export interface CalculationRequest {
  /** Asked in the ledger, where the user sees the result: no window 数次相続 情報 opens, but one with 続きから計算. */
  readonly fromLedger?: boolean;
  /** Goes to this stage, whoever is selected. */
  readonly jump?: ChainStage;
}

/** 相続計算 and 相続判定: shows the inheritance that the selected person asks for, or offers to follow the whole chain. */
export async function calculateInheritance({ jump }: CalculationRequest = {}): Promise<RunResult> {
  const document = currentDocument();
  const { decedent } = relationsOf(document);
  if (decedent === undefined) return "stopped";
  const shown = jump ?? { ledgerId: decedent.id, estateBasis: "auto", order: 1, subOrder: 0 };
  const rows = stageRows(document, shown, { forceDeepSuccessionInfo: true });
  const candidates = rows.filter((row) => row.candidate === "候補").map((row) => row.ledgerId);
  setCalculation({
    shown,
    trail: [{ ...shown, inheritedShareFromRoot: "1" }],
    tree: [{ ...shown, parentKey: "" }],
    candidates: new Set(candidates),
    document,
  });
  return "done";
}
