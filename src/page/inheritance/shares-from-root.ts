import type { ProjectDocument } from "../document/types";
import { addForm2FractionText, multiplyForm2FractionText } from "../heirs/law/fractions";
import type { LegalShareText } from "../heirs/law/types";
import { openStage } from "../heirs/stage";
import { relationsOf } from "../persons/relations";
import { type ChainStage, stageKey, type TrailStage } from "./calculation";
import { nextStages } from "./next-stages";
import { chainRows } from "./stage-rows";

/**
 * The stages with the part of the first decedent's estate that reached each of them: the sum over all ways that lead there
 * through these stages.
 */
export function withSharesFromRoot(
  document: ProjectDocument,
  stages: readonly ChainStage[],
  newLawFor: ReadonlySet<string>,
): readonly TrailStage[] {
  const relations = relationsOf(document);
  const [root, ...others] = stages.map(({ ledgerId, estateBasis, order, subOrder }) => {
    const stage = { ledgerId, estateBasis, order, subOrder };
    const { day } = openStage(relations, ledgerId, order, { estateBasis, newLawFor });
    return { stage, key: stageKey(stage), day };
  });
  if (root === undefined) return [];

  const shares = new Map([[root.key, "1"], ...others.map(({ key }) => [key, "なし"] as const)]);
  // What somebody passes on is only known when all that he received is.
  const inTime = others.length === 0 ? [] : [root, ...others.toSorted((a, b) => a.day - b.day || 0)];
  for (const { stage, key } of inTime) {
    for (const next of nextStages(document, stage, chainRows(document, stage, newLawFor))) {
      const nextKey = stageKey(next.stage);
      const received = shares.get(nextKey);
      if (received === undefined || nextKey === root.key) continue;
      shares.set(nextKey, addShares(received, multiplyShares(shares.get(key)!, next.share)));
    }
  }
  return [root, ...others].map(({ stage, key }) => ({ ...stage, inheritedShareFromRoot: shares.get(key)! }));
}

/** A share of a share. One that is left to the user leaves the product to him too. */
export function multiplyShares(left: LegalShareText, right: LegalShareText): LegalShareText {
  const isNothing = left === "なし" || right === "なし";
  return !isNothing && isUndecided(left, right) ? "要確認" : multiplyForm2FractionText(left, right);
}

export function addShares(left: LegalShareText, right: LegalShareText): LegalShareText {
  return isUndecided(left, right) ? "要確認" : addForm2FractionText(left, right);
}

function isUndecided(...shares: readonly LegalShareText[]): boolean {
  return shares.includes("要確認");
}
