import type { ProjectDocument } from "../document/types";
import { type Calculation, type ChainStage, stageKey, type TreeStage } from "./calculation";
import { firstStage } from "./chain";
import { nextStages } from "./next-stages";
import { chainRows, displayedRows } from "./stage-rows";

/**
 * What a press of 相続計算 asks for: the stage to show, after those that lead there. "first" is the first inheritance with all
 * questions about it.
 */
export function chooseStage(
  document: ProjectDocument,
  calculation: Calculation | undefined,
  rootId: string,
  selectedId: string,
  newLawFor: ReadonlySet<string>,
): readonly TreeStage[] | "first" {
  const root = firstStage(rootId);
  const shown = calculation?.shown ?? root;
  const isRootShown = shown.ledgerId === rootId;
  if (selectedId === "" && isRootShown && shown.order === 1) return "first";
  if (selectedId === rootId && isRootShown) return "first";
  if (selectedId === "" || selectedId === shown.ledgerId) return [{ ...shown, parentKey: "" }];
  const further = calculation && findWay(document, shown, selectedId, newLawFor);
  return further ?? [root, ...(findWay(document, root, selectedId, newLawFor) ?? [])];
}

/** The stages from one inheritance to that of a later heir, the nearest way. Nobody leads to himself. */
function findWay(
  document: ProjectDocument,
  from: ChainStage,
  personId: string,
  newLawFor: ReadonlySet<string>,
): readonly TreeStage[] | undefined {
  if (personId === from.ledgerId) return undefined;
  const rows = displayedRows(document, from, newLawFor);
  const isReached = rows.some((row) => row.ledgerId === personId && row.nextSuccessionInfo !== undefined);
  if (!isReached) return undefined;
  const ways = nextStages(document, from, rows).map(({ stage }) => [stage]);
  const known = new Set(ways.map(([stage]) => stageKey(stage!)));
  for (const way of ways) {
    const last = way.at(-1)!;
    if (last.ledgerId === personId) return way;
    for (const { stage } of nextStages(document, last, chainRows(document, last, newLawFor))) {
      if (known.has(stageKey(stage))) continue;
      known.add(stageKey(stage));
      ways.push([...way, stage]);
    }
  }
  return undefined;
}
