import { spousesAt } from "../../persons/marriages";
import type { Relations } from "../../persons/model";
import { hasDied } from "../../persons/person";
import { isDisinherited } from "../law/flags";
import { isDivorceImpossible, mayHaveDiedBefore, outlived } from "../law/life";
import type { Hold, Places, Stage } from "../law/types";

/**
 * Puts a stage on hold when nobody can tell the law of its day, who outlived it, or who was the spouse then.
 * Another hold stays.
 */
export function withUnclearLives(relations: Relations, stage: Stage, places: Places): Places {
  const hold = places.hold ?? holdOf(relations, stage, places);
  return hold === undefined ? places : { ...places, hold };
}

function holdOf(relations: Relations, stage: Stage, { heirs, rank }: Places): Hold | undefined {
  const { decedentId, day, road } = stage;
  const namesOf = (ids: readonly string[]) => ids.map((id) => relations.person(id)?.name || id);
  if (day === Infinity && hasDied(relations.person(decedentId)?.data ?? {})) {
    return { cause: "unknownDay", names: namesOf([decedentId]) };
  }
  // Under the old law a spouse only inherits where there is no descendant.
  const spouses = road === "isan" && rank !== 2 ? [] : spousesAt(relations, decedentId, day);
  const left = spouses.filter((id) => outlived(relations, id, day) && !isDisinherited(relations, stage, id));
  const undecided = new Set([
    ...(left.length > 1 ? left : []),
    ...left.filter((id) => isDivorceImpossible(relations, decedentId, id)),
    ...[...left, ...heirs].filter((id) => mayHaveDiedBefore(relations, id, day)),
  ]);
  return undecided.size === 0 ? undefined : { cause: "undecided", names: namesOf([...undecided]) };
}
