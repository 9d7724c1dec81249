/*
 * The verdict on a person is put into the words of the row: relation, reason and warnings.
 * rowTexts bundles stage, places, facts and verdict into one object, has the reason chosen and
 * worded from it, and collects the notes around the verdict's own warnings.
 */
import { outlivesDivorce } from "../descent/relation-words";
import type { Places, RowFacts, RowTexts, Stage, Verdict } from "../law/types";
import { estateHeirWords } from "../old-law/heir-words";
import { notesOnCapacity, notesOnData } from "./notes";
import { reasonText } from "./reason-texts";
import { type JudgedPerson, reasonFor } from "./reasons";

/** What the row of a person says in words. Without a verdict the person is only listed. */
export function rowTexts(stage: Stage, places: Places, facts: RowFacts, verdict: Verdict | undefined): RowTexts {
  // Returning here keeps the functions below from reading a verdict that does not exist.
  if (verdict === undefined) {
    const relationToDecedent = withFormerSpouse(facts, facts.relation);
    return { relationToDecedent, reason: "deferred", reasonText: "相続ボタンで作成", warnings: [], notesOnStage: [] };
  }
  const person = { stage, places, facts, verdict };
  const reason = reasonFor(person);
  return {
    relationToDecedent: withFormerSpouse(facts, relationOf(person)),
    reason,
    reasonText: reasonText(reason, person),
    notesOnStage: verdict.notesOnStage,
    warnings: [...facts.specialRelationNotes, ...notesOnData(person), ...verdict.warnings, ...notesOnCapacity(person)],
  };
}

function relationOf({ facts, verdict: { judgment } }: JudgedPerson): string {
  // The house-born words come first and replace the old-law endings.
  if (facts.isHouseBornHeir) return "家附の継子";
  if (facts.descendant?.iezukiRepresentationOf !== undefined) return "家附の継子の代襲相続人";
  switch (judgment.oldLawDesignatedInheritanceType) {
    case "katoku":
      return `${facts.relation}・家督相続人`;
    case "isan":
      // Only a settled heir gets the old-law word: a brother who is house head reads 戸主・遺産相続人,
      // while an open case keeps its ordinary relation.
      return `${judgment.candidate === "候補" ? estateHeirWords(facts).relation : facts.relation}・遺産相続人`;
    default:
      return facts.relation;
  }
}

/** Who was married to the decedent and is a relative besides keeps the word of the relative. */
function withFormerSpouse({ isFormerSpouse, relation }: RowFacts, shown: string): string {
  return isFormerSpouse && outlivesDivorce(relation) ? `${shown}（前配偶者）` : shown;
}
