import type { ProjectDocument } from "../document/types";
import { type CalculatedStage, type Calculation, type ChainStage, stageKey } from "./calculation";
import { firstStage } from "./chain";
import { followEstate, stagesLeadingTo } from "./estate-ways";
import { withSharesFromRoot } from "./shares-from-root";
import { isStale } from "./stale-notice";

/**
 * Shows an inheritance. One that was not calculated yet joins the others, with all earlier ones through which something came
 * there. Those of an earlier state stay as they are, and the notice about them stands.
 */
export function showStage(
  document: ProjectDocument,
  before: Calculation | undefined,
  target: ChainStage,
  newLawFor: ReadonlySet<string>,
): Calculation {
  const shown = { ...target };
  const known = before?.stages ?? [];
  const isKnown = known.some((stage) => stageKey(stage) === stageKey(target));
  const isOld = before !== undefined && isStale(document, before);
  if (isOld && isKnown) {
    const { bulk, ...calculation } = before;
    return { ...calculation, shown };
  }
  const stages = withEarlierStages(document, isKnown ? known : [...known, target], newLawFor);
  const keys = new Set(stages.map(stageKey));
  return {
    shown,
    stages,
    waiting: (before?.waiting ?? []).filter((stage) => !keys.has(stageKey(stage))),
    document: isOld ? before.document : document,
  };
}

function withEarlierStages(
  document: ProjectDocument,
  wanted: readonly ChainStage[],
  newLawFor: ReadonlySet<string>,
): readonly CalculatedStage[] {
  const [root, ...others] = wanted;
  if (root?.order === 1 && others.length === 0) {
    return [{ ...firstStage(root.ledgerId), inheritedShareFromRoot: "1" }];
  }
  const ways = followEstate(document, wanted, newLawFor);
  return withSharesFromRoot(ways, stagesLeadingTo(ways, wanted));
}
