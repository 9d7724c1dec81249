/*
 * Checks by example how relation words are offered, shown, converted and shortened. The tests
 * start with the options for a pair of sexes and the option that a stored word selects, then
 * follow a word from a child's row to the parent's and back, and end with short labels and a
 * person's own role. The functions get only words, sexes and numbers, so no test depends on
 * another. The expected words are written out in full: a changed word or order of options has to
 * be changed here too.
 */
import { describe, expect, test } from "vitest";
import type { Sex } from "./model";
import {
  childRelationOptions,
  childStatusChoice,
  childStatusOptions,
  childStatusToParentRelation,
  deriveChildRelationBySex,
  deriveChildStatusSummaryLabel,
  deriveParentRelationBySex,
  deriveSelfRoleFromChildEntry,
  deriveSelfRoleFromParentEntry,
  descendantWord,
  normalizeChildStatusForStorage,
  parentRelationChoice,
  parentRelationOptions,
  parentRelationToChildStatus,
  wordForNewPerson,
} from "./vocabulary";

/**
 * The order counts: each list of three expected parent words below is for 男, 女 and 不明 in turn.
 */
const SEXES: readonly Sex[] = ["男", "女", "不明"];

// The joined text also fixes the order of the options. A father's list splits 非嫡出子 by 認知, a
// mother's does not, and two unknown sexes give the union: 1 + 3 + 4 words.
test("子区分 offers the words for both sexes where one is unknown", () => {
  const offered = (childSex: Sex, parentSex: Sex) =>
    childStatusOptions(childSex, parentSex)
      .map((option) => option.value)
      .join(" ");
  expect(offered("男", "男")).toBe("嫡出子 非嫡出子（認知あり） 非嫡出子（認知なし） 養子（普通） 養子（特別）");
  expect(offered("女", "女")).toBe("嫡出子 非嫡出子 養女（普通） 養女（特別）");
  expect(offered("不明", "不明")).toBe(
    "嫡出子 非嫡出子 非嫡出子（認知あり） 非嫡出子（認知なし） 養子（普通） 養子（特別） 養女（普通） 養女（特別）",
  );
});

test("続柄 and 親区分 have labels of their own for some words", () => {
  expect(childRelationOptions("男")).toHaveLength(11);
  expect(childRelationOptions("女").at(-1)).toEqual({ value: "十女", label: "十女以上" });
  expect(childRelationOptions("不明")).toEqual([{ value: "子", label: "子" }]);
  // Labels are not stored words: 母（非嫡出子） here is label only, while the conversions below use
  // 母（非嫡出）.
  expect(parentRelationOptions("女").map((option) => option.label)).toEqual([
    "",
    "母",
    "母（非嫡出子）",
    "養母（普通）",
    "養母（特別）",
  ]);
  expect(parentRelationOptions("不明")).toHaveLength(10);
});

describe("a row shows", () => {
  test.each<[string, string, Sex, Sex, string]>([
    ["no word: the first", "", "男", "男", "嫡出子"],
    ["an adoptive word of the other sex: its counterpart", "養女（普通）", "男", "男", "養子（普通）"],
    ["the same for a daughter", "養子（特別）", "女", "男", "養女（特別）"],
    ["an adoptive word for a child of unknown sex", "養女（特別）", "不明", "男", "養女（特別）"],
    ["a father's 非嫡出子", "非嫡出子", "男", "男", "非嫡出子（認知あり）"],
    ["an older word", "非嫡出子（認知なし・要確認）", "男", "不明", "非嫡出子（認知なし）"],
    ["a word that mothers are not offered", "非嫡出子（認知なし）", "男", "女", "非嫡出子（認知なし）"],
  ])("子区分, %s", (_, stored, childSex, parentSex, expected) => {
    const choice = childStatusChoice(stored, childSex, parentSex);
    expect(choice.value).toBe(expected);
    // Exactly one match means that a stored word outside the usual options is added to them, and
    // that one already among them is not listed twice.
    expect(choice.options.filter((option) => option.value === expected)).toHaveLength(1);
  });

  // Had the mother's list turned the word into plain 非嫡出子, the way back to 男 would give
  // 非嫡出子（認知あり）, a recognition that nobody entered.
  test("the child as 認知なし still, after the father's 性別 was 女 for a moment", () => {
    const asMother = childStatusChoice("非嫡出子（認知なし）", "男", "女");
    expect(childStatusChoice(asMother.value, "男", "男").value).toBe("非嫡出子（認知なし）");
  });

  // Undefined and 不明 differ: without a stored word the first stays empty, the second gives 父.
  test.each<[string, Sex | undefined, string]>([
    ["", undefined, ""],
    ["", "男", "父"],
    ["", "女", "母"],
    ["", "不明", "父"],
    ["養父（特別）", undefined, "養父（特別）"],
    ["養親", "女", "養親"],
  ])("親区分 %j of a parent of sex %s as %j", (stored, sex, expected) => {
    expect(parentRelationChoice(stored, sex).value).toBe(expected);
  });

  test("the first word again when a woman is chosen in a father's row", () => {
    const word = wordForNewPerson("父", parentRelationOptions("女"));
    expect(parentRelationChoice(word, "女").value).toBe("母");
    expect(wordForNewPerson("養子（普通）", childStatusOptions("男", "女"))).toBe("養子（普通）");
  });
});

