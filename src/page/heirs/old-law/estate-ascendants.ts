import { generationsFrom } from "../../persons/kinship";
import type { Relations } from "../../persons/model";
import { getLinkState } from "../descent/adoptions";
import { linksInStage } from "../descent/legal-links";
import { specialRelationsAt } from "../descent/special-relations";
import { isDisinherited, isRenounced } from "../law/flags";
import { isAliveAtReference } from "../law/life";
import type { Stage } from "../law/types";

/**
 * The ascendants who inherit an estate under the old law: all of the nearest generation in which anybody can. A 継親 or 嫡母 stands
 * beside the parents, but nobody climbs to her own.
 */
export function buildOldLawIsanNearestAscendantInfoMap(relations: Relations, stage: Stage): readonly string[] {
  const { decedentId, day } = stage;
  const links = linksInStage(relations, stage);
  const parentsOf = (id: string) =>
    links.parentsOf(id).filter(({ personId }) => getLinkState(relations, personId, id, day) === "inForce");
  const generations = new Map(generationsFrom(decedentId, parentsOf));
  for (const { childId, specialParentId } of specialRelationsAt(relations, day)) {
    if (childId === decedentId) generations.set(specialParentId, 1);
  }
  generations.delete(decedentId);

  const heirs = [...generations].filter(
    ([id]) =>
      isAliveAtReference(relations, id, day) &&
      !isDisinherited(relations, stage, id) &&
      !isRenounced(relations, stage, id),
  );
  const nearest = Math.min(...heirs.map(([, generation]) => generation));
  return heirs.filter(([, generation]) => generation === nearest).map(([id]) => id);
}
