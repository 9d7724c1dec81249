/*
 * Two lists of warning texts are built here from the facts and verdict of a person who has already
 * been judged, and neither list changes that judgment. The first speaks of the entered data, the
 * second of the capacity in which the person inherits. Both work as an array of conditions: one
 * that holds yields its text, one that fails yields false or undefined, and a closing filter keeps
 * the strings. The position of an entry in the array is therefore its position in the list.
 * rowTexts puts the verdict's own warnings between the two lists.
 */
import { dateState } from "../../base/era-dates";
import { hasName } from "../../persons/rows";
import type { LostSibling } from "../law/types";
import { capacityLabels, isSexMissing, type JudgedPerson } from "./reasons";

/** 確認事項 on what was entered for a person. They stand before those of the judgment. */
export function notesOnData(person: JudgedPerson): readonly string[] {
  const { stage, places, facts } = person;
  const { fields, remarriage, specialAdoption } = facts;
  const { decedentId, newLawFor } = stage;
  // 甥姪 are left out on purpose of the condition: a missing parent entry is reported only for the
  // two sibling words.
  const isSibling = facts.rawRelation === "兄弟姉妹" || facts.relation === "半血兄弟姉妹";
  return [
    fields.decedent && newLawFor.has(decedentId) && "民法附則第25条第2項により新民法適用",
    decedentId === "" && "被相続人未設定",
    !hasName(fields) && "氏名未入力",
    isSexMissing(fields.sex) && "性別未入力",
    dateState(fields.death) === "unreadable" && "死亡年月日を年月日まで正しく入力してください",
    facts.isDeathImpossible && "死亡年月日が本人または子の出生年月日より前になっています。年月日をご確認ください",
    facts.isUnconfirmedSpouse &&
      (facts.spouseStatus === "former" ? "配偶者・婚姻情報の区分が「前」に設定されています" : "配偶者情報未確認"),
    noteOnDivorce(person),
    facts.isDivorceImpossible && "離婚年月日が死亡年月日より後になっています。年月日をご確認ください",
    remarriage !== undefined &&
      `離婚（${remarriage.divorceText}）の後に婚姻（${remarriage.marriageText}）が入力されています。同じ方との再婚は配偶者欄に1組1行しか持てないため、最後の婚姻だけを入力し、それ以前の婚姻・離婚はメモ欄にご記入ください。このままでは最も早い離婚年月日で相続人を判定します`,
    isSibling && !facts.hasParents && "兄弟姉妹判定未確定",
    (facts.isUnrecognizedChild || fields.statusLabel === "非嫡出子（認知なし）") &&
      "非嫡出子（認知なし）のため、父との相続関係には自動算入していません",
    facts.isAdoptionEnded && "被相続人死亡前に離縁済みのため、養子関係による相続人候補には自動算入していません",
    facts.hasLeftOtherAdopter &&
      "もう一方の養親との離縁年月日がありますが、被相続人との離縁年月日は未入力です。被相続人とも離縁している場合は、離縁年月日を入力してください",
    ...(places.representedAdoptees.has(fields.ledgerId) ? REPRESENTED_ADOPTEE : []),
    facts.isAdoptionMarkIgnored &&
      "応急措置法（昭和22年5月3日）以後に開始した相続では、離縁した養子の子に代襲相続権はないため、「離縁後も養家に残った子を代襲相続人に含める」の指定は反映していません",
    specialAdoption?.message,
  ].filter((note) => typeof note === "string");
}

