/*
 * Turns the facts of one person into a verdict: whether he inherits, where he stands in the
 * division, and which reason and warnings go with it. A chain of rules finds a first decision,
 * which is filled up with defaults. Then a hold on the stage may reduce a candidate to one who
 * must be checked, and after that a note on adoptions may overrule both. The old law's headship
 * and estate and the present ranks each have a judge of their own, reached only when the general
 * rules have let the person pass. Nothing is stored between calls, so rows can be judged in any
 * order.
 */
import { isAscendantWord } from "../../persons/kinship";
import type { Relations } from "../../persons/model";
import { isSiblingWord } from "../descent/relation-words";
import { isBeforeOldCivilCode, isDisputedHalfShareDay } from "../law/law-periods";
import { possibleDeath } from "../law/life";
import type { CheckReason, Judgment, OutReason, Places, RowFacts, Stage, Verdict } from "../law/types";
import { isEstateAtDeath } from "../old-law/estate";
import { diedAsFormerHead } from "../old-law/handover";
import { hasBeenHouseHead, isHouseHeadOn } from "../old-law/house-head";
import { descendantCapacities, siblingCapacities } from "../ranks/capacities";
import { rankOf } from "../ranks/same-day";
import * as warn from "./judgment-warnings";

/** What a row says before its person is judged. */
export const NOT_JUDGED: Judgment = {
  candidate: "未計算",
  disinheritanceApplied: false,
  rankCategory: 0,
  branchKey: "",
  siblingWeight: 0,
  ascendantGeneration: 0,
  oldLawDesignatedInheritanceType: "",
  oldLawIsanRank: 0,
};

/** Whether a person inherits, and where an heir stands in the division. Without a decedent nobody can tell. */
export function judge(relations: Relations, stage: Stage, places: Places, facts: RowFacts): Verdict {
  // This has to come before the rules, which take a decedent for granted.
  if (stage.decedentId === "")
    return { judgment: { ...NOT_JUDGED, candidate: "要確認" }, warnings: [], notesOnStage: [] };
  const { judgment, decidedBy, warnings = [], notesOnStage = [] } = decide(relations, stage, places, facts);
  // Later entries win: the blank judgment, then 対象外 and what the facts give, then what the rule
  // said. A rule that names no candidate thus excludes the person.
  const decided: Judgment = {
    ...NOT_JUDGED,
    candidate: "対象外",
    disinheritanceApplied: isDisinheritanceApplied(facts),
    siblingWeight: facts.siblingWeight,
    oldLawIsanRank: facts.estate?.rank ?? 0,
    ...judgment,
  };
  // A hold touches those who would inherit and those who would step in for them. For others the
  // open question changes nothing, and they stay out.
  const mayInherit = decided.candidate === "候補" || places.substitutes.has(facts.fields.ledgerId);
  const hold = mayInherit ? places.hold : undefined;
  const note = adoptionNote(places, facts);
  const whichEstate = facts.fields.decedent ? notesOnEstate(relations, stage, facts) : [];
  // The note is spread after the hold and so has the last word on the candidate. A key in "out."
  // excludes, any other asks for a check, and both take away the place in the division. The
  // warnings are still built from `decided`, as it was before hold and note.
  return {
    judgment: {
      ...decided,
      ...(hold && { candidate: "要確認" }),
      ...(note && { candidate: note.startsWith("out.") ? "対象外" : "要確認", ...NO_PLACE }),
    },
    decidedBy: note ?? decidedBy,
    notesOnStage: [...notesOnStage, ...whichEstate],
    warnings: [
      ...warnings,
      ...notesOnStage,
      ...warningsOnPerson(stage, facts, decided),
      ...(hold ? [warn.stageOnHold(hold)] : []),
      ...(facts.fields.decedent && isBeforeCode(stage) ? [warn.BEFORE_OLD_CIVIL_CODE] : []),
      ...whichEstate,
    ],
  };
}

const NO_PLACE = { rankCategory: 0, branchKey: "", siblingWeight: 0, ascendantGeneration: 0 } as const;

/** What is not said stays as it is for somebody who does not inherit. */
interface Decision {
  readonly judgment?: Partial<Judgment>;
  readonly decidedBy?: Verdict["decidedBy"];
  readonly warnings?: readonly string[];
  readonly notesOnStage?: readonly string[];
}

/**
 * It is empty because `judge` fills in 対象外 by itself. No reason is given either.
 */
const OUT: Decision = {};
const CHECK = { candidate: "要確認" } as const;

