import { getSafeTimestamp } from "#shared/timestamp";
import { type KosekiRequestRow, runningNumbers } from "./request-rows";

const HEADS = [
  "ID",
  "氏名",
  "生年月日",
  "死亡年月日",
  "続柄表記",
  "#",
  "から",
  "まで",
  "筆頭者氏名",
  "本籍",
  "請求先",
  "請求中",
  "取得済",
  "備考",
];

/** The lines as a spreadsheet. A line without a person has no number. */
export function requestTable(rows: readonly KosekiRequestRow[]): readonly (readonly unknown[])[] {
  const numbers = runningNumbers(rows);
  const lines = rows.map((row, index) => [
    row.ledgerId,
    row.name,
    row.birth,
    row.death,
    row.relationLabel,
    row.ledgerId === "" ? "" : numbers[index],
    row.from,
    row.to,
    row.headName,
    row.honseki,
    row.dest,
    ...[row.requesting ? 1 : "", row.obtained ? 1 : "", row.memo],
  ]);
  return [HEADS, ...lines];
}

/** `personId` is empty for the lines of all persons. */
export function requestFileName(personId: string, day: Date): string {
  const date = getSafeTimestamp(day).slice(0, "YYYYMMDD".length);
  return `${["必要戸籍請求整理表", personId, date].filter((part) => part !== "").join("_")}.csv`;
}
