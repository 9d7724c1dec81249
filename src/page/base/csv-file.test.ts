/*
 * Checks the raw bytes of `csvBytes`: the mark, the length and the decoded text.
 */
import { expect, test } from "vitest";
import { csvBytes } from "./csv-file";

test.each<[string, readonly (readonly unknown[])[], string]>([
  ["no rows", [], ""],
  ["cells and rows", [["a", "b"], [], ["c"]], "a\tb\r\n\r\nc"],
  ["numbers and missing values", [[12, undefined, null, -3]], "12\t\t\t-3"],
  ["what needs no quotes", [[" a,b ", "山田\u3000太郎"]], " a,b \t山田\u3000太郎"],
  ["what needs quotes", [['x"y', "1\t2", "上\r\n下", "上\n下"]], '"x""y"\t"1\t2"\t"上\r\n下"\t"上\n下"'],
  ["what begins like a formula", [["=1+1", '=A1&"x"', "-5"]], '\'=1+1\t"\'=A1&""x"""\t-5'],
  ["a character of two units", [["𠮷田"]], "𠮷田"],
  ["what is no table", "abc" as never, ""],
  ["a row that is none", ["abc", ["a"]] as never, "\r\na"],
])("%s", (_, rows, text) => {
  const bytes = csvBytes(rows);
  expect([...bytes.subarray(0, 2)]).toEqual([0xff, 0xfe]);
  // Two bytes for the mark and two for each code unit: "𠮷田" has length 3 and gives 8 bytes.
  expect(bytes).toHaveLength(2 + 2 * text.length);
  // The decoder drops the mark by default, so the expected text has none.
  expect(new TextDecoder("utf-16le").decode(bytes)).toBe(text);
});