/** The first rule that matches decides. */
function decide(relations: Relations, stage: Stage, places: Places, facts: RowFacts): Decision {
  const { fields, relation, specialAdoption } = facts;
  const isHeir = places.heirs.has(fields.ledgerId);
  // An heir passes, since he may hold his place by another way than the link that lacks
  // recognition.
  if (facts.isUnrecognizedChild && !isHeir) return { decidedBy: "out.unrecognized" };
  if (specialAdoption?.state === "review") return { judgment: CHECK, decidedBy: "check.specialAdoption" };
  if (specialAdoption?.state === "severed") return { decidedBy: "out.specialAdoption" };
  // Who died on the same day may have been an heir in another capacity.
  const isOtherwiseRelated = fields.sameDeathAsDecedent && ![facts.rawRelation, "その他"].includes(relation);
  // Died on the same day, adoption over, but also a nephew: his word without the adoption differs
  // from the raw one and is not その他, so he goes on to the check for the same day. Without such a
  // second tie the ended adoption decides.
  if (facts.isAdoptionEnded && !isHeir && relation !== "配偶者" && !isOtherwiseRelated) {
    return { decidedBy: "out.adoptionEnded" };
  }
  if (places.hold?.cause === "failure") {
    // After a failure the places cannot tell who inherits, so the heirs are not asked. Whoever is
    // alive and related has to be checked, and the rest stay out.
    const isOut = !facts.isAlive || ["被相続人", "前配偶者", "その他"].includes(relation);
    return isOut ? OUT : { judgment: CHECK, warnings: [warn.ROW_ERROR] };
  }
  // The headship comes before the rules on the same day and on disinheritance, because its own
  // assessment covers the candidates.
  if (stage.road === "katoku") return isHeir ? judgeSuccessor(stage, fields.ledgerId) : OUT;
  if (fields.sameDeathAsDecedent) {
    return { judgment: CHECK, decidedBy: "check.sameDay", warnings: [warn.DIED_SAME_DAY] };
  }
  // The stage decides whether the mark has force. Where it does not, a marked person is judged
  // like anybody else.
  const isDisinherited = stage.respectDisinheritance && isDisinheritanceApplied(facts);
  if (stage.road === "isan") return isDisinherited ? OUT : judgeEstate(relations, stage, places, facts);
  if (fields.decedent && stage.road === "undesignated" && stage.succession.status === "none") {
    return { warnings: [warn.NO_SUCCESSOR] };
  }
  if (isDisinherited) return OUT;
  if (!facts.isAlive) return judgeDead(relations, stage, places, facts);
  // A living spouse inherits beside whichever rank is called, so no rank or branch is set and
  // `heirs` is not asked.
  if (relation === "配偶者") return { judgment: { candidate: "候補" } };
  return isHeir ? judgeRelative(relations, places, facts) : OUT;
}

/** On an unknown day whoever is dead now may still have lived. */
function judgeDead(
  relations: Relations,
  stage: Stage,
  { hold, rank }: Places,
  { fields, relation }: RowFacts,
): Decision {
  // Death excludes unless the day of the inheritance is unknown. The decedent is never his own
  // heir, whatever the day.
  const { ledgerId, decedent } = fields;
  if (hold?.cause !== "unknownDay" || decedent) return OUT;
  // The latest day he may have died is set against the earliest for the decedent. If he died
  // between 1990 and 1995 and the decedent between 1993 and 2000, 1995 is not before 1993, so he
  // may have lived.
  const mayHaveLived = possibleDeath(relations, ledgerId).last >= possibleDeath(relations, stage.decedentId).first;
  // Nobody beyond the rank that now inherits is called. Rank 0 means that nobody has been found,
  // and then all three ranks remain possible.
  const isNear = relation === "配偶者" || rankOf(relations, stage, ledgerId) <= (rank || 3);
  return mayHaveLived && isNear ? { judgment: CHECK, warnings: [warn.stageOnHold(hold)] } : OUT;
}

