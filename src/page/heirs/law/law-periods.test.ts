/*
 * Pins the days on which the law of inheritance changes and the portions each period gives. Days
 * are numbers in the form YYYYMMDD, so plain comparison orders them, and Infinity stands for an
 * unknown day.
 */
import { expect, test } from "vitest";
import {
  isBeforeOldCivilCode,
  isDisputedHalfShareDay,
  isHalfShareDay,
  lawPeriodAt,
  lawPeriodOn,
  olderLawPeriodAt,
  portionsUnder,
} from "./law-periods";

// From 昭和22年5月2日 to 昭和56年1月1日 the dates stand on both sides of each change. The last text names no
// day, so it falls back to "current" although 1945 lies under the old code.
test.each([
  ["明治1年1月1日", "old_civil_code", "old_civil_code"],
  ["昭和22年5月2日", "old_civil_code", "old_civil_code"],
  ["昭和22年5月3日", "emergency_law", "emergency_law"],
  ["昭和22年12月31日", "emergency_law", "emergency_law"],
  ["昭和23年1月1日", "postwar_1948_1980", "postwar_1948_1980"],
  ["昭和55年12月31日", "postwar_1948_1980", "postwar_1948_1980"],
  ["昭和56年1月1日", "current", ""],
  ["昭和20年1月", "current", ""],
])("%s: %s, and the editor speaks of %j", (date, period, legacy) => {
  expect(lawPeriodAt(date)).toBe(period);
  expect(olderLawPeriodAt(date)).toBe(legacy);
});

// Infinity passes the lower bound of the disputed span; the upper bound is what turns it away.
test("an unknown day lies in no period and before or after nothing", () => {
  expect(lawPeriodOn(Infinity)).toBe("");
  const tests = [isBeforeOldCivilCode, isHalfShareDay, isDisputedHalfShareDay];
  expect(tests.map((is) => is(Infinity))).toEqual([false, false, false]);
});

test.each([
  [18980715, true, true, false],
  [18980716, false, true, false],
  [20010630, false, true, false],
  [20010701, false, true, true],
  [20130904, false, true, true],
  [20130905, false, false, false],
])("%d: before the old code %s, non-marital children take half %s, disputed %s", (day, isOlder, isHalf, isDisputed) => {
  expect(isBeforeOldCivilCode(day)).toBe(isOlder);
  expect(isHalfShareDay(day)).toBe(isHalf);
  expect(isDisputedHalfShareDay(day)).toBe(isDisputed);
});

// Blood relatives get what the spouse leaves: 1/3 leaves (3 - 1)/3 = 2/3. At rank 0 both sides
// hold the whole, so there the two do not add up to 1.
test.each([
  ["emergency_law", ["1/1 1/1", "1/3 2/3", "1/2 1/2", "2/3 1/3"]],
  ["postwar_1948_1980", ["1/1 1/1", "1/3 2/3", "1/2 1/2", "2/3 1/3"]],
  ["current", ["1/1 1/1", "1/2 1/2", "2/3 1/3", "3/4 1/4"]],
] as const)("%s: spouse and blood relatives at ranks 0 to 3", (period, expected) => {
  const portions = ([0, 1, 2, 3] as const).map((rank) => portionsUnder(period, rank));
  expect(portions.map(({ spouse, blood }) => `${spouse.n}/${spouse.d} ${blood.n}/${blood.d}`)).toEqual(expected);
});
