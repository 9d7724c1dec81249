import type { BulkInheritanceDisplayStatus } from "../canvas/inheritance-value";
import type { ProjectDocument } from "../document/types";
import { relationsOf } from "../persons/relations";
import type { Calculation, Chain, ChainStage, TreeStage } from "./calculation";
import { findOpenStage, withNextBatch } from "./chain";
import { chainHint } from "./chain-texts";
import { withSharesFromRoot } from "./shares-from-root";
import { chainRows } from "./stage-rows";
import { isCandidate } from "./trail";

export interface Followed {
  readonly chain: Chain;
  readonly newLawFor: ReadonlySet<string>;
  /** The stage whose decedent the user did not want to have calculated by the new law. */
  readonly paused?: TreeStage;
}

/** The calculation that shows the first inheritance of the chain, and what the user is told about the others. */
export function chainResult(document: ProjectDocument, { chain, newLawFor, paused }: Followed) {
  const { done, waiting } = chain;
  const [root, ...others] = withSharesFromRoot(document, done, newLawFor);
  const openStage = findOpenStage(document, chain, newLawFor);
  const isUnsure = chain.isCutOff || openStage !== undefined;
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
  const rest = waiting.length === 0 ? undefined : paused ? chain : withNextBatch(chain);
  const candidates = done.flatMap((stage) => chainRows(document, stage, newLawFor).filter(isCandidate));
  const { inheritedShareFromRoot, ...shown } = root!;
  const calculation = {
    shown,
    trail: [root!, ...others],
    tree: [...done, ...waiting],
    candidates: new Set(candidates.map((row) => row.ledgerId)),
    document,
    bulk: { status, ...(rest && { rest }) },
  } satisfies Calculation;
  const nameOf = (stage?: ChainStage) => stage && decedentName(document, stage);
  const names = { root: nameOf(shown), paused: nameOf(paused), open: nameOf(openStage) };
  return { calculation, hint: chainHint(status, names) };
}

export function decedentName(document: ProjectDocument, { ledgerId }: ChainStage): string {
  return relationsOf(document).person(ledgerId)?.name || "被相続人";
}
