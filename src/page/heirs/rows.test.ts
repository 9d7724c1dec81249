/*
 * Runs `buildForm2Rows` on small invented families and checks who inherits, how much and with
 * which warnings. Families come as one-line texts through `inheritance`, or as maps of cards
 * through `family` where a test needs attributes that the line cannot express. Most results are
 * compared through `heirsIn`, which drops 対象外, writes 要確認 as "?" and reduces fractions; tests
 * about denominators read `legalShare` unreduced instead.
 */
import { expect, test, vi } from "vitest";
import { madeUpFamily } from "../layout/testing/made-up-family";
import { family } from "../persons/testing/family";
import { checkShareTotal, readShare } from "./law/fractions";
import type { BuildOptions, Form2Row } from "./law/types";
import { buildForm2Rows } from "./rows";
import { heirsIn, inheritance } from "./testing/family";

/**
 * The given options are spread last, so they win over those read from the day: `estateBasis:
 * "headship"` replaces the "auto" that a day without 死 yields.
 */
const rowsOf = (when: string, line: string, options?: BuildOptions) => {
  const { relations, decedentId, options: own } = inheritance(when, line);
  return buildForm2Rows(relations, decedentId, 1, { ...own, ...options });
};
const rowOf = (rows: readonly Form2Row[], name: string) => rows.find((row) => row.name === name)!;
/**
 * Keeps canvas order, and keeps 要確認 as an entry, so a caller can still see that a share is open.
 */
const sharesIn = (rows: readonly Form2Row[]) => rows.map((row) => row.legalShare).filter((share) => share !== "なし");

// On 2013-9-4 亡子's quarter is split 2 : 1 between 孫1 and the non-marital 孫2, giving 2/12 and 1/12,
// so 妻 and 子 are widened to 6/12 and 3/12. A day later the quarter is halved and eighths suffice.
// In the 1960 case 姉's half goes to 甥 and, through the dead 姪, in eighths to her two children.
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
      // `withShares` appends the sentence about equal shares after all other warnings, hence the
      // last one is read.
      const [, share] = /均等とした場合の相続分は (\S+) です/.exec(row.warnings.at(-1) ?? "") ?? [];
      return share === undefined ? [] : [`${row.name} ${row.legalShare} ${share}`];
    });
  expect(noted("2001-6-30")).toEqual([]);
  // 妻 has a half either way, so her row carries no note. The children's other half is 2/6 and 1/6
  // when unequal, 1/4 and 1/4 when equal.
  expect(noted("2001-7-1")).toEqual(["子 2/6 1/4", "外 1/6 1/4"]);
  expect(noted("2013-9-5")).toEqual([]);
  // The same ratio applies inside 兄's half, between his representatives; 姉 keeps her own half and
  // is not noted.
  const nephews = "父†+母† > 故, 兄†, 姉; 兄+嫁 > 甥; 兄・女 > 姪";
  expect(noted("2001-7-1", nephews)).toEqual(["甥 2/6 1/4", "姪 1/6 1/4"]);
});

test("whatever is entered, the shares of one inheritance make up the whole, or some are open", () => {
  const deaths = ["", "", "昭和15年5月5日", "昭和30年", "昭和30年5月5日", "昭和50年5月5日", "平成12年5月5日"];
  for (let seed = 1; seed <= 400; seed += 1) {
    // The death text is picked by seed and place, so a failing seed can be repeated. When the seed
    // is a multiple of 5 the place drops out and everybody gets the same text: seed 5 gives index
    // 155 % 7 = 1, an empty death for all.
    const members = Object.entries(madeUpFamily(seed)).map(([id, member], place) => [
      id,
      { ...member, death: deaths[(seed * 31 + place * (seed % 5)) % deaths.length]! },
    ]);
    const rows = buildForm2Rows(family(Object.fromEntries(members)), "", 1);
    const shares = sharesIn(rows);
    const known = shares.filter((share) => share !== "要確認");
    // With no known share there may be no total to read; "0/1" then stands for nothing
    // distributed.
    const { n, d } = readShare(checkShareTotal(known)?.totalText ?? "0/1")!;
    // Holds even while other shares are open: what is already certain may not exceed the whole.
    expect(n <= d, `family ${seed}: ${shares.join(" + ")}`).toBe(true);
    // Equality is required when nothing is open and somebody inherits; a family without heirs has
    // no shares to add up.
    if (known.length === shares.length && known.length > 0) expect(n, `family ${seed}: ${shares.join(" + ")}`).toBe(d);
  }
});

test.each([
  ["no full date", "昭和30年", {}, { 妻: "?", 子: "?", 亡子: "?", 孫: "?" }],
  ["nothing: he lives", "", {}, { 妻: "1/2", 子: "1/4", 孫: "1/4" }],
  [
    "a date beside a child's year alone, which may be earlier",
    "昭和60年1月1日",
    { 子: "昭和60年" },
    { 妻: "?", 子: "?", 孫: "?" },
  ],
  [
    "a date beside a child's year alone, which is later",
    "昭和60年1月1日",
    { 子: "昭和61年" },
    { 妻: "1/2", 子: "1/4", 孫: "1/4" },
  ],
])("the card says of the decedent's death %s", (_, death, { 子 }: { readonly 子?: string }, heirs) => {
  // 早世 died in 昭和29, before even the year-only death of 昭和30, and has no children. He must
  // therefore be missing from every expected result, not appear as "?".
  const relations = family({
    故: { sex: "男", decedent: true, death, spouse: "妻", children: ["子", "亡子", "早世"] },
    早世: { death: "昭和29年1月1日" },
    子: { death: 子 ?? "" },
    亡子: { death: "昭和40年1月1日", children: ["孫"] },
  });
  expect(heirsIn(buildForm2Rows(relations, "", 1))).toEqual(heirs);
});

