/*
 * Checks what a special adoption does to the natural links of the adoptee, in two steps. The first
 * table builds cards and reads the state and reason that specialAdoptions finds for each natural
 * parent, whatever the day of an inheritance. The second starts from an inheritance and reads from
 * specialAdoptionEffects which relatives of the decedent are touched, which also depends on the
 * day of death.
 */
import { expect, test } from "vitest";
import { type Family, family } from "../../persons/testing/family";
import { dayOfDeathOf } from "../law/life";
import { inheritance } from "../testing/family";
import { specialAdoptions } from "./special-adoption";
import { specialAdoptionEffects } from "./special-adoption-effects";

/**
 * 1992, eight years before the adoption below, so the couple counts as married on that day unless
 * a case changes the dates.
 */
const WEDDING = { marriageDate: "平成4年4月1日" };
const adoption = ["子", { status: "養子（特別）", adoptionDate: "平成12年4月1日" }] as const;

/** 母 and her new husband 養父, who adopts her child. */
const stepfamily = (change: Partial<Record<"母" | "父" | "養父", Family[string]>> = {}): Family => ({
  母: { sex: "女", children: ["子"], spouse: ["養父", WEDDING] },
  養父: { sex: "男", children: [adoption] },
  ...change,
});

// An expectation is the state, a space and the issue, so "preserved " ends in a space. The day of
// the adoption is the boundary: a wedding on it still preserves the link, while a divorce on it
// severs the link. In the first case the blank status of 父 would give "review" by itself, but 母 is
// preserved and only one parent can be, so he becomes "severed". A marriage to somebody else
// likewise turns a missing marriage to the adopter from "review" into "severed".
test.each<[string, Family, Record<string, string>]>([
  [
    "the adopter's wife stays a parent, the father does not, although nothing is known of him",
    stepfamily({ 父: { sex: "男", children: [["子", { status: "" }]] } }),
    { 母: "preserved ", 父: "severed 特別養親の配偶者である他方の実親のみ親族関係が存続します" },
  ],
  ["a couple adopts", stepfamily({ 父: { children: [adoption] } }), { 母: "severed 特別養親が複数登録されています" }],
  [
    "married on the day of the adoption",
    stepfamily({ 母: { children: ["子"], spouse: ["養父", { marriageDate: "平成12年4月1日" }] } }),
    { 母: "preserved " },
  ],
  [
    "married later",
    stepfamily({ 母: { children: ["子"], spouse: ["養父", { marriageDate: "平成12年4月2日" }] } }),
    { 母: "severed 特別養子縁組時には婚姻前です" },
  ],
  [
    "divorced on the day of the adoption",
    stepfamily({ 母: { children: ["子"], spouse: ["養父", { ...WEDDING, divorceDate: "平成12年4月1日" }] } }),
    { 母: "severed 特別養子縁組時には離婚済みです" },
  ],
  [
    "two wedding days",
    stepfamily({
      母: { children: ["子"], spouse: ["養父", { ...WEDDING, oneSided: true }] },
      養父: { children: [adoption], spouse: ["母", { marriageDate: "平成5年4月1日", oneSided: true }] },
    }),
    { 母: "review 本人側と相手方側の婚姻・離婚年月日が一致していません" },
  ],
  ["no wedding day", stepfamily({ 母: { children: ["子"], spouse: "養父" } }), { 母: "review 婚姻年月日が未入力です" }],
  ["no marriage", stepfamily({ 母: { children: ["子"] } }), { 母: "review 特別養親と実親の配偶者関係が未登録です" }],
  [
    "married to somebody else",
    stepfamily({ 母: { children: ["子"], spouse: ["父", WEDDING] } }),
    { 母: "severed 特別養子縁組の時点で特別養親以外の相手と婚姻しています" },
  ],
  [
    "a non-marital child",
    stepfamily({ 母: { sex: "女", children: [["子", { status: "非嫡出子" }]], spouse: ["養父", WEDDING] } }),
    { 母: "severed 実親側の子区分が嫡出子ではありません" },
  ],
  [
    "no date of adoption",
    stepfamily({ 養父: { children: [["子", { status: "養子（特別）" }]] } }),
    { 母: "review 特別養子縁組年月日が未入力です" },
  ],
  [
    "an adopter whose name nobody bears",
    { 母: { children: ["子"] }, 子: { data: { parents: '[{"name":"佐藤","relation":"養父（特別）"}]' } } },
    { 母: "review 特別養親を人物IDで特定できません" },
  ],
  [
    "a row in which nobody was chosen",
    { 母: { children: ["子"] }, 子: { data: { parents: '[{"name":"未選択","relation":"養父（特別）"}]' } } },
    {},
  ],
  ["an ordinary adoption", stepfamily({ 養父: { children: [["子", { status: "養子（普通）" }]] } }), {}],
])("%s", (_, members, expected) => {
  // Keying by parentId works because 子 is the only adoptee in these families; a second one with
  // the same parent would overwrite the first.
  const found = specialAdoptions(family(members));
  expect(Object.fromEntries(found.map(({ parentId, state, issue }) => [parentId, `${state} ${issue}`]))).toEqual(
    expected,
  );
});

/** Who is affected, by name. */
function effects(day: string, line: string): Record<string, string> {
  const { relations, decedentId } = inheritance(day, line);
  const map = specialAdoptionEffects(relations, decedentId, dayOfDeathOf(relations, decedentId));
  return Object.fromEntries([...map].map(([id, { state }]) => [relations.person(id)!.name, state]));
}

// In the first case 故 stands on the side of 父, so the ended link cuts off 子 and everybody below,
// here 孫; a death in 1995 precedes the adoption and nothing changes. In the third the decedent is
// the adoptee, so the whole blood family of 父 and also 母 are lost, but not 後妻, who is only married
// into it. In the last, 妻 descends from 祖父 through おじ, yet is left out as the decedent's spouse.
test.each([
  ["2010-1-1", "故 > 父, おじ; 父×母 > 子; 養父+養母 > 子(特2000-4-1); 子 > 孫", { 子: "severed", 孫: "severed" }],
  ["1995-1-1", "故 > 父, おじ; 父×母 > 子; 養父+養母 > 子(特2000-4-1); 子 > 孫", {}],
  [
    "2010-1-1",
    "祖父 > 父, おじ; 父×母 > 故, 兄; 養父+養母 > 故(特2000-4-1); 養父 > 義兄; 父+後妻",
    { 父: "severed", 祖父: "severed", おじ: "severed", 兄: "severed", 母: "severed" },
  ],
  ["2010-1-1", "故 > 父; 父×母 > 子; 夫~母; 夫 > 子(特2000-4-1)", { 子: "review" }],
  // Other ties to the decedent remain, but a doubt whether somebody is nearer concerns him.
  ["2010-1-1", "父+母 > 故, おじ; 故+妻 > 子; おじ > 子(特2000-4-1)", { 子: "review" }],
  ["2010-1-1", "故 > 父; 父 > 子; 故 > 子(特2000-4-1)", {}],
  [
    "2010-1-1",
    "祖父 > 父, おじ; おじ > 妻; 父 > 故; 故+妻; 養父 > 故(特2000-4-1)",
    { 父: "review", 祖父: "review", おじ: "review" },
  ],
])("%s, %s", (day, line, expected) => expect(effects(day, line)).toEqual(expected));
