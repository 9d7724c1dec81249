/*
 * Turns the stages that a chain has worked out into the calculation to put in force and the hint
 * for its window. followBatch hands over the chain, chainResult derives the status and the shares
 * of the first decedent's estate, and followChain stores the calculation and shows the hint.
 */
import type { BulkInheritanceDisplayStatus } from "../canvas/inheritance-value";
import type { ProjectDocument } from "../document/types";
import { relationsOf } from "../persons/relations";
import type { Calculation, Chain, ChainStage, TreeStage } from "./calculation";
import { withNextBatch } from "./chain";
import { chainHint } from "./chain-texts";
import { followEstate } from "./estate-ways";
import { withSharesFromRoot } from "./shares-from-root";
import { isOpen } from "./stage-rows";

export interface Followed {
  readonly chain: Chain;
  readonly newLawFor: ReadonlySet<string>;
  /** The stage whose decedent the user did not want to have calculated by the new law. */
  readonly paused?: TreeStage;
}

/** The calculation that shows the first inheritance of the chain, and what the user is told about the others. */
export function chainResult(document: ProjectDocument, { chain, newLawFor, paused }: Followed) {
  const { done, waiting } = chain;
  // `done` must not be empty: the root is used without a check, and the highest order would be
  // -Infinity.
  const [root, ...others] = done;
  const openStage = done.find((stage) => isOpen(document, stage, newLawFor));
  const isUnsure = chain.isCutOff || openStage !== undefined;
  // The first that applies wins. A paused chain still has the paused stage waiting, so the pause
  // must be tested before "partial".
  const mode = paused ? "supplement25-paused" : waiting.length > 0 ? "partial" : isUnsure ? "safety" : "complete";
  const relations = relationsOf(document);
  const status: BulkInheritanceDisplayStatus = {
    mode,
    stepCount: others.length,
    maxOrder: Math.max(...done.map(({ order }) => order)),
    pendingCount: waiting.length,
    pausedStepOrder: paused?.order ?? 0,
    items: others.map(({ ledgerId, order }) => ({
      ledgerId,
      name: relations.person(ledgerId)?.name || ledgerId,
      death: relations.person(ledgerId)?.data.death?.trim() ?? "",
      order,
    })),
  };
  // A pause comes in the middle of a batch, which later goes on with the same limit. Otherwise the
  // batch is done and the next one gets its own.
  const { batchLimit, isCutOff } = paused ? chain : withNextBatch(chain);
  // When no stage waits, `rest` is left out, and continueChain answers "nothing".
  const calculation = {
    shown: { ...root! },
    stages: withSharesFromRoot(followEstate(document, done, newLawFor), done),
    waiting,
    document,
    bulk: { status, ...(waiting.length > 0 && { rest: { batchLimit, isCutOff } }) },
  } satisfies Calculation;
  const nameOf = (stage?: ChainStage) => stage && decedentName(document, stage);
  const names = { root: nameOf(root), paused: nameOf(paused), open: nameOf(openStage) };
  return { calculation, hint: chainHint(status, names) };
}

/**
 * An unknown person and an empty name both give 被相続人.
 */
export function decedentName(document: ProjectDocument, { ledgerId }: ChainStage): string {
  return relationsOf(document).person(ledgerId)?.name || "被相続人";
}
