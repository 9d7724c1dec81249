import { addShareTexts, multiplyShareTexts } from "../heirs/law/fractions";
import type { LegalShareText } from "../heirs/law/types";
import { type CalculatedStage, stageKey, type TreeStage } from "./calculation";
import type { EstateWays } from "./estate-ways";

/** The stages with the part of the first decedent's estate that came to each: the sum over all ways that lead there. */
export function withSharesFromRoot(
  { stages: [root], sources }: EstateWays,
  stages: readonly TreeStage[],
): readonly CalculatedStage[] {
  const shares = new Map([[stageKey(root!), "1"]]);
  const shareOf = (key: string): LegalShareText => {
    const known = shares.get(key);
    if (known !== undefined) return known;
    // Contradictory dates can let persons inherit from each other.
    shares.set(key, "なし");
    const parts = (sources.get(key) ?? []).map((source) =>
      isUndecided(source.share) ? source.share : multiplyShares(shareOf(source.key), source.share),
    );
    const share = parts.reduce(addShares, "なし");
    shares.set(key, share);
    return share;
  };
  return stages.map((stage) => ({ ...stage, inheritedShareFromRoot: shareOf(stageKey(stage)) }));
}

/** A share of a share. One that is left to the user leaves the product to him too. */
export function multiplyShares(left: LegalShareText, right: LegalShareText): LegalShareText {
  const isNothing = left === "なし" || right === "なし";
  return !isNothing && isUndecided(left, right) ? "要確認" : multiplyShareTexts(left, right);
}

export function addShares(left: LegalShareText, right: LegalShareText): LegalShareText {
  return isUndecided(left, right) ? "要確認" : addShareTexts(left, right);
}

function isUndecided(...shares: readonly LegalShareText[]): boolean {
  return shares.includes("要確認");
}
