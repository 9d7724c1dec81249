/*
 * Checks the relation words at two levels: `relationWords` on a given day, and what
 * `expectedRelation` and `knownRelation` show. `inheritance` turns a one-line family into
 * relations, the decedent's ID and a lookup from name to ID. The same half brother is 兄弟姉妹 in the
 * first table and 半血兄弟姉妹 in the second, since half blood is told apart only for display.
 */
import { expect, test } from "vitest";
import { family } from "../persons/testing/family";
import { isSiblingWord, outlivesDivorce, relationWords } from "./descent/relation-words";
import { expectedRelation, knownRelation } from "./estimated-relations";
import { inheritance } from "./testing/family";

test.each([
  ["a child of a father who did not recognise him", "故・女 > 外(否)", "外", "その他"],
  ["an adoption after the death", "故 > 養子(養2021-1-1)", "養子", "子"],
  ["an adoption that had ended", "故 > 養子(養1990-1-1 離2000-1-1)", "養子", "子"],
  ["adopted away for good", "故×母 > 子; 養父+養母 > 子(特2000-4-1)", "子", "その他"],
  ["a half brother", "父+母 > 故; 父+後妻 > 弟", "弟", "兄弟姉妹"],
  ["前 without a divorce date", "故~妻", "妻", "配偶者"],
  ["a divorced wife", "故×妻(2019-12-31)", "妻", "前配偶者"],
  ["the spouse of a child", "故 > 子; 子+嫁", "嫁", "その他"],
])("%s", (_, line, name, expected) => {
  const { relations, decedentId, id } = inheritance("2020-1-1", line);
  expect(relationWords(relations, decedentId, 20200101).get(id(name))).toBe(expected);
});

test("words of the siblings' rank, and words that outlive a divorce", () => {
  const words = ["子", "兄弟姉妹", "半血兄弟姉妹", "甥姪", "配偶者", "前配偶者", "その他", ""];
  expect(words.filter(isSiblingWord)).toEqual(["兄弟姉妹", "半血兄弟姉妹", "甥姪"]);
  expect(words.filter(outlivesDivorce)).toEqual(["子", "兄弟姉妹", "半血兄弟姉妹", "甥姪"]);
});

// The adoption that ended in 2000 leaves 弟 no common parent with the decedent, hence その他; where he
// is also the child of 兄, he becomes 甥姪. The mark 家督相続人 appears with one recorded 家督 and is gone
// with two.
test.each([
  ["2020-1-1", "父+母 > 故; 父+後妻 > 弟", "弟", "半血兄弟姉妹"],
  ["2020-1-1", "父 > 故, 弟", "弟", "兄弟姉妹"],
  ["2020-1-1", "父 > 故, 弟(養1990-1-1 離2000-1-1)", "弟", "その他"],
  ["2020-1-1", "父 > 故, 兄, 弟(養1990-1-1 離2000-1-1); 兄 > 弟, 甥", "弟", "甥姪"],
  ["2020-1-1", "父 > 故, 弟(養2021-1-1); 弟 > 甥", "甥", "甥姪"],
  ["1940-1-1", "故[戸] > 長男, 二男; 家督 長男", "長男", "子・家督相続人"],
  ["1940-1-1", "故[戸] > 長男, 二男; 家督 長男; 家督 二男", "長男", "子"],
])("%s, %s: lists show %s as %s", (when, line, name, expected) => {
  const { relations, id } = inheritance(when, line);
  expect(expectedRelation(relations, id(name))).toBe(expected);
});

test("the row of a calculated inheritance has the last word, and without a decedent there is none", () => {
  const { relations, decedentId, id } = inheritance("1940-1-1", "故+妻 > 子");
  // Only 子 has a row, so the other two words come from `expectedRelation`.
  const rows = [{ ledgerId: id("子"), relationToDecedent: "子・遺産相続人" }];
  const wordOf = (personId: string) => knownRelation(relations, personId, rows);
  expect([decedentId, id("妻"), id("子")].map(wordOf)).toEqual(["被相続人", "配偶者", "子・遺産相続人"]);
  expect(expectedRelation(family({ 太郎: {} }), "太郎")).toBe("");
});
