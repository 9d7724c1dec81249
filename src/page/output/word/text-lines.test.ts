/*
 * Checks the blanks put in for tabs and runs of spaces: after TEL, three half letters, a tab adds
 * one no-break space.
 */
import { expect, test } from "vitest";
import { withAllBlanks } from "./text-lines";

test.each([
  ["作成者：\t住所\t\t上田市", "作成者：　　住所　　　　上田市"],
  ["\t\t\t氏名", "　　　　　　氏名"],
  ["〇日\t甲", "〇日　　甲"],
  ["第1\t甲", "第1\u00a0甲"],
  ["TEL\tｱｲ\t甲", "TEL\u00a0ｱｲ　甲"],
  ["  甲  乙 丙", "\u00a0\u00a0甲 \u00a0乙 丙"],
])("Word gets all blanks of a line, for a tab as many as lead to the next two letters: %j", (line, expected) => {
  expect(withAllBlanks(line)).toBe(expected);
});
