/*
 * Checks which rows a person list gets and which persons a search finds in them. One small family
 * serves nearly all the tests: cardListItems turns it into rows, with or without inheritance
 * results, and findListedPersons picks IDs from those rows by a query. The rows are built first,
 * so a search can find only persons whom the rows still hold.
 */
import { expect, test } from "vitest";
import { familyDocument } from "../../persons/testing/family";
import { noInheritance } from "../inheritance-value";
import { cardListItems, findListedPersons } from "./person-list-items";

/**
 * L0014 has the name of L0001 but no reading and no family ties, so a mix-up of the two shows. The
 * displayRelation of L0002 is not what the list is expected to show: her row says 配偶者.
 */
const people = familyDocument({
  L0001: {
    name: "山田太郎",
    sex: "男",
    decedent: true,
    spouse: "L0002",
    children: ["L0003"],
    data: { kana: "ヤマダタロウ" },
  },
  L0002: { name: "山田花子", sex: "女", data: { kana: "ヤマダハナコ", displayRelation: "後妻" } },
  L0003: { name: "鈴木一郎", sex: "男", data: { kana: "スズキイチロウ" } },
  L0014: { name: "山田太郎", sex: "男" },
  L0015: { name: "" },
});

test("without a result the list shows the estimated relation; a result belongs to its person, not to a namesake", () => {
  const result = { relation: "被相続人", candidate: "対象外", legalShare: "なし" };
  const items = cardListItems(people, { ...noInheritance, persons: new Map([["L0001", result]]) });
  expect(items.map(({ name, relation, candidate, legalShare }) => [name, relation, candidate, legalShare])).toEqual([
    ["山田太郎", "被相続人", "対象外", "なし"],
    ["山田花子", "配偶者", "未計算", "未計算"],
    ["鈴木一郎", "子", "未計算", "未計算"],
    ["山田太郎", "その他", "未計算", "未計算"],
    ["（氏名未入力）L0015", "その他", "未計算", "未計算"],
  ]);
});

test("without a decedent it shows what a person is in his family", () => {
  const family = familyDocument({ 父: { sex: "男", children: ["子"] }, 子: {} });
  expect(cardListItems(family, noInheritance).map(({ relation }) => relation)).toEqual(["父", "子"]);
});

// A query may hit the middle of an ID: 001 also finds L0014 and L0015. IDs forgive no typing
// mistake, unlike readings: L0009 finds nobody, though L0001 is one digit away.
test.each([
  ["a name", "山田 花子", ["L0002"]],
  ["a reading in half width", "ﾔﾏﾀﾞ", ["L0001", "L0002"]],
  ["a typing mistake", "すずけいちろう", ["L0003"]],
  ["scattered over the reading", "やだたろ", ["L0001"]],
  ["an ID in full width", "Ｌ０００３", ["L0003"]],
  ["the end of an ID", "001", ["L0001", "L0014", "L0015"]],
  ["an ID that nobody has", "L0009", []],
  ["persons without a name", "未入力", ["L0015"]],
  ["a person without a name, as the list shows him", "（氏名未入力）L0015", ["L0015"]],
  ["only marks that do not count", "・ー", ["L0001", "L0002", "L0003", "L0014", "L0015"]],
  ["nobody", "佐藤", []],
])("search: %s", (_, query, found) => {
  // Spreading into an array makes the order count too.
  expect([...findListedPersons(people, cardListItems(people, noInheritance), query)]).toEqual(found);
});

test("while a stage is shown, only its candidates are listed, but a search is for everybody", () => {
  const stage = { order: 2, decedentName: "山田太郎", isEstateAtDeath: false, candidateIds: ["L0003"], isOpen: false };
  const itemsFor = (isSearching: boolean) => cardListItems(people, { ...noInheritance, stage }, { isSearching });
  expect(itemsFor(false).map(({ personId, stage: label }) => [personId, label])).toEqual([["L0003", "2次・様式2"]]);
  // L0002 is no candidate of the stage, so she is found only because isSearching keeps her row.
  expect([...findListedPersons(people, itemsFor(true), "はなこ")]).toEqual(["L0002"]);
});
