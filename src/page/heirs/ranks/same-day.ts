import { relationIsAscendant, relationIsDescendant } from "../../persons/kinship";
import type { Relations } from "../../persons/model";
import { relationIsSiblingRank, relationWords } from "../descent/relation-words";
import { isRenounced, isSameDeathPresumed } from "../law/flags";
import { diedOn } from "../law/life";
import type { Stage } from "../law/types";

/**
 * The names of those whose death on the decedent's day leaves open who inherits what: the spouse, and whoever would stand in
 * the rank that inherits or before it. `rank` is that rank, 0 when nobody is in any. Of `representedIds` it is known that
 * somebody would represent them.
 */
export function collectSameDeathHoldInfo(
  relations: Relations,
  stage: Stage,
  rank: 0 | 1 | 2 | 3,
  representedIds: ReadonlySet<string>,
): readonly string[] {
  const words = relationWords(relations, stage.decedentId, stage.day);
  const wordOf = (id: string) => words.get(id) ?? "";
  const matters = (id: string) =>
    id !== stage.decedentId &&
    !isRenounced(relations, stage, id) &&
    !isSameDeathPresumed(relations, id) &&
    rankOf(wordOf(id)) <= (rank || 3);
  const held = new Set([...representedIds, ...diedOn(relations, stage.day).filter(matters)]);
  return [...new Set([...held].map((id) => relations.person(id)?.name || wordOf(id)))];
}

/** The rank that a person would hold had he survived. The spouse stands beside every rank. */
function rankOf(word: string): number {
  if (word === "配偶者") return 0;
  if (relationIsDescendant(word)) return 1;
  if (relationIsAscendant(word)) return 2;
  return relationIsSiblingRank(word) ? 3 : Infinity;
}
