import { expect, test } from "vitest";
import {
  determineRelationToDecedent,
  relationIsSiblingRank,
  zkRelationIsBloodDespiteDivorce,
} from "./estimated-relations";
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
  expect(determineRelationToDecedent(relations, id(name), decedentId, 20200101)).toBe(expected);
});

test("words of the siblings' rank, and words that outlive a divorce", () => {
  const words = ["子", "兄弟姉妹", "半血兄弟姉妹", "甥姪", "配偶者", "前配偶者", "その他", ""];
  expect(words.filter(relationIsSiblingRank)).toEqual(["兄弟姉妹", "半血兄弟姉妹", "甥姪"]);
  expect(words.filter(zkRelationIsBloodDespiteDivorce)).toEqual(["子", "兄弟姉妹", "半血兄弟姉妹", "甥姪"]);
});
