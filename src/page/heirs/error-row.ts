import type { Person, Relations } from "../persons/model";
import { hasDied } from "../persons/person";
import { isDisinherited, isSameDeathPresumed } from "./law/flags";
import type { Form2Row, Stage } from "./law/types";
import { NOT_JUDGED } from "./row/judge";
import { ROW_ERROR } from "./row/judgment-warnings";
import { ROW_FAILED } from "./row/reason-texts";
import { stageFields } from "./stage";

/** The row of a person about whom a rule failed. He may be an heir, so he is left to the user. */
export function errorRow(relations: Relations, stage: Stage, person: Person, no: number): Omit<Form2Row, "legalShare"> {
  const { id, name, data } = person;
  // The order of the spreads matters: the fields after `NOT_JUDGED` replace whatever it brings
  // under the same names, and `stageFields` has the last word. `respectDisinheritance` is forced
  // to true so that a recorded 廃除 shows even at a stage that disregards it.
  return {
    no,
    ledgerId: id,
    target: false,
    name,
    kana: data.kana ?? "",
    sex: data.sex ?? "",
    birth: data.birth ?? "",
    death: data.death ?? "",
    lifeStatus: hasDied(data) ? "死亡" : "存命",
    decedent: false,
    kinshipClass: "その他",
    spouse: "",
    spouseSummary: "",
    father: "",
    mother: "",
    adoptiveFather: "",
    adoptiveMother: "",
    childCount: 0,
    childSummary: "",
    siblingCount: 0,
    siblingSummary: "",
    halfSiblingNamesSummary: "",
    statusLabel: "",
    disinheritance: isDisinherited(relations, { ...stage, respectDisinheritance: true }, id),
    sameDeathPresumption: isSameDeathPresumed(relations, id),
    sameDeathAsDecedent: false,
    sameDeathPresumedForDecedent: false,
    sameDeathSelectable: false,
    ...NOT_JUDGED,
    candidate: "要確認",
    relationToDecedent: "要確認",
    reason: "check.failure",
    reasonText: ROW_FAILED,
    warnings: [ROW_ERROR],
    notesOnStage: [],
    ...stageFields(stage),
  };
}
