/*
 * A reason code becomes the Japanese sentence shown in the row. The codes are chosen in
 * reasons.ts; here they are looked up in one table, whose entries are either fixed text or a
 * function that fills in details from the judged person. reasonText hides that difference from its
 * caller. One entry calls reasonText again to wrap an ordinary reason in the wording of the old
 * law.
 */
import { OLD_CIVIL_CODE_END } from "../law/law-periods";
import { estateHeirWords } from "../old-law/heir-words";
import { capacityLabels, type JudgedPerson, ordinaryReason, type Reason } from "./reasons";

/** The sentence of a reason in the row of a person. */
export function reasonText(reason: Reason, person: JudgedPerson): string {
  // The lookup needs no fallback, because the satisfies clause on the table makes the type check
  // fail when a Reason has no sentence.
  const sentence = SENTENCES[reason];
  return typeof sentence === "string" ? sentence : sentence(person);
}

/**
 * Must stay above SENTENCES: that object reads the constant while the module loads, when a const
 * further down would not be initialised yet.
 */
export const ROW_FAILED = "行集約エラーのため要確認";

/**
 * The entry check.oldEstate leads back into reasonText with the result of ordinaryReason. This
 * ends after one step, because ordinaryReason does not return check.oldEstate itself. For an
 * undecided child beside somebody who died on the same day it gives 遺産相続による /
 * 同日死亡者がいて相続人と相続分が確定しないため.
 */
