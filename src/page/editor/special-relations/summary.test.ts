/*
 * Checks who is shown a special relation, how its line reads for that person, and which
 * descendants are asked about. One family serves all tests: 子 stores a relation to 継母, and a case
 * overrides single fields of that record. The lines are compared in full, so the order of their
 * parts counts too.
 */
import { expect, test } from "vitest";
import type { OpenRecord } from "../../document/types";
import { specialRelationData } from "../../heirs/testing/special-relation";
import { family } from "../../persons/testing/family";
import { answerKey, descendantQuestions } from "./descendants";
import { relationsWith, summaryForRow } from "./summary";

const grandchildren = [{ childId: "孫", state: "exclude" }];
/**
 * `record` is spread last and so wins over the defaults, also over `grandchildren`. 孫 has the
 * answer `exclude`, yet sees the relation in the table below.
 */
const persons = (record: OpenRecord = {}) =>
  family({
    継母: { sex: "女" },
    子: {
      children: ["孫", ["養子", { status: "養子（普通）" }]],
      data: specialRelationData({ specialParentId: "継母", connectingParentId: "父", grandchildren, ...record }),
    },
    孫: { children: ["曾孫"] },
    父: { children: ["子"] },
  });
/**
 * An empty date gives an end that is known but unconfirmed, which the lines mark with 要確認.
 */
const end = (date: string) => ({ enabled: true, date, cause: "divorce", confirmed: date !== "" });

test.each<[string, OpenRecord, string]>([
  ["子", {}, "継親子／親：継母／成立日未入力"],
  ["継母", { startDate: "大正1年9月1日" }, "継親子／子：子／成立 大正1年9月1日"],
  ["孫", { type: "legitimate_mother" }, "嫡母庶子／継母―子／成立日未入力"],
  ["子", { specialParentId: "消えた人" }, "継親子／親：氏名未入力／成立日未入力"],
  ["子", { termination: end("大正8年6月26日") }, "継親子／親：継母／成立日未入力／終了 大正8年6月26日"],
  ["子", { termination: end("") }, "継親子／親：継母／成立日未入力／終了 日付未入力／要確認"],
  ["子", { iezuki: { state: "apply" } }, "継親子／親：継母／成立日未入力／家附の継子"],
  [
    "子",
    { iezuki: { state: "apply", termination: end("昭和30年4月1日") } },
    "継親子／親：継母／成立日未入力／家附の継子（終了 昭和30年4月1日）",
  ],
  [
    "子",
    { iezuki: { state: "apply", termination: end("") } },
    "継親子／親：継母／成立日未入力／家附の継子（終了：要確認）",
  ],
])("%s sees %j", (id, record, expected) => {
  const relations = persons(record);
  expect(relationsWith(relations, id).map((relation) => summaryForRow(relations, relation, id))).toEqual([expected]);
});

test("who only connects the two, or was not asked about, sees nothing", () => {
  // 父 is only the connecting parent, and 曾孫 does not occur in `grandchildren`.
  expect(["父", "曾孫"].flatMap((id) => relationsWith(persons(), id))).toEqual([]);
});

test("great-grandchildren are asked about below a grandchild who counts; adopted ones never", () => {
  const asked = (state: "apply" | "exclude") =>
    descendantQuestions(
      persons(),
      { type: "step", childId: "子", specialParentId: "継母" },
      new Map([[answerKey({ parentId: "子", childId: "孫" }), state]]),
    ).map(({ question, state: answer }) => `${question} ${answer}`);
  // `exclude` ends the descent at 孫. With `apply` it goes on to 曾孫, who starts as `pending`
  // because the map has no answer for that pair.
  expect(asked("exclude")).toEqual(["孫を、継母の孫として扱いますか？ exclude"]);
  expect(asked("apply")).toEqual([
    "孫を、継母の孫として扱いますか？ apply",
    "曾孫を、継母の曾孫として扱いますか？（孫を通じた曾孫） pending",
  ]);
});
