/*
 * Checks the tolerant search for persons, from the edit distance up to the remembered index. The
 * first tests compare plain texts; the last one follows a renamed card through both lists of
 * persons.
 */
import { expect, test } from "vitest";
import { updateCards } from "../document/cards";
import { namedPersons, personSearchIndex } from "./person-lists";
import { editDistance, isFuzzyMatch, isScatteredOver, nearestDistance } from "./person-search";
import { familyDocument } from "./testing/family";

// やまなか has four characters and may differ by one only; against やまだた it differs by two. A single
// character has to be contained, and a query that normalises to nothing matches.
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
  expect(isFuzzyMatch(query, ["", kana])).toBe(expected);
});

test("distances stop at the bound", () => {
  expect(editDistance("ab", "ba", 1)).toBe(2);
  expect(editDistance("abcdef", "uvwxyz")).toBe(3);
  expect(editDistance("abcde", "a")).toBe(3);
  expect(editDistance("", "abcd")).toBe(4);
  // With a bound of 2, six characters are compared with pieces of at least four, and はな has none.
  expect(nearestDistance("さとうはなこ", "はな")).toBe(Infinity);
  expect(isScatteredOver("", "さとう")).toBe(false);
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
  // The card of 丙 did not change, so its entry has to be the same object, not an equal one.
  expect(personSearchIndex(renamed)[2]).toBe(personSearchIndex(document)[2]);
});
