import type { Relations } from "../../persons/model";
import { nearest } from "../descent/descent";
import { specialRelationsAt } from "../descent/special-relations";
import { isDisinherited } from "../law/flags";
import { outlived } from "../law/life";
import type { AscendantPlace, Stage } from "../law/types";

/**
 * The ascendants who inherit an estate under the old law: all of the nearest generation in which anybody can. A 継親 or 嫡母 stands
 * beside the parents, but nobody climbs to her own.
 */
export function nearestEstateAscendants(
  relations: Relations,
  stage: Stage,
  ascendants: ReadonlyMap<string, AscendantPlace>,
): readonly string[] {
  const { decedentId, day } = stage;
  const specialParents = specialRelationsAt(relations, day)
    .filter((relation) => relation.childId === decedentId)
    .map((relation) => relation.specialParentId)
    .filter((id) => outlived(relations, id, day) && !isDisinherited(relations, stage, id));
  const all = new Map([...ascendants, ...specialParents.map((id) => [id, { generation: 1 }] as const)]);
  return [...nearest(all).keys()];
}