/** The successor to the headship takes everything, or the register has to be read again. */
function judgeSuccessor({ succession, handover }: Stage, id: string): Decision {
  // `decide` comes here only with an heir, and each heir to the headship must have an assessment,
  // or the next line fails on undefined.
  const successor = succession.candidateAssessments.find(({ personId }) => personId === id)!;
  // Both must be valid, the succession as a whole and this candidate. One open question on either
  // side leaves him to be checked, with rank 0.
  const isValid = succession.status === "valid" && successor.status === "valid";
  // Succession and candidate may give the same reason, which is then shown once. If neither gives
  // any, the general warning stands in, so that a doubtful row is never left unexplained.
  const reasons = [...new Set([...succession.reasons, ...successor.reasons])];
  const confirmed = handover.cause === "nyufu_divorce" ? [warn.NO_RESERVED_PROPERTY] : [];
  const outcome = reasons.length > 0 ? reasons : [warn.SUCCESSION_UNCLEAR];
  return {
    judgment: {
      candidate: isValid ? "候補" : "要確認",
      rankCategory: isValid ? 1 : 0,
      branchKey: id,
      oldLawDesignatedInheritanceType: "katoku",
    },
    warnings: [...successor.notices, ...(isValid ? confirmed : outcome)],
    notesOnStage: isValid && hasReservedProperty(handover) ? [warn.RESERVED_PROPERTY] : [],
  };
}

/** Only the first rank inherits that has anybody in it: descendants, spouse, nearest ascendants, house head. */
function judgeEstate(relations: Relations, stage: Stage, places: Places, facts: RowFacts): Decision {
  const { fields, relation, estate } = facts;
  if (estate === undefined) {
    if (isSiblingWord(relation)) return { decidedBy: "out.oldEstateSibling" };
    // Children of the first rank shut out a spouse (1 < 2) and ascendants (1 < 3), and a spouse
    // shuts out ascendants (2 < 3). A stranger has 0 and gets no such reason, and neither does
    // anybody while the rank is 0, as nobody inherits then.
    const ownRank = relation === "配偶者" ? 2 : isAscendantWord(relation) ? 3 : 0;
    if (places.rank !== 0 && places.rank < ownRank) return { decidedBy: "out.oldEstateRank" };
    const isWithoutHeir = fields.decedent && places.rank === 0;
    return isWithoutHeir ? { warnings: warn.noEstateHeir(formerHouseHeads(relations, stage)) } : OUT;
  }
  // Unnamed house heads stay in as empty strings, so that the length tells how many there are.
  // They are dropped only where the warning lists the names.
  const heads = estate.rank === 4 ? [...places.heirs].map((id) => relations.person(id)?.name ?? "") : [];
  // The old ranks are mapped by index: descendants 1 to category 1, the spouse 2 to 0, ascendants
  // 3 to category 2, the house head 4 to 0. `oldLawIsanRank`, set in `judge`, keeps the old
  // number.
  return {
    judgment: {
      candidate: "候補",
      rankCategory: ([0, 1, 0, 2, 0] as const)[estate.rank],
      branchKey: fields.ledgerId,
      ascendantGeneration: estate.rank === 3 ? 1 : 0,
      oldLawDesignatedInheritanceType: "isan",
    },
    warnings: heads.length > 1 ? [warn.severalHouseHeads(heads.filter(Boolean))] : [],
  };
}

/**
 * These names are offered when the decedent's estate has no heir. Whoever was head on that very
 * day is left out, as is the decedent.
 */
function formerHouseHeads(relations: Relations, { decedentId, day }: Stage): readonly string[] {
  return relations.persons
    .filter(({ id }) => id !== decedentId && hasBeenHouseHead(relations, id))
    .filter(({ id }) => !isHouseHeadOn(relations, id, day))
    .map((person) => person.name)
    .filter(Boolean);
}

/** Somebody in the rank that inherits since 1947. A line through a death on the same day leaves him to the user. */
function judgeRelative(relations: Relations, { rank }: Places, facts: RowFacts): Decision {
  const { descendant, ascendant, sibling } = facts;
  // Both the rank and the place are asked, because a person can have places in several ranks while
  // only the one that inherits counts.
  if (rank === 1 && descendant !== undefined) {
    const paths = descendant.paths.map(({ path }) => path);
    const labels = descendantCapacities(relations, paths);
    return {
      judgment: {
        candidate: descendant.pendingSameDeath ? "要確認" : "候補",
        rankCategory: 1,
        branchKey: descendant.branchKey,
        descendantPathList: paths,
        descendantCapacityLabels: labels,
      },
      warnings: descendant.pendingSameDeath
        ? [warn.representsSameDayDeath("直系卑属", descendant.pendingSameDeathName)]
        : [],
    };
  }
  if (rank === 2 && ascendant !== undefined) {
    return { judgment: { candidate: "候補", rankCategory: 2, ascendantGeneration: ascendant.generation } };
  }
  // The rank is not tested again. Only heirs get this far, and those of the first two ranks have
  // been dealt with above.
  if (sibling === undefined) return OUT;
  const labels = siblingCapacities(sibling.branches);
  return {
    judgment: {
      candidate: sibling.pendingSameDeath ? "要確認" : "候補",
      rankCategory: 3,
      branchKey: sibling.branchKey,
      siblingWeight: sibling.weight,
      siblingBranchList: sibling.branches,
      siblingCapacityLabels: labels,
    },
    warnings: sibling.pendingSameDeath ? [warn.representsSameDayDeath("甥姪", sibling.pendingSameDeathName)] : [],
  };
}