// Unknown sex leaves the parent word empty except for adoptions of a stated kind, which give 養父.
// Plain 養子 states no kind and gives nothing.
test.each([
  ["嫡出子", ["父", "母", ""]],
  ["非嫡出子", ["父（認知あり）", "母（非嫡出）", ""]],
  ["非嫡出子（認知あり）", ["父（認知あり）", "母（非嫡出）", ""]],
  ["非嫡出子（認知なし）", ["父（認知なし）", "母（非嫡出）", ""]],
  ["非嫡出子（認知なし・要確認）", ["父（認知なし）", "母（非嫡出）", ""]],
  ["養女（普通）", ["養父（普通）", "養母（普通）", "養父（普通）"]],
  ["養子（特別）", ["養父（特別）", "養母（特別）", "養父（特別）"]],
  ["養子", ["", "", ""]],
])("the parent of a child recorded as %s is a %j", (status, expected) => {
  expect(SEXES.map((sex) => childStatusToParentRelation(status, sex))).toEqual(expected);
});

// The way back is not exact: 非嫡出子 becomes 父（認知あり） for a father, which returns as 非嫡出子（認知あり）.
test.each([
  ["父", "嫡出子", "嫡出子"],
  ["母（非嫡出）", "非嫡出子", "非嫡出子"],
  ["父（認知あり）", "非嫡出子（認知あり）", "非嫡出子（認知あり）"],
  ["父（認知なし・要確認）", "非嫡出子（認知なし）", "非嫡出子（認知なし）"],
  ["養親", "養子（普通）", "養女（普通）"],
  ["養母（特別）", "養子（特別）", "養女（特別）"],
  ["", "", ""],
])("a child whose parent row says %j is, as son and as daughter, %j and %j", (relation, son, daughter) => {
  expect(parentRelationToChildStatus(relation, "男")).toBe(son);
  expect(parentRelationToChildStatus(relation, "不明")).toBe(son);
  expect(parentRelationToChildStatus(relation, "女")).toBe(daughter);
});

test("older adoptive words are stored as today's", () => {
  const stored = (status: string, sex: Sex) => normalizeChildStatusForStorage(status, sex, "男");
  // Sex decides only for 養子. 養女 stays a 養女 even for 男, unlike in the choice above, which shows the
  // counterpart.
  expect([stored("養子", "女"), stored("養子", "不明"), stored("養女", "男")]).toEqual([
    "養女（普通）",
    "養子（普通）",
    "養女（普通）",
  ]);
  expect([stored("", "男"), stored("里子", "男")]).toEqual(["", "里子"]);
});

test("short words", () => {
  const parents = ["養父（特別）", "母（非嫡出）", "父（認知なし・要確認）", "養親", "継父", ""];
  // A word that names 養父 or 父 outweighs the sex 女; sex settles only 養親, 継父 and the empty word.
  expect(parents.map((word) => deriveParentRelationBySex(word, "女"))).toEqual([
    "養父",
    "母（非嫡出）",
    "父（認知なし）",
    "養母",
    "母",
    "母",
  ]);
  expect(parents.map((word) => deriveParentRelationBySex(word, "不明")).slice(3)).toEqual(["養親", "", ""]);
  expect(["", "二女", "特別養女", "養子（普通）"].map(deriveChildRelationBySex)).toEqual([
    "子",
    "二女",
    "養女",
    "養子",
  ]);
  expect(
    ["嫡出子", "養子", "養女（特別）", "非嫡出子"].map((status) => deriveChildStatusSummaryLabel(status, "女")),
  ).toEqual(["子", "養女", "養女", "非嫡出子"]);
  expect([0, 1, 2, 3, 4, 5, 6].map(descendantWord).join(" ")).toBe("子 子 孫 曾孫 玄孫 子孫 子孫");
});

// With an empty 子区分 the 続柄 alone decides, and the sex is that of the person himself, not the
// child's.
test.each<[string, string, Sex, string]>([
  ["養子（普通）", "", "男", "養父（普通）"],
  ["嫡出子", "", "女", "母"],
  ["", "養女", "女", "養母（普通）"],
  ["", "長男", "男", "父"],
  ["", "", "不明", "親"],
])("toward a child recorded as %j, %j a person of sex %s is %s", (status, relation, sex, expected) => {
  expect(deriveSelfRoleFromChildEntry({ status, relation }, sex)).toBe(expected);
});

// An empty word gives 子 here, where parentRelationToChildStatus leaves it empty.
test.each<[string, Sex, string]>([
  ["父", "男", "子"],
  ["養母（特別）", "女", "養女"],
  ["父（認知なし）", "男", "非嫡出子（認知なし）"],
  ["", "男", "子"],
])("toward a parent recorded as %j a person of sex %s is %s", (relation, sex, expected) => {
  expect(deriveSelfRoleFromParentEntry({ relation }, sex)).toBe(expected);
});
