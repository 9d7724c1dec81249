import { spreadsheetText } from "#shared/csv";
import { saveBytes } from "./save-bytes";

/** Lets the user save a table that every spreadsheet program opens with its characters and columns. The promise is always fulfilled. */
export function saveCsvFile(rows: readonly (readonly unknown[])[], fileName: string, label = "CSV"): Promise<void> {
  return saveBytes(csvBytes(rows), {
    fileName,
    label,
    mimeType: "text/csv;charset=utf-16le;",
    notSaved: "CSVの保存に失敗しました。",
    notOpened: "CSVファイルは保存しましたが、自動で開けませんでした。",
    notDownloaded: "CSVの出力に失敗しました。",
  });
}

/** UTF-16 with its mark, low byte first, and tabs between the cells: what older programs need too. */
export function csvBytes(rows: readonly (readonly unknown[])[]): Uint8Array {
  const text = listOf(rows)
    .map((row) => listOf(row).map(cellText).join("\t"))
    .join("\r\n");
  const bytes = new DataView(new ArrayBuffer(2 + 2 * text.length));
  bytes.setUint16(0, 0xfeff, true);
  for (let index = 0; index < text.length; index += 1) bytes.setUint16(2 + 2 * index, text.charCodeAt(index), true);
  return new Uint8Array(bytes.buffer);
}

function cellText(value: unknown): string {
  const text = spreadsheetText(String(value ?? ""));
  return /[\t\r\n"]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text;
}

/** Other programs call this too, with whatever they have. */
function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}
