/*
 * Compares the successors named in the data with the hand-over of the headship and reports what
 * does not fit. `headshipSuccession` takes the event from `handoverOf`, finds the successors
 * through `successorsOf` and has `assess` judge each one by himself. Reasons from the event, from
 * the number of successors and from the candidates together decide the status. Notices stay with
 * their candidate and never change it.
 */
import { rememberFor } from "#shared/remember";
import { groupBy } from "../../base/group-by";
import { dayOfDivorce, marriageStatus } from "../../persons/marriages";
import type { Person, Relations } from "../../persons/model";
import { dayOfDeathOf, isBornTooLate } from "../law/life";
import type { KatokuCandidateAssessment, KatokuSuccessionAssessment, KatokuTransferEventInfo } from "../law/types";
import { handoverOf } from "./handover";
import { dayOfReceivingHeadship, katokuGiverOf } from "./house-head";
import { receivedSelection } from "./receive-selection";

/**
 * Who received the headship from the decedent, as the user read it from the register, and whether that fits the rest of the
 * data. Nobody is ever chosen by a rule.
 */
export function headshipSuccession(relations: Relations, decedentId: string): KatokuSuccessionAssessment {
  const eventInfo = handoverOf(relations, decedentId);
  const successors = successorsOf(relations, decedentId);
  const decedent = relations.person(decedentId);
  if (decedent === undefined || successors.length === 0) {
    return { status: "none", eventInfo, reasons: [], candidateAssessments: [] };
  }
  const candidateAssessments = successors.map((successor) => assess(relations, decedent, successor, eventInfo));
  // A set, because two candidates can give the same reason, for instance that the day of the
  // succession is unknown. It should be listed once.
  const reasons = new Set([
    ...eventInfo.issues,
    ...(successors.length > 1 ? ["家督相続人が複数指定されています。戸籍を確認し、1名に確定してください"] : []),
    ...candidateAssessments.flatMap((candidate) => candidate.reasons),
  ]);
  return {
    status: reasons.size === 0 ? "valid" : "needs_confirmation",
    eventInfo,
    reasons: [...reasons],
    candidateAssessments,
  };
}

/** Whether anybody is said to have received the headship from this person. */
export function hasNamedSuccessor(relations: Relations, id: string): boolean {
  return successorsOf(relations, id).length > 0;
}

/**
 * Who is said to have received the headship from a person, in the hand-over that counts. Who had it before and gave it back is
 * not the next one.
 */
function successorsOf(relations: Relations, id: string): readonly Person[] {
  const named = namedSuccessors(relations).get(id) ?? [];
  const giver = katokuGiverOf(relations, id);
  // The giver matters only if he is also named as receiving from this person, that is, when the
  // headship went both ways between the two.
  if (giver === undefined || !named.includes(giver)) return named;
  const returned = dayOfReceivingHeadship(relations, id);
  // Say a head handed over to his son in 1920, got the headship back in 1925 and died in 1940. The
  // son received before 1925 and the death comes after it, so he is not the successor of 1940. If
  // the hand-over that counts were that of 1920, he would stay.
  const wasGivenBack = dayOfReceivingHeadship(relations, giver.id) < returned;
  const isLaterHandover = handoverOf(relations, id).referenceSort > returned;
  return wasGivenBack && isLaterHandover ? named.filter((person) => person !== giver) : named;
}

const namedSuccessors = rememberFor((relations: Relations): ReadonlyMap<string, readonly Person[]> => {
  const giverOf = ({ data }: Person) => {
    const { type, fromLedgerId } = receivedSelection(data);
    return type === "katoku" ? fromLedgerId : "";
  };
  // Leaves out persons without a katoku selection, whose giver reads as an empty string, and
  // anybody who names himself as the giver.
  const successors = relations.persons.filter((person) => !["", person.id].includes(giverOf(person)));
  return groupBy(successors, giverOf);
});

function assess(
  relations: Relations,
  decedent: Person,
  successor: Person,
  eventInfo: KatokuTransferEventInfo,
): KatokuCandidateAssessment {
  const { cause, referenceSort: day } = eventInfo;
  // Any marriage counts, also one that ended in divorce. The husband of 1921-4-1 who divorced on
  // 1921-4-2 is thus still accepted as the 入夫.
  const isSpouse = marriageStatus(relations, decedent.id, successor.id) !== "";
  const reasons = lifeReasons(relations, successor, eventInfo);
  const notices: string[] = [];
  // What is pushed to `reasons` makes the candidate need confirmation; what goes to `notices` is
  // only shown. Moving a text from one to the other changes the status.
  if (cause === "nyufu_marriage") {
    if (decedent.sex !== "女") reasons.push("入夫婚姻の前戸主は女性（女戸主）であることを確認してください");
    if (!isSpouse) reasons.push("入夫婚姻による家督相続人と前戸主の配偶者関係を確認してください");
    // A divorce on the very day of the marriage is included, as it cannot have followed an 入夫婚姻 in
    // the ordinary way.
    if (dayOfDivorce(relations, decedent.id, successor.id) <= day) {
      notices.push("離婚年月日が入夫婚姻年月日以前になっています。入夫婚姻の相手方かどうかご確認ください");
    }
    if (successor.sex === "女") notices.push("入夫婚姻による家督相続人（入夫）は男性であることをご確認ください");
  }
  if (cause === "nyufu_divorce") {
    if (decedent.sex === "女") {
      notices.push("入夫の離婚による家督相続の被相続人（入夫）は男性であることをご確認ください");
    }
    if (isSpouse) {
      notices.push(
        "入夫の離婚では、当然に前の女戸主が戸主に復するわけではありません。第1順位は被相続人の家族たる直系卑属で、前の女戸主が戸主に戻る場合は第1種選定によることが多いため、戸籍の記載をご確認ください",
      );
    }
    // Given for every 入夫の離婚, whoever the successor is.
    notices.push("指定家督相続人の制度は戸主の死亡または隠居による家督相続に限られるため、入夫の離婚では使えません");
  }
  return { personId: successor.id, status: reasons.length === 0 ? "valid" : "needs_confirmation", reasons, notices };
}

/** Whether the successor was there on the day of the succession. */
function lifeReasons(relations: Relations, { id }: Person, { referenceSort: day }: KatokuTransferEventInfo): string[] {
  // Infinity stands for an unknown day. It has to be caught first, since any known date of death
  // is smaller and would read as a death before the succession.
  if (day === Infinity) return ["家督相続の基準日を確定できません"];
  const death = dayOfDeathOf(relations, id);
  const reasons: string[] = [];
  if (isBornTooLate(relations, id, day)) reasons.push("家督相続人の出生年月日が家督相続の基準日より後です");
  if (death < day) reasons.push("家督相続人が家督相続の基準日より前に死亡しています");
  // With dates alone nobody can tell who died first, so equality is a reason of its own and not a
  // death before.
  if (death === day) reasons.push("家督相続人と家督相続の基準日が同日で、前後を自動判定できません");
  return reasons;
}
