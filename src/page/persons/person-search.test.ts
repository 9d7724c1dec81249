import { expect, test } from "vitest";
import { updateCards } from "../document/cards";
import { namedPersons, personSearchIndex } from "./person-lists";
import {
  getPersonSearchBestDistance,
  getPersonSearchLevenshteinDistance,
  isFuzzyPersonSearchMatch,
  isPersonSearchSubsequence,
} from "./person-search";
import { familyDocument } from "./testing/family";

test.each([
  ["やまさ", "ヤマダタロウ", true],
  ["やまなか", "ヤマダタロウ", false],
  ["まだろ", "ヤマダタロウ", true],
  ["すずけいちろう", "スズキイチロウ", true],
  ["さいとうはなこ", "サトウハナコ", true],
  ["ず", "スズキ", true],
  ["た", "サトウ", false],
  ["・ー ", "サトウ", true],
  ["さ", "", false],
])("%s finds %s: %s", (query, kana, expected) => {
  expect(isFuzzyPersonSearchMatch(query, ["", kana])).toBe(expected);
});

test("distances stop at the bound", () => {
  expect(getPersonSearchLevenshteinDistance("ab", "ba", 1)).toBe(2);
  expect(getPersonSearchLevenshteinDistance("abcdef", "uvwxyz")).toBe(3);
  expect(getPersonSearchLevenshteinDistance("abcde", "a")).toBe(3);
  expect(getPersonSearchLevenshteinDistance("", "abcd")).toBe(4);
  expect(getPersonSearchBestDistance("さとうはなこ", "はな")).toBe(Infinity);
  expect(isPersonSearchSubsequence("", "さとう")).toBe(false);
});

test("persons without a name can be searched but not chosen; a new name is found at once", () => {
  const document = familyDocument({ 甲: { name: "" }, 乙: { name: "氏名未入力" }, 丙: { data: { kana: "ヘイ" } } });
  expect(namedPersons(document).map((person) => person.id)).toEqual(["乙", "丙"]);
  expect(personSearchIndex(document)).toMatchObject([
    { person: { id: "甲" } },
    {},
    { normName: "丙", normKana: "へい" },
  ]);

  const renamed = updateCards(document, [{ personId: "甲", dataset: { name: "ヤマダ" } }]);
  expect(personSearchIndex(renamed)[0]?.normName).toBe("やまだ");
  expect(personSearchIndex(renamed)[2]).toBe(personSearchIndex(document)[2]);
});
