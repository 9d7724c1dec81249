/*
 * Pins the edges of the date functions: the days on which the law changes, era names in
 * neighbouring eras, text that is no real date, and the four lists from which a date is chosen.
 * Most cases sit on the first or last day of a range, where an error of one would show.
 */
import { expect, test } from "vitest";
import { choosePart, type DatePart, dateLists, formatWareki, isWholeDate, NO_DATE, parseWareki, pickOf } from "./dates";
import { lawForStartDate } from "./laws";

test.each([
  ["1898-07-15", undefined, "old", "1898-07-16"],
  ["1947-05-02", "old", "emergency", "1947-05-03"],
  ["1947-12-31", "emergency", "pre1962", "1948-01-01"],
  ["1962-06-30", "pre1962", "post1962", "1962-07-01"],
  ["1980-12-31", "post1962", "post1981", "1981-01-01"],
  ["2013-09-04", "post1981", "current", "2013-09-05"],
])("%s is the last day of %s; then comes %s", (last, before, after, first) => {
  expect([lawForStartDate(last), lawForStartDate(first)]).toEqual([before, after]);
});

// A given era wins while it has the year, even after its last day: 1912-08-01 stays 明治45. There is
// no 明治46, so 1913 falls to 大正2. Without an era the latest one holding the day is taken.
test.each([
  ["1989-01-07", "", "昭和64年1月7日"],
  ["1989-01-08", "", "平成元年1月8日"],
  ["1912-07-30", "", "大正元年7月30日"],
  ["1912-08-01", "meiji", "明治45年8月1日"],
  ["1868-01-01", "", "明治元年1月1日"],
  ["1830-03-01", "", "天保元年3月1日"],
  ["1830-03-01", "bunsei", "文政13年3月1日"],
  ["1913-01-01", "meiji", "大正2年1月1日"],
  ["", "", ""],
] as const)("%s %s is %s", (date, era, text) => {
  expect(formatWareki(date, era)).toBe(text);
});

test.each([
  ["令和元年5月1日", "2019-05-01", "reiwa"],
  [" 令和 1年5月1日", "2019-05-01", "reiwa"],
  ["2019/5/1", "2019-05-01", ""],
  ["文化15年1月2日", "1818-01-02", "bunka"],
  ["明治46年1月1日", "", ""],
  ["平成2年2月29日", "", ""],
  ["2023-02-29", "", ""],
])("%s reads as %s", (text, date, era) => {
  expect(parseWareki(text)).toEqual({ date, era });
});

/**
 * Fixed bounds keep the offered ranges independent of the day on which the tests run.
 */
const BOUNDS = { first: "1898-07-16", last: "2025-03-05" };

test.each([
  [BOUNDS, "1898-07-16", "meiji 31–45 7–12 16–31"],
  [BOUNDS, "1912-07-29", "meiji 31–45 1–7 1–29"],
  [BOUNDS, "1989-01-07", "showa 1–64 1–1 1–7"],
  [BOUNDS, "2025-03-01", "reiwa 1–7 1–3 1–5"],
  [{ first: "1865-05-05", last: "2025-03-05" }, "1868-03-03", "keio 1–4 1–12 1–31"],
])("within %o the lists of %s offer %s", (bounds, date, expected) => {
  // 明治 ends on 1912-07-29, so in its year 45 the months stop at 7 and the days at 29.
  const { era, year, month, day } = dateLists(bounds, pickOf(date)).shown!;
  const ranges = [year, month, day].map(({ first, last }) => `${first}–${last}`);
  expect([era.key, ...ranges].join(" ")).toBe(expected);
});

// In the second case 昭和30 is 1926 + 30 - 1 = 1955; the day 25 is left from the era's first day and
// so is not yet chosen.
test.each([
  ["an era alone is no date", "era=showa", "1926-12-25", false],
  ["a list that was not touched counts as not chosen", "era=showa year=30 month=5", "1955-05-25", false],
  ["every list was chosen", "era=showa year=30 month=5 day=6", "1955-05-06", true],
  ["where only January is offered, it need not be chosen", "era=showa year=64 day=5", "1989-01-05", true],
  ["a day that the month lacks becomes its last", "era=heisei year=2 month=1 day=31 month=2", "1990-02-28", true],
  ["another era begins anew", "era=heisei year=2 month=1 day=31 era=meiji", "1898-07-16", false],
  ["without an era there is no date", "era=heisei year=2 month=1 day=31 era=", "", false],
])("%s", (_, choices, date, isWhole) => {
  // The choices are applied from left to right, each to the pick before it. "era=" passes an empty
  // value, which matches no era and clears the date.
  const pick = choices.split(" ").reduce((known, choice) => {
    const [part, value] = choice.split("=") as [DatePart, string];
    return choosePart(BOUNDS, known, part, value);
  }, NO_DATE);
  expect([pick.date, isWholeDate(BOUNDS, pick)]).toEqual([date, isWhole]);
});
