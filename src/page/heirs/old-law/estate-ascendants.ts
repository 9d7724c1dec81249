import { generationsFrom } from "../../persons/kinship";
import type { Relations } from "../../persons/model";
import { getLinkState } from "../adoptions";
import { isDisinherited, isRenounced } from "../flags";
import { linksInStage } from "../legal-links";
import { isAliveAtReference } from "../life";
import { specialRelationsAt } from "../special-relations";
import type { Stage } from "../types";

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