test("what a house head had until he retired went to the next one, be he named or not", () => {
  const line = "故[戸][隠1930-4-1]+妻 > 長男, 二男";
  // No 家督 line names a successor, so the headship has to be asked for explicitly; the heirs then
  // stay open.
  const open = rowsOf("1960-1-1", line, { estateBasis: "headship" });
  expect(heirsIn(open)).toEqual({ 妻: "?", 長男: "?", 二男: "?" });
  // The reference day is that of the retirement in 1930, not that of the death in 1960.
  expect(rowOf(open, "故")).toMatchObject({
    inheritanceReferenceDate: "昭和5年4月1日",
    inheritanceLawPeriodKey: "old_civil_code",
  });
  expect(rowOf(open, "故").warnings[0]).toMatch("旧民法期の家督相続です。家督相続人の指定がありません。");
  // Under "auto" an unnamed successor means that the estate at death is judged, by the law of
  // 1960: a third for 妻, and two thirds shared by two children.
  const left = rowsOf("1960-1-1", line);
  expect(heirsIn(left)).toEqual({ 妻: "1/3", 長男: "1/3", 二男: "1/3" });
  expect(rowOf(left, "故").warnings).toEqual([
    "この計算は、被相続人の死亡（昭和35年1月1日）による相続（死亡時財産）の判定です",
  ]);
  // Also while his card has no death.
  const data = { oldLawKoshu: "1", retirementEnabled: "1", retirement: "昭和5年4月1日" };
  // Without a death the sentence about the estate at death has no date in brackets.
  const undated = buildForm2Rows(family({ 故: { sex: "男", decedent: true, data, children: ["子"] }, 子: {} }), "", 1);
  expect(undated[0]?.warnings).toEqual(["この計算は、被相続人の死亡による相続（死亡時財産）の判定です"]);
});

test("廃除 counts only in the inheritance for which it was recorded", () => {
  const line = "故 > 子1[廃], 子2";
  expect(heirsIn(rowsOf("2020-1-1", line))).toEqual({ 子2: "1" });
  // The sign [廃] is stored under the decedent's ID and "auto", because the day has no 死. Asking
  // for the "death" estate looks for another key, so 子1 inherits again.
  expect(heirsIn(rowsOf("2020-1-1", line, { estateBasis: "death" }))).toEqual({ 子1: "1/2", 子2: "1/2" });
  const asIfNone = rowsOf("2020-1-1", line, { respectDisinheritance: false });
  expect(heirsIn(asIfNone)).toEqual({ 子1: "1/2", 子2: "1/2" });
  // Ignoring 廃除 changes the shares, while the row goes on reporting the record.
  expect(rowOf(asIfNone, "子1")).toMatchObject({ disinheritance: true, disinheritanceApplied: true });
});

test("相続放棄 in a file has no effect", () => {
  const relations = family({
    故: { decedent: true, death: "令和2年1月1日", children: ["子"] },
    子: { data: { renunciation: "1", renunciationScoped: '{"故|auto":"1"}' } },
  });
  expect(heirsIn(buildForm2Rows(relations, "", 1))).toEqual({ 子: "1" });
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
  // 太郎 the son died on the decedent's day, so 同時死亡 can be chosen for him. His one sibling is L3;
  // L4 has the same name but no link to the family, which would show if rows were matched by name.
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
  // The 120 unrelated persons make the chart large without touching the family.
  const relations = family({
    故: { decedent: true, death: "令和2年1月1日", parents: ["母", ["養父", { relation: "養父（特別）" }]] },
    ...Object.fromEntries(Array.from({ length: 120 }, (_, place) => [`他人${place}`, {}])),
  });
  expect(heirsIn(buildForm2Rows(relations, "", 1))).toEqual({ 母: "?", 養父: "?" });
});

test("before the calculation persons are listed and nobody is judged", () => {
  // Relations to the decedent are already filled in, since they come from the facts and not from
  // the judgment.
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
  // Without a day of death the sort value is Infinity, and the period falls to the current law.
  expect(rows[0]).toMatchObject({ inheritanceReferenceSort: Infinity, inheritanceLawPeriodKey: "current" });
});

test("a person about whom a rule fails keeps all shares open", () => {
  // The failure is provoked, so its log entry is silenced.
  vi.spyOn(console, "error").mockImplementation(() => {});
  const { relations, decedentId, id } = inheritance("2020-1-1", "父†+母† > 故, 兄; 故 > 子1, 子2");
  const failing = {
    ...relations,
    // Throws for one person and passes all other questions on, so the rest of the family is judged
    // normally.
    marriageRows(a: string, b: string) {
      if (a === id("子1")) throw new Error("broken");
      return relations.marriageRows(a, b);
    },
  };
  const rows = buildForm2Rows(failing, decedentId, 1);
  // 子2's own row does not fail; it is the second pass of `buildRows`, with its hold, that opens
  // his share.
  expect(heirsIn(rows)).toEqual({ 子1: "?", 子2: "?" });
  expect(rowOf(rows, "子1")).toMatchObject({
    reasonText: "行集約エラーのため要確認",
    warnings: ["様式2行エラー"],
    legalShare: "要確認",
  });
  // The hold does not wipe out facts: 兄 keeps his relation and his sibling count.
  expect(rowOf(rows, "兄")).toMatchObject({ relationToDecedent: "兄弟姉妹", siblingCount: 1 });
});
