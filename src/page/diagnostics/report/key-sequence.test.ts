/*
 * Feeds key codes one by one through afterKey, without a keyboard or a page, and looks at the
 * final progress.
 */
import { expect, test } from "vitest";
import { afterKey, FIELD_TEST_COMMAND, isComplete, NOTHING_PRESSED } from "./key-sequence";

/**
 * The default only satisfies the type, as the sequence is never empty.
 */
const [first = "", ...others] = FIELD_TEST_COMMAND;

test.each<[string, readonly string[], boolean]>([
  ["all keys", [first, ...others], true],
  ["the first one too often", [first, first, ...others], true],
  ["another key between", [first, "ShiftLeft", ...others], false],
  ["one missing", others, false],
  ["begun again after a mistake", [first, others[0]!, first, ...others], true],
  ["a key more", [first, ...others, first], false],
])("the sequence with %s", (_, codes, expected) => {
  // Keys come exactly 2500 ms apart, the longest pause still allowed.
  const progress = codes.reduce((before, code, index) => afterKey(before, code, index * 2500), NOTHING_PRESSED);
  expect(isComplete(progress)).toBe(expected);
});

test("a longer pause begins anew", () => {
  const codes = [first, ...others];
  // The sixth key comes at 2505 after the fifth at 4, a pause of 2501.
  const times = codes.map((_, index) => index + (index > 4 ? 2500 : 0));
  const progress = codes.reduce((before, code, index) => afterKey(before, code, times[index]!), NOTHING_PRESSED);
  expect(isComplete(progress)).toBe(false);
});
