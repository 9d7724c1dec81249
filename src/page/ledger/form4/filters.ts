import { compareJapanese } from "../../base/japanese-order";
import type { Form4Row } from "./rows";

export const FILTER_COLUMNS = { name: "氏名", age: "年齢", address: "住所", honseki: "本籍" } as const;
export type Column = keyof typeof FILTER_COLUMNS;

/** What the user sees of the list. */
export interface Form4Choice {
  readonly sort?: { readonly column: Column; readonly ascending: boolean };
  /** By column, the shown values that pass. An empty set lets no row pass. */
  readonly filters: Partial<Readonly<Record<Column, ReadonlySet<string>>>>;
}

/** What a cell shows; "－" for nothing. */
export function shownValue(row: Form4Row, column: Column): string {
  if (column === "age") return row.age === undefined ? "－" : `${row.age}歳`;
  return row[column] || "－";
}

/** The rows that pass every filter, in the wanted order. Who has no age comes last either way. */
export function chosenRows(rows: readonly Form4Row[], { sort, filters }: Form4Choice): readonly Form4Row[] {
  const columns = Object.entries(filters) as [Column, ReadonlySet<string>][];
  const passing = rows.filter((row) => columns.every(([column, values]) => values.has(shownValue(row, column))));
  if (sort === undefined) return passing;
  const direction = sort.ascending ? 1 : -1;
  return passing.toSorted((a, b) => {
    if (sort.column === "name") return direction * compareJapanese(a.kana || a.name, b.kana || b.name);
    if (sort.column !== "age")
      return direction * compareJapanese(shownValue(a, sort.column), shownValue(b, sort.column));
    if (a.age === undefined || b.age === undefined) return Number(a.age === undefined) - Number(b.age === undefined);
    return direction * (a.age - b.age);
  });
}

/** The values that a column offers, each once and in order. */
export function offeredValues(rows: readonly Form4Row[], column: Column): readonly string[] {
  const values = [...new Set(rows.map((row) => shownValue(row, column)))];
  const numberOf = (value: string) => (value === "－" ? Infinity : Number.parseInt(value, 10));
  return values.sort(column === "age" ? (a, b) => numberOf(a) - numberOf(b) || 0 : compareJapanese);
}

/** With these values chosen among the offered ones; all of them are no filter. */
export function withFilter(choice: Form4Choice, column: Column, values: ReadonlySet<string> | undefined): Form4Choice {
  const { [column]: _, ...others } = choice.filters;
  return { ...choice, filters: values === undefined ? others : { ...others, [column]: values } };
}
