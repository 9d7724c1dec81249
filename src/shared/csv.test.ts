/*
 * Pairs texts with their cells: a formula's first character brings an apostrophe, while numbers
 * such as -1,234.5 and a later sign, as in a=b, change nothing.
 */
import { expect, test } from "vitest";
import { spreadsheetText } from "./csv";

test.each([
  ['=HYPERLINK("http://example.com")', '\'=HYPERLINK("http://example.com")'],
  ["+81-3", "'+81-3"],
  ["-5+cmd|' /C calc'!A0", "'-5+cmd|' /C calc'!A0"],
  ["@x", "'@x"],
  ["\t=1", "'\t=1"],
  ["\r=1", "'\r=1"],
  ["-5", "-5"],
  ["-1,234.5", "-1,234.5"],
  ["昭和40年3月1日", "昭和40年3月1日"],
  ["a=b", "a=b"],
  ["", ""],
])("%j stands in a cell as %j", (text, cell) => {
  expect(spreadsheetText(text)).toBe(cell);
});
