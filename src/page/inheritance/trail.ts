import type { ProjectDocument } from "../document/types";
import { type Calculation, type ChainStage, stageKey, type TreeStage } from "./calculation";
import { inheritanceInputs } from "./inputs";
import { withSharesFromRoot } from "./shares-from-root";
import { chainRows, displayedRows } from "./stage-rows";

/** A calculation of which nothing is known yet but where it starts. */
type Start = Pick<Calculation, "trail" | "tree" | "candidates" | "document">;

/**
 * Shows the last of these stages. It ends the trail: what lay behind it when it was shown before is cut off. The others lead
 * there and join the trail where they are missing.
 */
export function enterStages(
  document: ProjectDocument,
  before: Calculation | undefined,
  way: readonly TreeStage[],
  newLawFor: ReadonlySet<string>,
): Calculation {
  const [target, ...others] = way.toReversed();
  if (target === undefined) throw new Error("No stage to show");
  const { trail, tree, candidates, ...start } = startOf(document, before, target);

  const place = trail.findIndex((stage) => stageKey(stage) === stageKey(target));
  const kept = place === -1 ? trail : trail.slice(0, place);
  const keptKeys = new Set(kept.map(stageKey));
  const joining = others.toReversed().filter((stage) => !keptKeys.has(stageKey(stage)));
  const rows = [
    ...displayedRows(document, target, newLawFor),
    ...joining.flatMap((stage) => chainRows(document, stage, newLawFor)),
  ];
  const found = rows.filter(isCandidate).map((row) => row.ledgerId);
  return {
    document: start.document,
    shown: placeOf(target),
    trail: withSharesFromRoot(document, [...kept, ...joining, target], newLawFor),
    tree: way.reduce(withStage, tree),
    candidates: new Set([...candidates, ...found]),
  };
}

/** Goes to a stage of the tree. One that is on the trail is only shown again. */
export function jumpTo(
  document: ProjectDocument,
  before: Calculation,
  jump: ChainStage,
  newLawFor: ReadonlySet<string>,
): Calculation {
  const onTrail = before.trail.find((stage) => stageKey(stage) === stageKey(jump));
  if (onTrail === undefined) return enterStages(document, before, wayInTree(before.tree, jump), newLawFor);
  const { bulk, ...calculation } = before;
  return { ...calculation, shown: placeOf(jump) };
}

export function isCandidate({ candidate }: { readonly candidate: string }): boolean {
  return candidate === "候補";
}

/** From the first decedent on, the tree is only kept while it still holds. */
function startOf(document: ProjectDocument, before: Calculation | undefined, target: TreeStage): Start {
  if (before !== undefined && target.order > 1) return before;
  const isSame = before !== undefined && inheritanceInputs(document) === inheritanceInputs(before.document);
  return { document, trail: [], tree: isSame ? before.tree : [], candidates: isSame ? before.candidates : new Set() };
}

/** The stage's own parent stays, whichever way leads there later. */
function withStage(tree: readonly TreeStage[], stage: TreeStage): readonly TreeStage[] {
  const place = tree.findIndex((known) => stageKey(known) === stageKey(stage));
  if (place === -1) return [...tree, stage];
  return tree.with(place, { ...stage, parentKey: tree[place]!.parentKey || stage.parentKey });
}

function wayInTree(
  tree: readonly TreeStage[],
  { ledgerId, estateBasis, order, subOrder }: ChainStage,
): readonly TreeStage[] {
  const way: TreeStage[] = [];
  let key = stageKey({ ledgerId, estateBasis });
  for (let stage = findStage(tree, key); stage !== undefined && !way.includes(stage); stage = findStage(tree, key)) {
    way.unshift(stage);
    key = stage.parentKey;
  }
  return way.length > 0 ? way : [{ ledgerId, estateBasis, order, subOrder, parentKey: "" }];
}

function findStage(tree: readonly TreeStage[], key: string): TreeStage | undefined {
  return tree.find((stage) => stageKey(stage) === key);
}

function placeOf({ ledgerId, estateBasis, order, subOrder }: ChainStage): ChainStage {
  return { ledgerId, estateBasis, order, subOrder };
}
