/*
 * Checks what was entered about a special relation and turns it into the record that a card
 * stores. `objectionsTo` is lazy: the caller takes one objection at a time and stops at a refusal
 * or a declined question. `recordOf` checks nothing itself, so the objections have to be settled
 * before it is called. Half an end may pass after a question, and is then stored as unconfirmed.
 */
import { parseDay, parseJapaneseDateText } from "../../base/era-dates";
import type { OpenRecord } from "../../document/types";
import {
  collectRelations,
  type Decision,
  type Designation,
  isRecognizedNonMaritalLink,
  isSameRelation,
  type SpecialRelation,
  type Termination,
} from "../../heirs/descent/special-relations";
import type { SpecialRelationType } from "../../heirs/law/types";
import type { Relations } from "../../persons/model";

/** What stands in the dialog. Dates are texts as typed, also those that do not exist. */
export interface RelationInput {
  readonly type: SpecialRelationType | "";
  readonly childId: string;
  readonly specialParentId: string;
  readonly connectingParentId: string;
  readonly startDate: string;
  readonly sameHouseHonseki: string;
  readonly sameHouseHead: string;
  readonly end: End;
  /**
   * Counts only for the type `step`. For another type `recordOf` stores `NOT_HOUSE_BORN` instead,
   * whatever stands here.
   */
  readonly houseBorn: { readonly state: Decision; readonly headEntryCause: string; readonly end: End };
  readonly grandchildren: readonly Designation[];
}

/**
 * Both texts empty means that no end is known. One of them alone is half an end, which needs the
 * user's consent.
 */
interface End {
  readonly date: string;
  readonly cause: string;
}

/** Why the input cannot be stored, or what the user has to agree to first. */
export type Objection = { readonly refusal: string } | { readonly question: string };

/** In order. Nothing after a refusal or a いいえ matters. `edited` is the relation that the input is to replace. */
export function* objectionsTo(
  relations: Relations,
  input: RelationInput,
  edited?: SpecialRelation,
): Generator<Objection, void> {
  const { type, childId, specialParentId, connectingParentId, startDate, end, houseBorn } = input;
  const parties = [childId, specialParentId, connectingParentId];
  if (type === "") yield { refusal: "関係種別を選択してください。" };
  // An empty ID, where nobody was chosen, is caught here too, as it belongs to no person.
  if (parties.some((id) => relations.person(id) === undefined)) {
    yield { refusal: "継親または嫡母と、つながりとなる実親を選択してください。" };
  }
  if (new Set(parties).size < parties.length) {
    yield { refusal: "子・継親または嫡母・つながりとなる実親は、それぞれ別の人物を選択してください。" };
  }
  if (isNoDate(startDate)) yield { refusal: "関係成立日は「明治35年1月2日」の形式で入力してください。" };
  if (type === "legitimate_mother" && !isRecognizedNonMaritalLink(relations, connectingParentId, childId)) {
    yield {
      refusal: "嫡母庶子関係では、先に「認知した父」と子を「非嫡出子（認知あり）」で保存してください。",
    };
  }
  if (isNoDate(end.date)) yield { refusal: "関係終了日は「大正8年6月26日」の形式で入力してください。" };
  // Both dates must have passed `isNoDate` before this. An unreadable start is `Infinity` and
  // would seem to lie after any end. The same day for both is refused as well.
  if (startDate !== "" && end.date !== "" && parseDay(startDate) >= parseDay(end.date)) {
    yield { refusal: "関係終了日は関係成立日より後の日付を入力してください。" };
  }
  if (isHalf(end)) yield { question: `関係終了日と終了事由の一方が未入力です。${SAVE_FOR_REVIEW}` };
  if (type === "step") {
    // Checked whatever the state is, because `recordOf` stores this end even when the state is not
    // `apply`. Half an end matters only for `apply`.
    if (isNoDate(houseBorn.end.date)) {
      yield { refusal: "家附の継子の終了日は「昭和30年4月1日」の形式で入力してください。" };
    }
    if (houseBorn.state === "apply" && isHalf(houseBorn.end)) {
      yield { question: `家附の継子の終了日と終了事由の一方が未入力です。${SAVE_FOR_REVIEW}` };
    }
  }
  // An edited relation whose child and special parent stay the same would otherwise collide with
  // itself.
  const others = collectRelations(relations).filter((other) => edited === undefined || !isSameRelation(other, edited));
  if (others.some((other) => isSameRelation(other, input))) {
    yield { refusal: "同じ嫡母庶子・継親子関係が既に設定されています。" };
  }
}

/** The record that a card keeps. It has the ID, the time of creation and the old memo of the one that it replaces. */
export function recordOf(input: RelationInput, replaced: SpecialRelation | undefined, now: Date): OpenRecord {
  const { type, childId, specialParentId, connectingParentId, sameHouseHonseki, sameHouseHead } = input;
  const { state, headEntryCause, end } = type === "step" ? input.houseBorn : NOT_HOUSE_BORN;
  // `confirmed` is about the relation as a whole and is set even if an end is incomplete; that is
  // kept in the `confirmed` of the termination. A replaced record without a time of creation gets
  // `now`.
  return {
    id: replaced?.id ?? newId(now),
    version: 2,
    type,
    childId,
    specialParentId,
    connectingParentId,
    confirmed: true,
    startDate: storedDate(input.startDate),
    sameHouseHonseki: sameHouseHonseki.trim(),
    sameHouseHead: sameHouseHead.trim(),
    termination: terminationOf(input.end),
    iezuki: { state, headEntryCause, termination: terminationOf(end) },
    grandchildren: input.grandchildren.map(({ childId, parentId, state }) => ({ childId, parentId, state })),
    memo: replaced?.stored.memo ?? "",
    createdAt: replaced?.stored.createdAt ?? now.toISOString(),
    updatedAt: now.toISOString(),
  };
}

const SAVE_FOR_REVIEW = "「要確認」として保存しますか？\n要確認の間は相続計算へ自動適用しません。";
const NOT_HOUSE_BORN: RelationInput["houseBorn"] = {
  state: "pending",
  headEntryCause: "",
  end: { date: "", cause: "" },
};

/**
 * An empty text is no error, since dates may be left out. A typed 明治35年2月30日 is one, as `parseDay`
 * gives `Infinity` for it.
 */
function isNoDate(typed: string): boolean {
  return typed !== "" && parseDay(typed) === Infinity;
}

function isHalf({ date, cause }: End): boolean {
  return (date === "") !== (cause === "");
}

/**
 * A cause without a date gives `enabled: true, confirmed: false`: an end is known, but not fully.
 * `confirmed` tests only for emptiness and relies on the date having been checked.
 */
function terminationOf({ date, cause }: End): Termination {
  return {
    enabled: date !== "" || cause !== "",
    date: storedDate(date),
    cause,
    confirmed: date !== "" && cause !== "",
  };
}

function storedDate(typed: string): string {
  return parseJapaneseDateText(typed).normalized;
}

function newId(now: Date): string {
  // Each byte gives one digit from 0 to z: 200 % 36 is 20, which is written "k". These six digits
  // tell apart records made in the same millisecond.
  const characters = [...crypto.getRandomValues(new Uint8Array(6))].map((byte) => (byte % 36).toString(36));
  return `olsr-${now.getTime().toString(36)}-${characters.join("")}`;
}
