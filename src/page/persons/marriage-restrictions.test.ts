/*
 * Runs small families through marriageRestrictions and compares the reason found for a relative,
 * or its absence. Most cases build relations directly from a literal of persons; the last one
 * starts from a saved document and lays an edited card over it. The cases turn on one split: the
 * direct line follows parent links of any kind, while collateral relatives need blood links, which
 * depend on the words on the cards.
 */
import { expect, test } from "vitest";
import { marriageRestrictions } from "./marriage-restrictions";
import { relationsWithDraft } from "./relations";
import { newRow, withRows } from "./rows";
import { type Family, family, familyDocument } from "./testing/family";

test("direct line, collateral relatives to the third degree, and the direct line of spouses", () => {
  const relations = family({
    本人: { parents: ["父"], children: ["子"], spouses: ["妻", ["前妻", { status: "former" }]] },
    父: { parents: ["祖父"], children: ["姉"], spouses: [["父の前妻", { status: "former" }]] },
    祖父: { parents: ["曾祖父"], children: ["叔父"] },
    曾祖父: { children: ["大叔父"] },
    叔父: { children: ["いとこ"], spouse: "叔母" },
    姉: { children: ["甥"] },
    甥: { children: ["甥の子"] },
    子: { spouse: "子の妻" },
    妻: { parents: ["義父"] },
    義父: { children: ["義兄"] },
    前妻: { children: ["連れ子"] },
    他人: {},
  });
  // The whole map is compared, so a relative missing here must have no entry: 大叔父, いとこ and 甥の子 are
  // of the fourth degree, 叔母 is the spouse of a collateral relative, and 義兄 is a collateral
  // relative of a spouse.
  expect(Object.fromEntries(marriageRestrictions(relations, "本人"))).toEqual({
    父: "直系血族",
    祖父: "直系血族",
    曾祖父: "直系血族",
    子: "直系血族",
    姉: "三親等内の傍系血族",
    甥: "三親等内の傍系血族",
    叔父: "三親等内の傍系血族",
    義父: "直系姻族",
    連れ子: "直系姻族",
    子の妻: "直系姻族",
    父の前妻: "直系姻族",
  });
});

test.each<[string, Family, string | undefined]>([
  ["a child whom the parent adopted", { 父: { children: ["本人", ["相手", { status: "養子（普通）" }]] } }, undefined],
  [
    "an adopted child whom one card calls a son",
    {
      父: { children: ["本人", ["相手", { status: "養子（普通）" }]] },
      相手: { parents: [["父", { relation: "父" }]] },
    },
    "三親等内の傍系血族",
  ],
  [
    "a child whom the father did not recognise",
    { 父: { sex: "男", children: ["本人", ["相手", { status: "非嫡出子（認知なし）" }]] } },
    undefined,
  ],
  [
    "a sibling by rows without any word",
    {
      父: { children: [["本人", { status: "", oneSided: true }]] },
      相手: { parents: [["父", { relation: "", oneSided: true }]] },
    },
    "三親等内の傍系血族",
  ],
  [
    "a father who did not recognise him",
    { 相手: { sex: "男", children: [["本人", { status: "非嫡出子（認知なし）" }]] } },
    "直系血族",
  ],
  ["an adoptive parent", { 相手: { children: [["本人", { status: "養子（特別）" }]] } }, "直系血族"],
  [
    "a sibling who has a namesake",
    { 父: { children: ["本人", "相手"] }, 相手: { name: "山田花子" }, 他人: { name: "山田花子" } },
    "三親等内の傍系血族",
  ],
  [
    "somebody whose father is 氏名未入力 too",
    { 父: { name: "氏名未入力", children: ["本人"] }, 相手の父: { name: "氏名未入力", children: ["相手"] } },
    undefined,
  ],
])("%s", (_, members, expected) => {
  // The spread comes last, so a case can replace the two empty persons with its own entries.
  expect(marriageRestrictions(family({ 本人: {}, 相手: {}, ...members }), "本人").get("相手")).toBe(expected);
});

test("the rows of the open dialog count, not those that are saved", () => {
  const document = familyDocument({ 実父: { children: ["本人", "姉"] }, 本人: {}, 養父: { children: ["養父の娘"] } });
  const saved = document.cards.find((card) => card.dataset.ledgerId === "本人")!;
  // The draft swaps the two fathers' roles. For his own links 本人's card decides, so 実父 no longer
  // leads to 姉 as a sibling, while 養父 now makes 養父の娘 one.
  const draft = withRows(saved, "parents", [
    newRow("parents", { personId: "実父", relation: "養父" }),
    newRow("parents", { personId: "養父", relation: "父" }),
  ]);
  const restrictions = marriageRestrictions(relationsWithDraft(document, draft), "本人");
  expect(restrictions.get("姉")).toBeUndefined();
  expect(restrictions.get("養父の娘")).toBe("三親等内の傍系血族");
});
