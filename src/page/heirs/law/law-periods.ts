import { parseDay } from "../../base/era-dates";
import type { Day } from "../../persons/model";
import { WHOLE } from "./fractions";
import type { PeriodKey, ShareFraction } from "./types";

/** The first and the last day of the old civil code. Older inheritances are worked out by it too. */
export const OLD_CIVIL_CODE_START = 18980716;
export const OLD_CIVIL_CODE_END = 19470502;

/** "current" for a text that is no date. */
export function lawPeriodAt(dateText: string): PeriodKey {
  return lawPeriodOn(parseDay(dateText)) || "current";
}

/** Empty for an unknown day. */
export function lawPeriodOn(day: Day): PeriodKey | "" {
  if (!Number.isFinite(day)) return "";
  if (day <= OLD_CIVIL_CODE_END) return "old_civil_code";
  if (day <= 19471231) return "emergency_law";
  return day <= 19801231 ? "postwar_1948_1980" : "current";
}

/** The period of which the editor tells the user: none since 1981, nor for a text that is no date. */
export function olderLawPeriodAt(dateText: string): Exclude<PeriodKey, "current"> | "" {
  const period = lawPeriodAt(dateText);
  return period === "current" ? "" : period;
}

/** Before the old civil code custom decided: the result stands, with a notice. */
export function isBeforeOldCivilCode(day: Day): boolean {
  return day < OLD_CIVIL_CODE_START;
}

/** Until then the share of a co-heir who renounced went to all others in proportion, and nobody was presumed to have died together. */
export function isBeforeInheritanceReformOf1962(day: Day): boolean {
  return day < 19620701;
}

/** Non-marital children take half of what the others take. */
export function isHalfShareDay(day: Day): boolean {
  return day <= 20130904;
}

/** The half share was in the code but unconstitutional, so the equal share is named beside it. */
export function isDisputedHalfShareDay(day: Day): boolean {
  return day >= 20010701 && day <= 20130904;
}

/**
 * What the spouse takes and what is left for the blood relatives, by the rank that inherits; 0: nobody but the spouse. The
 * old civil code knows no such portions.
 */
export function portionsUnder(
  period: PeriodKey,
  rank: 0 | 1 | 2 | 3,
): { readonly spouse: ShareFraction; readonly blood: ShareFraction } {
  const isOlder = period === "emergency_law" || period === "postwar_1948_1980";
  const spouse = (isOlder ? SPOUSE_UNTIL_1980 : SPOUSE_SINCE_1981)[rank];
  return { spouse, blood: rank === 0 ? spouse : { n: spouse.d - spouse.n, d: spouse.d } };
}

type Portions = readonly [ShareFraction, ShareFraction, ShareFraction, ShareFraction];

const SPOUSE_UNTIL_1980: Portions = [WHOLE, { n: 1n, d: 3n }, { n: 1n, d: 2n }, { n: 2n, d: 3n }];
const SPOUSE_SINCE_1981: Portions = [WHOLE, { n: 1n, d: 2n }, { n: 2n, d: 3n }, { n: 3n, d: 4n }];
