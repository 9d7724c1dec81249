import { getOrCompute } from "#shared/remember";
import type { ProjectDocument } from "../document/types";
import { mayHaveDiedBefore } from "../heirs/law/life";
import type { LegalShareText } from "../heirs/law/types";
import { dayOfNextInheritance } from "../heirs/next-inheritance";
import { openStage } from "../heirs/stage";
import { relationsOf } from "../persons/relations";
import { stageKey, type TreeStage } from "./calculation";
import { firstStage } from "./chain";
import { type NextStage, nextStages, possibleStages } from "./next-stages";
import { heirRows, openRows } from "./stage-rows";

/** The ways of the first decedent's estate from one inheritance to the next. Keys are those of `stageKey`. */
export interface EstateWays {
  /** The inheritances that it reached for certain, in the order of the chain. */
  readonly stages: readonly TreeStage[];
  /** Out of which others something came to each, and which part of them. 要確認: perhaps nothing. */
  readonly sources: ReadonlyMap<string, readonly Source[]>;
}

interface Source {
  readonly key: string;
  readonly share: LegalShareText;
}

/** Follows the estate as far as something can have come to one of these decedents. */
export function followEstate(
  document: ProjectDocument,
  decedents: readonly Pick<TreeStage, "ledgerId">[],
  newLawFor: ReadonlySet<string>,
): EstateWays {
  const relations = relationsOf(document);
  const lastDay = Math.max(...decedents.map(({ ledgerId }) => dayOfNextInheritance(relations, ledgerId)));
  const isInTime = ({ ledgerId, order, estateBasis }: TreeStage) => {
    const { day } = openStage(relations, ledgerId, order, { estateBasis, newLawFor });
    return day <= lastDay || (day === Infinity && mayHaveDiedBefore(relations, ledgerId, lastDay));
  };

  const root = firstStage(relations.decedent?.id ?? "");
  const certain = new Map([[stageKey(root), root]]);
  const sources = new Map<string, Source[]>();
  const reach = (found: Map<string, TreeStage>, from: string, { stage, share }: NextStage) => {
    const key = stageKey(stage);
    getOrCompute(sources, key, () => []).push({ key: from, share });
    if (!found.has(key) && isInTime(stage)) found.set(key, stage);
  };
  // A map also hands out what is added to it during the loop.
  for (const [key, stage] of certain) {
    for (const next of nextStages(document, stage, heirRows(document, stage, newLawFor))) reach(certain, key, next);
  }
  // What may have come to somebody went on from him too.
  const possible = new Map(certain);
  for (const [key, stage] of possible) {
    const next = certain.has(key) ? [] : nextStages(document, stage, heirRows(document, stage, newLawFor));
    const open = possibleStages(document, stage, openRows(document, stage, newLawFor) ?? []);
    for (const each of [...next, ...open]) reach(possible, key, each);
  }
  return { stages: [...certain.values()], sources };
}

/** Of the stages those that are among these, or through which something may have come to one of them. */
export function stagesLeadingTo(
  { stages, sources }: EstateWays,
  targets: readonly Pick<TreeStage, "ledgerId" | "estateBasis">[],
): readonly TreeStage[] {
  const keys = new Set(targets.map(stageKey));
  for (const key of keys) for (const source of sources.get(key) ?? []) keys.add(source.key);
  return stages.filter((stage) => keys.has(stageKey(stage)));
}
