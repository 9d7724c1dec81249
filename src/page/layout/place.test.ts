/*
 * Arranges small families with `placePersons` and compares the exact corner of the cards that are
 * not pinned. `arranged` turns a family into relations and equal cards, runs the layout from (24,
 * 24) and gives back plain pairs of left and top. With equal cards the expected numbers can be
 * worked out by hand: columns are 265 px apart (210 + 55), siblings 140 (96 + 44), present
 * partners 146, former ones 186, and families 206 (96 + 110).
 */
import { expect, test } from "vitest";
import { type Family, family } from "../persons/testing/family";
import { placePersons } from "./place";

type Places = Readonly<Record<string, readonly [left: number, top: number]>>;

/** Arranges cards of 210 × 96 px. Only the pinned ones have a place before. */
function arranged(members: Family, pinned: Places = {}): Places {
  const relations = family(members);
  const cards = relations.persons.map(({ id }) => {
    // Cards without a pin begin at (0, 0), so whatever stands elsewhere in the result was put
    // there by the layout.
    const [left, top] = pinned[id] ?? [0, 0];
    return [id, { left, top, width: 210, height: 96, isPinned: id in pinned }] as const;
  });
  const boxes = placePersons(relations, new Map(cards), { left: 24, top: 24 });
  // Pinned cards are left out, so the expected places name just the persons whom the layout had to
  // place.
  return Object.fromEntries([...boxes].flatMap(([id, { left, top }]) => (id in pinned ? [] : [[id, [left, top]]])));
}

const former = { status: "former" } as const;
/**
 * A lower year means an older person. In the cases below, children without a birth date come after
 * those who have one.
 */
const born = (year: number) => ({ birth: `昭和${year}年1月1日` });

const father = { data: { displayRelation: "父" } };
const mother = { data: { displayRelation: "母" } };

// An only child: the couple's cards cover 24–120 and 170–266, the line begins at 145 in the middle
// of the gap, and 145 less half a card gives 97. With several children the couple is centred
// instead: blocks of 96, 242 and 96 with two gaps of 44 make 522, so a couple of 242 begins at 24
// + 140 = 164. Where the brothers' families meet, 姪 would be level with 弟 at 310, but 甥嫁 ends at
// 339, so 姪 moves down to 357 and the couple above stays whole.
test.each<readonly [string, Family, Places]>([
  [
    "the decedent stands on top of the couple, and an only child is level with the line from the parents",
    { 花子: { ...born(1), spouse: "太郎" }, 太郎: { ...born(9), decedent: true, children: ["一郎"] } },
    { 太郎: [24, 24], 花子: [24, 170], 一郎: [289, 97] },
  ],
  [
    "fathers go before mothers, and the elder child before the younger",
    {
      太郎: { ...born(10), decedent: true, spouse: "花子" },
      母: { ...mother, ...born(1), spouse: "父", children: ["弟", "太郎", "兄"] },
      父: { ...father, ...born(2), children: ["弟", "太郎", "兄"] },
      弟: {},
      兄: born(8),
    },
    { 父: [24, 164], 母: [24, 310], 兄: [289, 24], 太郎: [289, 164], 花子: [289, 310], 弟: [289, 450] },
  ],
  [
    "the grandparents come below",
    { 太郎: { decedent: true, parents: ["父"] }, 父: { parents: ["祖父"] } },
    { 父: [24, 24], 太郎: [289, 24], 祖父: [24, 164] },
  ],
  [
    "two parents without a marriage are a couple",
    { 父: { ...father, children: ["子", "末子"] }, 母: { children: ["子", "末子"] }, 子: born(1) },
    { 父: [24, 24], 母: [24, 170], 子: [289, 27], 末子: [289, 167] },
  ],
  ["divorced", { 夫: { ...born(1), spouse: ["妻", former] } }, { 夫: [24, 24], 妻: [24, 210] }],
  [
    "divorced on one card only",
    { 夫: { ...born(1), spouse: ["妻", former] }, 妻: { spouse: "夫" } },
    { 夫: [24, 24], 妻: [24, 170] },
  ],
  [
    "the decedent's family comes first, then the larger one",
    { 甲: {}, 乙: { ...born(1), spouse: "丙" }, 太郎: { decedent: true } },
    { 太郎: [24, 24], 乙: [24, 230], 丙: [24, 376], 甲: [24, 582] },
  ],
  [
    "a couple stays together where the families of two brothers meet",
    {
      父: { decedent: true, children: ["兄", "弟"] },
      兄: { ...born(1), spouse: "兄嫁", children: ["甥"] },
      甥: { ...born(30), spouse: "甥嫁", children: ["孫"] },
      孫: { ...born(60), spouse: "孫嫁" },
      弟: { children: ["姪"] },
      姪: { children: ["姪孫"] },
    },
    {
      父: [24, 167],
      兄: [289, 24],
      兄嫁: [289, 170],
      弟: [289, 310],
      甥: [554, 97],
      甥嫁: [554, 243],
      姪: [554, 357],
      孫: [819, 170],
      孫嫁: [819, 316],
      姪孫: [819, 430],
    },
  ],
])("%s", (_, members, expected) => {
  expect(arranged(members)).toEqual(expected);
});

