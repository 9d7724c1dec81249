/*
 * Runs the functions that prepare texts for the person index against one table. Each row holds a
 * title, a result already computed while the table is built, and the text expected.
 */
import { expect, test } from "vitest";
import {
  normalizePersonIndexCaseIdInput,
  sanitizeFiscalYear,
  sanitizeGroupName,
  sanitizeProgress,
  trimIndexText,
} from "./person-index";

// The long case ID shows why the cut comes after normalizing: 70 signs become 140 characters, and
// the limit of 120 leaves 60 pairs.
test.each([
  ["trimmed, then cut", trimIndexText("\u3000 abc\0def ", 4), "abcd"],
  ["no blank where it was cut", trimIndexText("ab cd", 3), "ab"],
  ["nothing", trimIndexText(null), ""],
  ["a number", trimIndexText(2001), "2001"],
  ["something else", trimIndexText({ toString: 1 }), ""],
  ["a case ID in full-width digits", normalizePersonIndexCaseIdInput("２００１\u3000"), "2001"],
  ["a long case ID", normalizePersonIndexCaseIdInput("㍻".repeat(70)), "平成".repeat(60)],
  ["a year in full-width digits", sanitizeFiscalYear(" ２０２４ "), "2024"],
  ["a year with a word", sanitizeFiscalYear("2024年"), ""],
  ["a short year", sanitizeFiscalYear("24"), ""],
  ["a long year", sanitizeFiscalYear("20245"), ""],
  ["a group name", sanitizeGroupName(" 相続".repeat(9)), " 相続".repeat(9).trim().slice(0, 20)],
  ["a progress word", sanitizeProgress("家庭裁判所の審判を待っている"), "家庭裁判所の審判を待"],
])("%s", (_, result, expected) => {
  expect(result).toBe(expected);
});
