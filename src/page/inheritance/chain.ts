import type { ProjectDocument } from "../document/types";
import { MAX_SUCCESSION_ORDER } from "../heirs/stage";
import { type Chain, stageKey, type TreeStage } from "./calculation";
import { nextStages } from "./next-stages";
import { heirRows } from "./stage-rows";

/** So many orders are followed before the user is asked whether to go on. */
const BATCH_ORDERS = 20;

/** The first decedent's inheritance: of a house head who had retired, that of the headship. */
export function firstStage(rootId: string): TreeStage {
  return { ledgerId: rootId, estateBasis: "auto", order: 1, subOrder: 0, parentKey: "" };
}

/** Nothing is worked out yet. */
export function startChain(rootId: string): Chain {
  return { done: [], waiting: [firstStage(rootId)], batchLimit: BATCH_ORDERS, isCutOff: false };
}

/** Works out the first waiting stage. Those that follow from it join the end, each once, however many ways lead there. */
export function nextStage(document: ProjectDocument, chain: Chain, newLawFor: ReadonlySet<string>): Chain {
  const [stage, ...waiting] = chain.waiting;
  if (stage === undefined) return chain;
  const done = [...chain.done, stage];
  const known = new Set([...done, ...waiting].map(stageKey));
  const found = nextStages(document, stage, heirRows(document, stage, newLawFor))
    .map((next) => next.stage)
    .filter((next) => !known.has(stageKey(next)));
  const possible = found.filter(({ order }) => order <= MAX_SUCCESSION_ORDER);
  return {
    ...chain,
    done,
    waiting: [...waiting, ...possible],
    isCutOff: chain.isCutOff || possible.length < found.length,
  };
}

/** Whether the next stage belongs to a later batch. */
export function isBatchDone({ waiting: [next], batchLimit }: Chain): boolean {
  return next === undefined || next.order > batchLimit;
}

export function withNextBatch(chain: Chain): Chain {
  return { ...chain, batchLimit: Math.min(MAX_SUCCESSION_ORDER, chain.batchLimit + BATCH_ORDERS) };
}
