import type { Relations } from "../../persons/model";
import { type Kin, kinOf } from "../descent/descent";
import { relationWords } from "../descent/relation-words";
import { isSameDeathPresumed } from "../law/flags";
import { diedOn } from "../law/life";
import type { Stage } from "../law/types";
import { kinBelowParents } from "./siblings";

/**
 * The names of those whose death on the decedent's day leaves open who inherits what: the spouse, and whoever would stand in
 * the rank that inherits or before it. `rank` is that rank, 0 when nobody is in any. Of `representedIds` it is known that
 * somebody would represent them.
 */
export function unclearSameDayDeaths(
  relations: Relations,
  stage: Stage,
  rank: 0 | 1 | 2 | 3,
  representedIds: ReadonlySet<string>,
): readonly string[] {
  const words = relationWords(relations, stage.decedentId, stage.day);
  const matters = (id: string) =>
    id !== stage.decedentId &&
    !isSameDeathPresumed(relations, id) &&
    // The spouse stands beside every rank.
    (words.get(id) === "配偶者" || rankOf(relations, stage, id) <= (rank || 3));
  const held = new Set([...representedIds, ...diedOn(relations, stage.day).filter(matters)]);
  return [...new Set([...held].map((id) => relations.person(id)?.name || (words.get(id) ?? "")))];
}

/** The rank that a relative would hold had he survived: of the siblings' lines only siblings and their children. */
export function rankOf(relations: Relations, stage: Stage, id: string): number {
  const { decedentId } = stage;
  if (mayBeRelative(kinOf(relations, stage, decedentId, "down").get(id))) return 1;
  if (mayBeRelative(kinOf(relations, stage, decedentId, "up").get(id))) return 2;
  const below = kinBelowParents(relations, stage).map((kin) => kin.get(id));
  return below.some((kin) => mayBeRelative(kin) && kin!.generation <= 2) ? 3 : Infinity;
}

function mayBeRelative(kin: Kin | undefined): boolean {
  return kin !== undefined && (kin.obstacle === undefined || kin.obstacle.kind === "dateMissing");
}