const SENTENCES = {
  "heir.spouse": "配偶者であるため",
  "heir.child": "子であるため",
  "heir.representative": "代襲相続候補であるため",
  "heir.ascendant": "先順位不在の直系尊属であるため",
  "heir.sibling": "先順位不在の兄弟姉妹であるため",
  "heir.halfSibling": "先順位不在の半血兄弟姉妹であるため",
  "heir.nephew": "死亡した兄弟姉妹の子として代襲相続候補であるため",
  "heir.siblingsDescendant": ({ facts }) =>
    `死亡した兄弟姉妹${facts.sibling?.branchName ?? ""}の直系卑属として代襲相続候補であるため`,
  "heir.other": "法定相続人に当たるため",
  "heir.headship": (person) => `${headship(person)} / 家督相続対象財産を単独承継`,
  "heir.oldEstate": ({ facts }) => `遺産相続による / ${estateHeirWords(facts).reason}`,
  "heir.twoClaims": ({ verdict: { judgment } }) => {
    // Sibling labels decide which articles are cited; without them the two claims are those of a
    // descendant.
    const article = judgment.siblingCapacityLabels === undefined ? "民法887条・901条" : "民法889条・901条2項";
    // The labels are joined with と: 亡子の代襲相続人 and 被相続人の子 become 亡子の代襲相続人と被相続人の子の双方にあたるため. reasonFor
    // picks this reason only where labels exist.
    return `${article}：${capacityLabels(judgment)?.join("と")}の双方にあたるため`;
  },
  "heir.houseBorn": "民法附則26条1項：家附の継子として嫡出である子と同一の権利義務を有するため",
  "heir.houseBornRepresentative": ({ facts }) =>
    `民法附則26条1項・民法887条2項：家附の継子（${facts.descendant?.iezukiRepresentationOf}）を代襲するため`,

  "out.decedent": "被相続人本人であるため",
  "out.disinherited": "廃除があるため",
  "out.sameDay": "被相続人と同日死亡で死亡の前後が不明なため、相続人候補への自動算入を保留しています",
  // The old law knew no presumption.
  "out.diedTogether": ({ stage }) =>
    `被相続人と同時死亡と推定されるため相続しません${stage.day <= OLD_CIVIL_CODE_END ? "" : "（民法32条の2）"}`,
  "out.deadBefore": "被相続人より先に死亡しているため",
  "out.notRepresented": "代襲が発生しないため",
  "out.nearerDescendant": "先順位の直系卑属が存在するため",
  "out.nearerHeir": "先順位の相続人が存在するため",
  "out.nearerAscendant": "直系尊属が存在するため",
  "out.noSiblingRepresented": "死亡した兄弟姉妹がいないか、代襲が発生しないため",
  "out.formerSpouse": "前配偶者のため対象外",
  "out.affinity": "姻族であるため",
  "out.noHeir": "法定相続人に当たらないため",
  "out.unrecognized": "非嫡出子（認知なし）のため、父の相続人候補には自動算入していません",
  "out.specialAdoption": ({ facts }) =>
    `特別養子縁組により${facts.specialAdoption?.isEarlierAdopter ? "それまでの養方" : "実方"}との親族関係が終了しているため`,
  "out.oldEstateSibling": "旧民法遺産相続では兄弟姉妹・甥姪は相続人になりません",
  "out.oldEstateRank": ({ places }) => {
    // The index is the rank that inherits, counted from 1, so the empty first entry only fills
    // place 0. A wife whose husband left a child in 1940 meets rank 1 and reads 先順位の直系卑属.
    const rank = ["", "直系卑属", "配偶者", "直系尊属", "戸主"][places.rank];
    return `旧民法遺産相続では先順位の${rank}が相続人になるため`;
  },
  "out.emergencyLawNephew": "応急措置法期：兄弟姉妹の代襲相続は認められていません",

  "out.adoptionEnded":
    "被相続人との養親子関係が、被相続人の死亡前に離縁により終了しているため、養子関係による相続人候補には自動算入していません。",
  "out.adoptionLater": "養子縁組の年月日が相続開始より後のため、養親子関係による相続人候補には自動算入していません。",
  "out.siblingAdoptionEnded":
    "被相続人の親との養子縁組が、被相続人の死亡前に離縁により終了しているため、兄弟姉妹としては相続人になりません。",
  "out.siblingAdoptionLater": "被相続人の親との養子縁組が相続開始より後のため、兄弟姉妹としては相続人になりません。",
  "out.decedentsAdoptionEnded": "被相続人の養子縁組が離縁により終了しているため、兄弟姉妹としては相続人になりません。",
  "out.ascendantsAdoptionEnded":
    "被相続人の直系尊属の養子縁組が離縁により終了しているため、被相続人の直系尊属にはあたりません。",
  "out.ascendantsAdoptionAfterBirth": "被相続人の出生後の養子縁組によるため、被相続人の直系尊属にはあたりません。",
  "out.fathersAdoptionEnded": parentsAdoptionEnded("この人物の父（養子）"),
  "out.mothersAdoptionEnded": parentsAdoptionEnded("この人物の母（養子）"),
  "out.parentsAdoptionEnded": parentsAdoptionEnded("この人物の親（養子）"),
  "out.ancestorsAdoptionEnded": parentsAdoptionEnded("この人物の直系尊属にあたる養子"),
  "out.bornBeforeAdoption": "養子縁組前に出生した養子の子のため、代襲相続人候補には自動算入していません。",

  "check.noDecedent": "被相続人が未設定のため",
  "check.noName": "氏名が未入力のため",
  "check.noSex": "性別が未入力のため",
  "check.sameDay": "被相続人と同日死亡で死亡の前後が不明なため、相続人候補への自動算入を保留しています",
  "check.sameDayInStage": "同日死亡者がいて相続人と相続分が確定しないため",
  "check.undecidedInStage": "確認が必要な方がいて相続人と相続分が確定しないため",
  "check.unclear": "続柄が確定できないため",
  "check.specialAdoption": "特別養子縁組の例外を判定できないため、入力内容の確認が必要です",
  "check.otherLineDate":
    "他の親を通じて被相続人の直系卑属となる可能性がありますが、養子縁組年月日または出生年月日が未入力のため判定できません。関係する年月日を入力してください。",
  "check.adoptionDates":
    "養子の子が代襲相続人となれるのは、養子縁組後に被相続人の家系へ入った子だけです。判定に必要な養子縁組年月日と出生年月日を入力してください。",
  "check.ascendantDates":
    "被相続人の直系尊属にあたるかを判定できません。養子縁組年月日と出生年月日を入力してください。",
  "check.headship": (person) => `${headship(person)} / 入力条件・戸籍の確認が必要です`,
  "check.oldEstate": (person) => `遺産相続による / ${reasonText(ordinaryReason(person), person)}`,
  "check.failure": ROW_FAILED,
} satisfies Readonly<Record<Reason, string | ((person: JudgedPerson) => string)>>;

/**
 * Called while SENTENCES is being built, which works from below the table because function
 * declarations are hoisted. Turning it into a const arrow function here would break loading.
 */
function parentsAdoptionEnded(who: string): string {
  return `${who}が被相続人の死亡前に離縁されているため、この人物を養子関係による代襲相続人候補には自動算入していません。`;
}

function headship({ stage }: JudgedPerson): string {
  // Shared by the headship sentences for an heir and for an open case, which add their own ending
  // after a slash. The label 隠居 gives 家督相続（隠居）による; an empty label drops the brackets as well.
  const { causeLabel } = stage.handover;
  return causeLabel === "" ? "家督相続による" : `家督相続（${causeLabel}）による`;
}
