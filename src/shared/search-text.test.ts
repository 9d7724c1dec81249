/*
 * Checks by table that different spellings of a name become one search text, while a hyphen
 * between digits stays.
 */
import { expect, test } from "vitest";
import { normalizePersonSearchText } from "./search-text";

test.each([
  ["ヤマダ　タロウ", "やまだたろう"],
  ["ﾔﾏﾀﾞ ﾀﾛｳ", "やまだたろう"],
  ["ユーキ", "ゆき"],
  ["Ｌ－０００３", "l0003"],
  ["山田・太郎", "山田太郎"],
  ["ヴ―‐-、。,.", "ゔ"],
  ["１－２", "1-2"],
])("%s is compared as %s", (text, expected) => {
  expect(normalizePersonSearchText(text)).toBe(expected);
});
