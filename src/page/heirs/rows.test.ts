import { expect, test, vi } from "vitest";
import { family } from "../persons/testing/family";
import type { BuildOptions, Form2Row } from "./law/types";
import { buildForm2Rows } from "./rows";
import { heirsIn, inheritance } from "./testing/family";

const rowsOf = (when: string, line: string, options?: BuildOptions) => {
  const { relations, decedentId, options: own } = inheritance(when, line);
  return buildForm2Rows(relations, decedentId, 1, { ...own, ...options });
};
const rowOf = (rows: readonly Form2Row[], name: string) => rows.find((row) => row.name === name)!;
const sharesIn = (rows: readonly Form2Row[]) => rows.map((row) => row.legalShare).filter((share) => share !== "なし");

test.each([
  ["2013-9-4", "故+妻 > 子, 亡子†; 亡子+嫁 > 孫1; 亡子・女 > 孫2", ["6/12", "3/12", "2/12", "1/12"]],
  ["2013-9-5", "故+妻 > 子, 亡子†; 亡子+嫁 > 孫1; 亡子・女 > 孫2", ["4/8", "2/8", "1/8", "1/8"]],
  ["1960-1-1", "父†+母† > 故, 兄, 姉†; 姉 > 甥, 姪†; 姪 > 又甥1, 又甥2", ["4/8", "2/8", "1/8", "1/8"]],
  ["2000-1-1", "故+妻", ["1"]],
])("the shares of %s stand over one denominator: %s", (when, line, shares) => {
  expect(sharesIn(rowsOf(when, line))).toEqual(shares);
});

test("while the lesser share of non-marital children was disputed, heirs see the equal one too", () => {
  const noted = (when: string, line = "故+妻 > 子; 故・女 > 外") =>
    rowsOf(when, line).flatMap((row) => {
      const [, share] = /均等とした場合の相続分は (\S+) です/.exec(row.warnings.at(-1) ?? "") ?? [];
      return share === undefined ? [] : [`${row.name} ${row.legalShare} ${share}`];
    });
  expect(noted("2001-6-30")).toEqual([]);
  expect(noted("2001-7-1")).toEqual(["子 2/6 1/4", "外 1/6 1/4"]);
  expect(noted("2013-9-5")).toEqual([]);
  const nephews = "父†+母† > 故, 兄†, 姉; 兄+嫁 > 甥; 兄・女 > 姪";
  expect(noted("2001-7-1", nephews)).toEqual(["甥 2/6 1/4", "姪 1/6 1/4"]);
});

test("shares that do not make up the whole are called out on the decedent's row", () => {
  const rows = rowsOf("2020-1-1", "故+妻 > 子; 故+後妻");
  expect(heirsIn(rows)).toEqual({ 妻: "1/2", 後妻: "1/2", 子: "1/2" });
  const total = "法定相続分の合計が1になりません（相続人3名の合計＝3/2）";
  expect(rows.filter((row) => row.warnings.some((text) => text.startsWith(total)))).toEqual([rowOf(rows, "故")]);
});

test("廃除 counts only in the inheritance for which it was recorded", () => {
  const line = "故 > 子1[廃], 子2";
  expect(heirsIn(rowsOf("2020-1-1", line))).toEqual({ 子2: "1" });
  expect(heirsIn(rowsOf("2020-1-1", line, { estateBasis: "death" }))).toEqual({ 子1: "1/2", 子2: "1/2" });
  const asIfNone = rowsOf("2020-1-1", line, { respectDisinheritance: false });
  expect(heirsIn(asIfNone)).toEqual({ 子1: "1/2", 子2: "1/2" });
  expect(rowOf(asIfNone, "子1")).toMatchObject({ disinheritance: true, disinheritanceApplied: true });
});

test("persons of one name are told apart", () => {
  const death = "令和2年1月1日";
  const relations = family({
    L1: { name: "太郎", decedent: true, death, children: ["L2", "L3"] },
    L2: { name: "太郎", death },
    L3: { name: "次郎" },
    L4: { name: "次郎" },
  });
  const rows = buildForm2Rows(relations, "L1", 1);
  expect(rows[1]).toMatchObject({ sameDeathSelectable: true, siblingCount: 1, siblingSummary: "兄弟姉妹1" });
  expect(rows.map((row) => row.target)).toEqual([true, true, true, false]);
});

test("a mother whom only her own card names inherits", () => {
  const relations = family({
    故: { decedent: true, death: "令和2年1月1日" },
    母: { sex: "女", children: [["故", { oneSided: true }]] },
  });
  expect(heirsIn(buildForm2Rows(relations, "", 1))).toEqual({ 母: "1" });
});

test("a natural mother whom only the card of the special adoptee names is left to the user, in a large chart too", () => {
  const relations = family({
    故: { decedent: true, death: "令和2年1月1日", parents: ["母", ["養父", { relation: "養父（特別）" }]] },
    ...Object.fromEntries(Array.from({ length: 120 }, (_, place) => [`他人${place}`, {}])),
  });
  expect(heirsIn(buildForm2Rows(relations, "", 1))).toEqual({ 母: "?", 養父: "?" });
});

test("before the calculation persons are listed and nobody is judged", () => {
  const rows = rowsOf("2020-1-1", "故+妻 > 子", { deferJudgment: true });
  expect(rows.map((row) => [row.relationToDecedent, row.candidate, row.legalShare, row.warnings])).toEqual([
    ["被相続人", "未計算", "未計算", []],
    ["配偶者", "未計算", "未計算", []],
    ["子", "未計算", "未計算", []],
  ]);
});

test("without a decedent everybody is left to the user", () => {
  const rows = buildForm2Rows(family({ 太郎: { children: ["次郎"] } }), "", 1);
  expect(rows.map((row) => [row.candidate, row.legalShare])).toEqual([
    ["要確認", "要確認"],
    ["要確認", "要確認"],
  ]);
  expect(rows[0]).toMatchObject({ inheritanceReferenceSort: Infinity, inheritanceLawPeriodKey: "current" });
});

test("a person about whom a rule fails keeps all shares open", () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { relations, decedentId, id } = inheritance("2020-1-1", "父†+母† > 故, 兄; 故 > 子1, 子2");
  const failing = {
    ...relations,
    marriageRows(a: string, b: string) {
      if (a === id("子1")) throw new Error("broken");
      return relations.marriageRows(a, b);
    },
  };
  const rows = buildForm2Rows(failing, decedentId, 1);
  expect(heirsIn(rows)).toEqual({ 子1: "?", 子2: "?" });
  expect(rowOf(rows, "子1")).toMatchObject({
    reasonText: "行集約エラーのため要確認",
    warnings: ["様式2行エラー"],
    legalShare: "要確認",
  });
  expect(rowOf(rows, "兄")).toMatchObject({ relationToDecedent: "兄弟姉妹", siblingCount: 1 });
});
