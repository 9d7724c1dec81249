/*
 * Checks the word each person gets towards the decedent, and the class that kinshipClassOf derives
 * from such a word. The charts are built with `family` and mostly read through `words`, with 故人 as
 * the decedent. Since the first matching rule decides, several cases give one person two ties at
 * once, such as spouse and sibling.
 */
import { expect, test } from "vitest";
import { kinshipClassOf, recordedRelationWords, relationsToDecedent } from "./kinship";
import { type Family, family } from "./testing/family";

/**
 * The digits are year, month and day, so this is 平成12年1月1日, the date around which the divorce
 * cases are set.
 */
const DEATH = 20000101;

function words(members: Family, day = DEATH): Readonly<Record<string, string>> {
  return Object.fromEntries(relationsToDecedent(family(members), "故人", day));
}

test("blood relations are counted by generations", () => {
  // 異母妹 shares one of her two recorded parents and is a half sibling. 未詳の妹 also shares one, but
  // has only that one recorded; the other may be common too, so she counts as a full sibling.
  // 祖父か祖母 has no sex recorded and gets the word for either.
  expect(
    words({
      故人: { children: ["子"], parents: ["父", "母"] },
      子: { children: ["孫"] },
      孫: { children: ["曾孫"] },
      曾孫: { children: ["玄孫"] },
      玄孫: { children: ["来孫"] },
      父: { sex: "男", parents: ["祖父", "祖母", "祖父か祖母"], children: ["兄", "異母妹"] },
      母: { sex: "女", children: ["兄", "異父弟", "未詳の妹"] },
      後妻: { sex: "女", children: ["異母妹"] },
      後夫: { sex: "男", children: ["異父弟"] },
      祖父: { sex: "男", parents: ["曾祖母"], children: ["おじ"] },
      祖母: { sex: "女" },
      曾祖母: { sex: "女", parents: ["高祖父"] },
      高祖父: { sex: "男" },
      兄: { children: ["甥"], spouse: "兄嫁" },
      異父弟: { children: ["姪"] },
      甥: { children: ["甥の子"] },
    }),
  ).toEqual({
    故人: "被相続人",
    子: "子",
    孫: "孫",
    曾孫: "曾孫",
    玄孫: "玄孫",
    来孫: "第5世代卑属",
    父: "父",
    母: "母",
    祖父: "祖父",
    祖母: "祖母",
    祖父か祖母: "祖父母",
    曾祖母: "曾祖母",
    高祖父: "第4世代尊属",
    兄: "兄弟姉妹",
    異母妹: "半血兄弟姉妹",
    異父弟: "半血兄弟姉妹",
    未詳の妹: "兄弟姉妹",
    後妻: "その他",
    後夫: "その他",
    甥: "甥姪",
    姪: "甥姪",
    甥の子: "その他",
    兄嫁: "その他",
    おじ: "その他",
  });
});

// A divorce counts from its own day on, and a former status without a date does not end the
// marriage.
test.each([
  ["married", {}, "配偶者"],
  ["前 without a divorce date", { status: "former" }, "配偶者"],
  ["divorced on the day", { divorceDate: "平成12年1月1日" }, "前配偶者"],
  ["divorced later", { divorceDate: "平成12年1月2日" }, "配偶者"],
] as const)("the spouse: %s", (_, row, expected) => {
  expect(words({ 故人: { spouse: ["花子", row] } }).花子).toBe(expected);
});

// The dissolved adoption still links 婿 to both parents, which makes two shared parents. In 1988
// the marriage still stands, and the spouse is asked for before any blood relation.
test("a divorced husband whom her parents adopted stays a sibling, even when the adoption ended", () => {
  const divorced = { divorceDate: "平成1年1月1日" };
  const ended = { adoptionDate: "昭和50年1月1日", dissolutionDate: "平成1年1月1日", status: "養子（普通）" };
  const members: Family = {
    故人: { sex: "女", spouse: ["婿", divorced], parents: ["父", "母"] },
    父: { children: [["婿", ended]] },
    母: { children: [["婿", ended]] },
  };
  expect(words(members).婿).toBe("兄弟姉妹");
  expect(words(members, 19880101).婿).toBe("配偶者");
});

test("persons recorded as their own ancestors end no search, an unknown decedent gives no word", () => {
  // 子 is both child and parent of 故人 here. The search never enters a person twice, and descendants
  // are looked up before ascendants, so the word is 子.
  expect(words({ 故人: { children: ["子"] }, 子: { children: ["故人"] } })).toEqual({ 故人: "被相続人", 子: "子" });
  expect(relationsToDecedent(family({ 太郎: {} }), "故人", DEATH)).toEqual(new Map([["太郎", "不明"]]));
});

test("a law's own links take the place of the recorded ones", () => {
  const recorded = family({ 故人: { sex: "男", children: [["子", { status: "非嫡出子（認知なし）" }], "長女"] } });
  const legal = {
    ...recorded,
    // Only childrenOf is replaced, so 子 is no longer reached as a descendant although the recorded
    // row still exists.
    childrenOf: (id: string) => recorded.childrenOf(id).filter((row) => row.status === "嫡出子"),
  };
  expect(Object.fromEntries(relationsToDecedent(legal, "故人", DEATH))).toMatchObject({ 子: "その他", 長女: "子" });
});

test("the chart has words as soon as exactly one person is the decedent, whatever else is wrong with it", () => {
  const map = (members: Family) => recordedRelationWords(family(members), DEATH);
  // The stored fields of this child are deliberately unusable; the words must come out all the
  // same.
  const child = { data: { oldLawFromName: "消えた人", children: "broken" } };
  expect(map({ 故人: { decedent: true, children: ["子"] }, 子: child })).toEqual({ 故人: "被相続人", 子: "子" });
  expect(map({ 故人: { children: ["子"] } })).toBeNull();
  expect(map({ 故人: { decedent: true }, 父: { decedent: true } })).toBeNull();
});

// The mark of an heir is cut off before the lookup. 第12世代卑属 passes by its pattern, whereas 第世代卑属
// lacks the number and falls to その他, as do 長男 and 夫, which are in none of the lists.
test.each([
  ["被相続人", ["被相続人"]],
  ["配偶者", ["配偶者"]],
  ["直系血族", ["子・家督相続人", "第12世代卑属", "養父", "親", "曾祖父母・遺産相続人", "第4世代尊属"]],
  ["傍系血族", ["半血兄弟姉妹", "甥姪", "姉"]],
  ["直系姻族", ["義母", "子の配偶者"]],
  ["傍系姻族", ["義弟"]],
  ["その他", ["前配偶者", "長男", "夫", "第世代卑属", ""]],
])("親族区分 %s", (expected, relations) => {
  // The word stands on both sides so that a failure names the relation that was misjudged.
  for (const relation of relations) expect(`${relation} ${kinshipClassOf(relation)}`).toBe(`${relation} ${expected}`);
});