/** Only heirs with a reserved portion can be disinherited: never siblings, nor those who represent them. */
function isDisinheritanceApplied({ fields, relation, sibling }: RowFacts): boolean {
  // Somebody called その他 counts as a sibling's representative by his place. Whoever has a closer
  // word keeps the disinheritance, even if he also stands in a sibling's line.
  const isSibling = isSiblingWord(relation) || (relation === "その他" && sibling !== undefined);
  return fields.disinheritance && !fields.decedent && !isSibling;
}

/** What adoptions mean for the person. Somebody who inherits in another line is only touched while the stage waits. */
function adoptionNote(
  { heirs, hold }: Places,
  { fields, relation, note }: RowFacts,
): OutReason | CheckReason | undefined {
  // For these the adoption is not what decides: the spouse inherits as spouse, and a death on the
  // same day has its own check, which a note would cover up.
  if (fields.decedent || fields.sameDeathAsDecedent || relation === "配偶者") return undefined;
  // While the stage is undecided, a doubt reaches heirs too. Otherwise an heir is left alone, and
  // for the others a definite reason goes before a doubt.
  if (hold?.cause === "undecided" && note.doubt !== undefined) return note.doubt;
  return heirs.has(fields.ledgerId) ? undefined : (note.out ?? note.doubt);
}

function warningsOnPerson({ day, road }: Stage, facts: RowFacts, judgment: Judgment): readonly string[] {
  const { fields, bloodDoubt } = facts;
  const isNonMarital = fields.statusLabel.startsWith("非嫡出子");
  // The mark is set but has no force for this person, which the warning tells instead of passing
  // over it in silence.
  const isOutOfReach = fields.disinheritance && !judgment.disinheritanceApplied && !fields.decedent;
  // The judgment is the one from before hold and note, so a sibling waiting for a check still gets
  // the warning on his blood.
  const isSibling = judgment.rankCategory === 3;
  return [
    isDisputedHalfShareDay(day) && isNonMarital ? warn.NON_MARITAL_TRANSITION : "",
    facts.legitimacyNotice,
    facts.isDisinheritanceMigrated ? warn.DISINHERITANCE_MIGRATED : "",
    fields.sameDeathSelectable && !fields.sameDeathPresumption
      ? warn.sameDeathSelectable(facts.sameDeathPartners, day)
      : "",
    isSibling && bloodDoubt !== "" ? warn.BLOOD_NOT_CONFIRMED[bloodDoubt] : "",
    isOutOfReach ? warn.SIBLING_DISINHERITED : "",
    // Of a successor to the headship the assessment says it.
    facts.isBornTooLate && road !== "katoku" ? warn.BORN_TOO_LATE : "",
  ].filter(Boolean);
}

/** Who retired or gave up the headship by marriage could keep something back. */
function hasReservedProperty({ cause }: Stage["handover"]): boolean {
  return cause === "retirement" || cause === "nyufu_marriage";
}

/**
 * A decedent in `newLawFor` is exempt however early the day is, since another law applies to him.
 */
function isBeforeCode({ decedentId, newLawFor, day }: Stage): boolean {
  return isBeforeOldCivilCode(day) && !newLawFor.has(decedentId);
}

/** Which of the two inheritances of a former house head is shown. */
function notesOnEstate(relations: Relations, stage: Stage, facts: RowFacts): readonly string[] {
  const { decedentId, estateBasis } = stage;
  // The estate at death is asked first, because a former head would also meet the second test and
  // be told of the wrong one of his two inheritances. Who never handed over a headship gets no
  // note.
  if (isEstateAtDeath(relations, decedentId, estateBasis)) return [warn.estateAtDeath(facts.fields.death)];
  const isHandover = estateBasis === "headship" || diedAsFormerHead(relations, decedentId);
  return isHandover ? [warn.estateOfHeadship(stage)] : [];
}
