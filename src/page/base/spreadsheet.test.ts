/*
 * Builds whole workbooks, takes the archive apart again and compares the XML in it as text.
 * partsOf checks the archive itself on the way, so each test that reads a sheet or a name also
 * covers the zip structure, checksums and times.
 */
import { crc32 } from "node:zlib";
import { expect, test } from "vitest";
import { buildWorkbook, type XlsxSheet } from "./spreadsheet";

const TIME = new Date(2026, 11, 23, 14, 37, 41);

/** Reads an archive by its central directory, as other programs do. */
function partsOf(bytes: Uint8Array): Map<string, string> {
  const file = Buffer.from(bytes);
  // The end record is 22 bytes long as long as the archive has no comment.
  const end = file.length - 22;
  expect([file.readUInt32LE(end), file.readUInt16LE(end + 8), file.readUInt16LE(end + 10)]).toEqual([0x06054b50, 6, 6]);
  const parts = new Map<string, string>();
  // Goes from entry to entry up to the end record; a step of 46 bytes plus the name fits entries
  // without extra fields or comments.
  for (let at = file.readUInt32LE(end + 16); at < end; ) {
    const [nameSize, size, local] = [
      file.readUInt16LE(at + 28),
      file.readUInt32LE(at + 24),
      file.readUInt32LE(at + 42),
    ];
    const name = file.toString("utf8", at + 46, at + 46 + nameSize);
    expect(file.readUInt32LE(local)).toBe(0x04034b50);
    expect(file.toString("utf8", local + 30, local + 30 + nameSize)).toBe(name);
    const data = file.subarray(local + 30 + nameSize, local + 30 + nameSize + size);
    // The checksum is taken over the bytes as they lie in the file, which works because the parts
    // are stored uncompressed.
    expect(file.readUInt32LE(at + 16)).toBe(crc32(data));
    // 14:37:41 is 14 · 2048 + 37 · 32 + 20 = 0x74b4, as seconds count in steps of two; the year
    // counts from 1980.
    expect([file.readUInt16LE(at + 12), file.readUInt16LE(at + 14)]).toEqual([0x74b4, 0x5d97]);
    parts.set(name, data.toString());
    at += 46 + nameSize;
  }
  return parts;
}

const sheetOf = (sheet: XlsxSheet) => partsOf(buildWorkbook(sheet, TIME)).get("xl/worksheets/sheet1.xml") ?? "";
/**
 * The s flag lets the dot match the line break that one of the cells contains.
 */
const cellOf = (cell: XlsxSheet["rows"][0][0]) => /<row r="1">(.*)<\/row>/s.exec(sheetOf({ rows: [[cell]] }))?.[1];

// 0 is a value, not an empty cell. A text marked as a number leaves just the style, and characters
// that XML cannot hold drop out while tab and line break stay.
test.each([
  [undefined, '<c r="A1" s="0"/>'],
  [{ v: "", s: 2 }, '<c r="A1" s="2"/>'],
  [{ v: 0, t: "n" }, '<c r="A1" s="0"><v>0</v></c>'],
  [{ v: 1 / 3, t: "n", s: 3 }, '<c r="A1" s="3"><v>0.3333333333333333</v></c>'],
  [{ v: "要確認", t: "n", s: 3 }, '<c r="A1" s="3"/>'],
  [
    { v: "=<1>\u0001\ufffe\t二\n" },
    '<c r="A1" s="0" t="inlineStr"><is><t xml:space="preserve">=&lt;1&gt;\t二\n</t></is></c>',
  ],
])("the cell %j", (cell, expected) => {
  expect(cellOf(cell)).toBe(expected);
});

test("columns, frozen rows and the sheet's name", () => {
  expect(sheetOf({ rows: [] })).toContain('<dimension ref="A1:A1"/>');
  // A to ZZ are 26 + 676 = 702 columns, so the 703rd is the first with three letters.
  const wide = sheetOf({ rows: [Array(703).fill({ v: 1 })], columns: [{ width: 20 }, {}], freezeRows: 1 });
  expect(wide).toContain('<dimension ref="A1:AAA1"/>');
  expect(wide).toMatch(/<c r="Z1".*<c r="AA1".*<c r="ZZ1".*<c r="AAA1"/);
  expect(wide).toContain('<col min="1" max="1" width="20" customWidth="1"/><col min="2" max="2" width="12"');
  expect(wide).toContain('<pane ySplit="1" topLeftCell="A2" activePane="bottomLeft" state="frozen"/>');

  const nameOf = (sheetName: string) =>
    /<sheet name="([^"]*)"/.exec(
      partsOf(buildWorkbook({ rows: [], sheetName }, TIME)).get("xl/workbook.xml") ?? "",
    )?.[1];
  // A slash becomes a full-width space, an empty name falls back to Sheet1, and 40 letters are cut
  // to 31.
  expect([nameOf("様式/3"), nameOf(""), nameOf("長".repeat(40))]).toEqual(["様式　3", "Sheet1", "長".repeat(31)]);
});
