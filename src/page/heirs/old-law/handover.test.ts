/*
 * Checks, on small families built from card data, which event handoverOf takes as the start of a
 * succession, along with its date, issues and notes, and when a death counts as that of a former
 * house head. The table runs each case through one person who is marked as house head unless the
 * case says otherwise. The later tests cover a headship that came back, an id without a person,
 * and the order of handover and death.
 */
import { expect, test } from "vitest";
import { type FamilyMember, family } from "../../persons/testing/family";
import { diedAsFormerHead, handoverOf } from "./handover";

/**
 * In ascending order and all within the old code, so a case turns on which event comes first and
 * not on the law.
 */
const [earlier, day, later] = ["昭和3年1月10日", "昭和5年3月1日", "昭和6年1月1日"];

/**
 * `issues` and `notes` hold one fragment for each message, in the order of the result. Left out,
 * they mean that there must be none.
 */
interface Expected {
  /**
   * Label and date joined by a space, so a lone space means that no valid cause was found.
   */
  readonly first: string;
  readonly issues?: readonly string[];
  readonly notes?: readonly string[];
}

test.each<[string, FamilyMember, Expected]>([
  ["a death in office", { death: day }, { first: `死亡 ${day}` }],
  [
    "隠居 before the death",
    { death: day, data: { retirement: earlier } },
    { first: `隠居 ${earlier}`, notes: ["最も早い隠居年月日"] },
  ],
  [
    "隠居 on the day of the death: nobody knows what came first",
    { death: day, data: { retirement: day } },
    { first: `隠居 ${day}`, issues: ["同日（隠居・死亡）"] },
  ],
  [
    "隠居 after the death",
    { death: day, data: { retirement: later } },
    { first: `死亡 ${day}`, issues: ["隠居年月日が死亡年月日より後"], notes: ["最も早い死亡年月日"] },
  ],
  ["隠居 without a date", { data: { retirementEnabled: "1" } }, { first: " ", issues: ["隠居年月日が未入力です"] }],
  [
    "隠居 with half a date",
    { death: day, data: { retirement: "昭和3年" } },
    { first: `死亡 ${day}`, issues: ["隠居年月日を年月日まで正しく入力"] },
  ],
  ["half a date of death", { death: "昭和3年" }, { first: " ", issues: ["死亡年月日を年月日まで正しく入力"] }],
  ["the first day of the old code", { death: "明治31年7月16日" }, { first: "死亡 明治31年7月16日" }],
  ["the day before", { death: "明治31年7月15日" }, { first: " ", issues: ["死亡年月日が明治31年7月16日より前"] }],
  [
    "隠居 and death both before the old code",
    { death: "明治31年7月15日", data: { retirement: "明治30年1月1日" } },
    { first: " ", issues: ["隠居年月日が明治31年7月16日より前"] },
  ],
  ["the last day of the old code", { death: "昭和22年5月2日" }, { first: "死亡 昭和22年5月2日" }],
  ["a later death is no cause", { death: "昭和22年5月3日" }, { first: " ", issues: ["いずれの有効な年月日も"] }],
  [
    "隠居 after the old code",
    { data: { retirement: "昭和22年5月3日" } },
    { first: " ", issues: ["隠居年月日が昭和22年5月3日以後"] },
  ],
  ["入夫婚姻 of a woman", { sex: "女", data: { nyufuMarriage: day } }, { first: `入夫婚姻 ${day}` }],
  [
    "入夫婚姻 of a man made him house head",
    { sex: "男", death: later, data: { nyufuMarriage: day } },
    { first: `死亡 ${later}`, notes: ["この方が戸主となった日"] },
  ],
  [
    "入夫婚姻 without a change of the house head",
    { sex: "女", death: later, data: { nyufuMarriage: day, nyufuMarriageKeepHouseHead: "1" } },
    { first: `死亡 ${later}`, notes: ["「夫が戸主にならない場合」"] },
  ],
  [
    "a stranger to the headship",
    { death: day, data: { oldLawKoshu: "" } },
    { first: `死亡 ${day}`, issues: ["戸主設定と家督相続設定の不一致"] },
  ],
])("%s", (_, giver, { first, issues = [], notes = [] }) => {
  // The mark stands before the spread of the case's own data, so that a case can blank it, as the
  // stranger to the headship does.
  const relations = family({ 人: { ...giver, data: { oldLawKoshu: "1", ...giver.data } } });
  const info = handoverOf(relations, "人");
  expect(`${info.causeLabel} ${info.dateText}`).toBe(first);
  // The arrays are compared whole: a missing, additional or reordered message fails, though each
  // needs only to contain its fragment.
  expect(info.issues).toEqual(issues.map((text) => expect.stringContaining(text)));
  expect(info.notes).toEqual(notes.map((text) => expect.stringContaining(text)));
  // Notes alone leave the status valid, while an issue asks for confirmation even when a cause was
  // found.
  expect(info.status).toBe(issues.length === 0 ? "valid" : "needs_confirmation");
});

test("who received the headship back hands it over once more, and only that counts", () => {
  const relations = family({
    妻: {
      sex: "女",
      death: "昭和10年1月1日",
      data: {
        oldLawKoshu: "1",
        nyufuMarriage: "大正9年3月5日",
        oldLawReceiveEnabled: "1",
        oldLawReceiveType: "katoku",
        oldLawFromLedgerId: "夫",
      },
    },
    夫: { sex: "男", data: { nyufuDivorce: "大正14年1月1日" } },
  });
  // She received the headship on the day of the divorce in 1925. Her marriage of 1920 lies before
  // it and becomes a note, which leaves her death in 1935 as the only event.
  expect(handoverOf(relations, "妻")).toMatchObject({
    status: "valid",
    cause: "death",
    events: [{ type: "death" }],
    notes: ["入夫婚姻（大正9年3月5日）は家督相続で戸主に戻る前の事由のため、開始原因から除いています"],
  });
});

test("nobody hands nothing over", () => {
  expect(handoverOf(family({}), "")).toMatchObject({
    status: "needs_confirmation",
    referenceSort: Infinity,
    issues: ["財産を渡す人の人物情報がありません"],
  });
});

// On one and the same day 隠居 is still the cause, but the death has to be strictly later. Without a
// death its day is Infinity, which would pass that comparison, so diedAsFormerHead rules it out
// first.
test.each([
  ["昭和15年1月1日", true],
  ["昭和10年1月1日", false],
  ["", false],
])("after 隠居 in 昭和10年, a death on %j is that of a former house head: %s", (death, expected) => {
  const relations = family({ 人: { death, data: { oldLawKoshu: "1", retirement: "昭和10年1月1日" } } });
  expect(diedAsFormerHead(relations, "人")).toBe(expected);
});
