/*
 * Builds small families, asks the adoption rules about them and compares the answers as short
 * texts or flags. `oldFile` writes rows and 縁組情報 as stored JSON, while `inheritance` reads
 * one-line sketches. The cases settle which source supplies a date, when 養子 on a card counts, and
 * how a day is judged against the dates found.
 */
import { expect, test } from "vitest";
import { type Family, family } from "../../persons/testing/family";
import { inheritance } from "../testing/family";
import {
  adoptionBetween,
  adoptionOnLine,
  hadAdoptionEnded,
  isAdoptionLater,
  isCalledAdopted,
  leavesDescendantsInHouse,
} from "./adoptions";

const adopted = { status: "養子（普通）" };
/**
 * 婚姻 stands first, so a lookup that ignored the label would answer with 昭和20年1月1日.
 */
const dateLines = JSON.stringify([
  { label: "婚姻", value: "昭和20年1月1日" },
  { label: "縁組", value: "昭和25年1月1日" },
  { label: "離縁", value: "昭和30年1月1日" },
]);
const onCard = { extraDateLines: dateLines };

/** 養父 and 子 as in an old file: with these fields in the row on his card, and these dates of 縁組情報 on either card. */
const oldFile = (fields: object, onHis: readonly string[], onTheChilds: readonly string[] = []): Family => {
  const entries = (partnerLedgerId: string, dates: readonly string[]) =>
    JSON.stringify(
      dates.map((text) => {
        // A leading blank leaves the adoption date empty: " 平成2年4月1日" splits into "" and 平成2年4月1日.
        // Without a blank the dissolution date is empty.
        const [adoptionDate = "", dissolutionDate = ""] = text.split(" ");
        return { partnerLedgerId, adoptionDate, dissolutionDate };
      }),
    );
  // `fields` go into the row itself, because a field that is present but blank keeps 縁組情報 from
  // being asked, while an absent one does not.
  const children = JSON.stringify([{ ledgerId: "子", status: "養子（普通）", ...fields }]);
  return {
    養父: { data: { children, adoptionEntries: entries("子", onHis) } },
    子: {
      data: {
        parents: '[{"ledgerId":"養父","relation":"養父（普通）"}]',
        adoptionEntries: entries("養父", onTheChilds),
      },
    },
  };
};

// Expected texts give the adoption date, then the dissolution date. For the pair's second adoption
// the latest start is 平成5年4月1日: both entries that ended on 平成2年4月1日 lie before it and drop out,
// and the one without an end stays.
test.each<[string, Family, string]>([
  [
    "the parent's row comes first, whatever its field is called",
    {
      養父: { data: { children: '[{"ledgerId":"子","adoptionDate":"","engumiDate":"昭和30年4月1日"}]' } },
      子: { parents: [["養父", { relation: "養父（普通）", adoptionDate: "昭和31年4月1日", oneSided: true }]] },
    },
    "昭和30年4月1日 –",
  ],
  [
    "the card has the dates of its only adoption",
    { 養父: { children: [["子", adopted]] }, 子: { data: onCard } },
    "昭和25年1月1日 昭和30年1月1日",
  ],
  [
    "a field of the card comes before its date lines",
    { 養父: { children: [["子", adopted]] }, 子: { data: { ...onCard, 離縁日: "昭和29年1月1日" } } },
    "昭和25年1月1日 昭和29年1月1日",
  ],
  [
    "of two adopters nobody knows whose dates they are",
    { 養父: { children: [["子", adopted]] }, 養母: { children: [["子", adopted]] }, 子: { data: onCard } },
    "– –",
  ],
  [
    "they may be those of an adoption by the child himself",
    { 養父: { children: [["子", adopted]] }, 子: { children: [["孫", adopted]], data: onCard } },
    "– –",
  ],
  [
    "縁組情報 has dates for which the rows have no field, be it on either card",
    oldFile({}, ["昭和60年4月1日"], [" 平成2年4月1日"]),
    "昭和60年4月1日 平成2年4月1日",
  ],
  ["a blank field was emptied", oldFile({ dissolutionDate: "" }, ["昭和60年4月1日 平成2年4月1日"]), "昭和60年4月1日 –"],
  [
    "the pair's second adoption counts",
    oldFile({}, ["昭和60年4月1日 平成2年4月1日", "平成5年4月1日"], ["昭和60年4月1日 平成2年4月1日"]),
    "平成5年4月1日 –",
  ],
  [
    "縁組情報 about others tells nothing",
    {
      ...oldFile({}, []),
      他人: { data: { adoptionEntries: '[{"partnerLedgerId":"子","dissolutionDate":"平成2年4月1日"}]' } },
    },
    "– –",
  ],
  ["a natural child", { 養父: { children: ["子"] }, 子: { data: { ...onCard, relation: "養子" } } }, "natural"],
  ["strangers", { 養父: {}, 子: {} }, "natural"],
])("%s", (_, members, expected) => {
  const edge = adoptionBetween(family(members), "養父", "子");
  const dates = `${edge.adoptionDate || "–"} ${edge.dissolutionDate || "–"}`;
  // An undated adoption and a link by blood both have empty dates, so `isAdoptive` has to tell "–
  // –" from "natural".
  expect(edge.isAdoptive ? dates : "natural").toBe(expected);
});

