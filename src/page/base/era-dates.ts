/** What date functions accept: absent values, zero and false count as no text. */
export type DateInput = string | number | boolean | null | undefined;

export interface Era {
  readonly key: string;
  readonly name: string;
  /** "2019-05-01". Up to 明治 it is the first day of the year. */
  readonly firstDay: string;
  /** Year 1 is this Gregorian year, whatever the day. */
  readonly firstYear: number;
  /** The highest year number that the input fields offer; dates beyond it are valid all the same. */
  readonly lastYearNumber: number;
}

/** A new era ends the one before it, whose last year number is known then. */
export const ERAS = [
  { key: "bunka", name: "文化", firstDay: "1804-01-01", firstYear: 1804, lastYearNumber: 15 },
  { key: "bunsei", name: "文政", firstDay: "1818-01-01", firstYear: 1818, lastYearNumber: 13 },
  { key: "tempo", name: "天保", firstDay: "1830-01-01", firstYear: 1830, lastYearNumber: 15 },
  { key: "koka", name: "弘化", firstDay: "1844-01-01", firstYear: 1844, lastYearNumber: 5 },
  { key: "kaei", name: "嘉永", firstDay: "1848-01-01", firstYear: 1848, lastYearNumber: 7 },
  { key: "ansei", name: "安政", firstDay: "1854-01-01", firstYear: 1854, lastYearNumber: 7 },
  { key: "manen", name: "万延", firstDay: "1860-01-01", firstYear: 1860, lastYearNumber: 2 },
  { key: "bunkyu", name: "文久", firstDay: "1861-01-01", firstYear: 1861, lastYearNumber: 4 },
  { key: "genji", name: "元治", firstDay: "1864-01-01", firstYear: 1864, lastYearNumber: 2 },
  { key: "keio", name: "慶応", firstDay: "1865-01-01", firstYear: 1865, lastYearNumber: 4 },
  { key: "meiji", name: "明治", firstDay: "1868-01-01", firstYear: 1868, lastYearNumber: 45 },
  { key: "taisho", name: "大正", firstDay: "1912-07-30", firstYear: 1912, lastYearNumber: 15 },
  { key: "showa", name: "昭和", firstDay: "1926-12-25", firstYear: 1926, lastYearNumber: 64 },
  { key: "heisei", name: "平成", firstDay: "1989-01-08", firstYear: 1989, lastYearNumber: 31 },
  { key: "reiwa", name: "令和", firstDay: "2019-05-01", firstYear: 2019, lastYearNumber: 99 },
] as const satisfies readonly Era[];

export interface ParsedJapaneseDate {
  readonly era: string;
  /** Digits without leading zeros, also when the date is no real one. */
  readonly year: string;
  readonly month: string;
  readonly day: string;
  /** There is a text, be it a date or not. */
  readonly hasAny: boolean;
  readonly isComplete: boolean;
  readonly isValid: boolean;
  /** Local midnight. */
  readonly gregorian: Date | null;
  /** The date as it is stored, "昭和33年4月1日"; empty unless valid. */
  readonly normalized: string;
}

const NO_DATE: ParsedJapaneseDate = {
  era: "",
  year: "",
  month: "",
  day: "",
  hasAny: false,
  isComplete: false,
  isValid: false,
  gregorian: null,
  normalized: "",
};

/** Every run takes all its digits; the look-ahead keeps long ones from being tried in pieces. */
const DATE_SHAPE = new RegExp(
  `^(${ERAS.map((era) => era.name).join("|")})(元|\\d+(?!\\d))[年./-]?(\\d*)(?!\\d)[月./-]?(\\d*)(?!\\d)日?$`,
);

export function parseJapaneseDateText(value: DateInput): ParsedJapaneseDate {
  const text = normalizeJapaneseDateText(value);
  if (text === "") return NO_DATE;
  const shape = DATE_SHAPE.exec(text);
  if (shape === null) return { ...NO_DATE, hasAny: true };

  const [, era = "", yearText = "", monthText, dayText] = shape;
  const year = yearText === "元" ? "1" : normalizeDateNumberPart(yearText);
  const month = normalizeDateNumberPart(monthText);
  const day = normalizeDateNumberPart(dayText);
  const gregorian = createGregorianDateFromJapaneseParts(era, year, month, day);
  return {
    era,
    year,
    month,
    day,
    hasAny: true,
    isComplete: month !== "" && day !== "",
    isValid: gregorian !== null,
    gregorian,
    normalized: gregorian === null ? "" : `${era}${year}年${month}月${day}日`,
  };
}

