/*
 * One reason code is chosen for each judged person, and the order of the tests is the priority.
 * reasonFor first tries what is particular to the person or to the old law, then the reason
 * recorded with the verdict, then the marks for a death on the same day. What is left goes to
 * ordinaryReason, which branches on the candidate value into one function for heirs, one for open
 * cases and one for the excluded. No state is kept; the codes are turned into sentences elsewhere.
 */
import { isAscendantWord, isDescendantWord } from "../../persons/kinship";
import { hasName } from "../../persons/rows";
import { isSiblingWord } from "../descent/relation-words";
import type { CheckReason, HeirReason, Judgment, OutReason, Places, RowFacts, Stage, Verdict } from "../law/types";

/** All that can be said of a person after he was judged. */
export interface JudgedPerson {
  readonly stage: Stage;
  readonly places: Places;
  readonly facts: RowFacts;
  readonly verdict: Verdict;
}

export type Reason = HeirReason | OutReason | CheckReason;

/** The one reason that a row gives: what is special about the person comes before what follows from ranks and dates. */
export function reasonFor(person: JudgedPerson): Reason {
  const { stage, facts, verdict } = person;
  const { judgment, decidedBy } = verdict;
  const isHeir = judgment.candidate === "候補";
  // These three tests stand before those of the old law, so an heir with two claims is told of
  // them even when an old-law type is set.
  if (isHeir && facts.isHouseBornHeir) return "heir.houseBorn";
  if (isHeir && facts.descendant?.iezukiRepresentationOf !== undefined) return "heir.houseBornRepresentative";
  if (isHeir && capacityLabels(judgment) !== undefined) return "heir.twoClaims";
  // Once an old-law type is set, whoever is not 候補 gets the check reason, and decidedBy is no
  // longer looked at.
  if (judgment.oldLawDesignatedInheritanceType === "katoku") return isHeir ? "heir.headship" : "check.headship";
  if (judgment.oldLawDesignatedInheritanceType === "isan") return isHeir ? "heir.oldEstate" : "check.oldEstate";

  // These two verdicts are weaker than the others: they give way to the same-day marks and to an
  // ordinary reason that also holds under the old law, such as an earlier death.
  const isRankOfOldLaw = decidedBy === "out.oldEstateSibling" || decidedBy === "out.oldEstateRank";
  if (decidedBy !== undefined && !isRankOfOldLaw) return decidedBy;
  if (facts.fields.sameDeathAsDecedent) return "out.sameDay";
  if (facts.fields.sameDeathPresumedForDecedent) return "out.diedTogether";

  const reason = ordinaryReason(person);
  // In 1940 a wife beside a child would get out.noHeir from ordinaryReason. That is in the set, so
  // the rank reason of the verdict is given instead.
  if (isRankOfOldLaw && SPEAKS_OF_LATER_RANKS.has(reason)) return decidedBy;
  const isNephewNow = stage.period === "emergency_law" && facts.relation === "甥姪";
  // A 甥姪 who died before the decedent keeps out.deadBefore, since that reason does not depend on
  // representation.
  if (isNephewNow && SPEAKS_OF_REPRESENTATION.has(reason)) return "out.emergencyLawNephew";
  return reason;
}

/** What follows from ranks and dates alone, as the law has it since 1947. */
export function ordinaryReason({ stage, places, facts, verdict }: JudgedPerson): Reason {
  switch (verdict.judgment.candidate) {
    case "候補":
      return whyHeir(facts, verdict.judgment);
    case "要確認":
      return whyOpen(stage, places, facts);
    default:
      return whyNot(stage, places, facts, verdict.judgment);
  }
}

/** Two or more capacities in which the person inherits. */
export function capacityLabels(judgment: Judgment): readonly string[] | undefined {
  // If both lists were set, the descendant labels would win.
  return judgment.descendantCapacityLabels ?? judgment.siblingCapacityLabels;
}

