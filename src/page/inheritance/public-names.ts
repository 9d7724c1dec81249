/*
 * Turns the calculation on display into plain answers, with null, empty text or empty lists where
 * there is nothing to tell. Nothing is kept here: each entry reads the current state when it is
 * asked, so a caller has to ask again after a change. Two entries act instead, by handing over to
 * the chain calculation.
 */
import { shownInheritance } from "../canvas/inheritance-value";
import { cardListItems } from "../canvas/person-list/person-list-items";
import { successionHint } from "../canvas/person-list/succession-texts";
import { currentDocument } from "../document/store";
import { relationsOf } from "../persons/relations";
import { continueChain, discardRest } from "./calculate-chain";
import { shownCalculation } from "./calculation";

/** What other programs may ask of the calculation. */
export const inheritanceNames = {
  __getCardListLedgerMetaMap: cardListLedgerMetaMap,
  __getSuccessionChainFilterState: () => {
    const { stage } = shownInheritance();
    return {
      active: stage !== undefined,
      ledgerIds: [...(stage?.candidateIds ?? [])],
      names: [],
      order: stage?.order ?? 0,
    };
  },
  __getSuccessionChainListHint: () => {
    const { stage } = shownInheritance();
    return stage === undefined ? "" : successionHint(stage);
  },
  __getNextSuccessionSummary: () => shownInheritance().nextSuccession ?? null,
  __getBulkInheritanceDisplayStatus: bulkStatus,
  __continueBulkInheritanceCalculation: async () => (await continueChain()) === "done",
  __discardBulkInheritanceContinuation: discardRest,

  // A getter, so that it is worked out at each read; a plain property would keep the value from
  // when the module was loaded.
  get __zelkoraInheritanceActive() {
    return shownCalculation() !== undefined;
  },
};

/** What the person list says of everybody, under ID and name. Of two persons with one name the later has it. */
function cardListLedgerMetaMap() {
  const everybody = cardListItems(currentDocument(), { ...shownInheritance(), stage: undefined });
  return new Map(
    everybody.flatMap(({ personId, name, relation, candidate, legalShare }) => {
      const meta = { relation, candidate, legalShare, ledgerId: personId };
      // Both keys lead to the same entry. An empty name is dropped, or all unnamed persons would
      // meet under one empty key.
      return [personId, name].filter(Boolean).map((key) => [key, meta] as const);
    }),
  );
}

function bulkStatus() {
  const { bulk, stages = [], waiting = [] } = shownCalculation() ?? {};
  if (bulk === undefined) return null;
  const relations = relationsOf(currentDocument());
  const nameOf = (id = "") => relations.person(id)?.name ?? "";
  const [root, ...others] = stages;
  const paused = bulk.status.pausedStepOrder > 0 ? waiting[0] : undefined;
  // The first stage has no item, so places count from the second: of stages A, B, C, B takes
  // items[0] and C items[1].
  return {
    ...bulk.status,
    rootLedgerId: root?.ledgerId ?? "",
    rootName: nameOf(root?.ledgerId) || "被相続人",
    pausedStepLedgerId: paused?.ledgerId ?? "",
    pausedStepName: nameOf(paused?.ledgerId),
    items: others.map(({ subOrder, estateBasis }, place) => ({ ...bulk.status.items[place], subOrder, estateBasis })),
  };
}
