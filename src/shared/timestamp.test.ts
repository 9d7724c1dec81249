/*
 * Checks that one-digit parts are padded; month 0 is January.
 */
import { expect, test } from "vitest";
import { getSafeTimestamp } from "./timestamp";

test("every part has its whole width", () => {
  expect(getSafeTimestamp(new Date(2026, 0, 31, 9, 30, 5))).toBe("20260131_093005");
});