/** Under the old law these would be wrong: its estates had other ranks. */
const SPEAKS_OF_LATER_RANKS: ReadonlySet<Reason> = new Set([
  "out.noHeir",
  "out.nearerHeir",
  "out.nearerAscendant",
  "out.nearerDescendant",
  "out.noSiblingRepresented",
]);

/**
 * Smaller than the set above: a nearer descendant or ascendant remains a true reason for a 甥姪 in
 * the emergency period.
 */
const SPEAKS_OF_REPRESENTATION: ReadonlySet<Reason> = new Set(["out.noHeir", "out.noSiblingRepresented"]);

/**
 * The exact word 子 is tested before the group of descendant words, so a child cannot be called a
 * representative. A 又甥, whose relation is その他, is recognised at the end by rank category 3.
 */
function whyHeir({ relation }: RowFacts, { rankCategory }: Judgment): Reason {
  if (relation === "配偶者") return "heir.spouse";
  if (relation === "子") return "heir.child";
  if (isDescendantWord(relation)) return "heir.representative";
  if (isAscendantWord(relation)) return "heir.ascendant";
  if (relation === "兄弟姉妹") return "heir.sibling";
  if (relation === "半血兄弟姉妹") return "heir.halfSibling";
  if (relation === "甥姪") return "heir.nephew";
  return rankCategory === 3 ? "heir.siblingsDescendant" : "heir.other";
}

/**
 * The first match wins. Disinheritance stands before death, so a disinherited child who has died
 * reads 廃除; death stands before divorce, so a dead former wife reads 先に死亡.
 */
function whyNot(stage: Stage, places: Places, facts: RowFacts, judgment: Judgment): Reason {
  const { fields, relation } = facts;
  if (fields.decedent) return "out.decedent";
  if (stage.respectDisinheritance && judgment.disinheritanceApplied) return "out.disinherited";
  // Who is no relative is told so, dead or alive.
  if (relation === "その他" && fields.kinshipClass === "その他") return "out.noHeir";
  if (!facts.isAlive) return "out.deadBefore";
  // A grandchild whose parent is alive ends here: the word is that of a descendant, but there is
  // no descendant entry to inherit through.
  if (isDescendantWord(relation) && relation !== "子" && facts.descendant === undefined) {
    return "out.notRepresented";
  }
  if (isAscendantWord(relation) && places.descendants.size > 0) return "out.nearerDescendant";
  // Comes before the test for nearer heirs, so a nephew whose parent is alive is told that nothing
  // is represented, even if the decedent left children.
  if (relation === "甥姪" && facts.sibling === undefined) return "out.noSiblingRepresented";
  if (isSiblingWord(relation) && places.descendants.size > 0) return "out.nearerHeir";
  if (isSiblingWord(relation) && places.ascendants.size > 0) return "out.nearerAscendant";
  if (facts.isFormerSpouse) return "out.formerSpouse";
  return fields.kinshipClass === "直系姻族" ? "out.affinity" : "out.noHeir";
}

const WHY_ON_HOLD = {
  sameDay: "check.sameDayInStage",
  undecided: "check.undecidedInStage",
  unknownDay: "check.undecidedInStage",
  failedRow: "check.failure",
  failure: "check.failure",
} as const;

/**
 * Gaps in the person's own entry come before a hold on the whole stage. A child without a name
 * therefore reads 氏名が未入力, while a named one in the same family is told of the same-day death.
 */
function whyOpen(stage: Stage, places: Places, { fields }: RowFacts): Reason {
  if (stage.decedentId === "") return "check.noDecedent";
  if (!hasName(fields)) return "check.noName";
  if (isSexMissing(fields.sex)) return "check.noSex";
  return places.hold === undefined ? "check.unclear" : WHY_ON_HOLD[places.hold.cause];
}

/** The editor stores a word where nothing was entered. */
export function isSexMissing(sex: string): boolean {
  return sex === "" || sex === "不明";
}