test("a child whom only his card calls 養子 is an adoptee of the project's decedent, without dates, and of nobody else", () => {
  const relations = family({
    故人: { decedent: true, children: ["子"] },
    母: { children: ["子"] },
    子: { data: { ...onCard, displayRelation: "養子（普通）" } },
  });
  const edge = (parentId: string, decedentId = "故人") => adoptionOnLine(relations, parentId, "子", decedentId);
  // The card does show dates, yet both days stay unknown, since `adoptionOnLine` builds this
  // adoption without handing over the card.
  expect(edge("故人")).toMatchObject({ isAdoptive: true, adoptionSort: Infinity, dissolutionSort: Infinity });
  // 母 fails first because she is not the decedent asked about, then because the project's decedent
  // is still 故人.
  expect([edge("母").isAdoptive, edge("母", "母").isAdoptive]).toEqual([false, false]);
});

// In manual mode only `relation` is read: 長男 outweighs the typed 養子 in the second case, and 養子
// outweighs 跡取り in the third.
test.each([
  [{ displayRelation: "養子（普通）", displayRelationMode: "auto" }, true],
  [{ displayRelation: "長男（佐藤家へ養子）", displayRelationMode: "manual", relation: "長男" }, false],
  [{ displayRelation: "跡取り", displayRelationMode: "manual", relation: "養子" }, true],
])("whether a card calls its person 養子, but for what the user typed: %j", (data, expected) => {
  expect(isCalledAdopted(data)).toBe(expected);
});

// Day Infinity must not end an undated adoption, although Infinity <= Infinity holds: `hasEnded`
// rules out an unknown day first.
test.each([
  ["(養1950-1-1 離1960-1-1)", { 19491231: "later", 19500101: "", 19591231: "", 19600101: "ended", Infinity: "ended" }],
  ["(養)", { 19491231: "", 19600101: "", Infinity: "" }],
  ["", { 19491231: "", 19600101: "", Infinity: "" }],
])("adoption %j on its days", (status, expected) => {
  const { relations, decedentId, id } = inheritance("1970-1-1", `故 > 子${status}`);
  const stateAt = (day: number) => {
    if (isAdoptionLater(relations, decedentId, id("子"), day)) return "later";
    return hadAdoptionEnded(relations, decedentId, id("子"), day) ? "ended" : "";
  };
  expect(Object.fromEntries(Object.keys(expected).map((day) => [day, stateAt(Number(day))]))).toEqual(expected);
});

test.each([
  [19470502, "old_civil_code", "1", true],
  [19470502, "old_civil_code", "", false],
  [19470502, "postwar_1948_1980", "1", false],
  [19470503, "emergency_law", "1", false],
] as const)("on %d under %s, descendants of an adoptee marked %j represent him: %s", (day, period, mark, expected) => {
  // No adopter is needed, since the answer rests on the stage and the mark alone.
  const relations = family({ 子: { data: { oldLawDissolvedAdoptionRep: mark } } });
  expect(leavesDescendantsInHouse(relations, { day, period }, "子")).toBe(expected);
});
