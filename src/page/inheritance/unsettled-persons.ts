import type { ProjectDocument } from "../document/types";
import { relationsOf } from "../persons/relations";
import { type Calculation, stageKey } from "./calculation";
import { nextStages } from "./next-stages";
import { heirRows, isOpen } from "./stage-rows";

/**
 * By person ID: whose heirs are not certain after a calculation, because his inheritance is open, or because he was an heir and
 * his own inheritance was not calculated.
 */
export function unsettledPersons(document: ProjectDocument, { stages }: Calculation): readonly string[] {
  const relations = relationsOf(document);
  const calculated = new Set(stages.map(stageKey));
  const persons = stages
    .filter(({ ledgerId }) => relations.person(ledgerId) !== undefined)
    .flatMap((stage) => {
      const following = nextStages(document, stage, heirRows(document, stage)).map((next) => next.stage);
      const left = following.filter((next) => !calculated.has(stageKey(next)));
      return [...(isOpen(document, stage) ? [stage] : []), ...left];
    });
  return [...new Set(persons.map(({ ledgerId }) => ledgerId))];
}
