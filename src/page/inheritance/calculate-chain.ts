import { hideSuccessionFloatWindow, showSuccessionFloatWindow } from "../canvas/person-list/succession-windows";
import { selectCard } from "../document/selection";
import { currentDocument } from "../document/store";
import type { ProjectDocument } from "../document/types";
import { relationsOf } from "../persons/relations";
import { acceptedNewLaw, type Chain, setCalculation, shownCalculation } from "./calculation";
import { isBatchDone, nextStage, startChain } from "./chain";
import { chainResult, decedentName, type Followed } from "./chain-result";
import { questionProgress, stageProgress } from "./chain-texts";
import { askForNewLaw, asksForNewLaw } from "./new-law";
import { type Say, withProgress } from "./progress";
import { type RunResult, runCalculation } from "./run";

/** 遡り判定: follows all inheritances from the first decedent on, whoever is selected. */
export async function followWholeChain(): Promise<RunResult> {
  return await runCalculation(async (rootId) => {
    selectCard("");
    return await followChain(startChain(rootId), acceptedNewLaw());
  });
}

/** 続きから計算 */
export async function continueChain(): Promise<RunResult | "nothing"> {
  const { stages: done = [], waiting = [], bulk } = shownCalculation() ?? {};
  const rest = bulk?.rest;
  if (rest === undefined) return "nothing";
  return await runCalculation(() => followChain({ ...rest, done, waiting }, acceptedNewLaw()));
}

/** Ends a chain where it is. What is calculated stays. */
export function discardRest(): void {
  const calculation = shownCalculation();
  if (calculation?.bulk?.rest === undefined) return;
  setCalculation({ ...calculation, bulk: { status: calculation.bulk.status } });
}

/**
 * Works out the stages that wait, up to the end of the batch, and shows the first inheritance of the chain. Part of a running
 * calculation.
 */
export async function followChain(
  from: Chain,
  accepted: ReadonlySet<string>,
  { fromLedger = false } = {},
): Promise<RunResult> {
  const document = currentDocument();
  const start = performance.now();
  const result = await withProgress({ canStop: true }, async (say) => {
    const followed = await followBatch(document, from, accepted, say);
    if (followed === undefined || followed.chain.done.length === 0) return undefined;
    if (!(await say("画面を更新しています…", 94))) return undefined;
    return { ...chainResult(document, followed), newLawFor: followed.newLawFor };
  });
  if (result === undefined) return "stopped";

  const { calculation, hint, newLawFor } = result;
  setCalculation({ ...calculation, durationMs: performance.now() - start }, newLawFor);
  hideSuccessionFloatWindow();
  const pendingCount = calculation.waiting.length;
  if (pendingCount > 0) {
    const continuation = { pendingCount, run: continueFromWindow, discard: discardRest };
    showSuccessionFloatWindow(hint, undefined, { continuation });
  } else if (!fromLedger) {
    showSuccessionFloatWindow(hint);
  }
  return "done";
}

/** Undefined after 中止. */
async function followBatch(
  document: ProjectDocument,
  from: Chain,
  accepted: ReadonlySet<string>,
  say: Say,
): Promise<Followed | undefined> {
  let [chain, newLawFor] = [from, accepted];
  while (!isBatchDone(chain)) {
    const stage = chain.waiting[0]!;
    const name = decedentName(document, stage);
    if (!newLawFor.has(stage.ledgerId) && asksForNewLaw(relationsOf(document), stage.ledgerId)) {
      if (!(await say(...questionProgress(chain.done.length + 1, name)))) return undefined;
      const answer = await askForNewLaw(document, stage, newLawFor);
      if (answer === undefined) return { chain, newLawFor, paused: stage };
      newLawFor = answer;
    }
    if (!(await say(...stageProgress(chain.done.length + 1, name)))) return undefined;
    chain = nextStage(document, chain, newLawFor);
  }
  return { chain, newLawFor };
}

/**
 * When the persons have changed since, nothing is left to go on with, so the whole chain is followed anew. After 中止 the window
 * stays, as it does while something else is calculated: it can be asked again.
 */
async function continueFromWindow(): Promise<"done" | "nothing" | "busy"> {
  const continued = await continueChain();
  const isLeftBehind = continued === "nothing" && shownCalculation() !== undefined;
  const result = isLeftBehind ? await followWholeChain() : continued;
  return result === "stopped" ? "busy" : result;
}
