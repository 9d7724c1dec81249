/*
 * Collects the ascendants from whom the second rank is taken. The generation is kept, so that the
 * caller can pick the nearest.
 */
import type { Relations } from "../../persons/model";
import { kinOf } from "../descent/descent";
import { isDisinherited } from "../law/flags";
import { outlived } from "../law/life";
import type { AscendantPlace, Stage } from "../law/types";

/** All ascendants who could inherit. Only those of the nearest generation do. */
export function findAscendants(relations: Relations, stage: Stage): ReadonlyMap<string, AscendantPlace> {
  const canInherit = (id: string) => outlived(relations, id, stage.day) && !isDisinherited(relations, stage, id);
  // `kinOf` also yields persons whose link has an obstacle, and these must not become candidates.
  const ascendants = [...kinOf(relations, stage, stage.decedentId, "up")].filter(
    ([id, { obstacle }]) => obstacle === undefined && canInherit(id),
  );
  return new Map(ascendants.map(([id, { generation }]) => [id, { generation }]));
}