/** What 現 or 前 and the divorce date mean for a spouse, where they do not fit. A successor to the headship is none as a spouse. */
function noteOnDivorce({ stage, facts, verdict: { judgment } }: JudgedPerson): string | undefined {
  const isOut = judgment.candidate === "対象外";
  // Somebody excluded and dead gets no note on divorce, but a dead person who is still 要確認 does.
  if (stage.road === "katoku" || (isOut && !facts.isAlive)) return undefined;
  if (facts.lacksDivorceDate && facts.isFormerSpouse) {
    return "離婚年月日が未入力ですが、現配偶者がいるため、前配偶者として相続人に含めていません";
  }
  // 要確認 counts here as well as 候補, since only 対象外 is out. A former spouse without a date has
  // already returned above.
  if (facts.lacksDivorceDate && !isOut) {
    return "離婚年月日が未入力のため、死別（婚姻継続中）として相続人に含めています。離婚の場合は離婚年月日を入力してください";
  }
  // A marriage entered after the divorce has its own text in notesOnData, so this one stays silent
  // and the row does not explain the same dates twice.
  if (facts.spouseStatus === "current" && facts.isDivorced && isOut && facts.remarriage === undefined) {
    return "配偶者・婚姻情報の区分が「現」に設定されていますが、離婚年月日が入力されているため、前配偶者として相続人に含めていません";
  }
  return undefined;
}

/** 確認事項 on the capacity in which a person inherits. They stand after those of the judgment. */
export function notesOnCapacity({ stage, places, facts, verdict: { judgment } }: JudgedPerson): readonly string[] {
  const { note, relation } = facts;
  const isHeir = judgment.candidate === "候補";
  // Labels are kept for 要確認 too, so a double capacity is mentioned before the person is settled as
  // an heir.
  const labels = judgment.candidate === "対象外" ? undefined : capacityLabels(judgment);
  const isSpouseAndSibling =
    isHeir && stage.road !== "katoku" && relation === "配偶者" && facts.sibling !== undefined && places.rank === 3;
  // An empty countedThrough still passes the test for undefined and is then worded as 他方の親. Rank
  // category 3 changes both the relationship named and the authority cited.
  return [
    isHeir &&
      note.countedThrough !== undefined &&
      `${note.countedThrough || "他方の親"}を通じて被相続人の${judgment.rankCategory === 3 ? "親の" : ""}直系卑属にあたるため、代襲相続人として算入しています（${judgment.rankCategory === 3 ? "最判令6.11.12" : "昭26.12.15民事甲2347号回答"}）`,
    facts.lostSibling !== undefined &&
      judgment.rankCategory === 3 &&
      `${LOST_SIBLING[facts.lostSibling]}ため、兄弟姉妹としては相続人になりません。死亡した兄弟姉妹の子として代襲相続人に算入しています`,
    labels !== undefined &&
      `二重の相続資格：${labels.join("と")}の双方にあたるため、両方の相続分を合算しています（昭和26年9月18日民事甲1881号民事局長回答）`,
    isSpouseAndSibling &&
      "配偶者と兄弟姉妹の資格を併有しますが、配偶者としての相続分のみを取得し、兄弟姉妹としての相続分は取得しません（昭和23年8月9日民甲2371号民事局長回答）",
  ].filter((text) => typeof text === "string");
}

/**
 * Each value is the start of a clause that notesOnCapacity completes with ため, so it must end in a
 * form that can stand before that word: している in two of them, の in the other.
 */
const LOST_SIBLING: Readonly<Record<LostSibling, string>> = {
  "out.siblingAdoptionEnded": "被相続人の親との養子縁組が離縁により終了している",
  "out.siblingAdoptionLater": "被相続人の親との養子縁組が相続開始より後の",
  "out.decedentsAdoptionEnded": "被相続人の養子縁組が離縁により終了している",
};

/**
 * Both sentences are spread into the list together, so one marked adoptee adds two warnings.
 */
const REPRESENTED_ADOPTEE = [
  "旧民法により、この人物の直系卑属を代襲相続人として扱う設定です（離縁後も養家に残った子）。この人物自身は離縁により相続人になりません",
  "代襲相続人となれるのは縁組の後に出生した子だけです。縁組年月日または子の出生年月日が未入力の場合は自動算入していません",
];
