/*
 * Turns request rows into the cells and the file name for a spreadsheet. Heads and cells both come
 * from COLUMNS, so its order is the order in the file and the two cannot drift apart.
 */
import { getSafeTimestamp } from "#shared/timestamp";
import { type KosekiRequestRow, runningNumbers } from "./request-rows";

type Column = readonly [head: string, cell: (row: KosekiRequestRow, number: number) => unknown];

const COLUMNS: readonly Column[] = [
  ["ID", (row) => row.ledgerId],
  ["氏名", (row) => row.name],
  ["生年月日", (row) => row.birth],
  ["死亡年月日", (row) => row.death],
  ["続柄表記", (row) => row.relationLabel],
  ["#", (row, number) => (row.ledgerId === "" ? "" : number)],
  ["から", (row) => row.from],
  ["まで", (row) => row.to],
  ["筆頭者氏名", (row) => row.headName],
  ["本籍", (row) => row.honseki],
  ["請求先", (row) => row.dest],
  ["請求中", (row) => (row.requesting ? 1 : "")],
  ["取得済", (row) => (row.obtained ? 1 : "")],
  ["備考", (row) => row.memo],
];

/** The lines as a spreadsheet. A line without a person has no number. */
export function requestTable(rows: readonly KosekiRequestRow[]): readonly (readonly unknown[])[] {
  // The numbers are matched by index and must come from the same rows in the same order.
  const numbers = runningNumbers(rows);
  const lines = rows.map((row, index) => COLUMNS.map(([, cell]) => cell(row, numbers[index]!)));
  return [COLUMNS.map(([head]) => head), ...lines];
}

/** `personId` is empty for the lines of all persons. */
export function requestFileName(personId: string, day: Date): string {
  // Keeps the first eight characters of the timestamp, such as "20250401".
  const date = getSafeTimestamp(day).slice(0, "YYYYMMDD".length);
  // Dropping an empty part avoids a double underscore.
  return `${["必要戸籍請求整理表", personId, date].filter((part) => part !== "").join("_")}.csv`;
}
