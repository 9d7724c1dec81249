/*
 * Turns person records into one CSV text. A single list of columns gives both the header row and
 * the values of each record, so the two keep the same order, and header and values alike go
 * through one quoting step.
 */
import { spreadsheetText } from "#shared/csv";
import { type StoredPersonIndexRecord, trimIndexText } from "#shared/person-index";

const COLUMNS: readonly (readonly [header: string, value: (record: StoredPersonIndexRecord) => unknown])[] = [
  ["案件ID", (record) => record.caseId],
  ["案件名", (record) => record.caseName],
  ["人物ID", (record) => record.personId],
  ["被相続人", (record) => (record.decedent ? "○" : "")],
  ["氏名", (record) => record.name],
  ["カナ", (record) => record.kana],
  ["性別", (record) => record.sex],
  ["続柄表記", (record) => record.displayRelation],
  ["生年月日", (record) => record.birth],
  ["死亡年月日", (record) => record.death],
  ["住所", (record) => record.address],
  ["本籍", (record) => record.honseki],
  ["登記簿上の住所", (record) => record.regAddress],
  ["戸籍取得", (record) => (record.kosekiObtained ? "済" : "")],
  ["メモ", (record) => record.memo],
  ["元案件ファイル名", (record) => record.sourceFileName],
  ["元案件ファイル保存場所", (record) => record.sourceFilePath],
  ["登録日時", (record) => record.createdAt],
  ["更新日時", (record) => record.updatedAt],
];

/** A table of persons for a spreadsheet program. The byte-order mark tells it the encoding. */
export function personIndexCsv(records: readonly StoredPersonIndexRecord[]): string {
  const rows = [
    COLUMNS.map(([header]) => header),
    ...records.map((record) => COLUMNS.map(([, value]) => value(record))),
  ];
  return `\ufeff${rows.map((row) => row.map(csvCell).join(",")).join("\r\n")}`;
}

/** A cell always stands on one line. */
function csvCell(value: unknown): string {
  // A line break becomes one blank: "一\r\n二\n三" turns into "一 二 三".
  const text = trimIndexText(value, Infinity).replace(/\r?\n/g, " ");
  // Quotes are doubled after `spreadsheetText`, so whatever that puts in is escaped too: 山田"家" is
  // written as "山田""家""".
  return `"${spreadsheetText(text).replaceAll('"', '""')}"`;
}
