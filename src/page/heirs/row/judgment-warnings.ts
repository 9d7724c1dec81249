import type { Day } from "../../persons/model";
import { OLD_CIVIL_CODE_END } from "../law/law-periods";
import type { BloodDoubt, Hold, Stage } from "../law/types";

/*
 * 確認事項 that belong to the decision about a person. Names are plain text.
 */

export const DIED_SAME_DAY = "被相続人と同日死亡です。死亡の前後が不明なため、相続人候補への自動算入を保留しています";

/** For somebody whose line runs through a person who died on the decedent's day. */
export function representsSameDayDeath(who: "直系卑属" | "甥姪", through: string): string {
  return `被相続人と同日死亡の${through}を経由する${who}です。死亡の前後が不明で代襲相続か数次相続かが確定しないため、相続人候補への自動算入を保留しています`;
}

/** For everybody who would inherit if the stage were not on hold. */
export function stageOnHold({ cause, names }: Hold): string {
  switch (cause) {
    case "sameDay":
      return `被相続人と同日死亡の${names.join("・")}がいます。死亡の前後が不明で相続人と相続分が確定しないため、自動算入を保留しています`;
    case "undecided":
      return `${names.join("・")}が相続人にあたるか確定していないため、相続人と相続分の自動算入を保留しています`;
    case "unknownDay":
      return "被相続人の死亡年月日を年月日まで正しく入力してください";
    default:
      return ROW_ERROR;
  }
}

export const ROW_ERROR = "様式2行エラー";

export const SUCCESSION_UNCLEAR = "家督相続の開始原因または家督相続人の条件を確認してください";

/** What a headship that was handed over in life does not include. */
export const RESERVED_PROPERTY = "前戸主の留保財産、その他の家督相続対象外財産は含まれません";
export const NO_RESERVED_PROPERTY =
  "入夫の離婚による家督相続では留保財産の制度は使えません。離婚後に元戸主（入夫）が取得した財産は、この計算に含まれません";

export const NO_SUCCESSOR =
  "旧民法期の家督相続です。家督相続人の指定がありません。家督相続人となる人の人物情報で「家督相続」を選び、「財産を渡す人」にこの被相続人を指定してください。選定の有無は当時の戸籍でご確認ください";

export function severalHouseHeads(names: readonly string[]): string {
  return `相続開始日時点の戸主が複数います（${names.join("・")}）。隠居・入夫婚姻の年月日を入力するか、戸主のチェックを見直してください`;
}

export function noEstateHeir(retiredHeads: readonly string[]): readonly string[] {
  const warning =
    "旧民法期の遺産相続です。相続人の候補が見つかりません。直系卑属・配偶者・直系尊属がいない場合は、相続開始日時点の戸主の人物カードに「戸主」のチェックを入れてください";
  if (retiredHeads.length === 0) return [warning];
  return [
    warning,
    `戸主のチェックがある方（${retiredHeads.join("・")}）は、隠居・入夫婚姻により相続開始日の時点では戸主ではありません。その後に戸主となった方の人物カードをご確認ください`,
  ];
}

export const NON_MARITAL_TRANSITION =
  "最大決平成25.9.4は平成13年7月以降に開始した相続について900条4号但書を違憲としており、この判例に従えば、未分割の遺産分割では均等が前提になります。この期間の取り扱いについては、ご確認ください。";

export const DISINHERITANCE_MIGRATED =
  "廃除の設定を旧形式から移行しました。1次相続の被相続人についての設定として扱っています。対象の相続が違う場合は、その相続を表示してチェックを入れ直してください";

export const SIBLING_DISINHERITED =
  "兄弟姉妹・甥姪には遺留分がないため廃除の対象になりません（民法892条）。廃除の指定は計算に反映していません";

/** The old law knew no presumption, and nobody who represents a person who died on the same day. */
export function sameDeathSelectable(partners: readonly string[], day: Day): string {
  const question = `${partners.join("・")}と死亡年月日が同じです。死亡の先後が不明な場合は「同時死亡の推定」にチェックを入れてください。`;
  return day <= OLD_CIVIL_CODE_END
    ? `${question}互いに相続しないものとして再計算されます。`
    : `${question}民法32条の2により同時に死亡したものと推定され、互いに相続しません（代襲相続は発生します）チェック後、再計算されます。`;
}

export const BEFORE_OLD_CIVIL_CODE =
  "明治31年7月15日以前は旧民法（親族編・相続編）の施行前で、当時の慣習により処理されます。計算結果は旧民法の家督相続・遺産相続の枠組みによるものですので、戸籍と当時の取扱いをご確認ください";

export const BLOOD_NOT_CONFIRMED: Readonly<Record<Exclude<BloodDoubt, "">, string>> = {
  noSharedParent:
    "被相続人と共通する親が確認できないため、全血（父母双方を同じくする兄弟姉妹）として計算しています。親の登録内容をご確認ください",
  unregisteredParent:
    "共通する親が1名のため半血（父母の一方のみを同じくする兄弟姉妹）として計算していますが、父母の一方が未登録です。父母双方を同じくする場合は相続分が変わりますので、両方の親を登録のうえご確認ください",
};

/** Which of the two inheritances of a former house head is shown: what he left when he died, or what he handed over before. */
export function estateAtDeath(deathText: string): string {
  return `この計算は、被相続人の死亡${inBrackets(deathText)}による相続（死亡時財産）の判定です`;
}

export function estateOfHeadship({ handover }: Stage): string {
  const label = handover.causeLabel || "隠居・入夫婚姻";
  const suffix = label === "入夫の離婚" ? "" : "時";
  return `この計算は、${label}${suffix}${inBrackets(handover.dateText)}による家督相続の判定です`;
}

export const BORN_TOO_LATE = "出生年月日が相続開始より後のため、相続人に算入していません";

export function shareTotalIsWrong({
  count,
  totalText,
}: {
  readonly count: number;
  readonly totalText: string;
}): string {
  return `法定相続分の合計が1になりません（相続人${count}名の合計＝${totalText}）。相続人の判定または相続分の計算が正しくない可能性がありますので、内容をご確認ください`;
}

/** The two shares of an heir while the lesser part of non-marital children was in the code, but unconstitutional. */
export function equalShare(equal: string, half: string): string {
  return `【参考】非嫡出子を嫡出子と均等とした場合の相続分は ${equal} です（最大決平成25.9.4。未分割の遺産分割では均等が前提）。表示中の ${half} は旧900条4号但書（非嫡出子は嫡出子の2分の1）による計算です。`;
}

function inBrackets(text: string): string {
  return text === "" ? "" : `（${text}）`;
}
