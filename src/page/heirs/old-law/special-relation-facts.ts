/*
 * Gathers what a person's special relations to the decedent mean on the day of the inheritance:
 * whether he is a house-born heir, which relation he has, and notes for the user. The house-born
 * status is looked up in any period, the rest only under the old code.
 */
import type { Relations } from "../../persons/model";
import { iezukiStatusesForParent } from "../descent/house-born-stepchild";
import { specialRelationsAt } from "../descent/special-relations";
import { isDisinherited } from "../law/flags";
import type { RowFacts, SpecialRelationFacts, Stage } from "../law/types";
import { iezukiNotes, ledgerNotesFor } from "./special-relation-notes";

type Facts = Pick<RowFacts, "isHouseBornHeir" | "specialRelations" | "specialRelationNotes">;

/** What 継親子, 嫡母庶子 and 家附の継子 mean for a person. The first two end with the old law. */
export function specialRelationFacts(relations: Relations, stage: Stage, id: string): Facts {
  const { decedentId, day } = stage;
  const isOut = (personId: string) => isDisinherited(relations, stage, personId);
  const isOldLaw = stage.period === "old_civil_code";
  const houseBorn = iezukiStatusesForParent(relations, decedentId, day).find(({ row }) => row.childId === id);
  return {
    isHouseBornHeir: houseBorn?.mode === "heir",
    specialRelations: isOldLaw ? relationsUnderOldLaw(relations, stage, id) : {},
    specialRelationNotes: [
      ...(isOldLaw ? ledgerNotesFor(relations, id, decedentId, day, isOut) : []),
      ...(houseBorn === undefined ? [] : iezukiNotes(relations, houseBorn, day, isOut)),
    ],
  };
}

/**
 * Reads the active relations in both directions, with the decedent as special parent and as child.
 * Where several match, the first counts.
 */
function relationsUnderOldLaw(relations: Relations, { decedentId, day }: Stage, id: string): SpecialRelationFacts {
  const active = specialRelationsAt(relations, day);
  const ofDecedent = active.filter((row) => row.specialParentId === decedentId);
  // An entry whose parent is the special child himself is of generation 2. With another parent in
  // between it is 3.
  const [grandchild] = ofDecedent.flatMap((row) =>
    row.grandchildren
      .filter((entry) => entry.childId === id && entry.state === "apply")
      .map((entry) => ({ type: row.type, generation: entry.parentId === row.childId ? 2 : 3 }) as const),
  );
  return {
    asChild: ofDecedent.find((row) => row.childId === id)?.type,
    asParent: active.find((row) => row.childId === decedentId && row.specialParentId === id)?.type,
    asGrandchild: grandchild,
  };
}