// In the first case the three partners take 96 + 90 + 96 + 50 + 96 = 428 and the four children
// 516. The partners therefore begin at 24 + 44 = 68, and 太郎 follows at 68 + 186 = 254. In the
// second, 子 is level with the gap between 夫 and 前妻, (266 + 356) / 2 - 48 = 263, and not with the
// gap between 花子 and 夫.
test.each<readonly [string, Family, Places]>([
  [
    "a former spouse stands above the person, the present one below, however old they are",
    {
      前妻: { ...born(1), children: ["一郎", "二郎"] },
      太郎: { ...born(9), decedent: true, spouses: ["後妻", ["前妻", former]], children: ["一郎", "二郎"] },
      後妻: { children: ["三郎", "四郎"] },
      一郎: born(30),
      二郎: born(32),
      三郎: born(40),
      四郎: born(42),
    },
    {
      前妻: [24, 68],
      太郎: [24, 254],
      後妻: [24, 400],
      一郎: [289, 24],
      二郎: [289, 164],
      三郎: [289, 304],
      四郎: [289, 444],
    },
  ],
  [
    "the partner's former spouse stands below, and the only child is level with its own parents",
    {
      父: { ...born(1), children: ["花子"] },
      花子: { ...born(20), spouse: "夫" },
      夫: { spouses: [["前妻", former]], children: ["子"] },
      前妻: { children: ["子"] },
    },
    { 父: [24, 190], 花子: [289, 24], 夫: [289, 170], 前妻: [289, 356], 子: [554, 263] },
  ],
  [
    "who has parents on the chart joins the partner, past the present spouse",
    {
      父: { ...father, children: ["太郎"] },
      太郎: { decedent: true, spouses: ["後妻", ["前妻", former]] },
      前妻: { parents: ["義父"] },
    },
    { 父: [24, 97], 太郎: [289, 97], 後妻: [289, 243], 前妻: [289, 357], 義父: [24, 403] },
  ],
])("remarriage: %s", (_, members, expected) => {
  expect(arranged(members)).toEqual(expected);
});

// The first places are the pinned ones, the second the expected ones. A pinned 妻 at 300 puts 夫 at
// 300 - 50 - 96 = 154, and 子 goes one column to the right of the couple at 400 + 265.
test.each<readonly [string, Family, Places, Places]>([
  [
    "the partner and the children follow",
    { 夫: { ...born(1), spouse: "妻", children: ["子"] } },
    { 夫: [400, 300] },
    { 妻: [400, 446], 子: [665, 373] },
  ],
  [
    "the head of the couple stands above its pinned partner",
    { 夫: { ...born(1), spouse: "妻", children: ["子"] } },
    { 妻: [400, 300] },
    { 夫: [400, 154], 子: [665, 227] },
  ],
  [
    "a pinned former spouse takes no room in the column",
    { 夫: { ...born(1), spouses: ["妻", ["前妻", former]] } },
    { 前妻: [400, 300] },
    { 夫: [24, 24], 妻: [24, 170] },
  ],
])("pinned: %s", (_, members, pinned, expected) => {
  expect(arranged(members, pinned)).toEqual(expected);
});

// Both partners of a couple are also children of the couple before. A walk that entered every
// couple once through the brother and once through the sister would double its work with each
// generation and not finish, so persons already placed must be skipped.
test("forty generations in which brother and sister marry", () => {
  const generation = (number: number) => [`兄${number}`, `妹${number}`];
  const members = Array.from({ length: 40 }, (_, number) => {
    const [brother, sister] = generation(number);
    return [brother!, { spouse: sister!, children: generation(number + 1) }] as const;
  });
  // Forty entries name their children too, which adds generation 40: 41 pairs are 82 persons.
  expect(Object.keys(arranged(Object.fromEntries(members)))).toHaveLength(82);
});
