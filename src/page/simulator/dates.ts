import { ERAS, parseJapaneseDateText } from "../base/era-dates";
import { clamp } from "../base/numbers";
import { OLD_CIVIL_CODE_START } from "../heirs/law/law-periods";
import type { Day } from "../persons/model";

/** "1962-07-01"; empty where there is no date. Texts compare as their days do. */
export type IsoDate = string;

export interface DateBounds {
  readonly first: IsoDate;
  readonly last: IsoDate;
}

export type EraKey = (typeof ERAS)[number]["key"];

export interface SimulatorEra extends DateBounds {
  readonly key: EraKey;
  readonly name: string;
  /** The Gregorian year of year 1. */
  readonly firstYear: number;
  readonly lastYearNumber: number;
}

const MEIJI_START: IsoDate = "1868-01-01";

/** An era ends on the day before the next one. Up to 慶応 it has whole calendar years, so that neighbours share one. */
const SIMULATOR_ERAS: readonly SimulatorEra[] = ERAS.map((era, place) => {
  const next = ERAS[place + 1]?.firstDay;
  const isWhole = next === undefined || next <= MEIJI_START;
  const lastYear = era.firstYear + era.lastYearNumber - 1;
  return { ...era, first: era.firstDay, last: isWhole ? isoDate(lastYear, 12, 31) : dayBefore(next) };
});

/** No date of a person lies before it. */
export const FIRST_PERSON_DATE: IsoDate = SIMULATOR_ERAS[0]!.first;

/** The first day on which an inheritance can start here. */
export const FIRST_START_DATE: IsoDate = String(OLD_CIVIL_CODE_START).replace(/(..)(..)$/, "-$1-$2");

/** The day as the rules of heirs count it. */
export function dayOf(date: IsoDate): Day {
  return date === "" ? Infinity : Number(date.replaceAll("-", ""));
}

export function localDate(date: Date): IsoDate {
  return isoDate(date.getFullYear(), date.getMonth() + 1, date.getDate());
}

export function limited(date: IsoDate, { first, last }: DateBounds): IsoDate {
  if (date < first) return first;
  return date > last ? last : date;
}

/**
 * "昭和64年1月7日", with 元 for year 1. `era` decides while it has the year, whatever the day; without it the date does.
 */
export function formatWareki(date: IsoDate, era?: EraKey | ""): string {
  if (date === "") return "";
  const [year, month, day] = partsOf(date);
  const yearIn = ({ firstYear }: SimulatorEra) => year - firstYear + 1;
  const has = (known: SimulatorEra) => yearIn(known) >= 1 && yearIn(known) <= known.lastYearNumber;
  const found =
    SIMULATOR_ERAS.find((known) => known.key === era && has(known)) ??
    SIMULATOR_ERAS.findLast(({ first, last }) => first <= date && date <= last);
  if (found === undefined) return `${year}年${month}月${day}日`;
  const number = yearIn(found);
  return `${found.name}${number === 1 ? "元" : number}年${month}月${day}日`;
}

/** A Gregorian date or one of an era; both fields are empty for everything else. Only a date of an era has its key. */
export function parseWareki(text: string): { readonly date: IsoDate; readonly era: EraKey | "" } {
  const western = /^(\d{4})[-/.年](\d{1,2})[-/.月](\d{1,2})日?$/.exec(text.replace(/\s/g, ""));
  if (western !== null) {
    const [year, month, day] = western.slice(1).map(Number) as [number, number, number];
    const isReal = month >= 1 && month <= 12 && day >= 1 && day <= daysIn(year, month);
    return { date: isReal ? isoDate(year, month, day) : "", era: "" };
  }
  const { gregorian, era: name, year } = parseJapaneseDateText(text);
  const era = SIMULATOR_ERAS.find((known) => known.name === name);
  if (gregorian === null || era === undefined || Number(year) > era.lastYearNumber) return { date: "", era: "" };
  return { date: localDate(gregorian), era: era.key };
}

export type DatePart = "era" | "year" | "month" | "day";

/** A date that the user puts together from four lists. */
export interface DatePick {
  readonly date: IsoDate;
  /** In which era the date shows; empty: in the first that has it. */
  readonly era: EraKey | "";
  /** What he chose since he last chose an era. */
  readonly chosen: readonly DatePart[];
}

export const NO_DATE: DatePick = { date: "", era: "", chosen: [] };