const sortValues = new Map<string, number>();
const MAX_REMEMBERED_TEXTS = 20_000;

/** The Gregorian date as the number YYYYMMDD; +Infinity for everything that is no real date. */
export function parseDay(value: DateInput): number {
  const text = textOf(value);
  let sortValue = sortValues.get(text);
  if (sortValue === undefined) {
    const date = parseJapaneseDateText(text).gregorian;
    sortValue = date ? date.getFullYear() * 10000 + (date.getMonth() + 1) * 100 + date.getDate() : Infinity;
    if (sortValues.size >= MAX_REMEMBERED_TEXTS) sortValues.clear();
    sortValues.set(text, sortValue);
  }
  return sortValue;
}

/**
 * Between which such days a date lies: an incomplete one leaves its year open, an unreadable one everything. +Infinity without
 * one.
 */
export function possibleDays(value: DateInput): { readonly first: number; readonly last: number } {
  const day = parseDay(value);
  if (day !== Infinity || dateState(value) === "none") return { first: day, last: day };
  const { era, year } = parseJapaneseDateText(value);
  const known = japaneseEraToGregorian(era, year);
  return known === null ? { first: 0, last: Infinity } : { first: known * 10000, last: known * 10000 + 1231 };
}

export function dateState(value: DateInput): "none" | "valid" | "unreadable" {
  const date = parseJapaneseDateText(value);
  if (date.isValid) return "valid";
  return date.hasAny ? "unreadable" : "none";
}

export function japaneseEraToGregorian(era: string, year: DateInput): number | null {
  const firstYear = ERAS.find((known) => known.name === era)?.firstYear;
  const number = year === "元" ? 1 : positiveNumber(year);
  return firstYear === undefined || number === null ? null : firstYear + number - 1;
}

/** Null unless the parts are a real calendar date. No era ends: 昭和70年 is 1995. */
export function createGregorianDateFromJapaneseParts(
  era: string,
  year: DateInput,
  month: DateInput,
  day: DateInput,
): Date | null {
  const fullYear = japaneseEraToGregorian(era, year);
  const monthNumber = positiveNumber(month);
  const dayNumber = positiveNumber(day);
  if (fullYear === null || monthNumber === null || dayNumber === null) return null;
  const date = new Date(fullYear, monthNumber - 1, dayNumber);
  const isReal = date.getFullYear() === fullYear && date.getMonth() === monthNumber - 1 && date.getDate() === dayNumber;
  return isReal ? date : null;
}

/** Full-width digits become ASCII digits. */
export function normalizeJapaneseDigits(value: DateInput): string {
  return textOf(value).replace(/[０-９]/g, (digit) => String.fromCharCode(digit.charCodeAt(0) - 0xfee0));
}

/** Digits and separators in ASCII, no white space. */
function normalizeJapaneseDateText(value: DateInput): string {
  return normalizeJapaneseDigits(value)
    .replace(/\s+/g, "")
    .replace(/[．。]/g, ".")
    .replace(/／/g, "/")
    .replace(/[―ー－‐]/g, "-");
}

/** The digits of a text as one number without leading zeros; empty without digits. */
export function normalizeDateNumberPart(value: DateInput): string {
  return normalizeJapaneseDigits(value)
    .replace(/\D+/g, "")
    .replace(/^0+(?=\d)/, "");
}

/** Completed years; null when `to` lies before `from`. Who was born on 29 February turns older on 1 March in common years. */
export function calcFullYears(from: Date, to: Date): number | null {
  const dayOfYear = (date: Date) => date.getMonth() * 100 + date.getDate();
  const years = to.getFullYear() - from.getFullYear() - (dayOfYear(to) < dayOfYear(from) ? 1 : 0);
  return years < 0 ? null : years;
}

/** The two age labels beside the dates of birth and death. The present age is given for the dead too. */
export function ageTexts(
  birth: DateInput,
  death: DateInput,
  today: Date,
): { readonly currentAge: string; readonly ageAtDeath: string } {
  const born = parseJapaneseDateText(birth).gregorian;
  const died = parseJapaneseDateText(death).gregorian;
  const age = (day: Date | null) => {
    const years = born && day ? calcFullYears(born, day) : null;
    return years === null ? "" : `${years}歳`;
  };
  return { currentAge: `現在年齢：${age(today)}`, ageAtDeath: `享年：${age(died)}` };
}

function textOf(value: DateInput): string {
  return value ? String(value) : "";
}

function positiveNumber(value: DateInput): number | null {
  const text = normalizeJapaneseDigits(value).trim();
  return /^\d+$/.test(text) && Number(text) > 0 ? Number(text) : null;
}
