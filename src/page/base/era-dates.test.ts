/*
 * Pins how Japanese era dates are read, from free text to parts, a Gregorian `Date` and the
 * sortable number of `parseDay`, and how ages are counted from them. Text that is no real date
 * must give `Infinity` or null instead of throwing, while the parts that could be read stay
 * available.
 */
import { describe, expect, test } from "vitest";
import {
  ageTexts,
  calcFullYears,
  createGregorianDateFromJapaneseParts,
  dateState,
  japaneseEraToGregorian,
  normalizeDateNumberPart,
  parseDay,
  parseJapaneseDateText,
} from "./era-dates";

describe("a date text", () => {
  test.each([
    "昭和33年4月1日",
    "昭和３３年４月１日",
    "昭和 33 年　4 月 1 日",
    "昭和033年04月01日",
    "昭和33.4.1",
    "昭和33/4/1",
    "昭和33-4-1",
    "昭和33．4．1",
    "昭和33ー4ー1",
    "昭和33年4/1",
    "昭和33年4月1",
  ])("is read whatever its spelling: %s", (text) => {
    expect(parseJapaneseDateText(text)).toMatchObject({ isValid: true, normalized: "昭和33年4月1日" });
    expect(parseDay(text)).toBe(19580401);
  });

  // The year is the era's first year plus the number minus 1, so 昭和70年 is 1926 + 70 - 1 = 1995.
  // The first and last days of an era are not checked, which is why 昭和64年1月8日 is valid too.
  test.each([
    ["明治31年7月16日", 18980716],
    ["令和元年5月1日", 20190501],
    ["平成4年2月29日", 19920229],
    ["昭和64年1月8日", 19890108],
    ["平成元年1月1日", 19890101],
    ["昭和70年1月1日", 19950101],
    ["令和100年1月1日", 21180101],
    ["文化1年1月1日", 18040101],
  ])("%s is the day %i", (text, day) => {
    expect(parseDay(text)).toBe(day);
  });

  // The flag says only that month and day have digits, not that they are possible. Separators are
  // optional, so in 昭和50年12日 the 12 is taken as the month, and in 昭和501月2日 the year takes all of
  // 501.
  test.each([
    ["昭和50年2月30日", ["昭和", "50", "2", "30"], true],
    ["平成5年2月29日", ["平成", "5", "2", "29"], true],
    ["昭和50年13月1日", ["昭和", "50", "13", "1"], true],
    ["昭和0年1月1日", ["昭和", "0", "1", "1"], true],
    ["昭和50年0月1日", ["昭和", "50", "0", "1"], true],
    ["昭和50年", ["昭和", "50", "", ""], false],
    ["昭和50年12日", ["昭和", "50", "12", ""], false],
    ["昭和501月2日", ["昭和", "501", "", "2"], false],
    ["昭和", ["", "", "", ""], false],
    ["S50.1.1", ["", "", "", ""], false],
    ["昭和50年1月2日生", ["", "", "", ""], false],
  ])("%s is no real date, yet its parts are known", (text, parts, isComplete) => {
    const { era, year, month, day, ...rest } = parseJapaneseDateText(text);
    expect([era, year, month, day]).toEqual(parts);
    expect(rest).toEqual({ hasAny: true, isComplete, isValid: false, gregorian: null, normalized: "" });
    expect(parseDay(text)).toBe(Infinity);
    expect(dateState(text)).toBe("unreadable");
  });

  test.each([undefined, null, "", " 　", 0, false])("%j is no text", (value) => {
    expect(parseJapaneseDateText(value).hasAny).toBe(false);
    expect(parseDay(value)).toBe(Infinity);
    expect(dateState(value)).toBe("none");
  });

  // The first text would be slow if the pattern could split its digits among year, month and day.
  // In the second, 400 nines overflow to `Infinity`, which makes an invalid `Date`.
  test("with an endless number is refused at once", () => {
    expect(parseJapaneseDateText(`昭和${"1".repeat(100_000)}生`).isValid).toBe(false);
    expect(parseDay(`昭和${"9".repeat(400)}年1月1日`)).toBe(Infinity);
  });
});

test("parts of a date convert only when they are numbers above zero", () => {
  expect(japaneseEraToGregorian("令和", "元")).toBe(2019);
  expect(japaneseEraToGregorian("昭和", "３３")).toBe(1958);
  expect(japaneseEraToGregorian("昭和", 33)).toBe(1958);
  for (const year of ["", "0", "-1", "x", undefined]) expect(japaneseEraToGregorian("昭和", year)).toBeNull();
  expect(japaneseEraToGregorian("西暦", 33)).toBeNull();
  expect(createGregorianDateFromJapaneseParts("昭和", "33", "4", "1")).toEqual(new Date(1958, 3, 1));
  expect(createGregorianDateFromJapaneseParts("昭和", "33", "", "1")).toBeNull();
  // 元 has no digits and becomes empty here; `parseJapaneseDateText` turns it into 1 before it gets
  // this far.
  expect(["007", "00", "1a2", "１２", "元"].map(normalizeDateNumberPart)).toEqual(["7", "0", "12", "12", ""]);
});

test.each([
  ["the day before the birthday", "1958-04-02", "2000-04-01", 41],
  ["the birthday", "1958-04-02", "2000-04-02", 42],
  ["born on 29 February, 28 February of a common year", "2000-02-29", "2001-02-28", 0],
  ["born on 29 February, 1 March of a common year", "2000-02-29", "2001-03-01", 1],
  ["the same day", "2000-02-29", "2000-02-29", 0],
  ["an earlier day", "2000-02-29", "2000-02-28", null],
])("full years: %s", (_, from, to, years) => {
  // The time makes the text local midnight. A date alone would be read as UTC and could fall on
  // the day before in local time.
  expect(calcFullYears(new Date(`${from}T00:00`), new Date(`${to}T00:00`))).toBe(years);
});

// Today is 31 December 2000, as months count from 0. Death on 31 March 1989 is one day short of a
// birthday, so 31 becomes 30. A death before the birth leaves its label without a number.
test.each([
  ["昭和33年4月1日", "", "現在年齢：42歳", "享年："],
  ["昭和33年4月1日", "平成元年3月31日", "現在年齢：42歳", "享年：30歳"],
  ["", "平成元年3月31日", "現在年齢：", "享年："],
  ["昭和33年4月1日", "昭和30年4月1日", "現在年齢：42歳", "享年："],
])("ages of a person born %j and dead %j", (birth, death, currentAge, ageAtDeath) => {
  expect(ageTexts(birth, death, new Date(2000, 11, 31))).toEqual({ currentAge, ageAtDeath });
});
