import type { ProjectDocument } from "../document/types";
import { type Calculation, type ChainStage, stageKey } from "./calculation";
import { firstStage } from "./chain";
import { followEstate, stagesLeadingTo } from "./estate-ways";
import { displayedRows, isOpen } from "./stage-rows";

/**
 * What a press of 相続計算 asks for. "first" is the first inheritance with all questions about it. A former house head has two
 * inheritances: that to which the one on display leads comes first.
 */
export function chooseStage(
  document: ProjectDocument,
  calculation: Calculation | undefined,
  rootId: string,
  selectedId: string,
  newLawFor: ReadonlySet<string>,
): ChainStage | "first" {
  const root = firstStage(rootId);
  const shown = calculation?.shown ?? root;
  const isRootShown = shown.ledgerId === rootId;
  if (selectedId === "" && isRootShown && shown.order === 1) return "first";
  if (selectedId === rootId && isRootShown) return "first";
  if (selectedId === "" || selectedId === shown.ledgerId) return shown;
  const isReached = displayedRows(document, root, newLawFor).some(
    (row) => row.ledgerId === selectedId && row.nextSuccessionInfo !== undefined,
  );
  if (!isReached) return root;
  const ways = followEstate(document, [{ ledgerId: selectedId }], newLawFor);
  const own = ways.stages.filter(({ ledgerId }) => ledgerId === selectedId);
  const followsShown = (stage: ChainStage) =>
    stagesLeadingTo(ways, [stage]).some((earlier) => stageKey(earlier) === stageKey(shown));
  if (own.length > 0) return own.find(followsShown) ?? own[0]!;
  // Whether anything came to him is open until the last inheritance on the way is settled.
  const possible = (["auto", "headship", "death"] as const).map((estateBasis) => ({
    ledgerId: selectedId,
    estateBasis,
  }));
  return stagesLeadingTo(ways, possible).findLast((stage) => isOpen(document, stage, newLawFor)) ?? root;
}
