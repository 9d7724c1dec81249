import type { CardPatch } from "../../document/cards";
import type { Relations } from "../../persons/model";
import type { Stage } from "../law/types";
import { isRecordedHeirOf } from "./estate";
import { receivedSelection } from "./receive-selection";

/**
 * Older versions wrote the heirs of an estate on their cards. They are worked out each time now, so what is left of it goes
 * before the estate of this decedent is calculated.
 */
export function withoutLeftoverSelections(
  relations: Relations,
  decedentId: string,
  stage: Pick<Stage, "newLawFor">,
): readonly CardPatch[] {
  const named = relations.persons.filter(
    ({ id, data }) => receivedSelection(data).type === "isan" && isRecordedHeirOf(relations, id, decedentId, stage),
  );
  return named.map(({ id }) => ({
    personId: id,
    dataset: { oldLawReceiveEnabled: "", oldLawReceiveType: "", oldLawFromLedgerId: "", oldLawFromName: "" },
  }));
}