export function pickOf(date: IsoDate, era: EraKey | "" = ""): DatePick {
  return date === "" ? NO_DATE : { date, era, chosen: ["era", "year", "month", "day"] };
}

interface NumberList {
  readonly first: number;
  readonly last: number;
  readonly value: number;
}

/** What the four lists offer and show. Without a date only the eras are there. */
export interface DateLists {
  readonly eras: readonly SimulatorEra[];
  readonly shown?: { readonly era: SimulatorEra } & Readonly<Record<Exclude<DatePart, "era">, NumberList>>;
}

/** Only dates within the bounds are offered. A date outside them does not show. */
export function dateLists(bounds: DateBounds, { date, era: key }: DatePick): DateLists {
  const eras = erasWithin(bounds);
  const has = ({ first, last }: SimulatorEra) => first <= date && date <= last;
  const era = eras.find((known) => known.key === key && has(known)) ?? eras.find(has);
  return era === undefined ? { eras } : { eras, shown: { era, ...listsIn(era, ...partsOf(date)) } };
}

/** After a choice in one of the lists. An era begins with its first day; the other lists keep what is still offered. */
export function choosePart(bounds: DateBounds, pick: DatePick, part: DatePart, value: string): DatePick {
  const { eras, shown } = dateLists(bounds, pick);
  if (part === "era") {
    const era = eras.find(({ key }) => key === value);
    return era === undefined ? NO_DATE : { date: era.first, era: era.key, chosen: ["era"] };
  }
  if (shown === undefined) return pick;
  const { era, year, month, day } = shown;
  const numbers = { year: year.value, month: month.value, day: day.value, [part]: Number(value) || 0 };
  const lists = listsIn(era, numbers.year + era.firstYear - 1, numbers.month, numbers.day);
  return {
    date: isoDate(lists.year.value + era.firstYear - 1, lists.month.value, lists.day.value),
    era: era.key,
    chosen: pick.chosen.includes(part) ? pick.chosen : [...pick.chosen, part],
  };
}

/** Whether the user chose the whole date. Where a list offers one thing alone, there is nothing to choose. */
export function isWholeDate(bounds: DateBounds, pick: DatePick): boolean {
  const { shown } = dateLists(bounds, pick);
  const isSettled = (part: Exclude<DatePart, "era">) =>
    pick.chosen.includes(part) || shown?.[part].first === shown?.[part].last;
  return pick.date !== "" && isSettled("year") && isSettled("month") && isSettled("day");
}

/** The eras as far as they lie within the bounds. */
function erasWithin({ first, last }: DateBounds): readonly SimulatorEra[] {
  return SIMULATOR_ERAS.map((era) => ({
    ...era,
    first: era.first < first ? first : era.first,
    last: era.last > last ? last : era.last,
  })).filter((era) => era.first <= era.last);
}

/** Each list within what the one before it leaves open. The year is Gregorian here and counts in the era in its list. */
function listsIn(era: SimulatorEra, wantedYear: number, wantedMonth: number, wantedDay: number) {
  const [firstYear, firstMonth, firstDay] = partsOf(era.first);
  const [lastYear, lastMonth, lastDay] = partsOf(era.last);
  const list = (first: number, last: number, wanted: number): NumberList => ({
    first,
    last,
    value: clamp(wanted, first, last),
  });
  const year = list(firstYear - era.firstYear + 1, lastYear - era.firstYear + 1, wantedYear - era.firstYear + 1);
  const inYear = year.value + era.firstYear - 1;
  const month = list(inYear === firstYear ? firstMonth : 1, inYear === lastYear ? lastMonth : 12, wantedMonth);
  const isFirst = inYear === firstYear && month.value === firstMonth;
  const isLast = inYear === lastYear && month.value === lastMonth;
  const day = list(isFirst ? firstDay : 1, isLast ? lastDay : daysIn(inYear, month.value), wantedDay);
  return { year, month, day };
}

function daysIn(year: number, month: number): number {
  return new Date(Date.UTC(year, month, 0)).getUTCDate();
}

function dayBefore(date: IsoDate): IsoDate {
  return new Date(Date.parse(date) - 86_400_000).toISOString().slice(0, 10);
}

function partsOf(date: IsoDate): [year: number, month: number, day: number] {
  return date.split("-").map(Number) as [number, number, number];
}

function isoDate(year: number, month: number, day: number): IsoDate {
  const digits = (number: number, length: number) => String(number).padStart(length, "0");
  return `${digits(year, 4)}-${digits(month, 2)}-${digits(day, 2)}`;
}
