import { shownInheritance } from "../canvas/inheritance-value";
import { successionHint } from "../canvas/person-list/succession-texts";
import { showSuccessionFloatWindow } from "../canvas/person-list/succession-windows";
import { updateCards } from "../document/cards";
import { selection } from "../document/selection";
import { changeDocument, currentDocument } from "../document/store";
import type { ProjectDocument } from "../document/types";
import { isHandoverInLife } from "../heirs/next-inheritance";
import { handoverOf } from "../heirs/old-law/handover";
import { withoutLeftoverSelections } from "../heirs/old-law/leftover-selections";
import { relationsOf } from "../persons/relations";
import { followChain } from "./calculate-chain";
import { acceptedNewLaw, type ChainStage, setCalculation, shownCalculation } from "./calculation";
import { firstStage, startChain } from "./chain";
import { chooseStage } from "./choose-stage";
import { askForNewLaw } from "./new-law";
import { nextStages } from "./next-stages";
import { askForWholeChain, type FollowingInheritance } from "./questions";
import { type RunResult, runCalculation } from "./run";
import { showStage } from "./show-stage";
import { displayedRows } from "./stage-rows";
import { isStale } from "./stale-notice";

export interface CalculationRequest {
  /** Asked in the ledger, where the user sees the result: no window 数次相続 情報 opens but one with 続きから計算. */
  readonly fromLedger?: boolean;
  /** Goes to this stage, whoever is selected. */
  readonly jump?: ChainStage;
}

/**
 * 相続計算, 相続判定 and the lines of 数次相続の順: shows the inheritance that the selected person stands for. From the first one
 * on, the user can have all that follow at once.
 */
export async function calculateInheritance({ fromLedger = false, jump }: CalculationRequest = {}): Promise<RunResult> {
  return await runCalculation(async (rootId) => {
    const accepted = acceptedNewLaw();
    const stage = jump ?? chooseStage(currentDocument(), shownCalculation(), rootId, selection().focus, accepted);
    if (stage === "first") return await calculateFirst(rootId, fromLedger);

    const newLawFor = accepted.has(stage.ledgerId) ? accepted : await askForNewLaw(currentDocument(), stage, accepted);
    if (newLawFor === undefined) return "stopped";
    showResult(stage, newLawFor, jump !== undefined);
    if (!fromLedger) openWindow(false);
    return "done";
  });
}

/** Asks about 附則25条2項 each time, and about the whole chain when there is one. */
async function calculateFirst(rootId: string, fromLedger: boolean): Promise<RunResult> {
  const root = firstStage(rootId);
  const newLawFor = await askForNewLaw(currentDocument(), root, acceptedNewLaw());
  if (newLawFor === undefined) return "stopped";
  const following = followingInheritances(currentDocument(), root, newLawFor);
  if (following.length > 0 && (await askForWholeChain(following))) {
    return await followChain(startChain(rootId), newLawFor, { fromLedger });
  }
  showResult(root, newLawFor);
  if (!fromLedger) openWindow(following.length > 0);
  return "done";
}

/** From the first inheritance on, others that were calculated before are only kept while they still follow. */
function showResult(stage: ChainStage, newLawFor: ReadonlySet<string>, isJump = false): void {
  changeDocument((document) => withoutLeftovers(document, stage.ledgerId, newLawFor), { undo: false });
  const document = currentDocument();
  const start = performance.now();
  const before = shownCalculation();
  const isNewStart = stage.order === 1 && !isJump && before !== undefined && isStale(document, before);
  const calculation = showStage(document, isNewStart ? undefined : before, stage, newLawFor);
  setCalculation({ ...calculation, durationMs: performance.now() - start }, newLawFor);
}

function withoutLeftovers(
  document: ProjectDocument,
  decedentId: string,
  newLawFor: ReadonlySet<string>,
): ProjectDocument {
  return updateCards(document, withoutLeftoverSelections(relationsOf(document), decedentId, { newLawFor }));
}

function followingInheritances(
  document: ProjectDocument,
  stage: ChainStage,
  newLawFor: ReadonlySet<string>,
): readonly FollowingInheritance[] {
  const relations = relationsOf(document);
  return nextStages(document, stage, displayedRows(document, stage, newLawFor)).map(({ stage: next }) => {
    const { ledgerId } = next;
    const { name = "", data } = relations.person(ledgerId) ?? {};
    const { causeLabel, dateText } = handoverOf(relations, ledgerId);
    return isHandoverInLife(relations, next) && causeLabel !== "" && dateText !== ""
      ? { name, cause: causeLabel, date: dateText }
      : { name, cause: "死亡", date: data?.death?.trim() ?? "" };
  });
}

/** One more window 数次相続 情報 about the stage on display. After a declined offer it says what the user declined. */
function openWindow(isDeclined: boolean): void {
  const { stage, nextSuccession } = shownInheritance();
  if (stage === undefined) return;
  const decedent = stage.decedentName === "" ? "" : `被相続人${stage.decedentName}の`;
  const hint = isDeclined ? `【${stage.order}次相続】${decedent}数次相続が発生しています。` : successionHint(stage);
  showSuccessionFloatWindow(hint, nextSuccession);
}
