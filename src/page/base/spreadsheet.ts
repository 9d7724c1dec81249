import { showAlert } from "./messages";
import { saveBytes } from "./save-bytes";
import { buildZip } from "./zip";

/** The looks that a cell can have. All have a thin frame. */
export const xlsxStyle = Object.freeze({ base: 0, header: 1, wrap: 2, fraction: 3 });

export interface XlsxCell {
  /** Missing or empty: a cell that shows its style alone. */
  readonly v?: unknown;
  /** "n" for a number; everything else is a text. */
  readonly t?: string;
  /** From `xlsxStyle`; 0 when missing. */
  readonly s?: number;
}

export interface XlsxSheet {
  readonly sheetName?: string;
  /** In the width of letters; 12 when missing. */
  readonly columns?: readonly { readonly width?: number }[];
  readonly rows: readonly (readonly (XlsxCell | undefined)[])[];
  /** How many rows at the top stay when the user scrolls. */
  readonly freezeRows?: number;
}

/** Saves a sheet as an Excel file and opens it. The user hears of every failure, so the promise is always fulfilled. */
export async function exportXlsx(sheet: XlsxSheet, fileName = "", label = ""): Promise<void> {
  let bytes: Uint8Array;
  try {
    bytes = buildWorkbook(sheet, new Date());
  } catch (error) {
    console.error(`${label || "Excel"}出力エラー（組み立て）`, error);
    void showAlert("Excelファイルを作成できませんでした。");
    return;
  }
  await saveBytes(bytes, {
    fileName: fileName || "export.xlsx",
    mimeType: "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
    label: label || "Excel",
    notSaved: "Excelファイルの保存に失敗しました。",
    notOpened: "Excelファイルは保存しましたが、自動で開けませんでした。",
    notDownloaded: "Excelファイルの出力に失敗しました。",
  });
}

export function buildWorkbook(sheet: XlsxSheet, time: Date): Uint8Array<ArrayBuffer> {
  const parts = [
    ["[Content_Types].xml", CONTENT_TYPES],
    ["_rels/.rels", relationships(["officeDocument", "xl/workbook.xml"])],
    ["xl/workbook.xml", workbookXml(sheet.sheetName)],
    ["xl/_rels/workbook.xml.rels", relationships(["worksheet", "worksheets/sheet1.xml"], ["styles", "styles.xml"])],
    ["xl/styles.xml", STYLES],
    ["xl/worksheets/sheet1.xml", sheetXml(sheet)],
  ] as const;
  return buildZip(
    parts.map(([name, xml]) => ({ name, text: `${DECLARATION}${xml}` })),
    time,
  );
}

type Attributes = Readonly<Record<string, string | number | undefined>>;

/** An element with its attributes escaped. What stands in it is XML already. */
function xml(name: string, attributes: Attributes = {}, ...content: readonly string[]): string {
  const known = Object.entries(attributes).filter(([, value]) => value !== undefined);
  const start = [name, ...known.map(([key, value]) => `${key}="${xmlEscape(value)}"`)].join(" ");
  return content.length === 0 ? `<${start}/>` : `<${start}>${content.join("")}</${name}>`;
}

const ENTITIES: Readonly<Record<string, string>> = { "&": "amp", "<": "lt", ">": "gt", '"': "quot", "'": "apos" };

/** Without the characters that XML cannot hold. */
function xmlEscape(value: unknown): string {
  return (
    String(value)
      // biome-ignore lint/suspicious/noControlCharactersInRegex: these are what is taken out.
      .replace(/[\0-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]/g, "")
      .replace(/[&<>"']/g, (letter) => `&${ENTITIES[letter]};`)
  );
}

const DECLARATION = '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\r\n';
const MAIN = "http://schemas.openxmlformats.org/spreadsheetml/2006/main";
const OFFICE_RELATIONSHIPS = "http://schemas.openxmlformats.org/officeDocument/2006/relationships";
const PACKAGE = "http://schemas.openxmlformats.org/package/2006";
const SHEET_TYPE = "application/vnd.openxmlformats-officedocument.spreadsheetml";

const CONTENT_TYPES = xml(
  "Types",
  { xmlns: `${PACKAGE}/content-types` },
  xml("Default", { Extension: "rels", ContentType: "application/vnd.openxmlformats-package.relationships+xml" }),
  xml("Default", { Extension: "xml", ContentType: "application/xml" }),
  xml("Override", { PartName: "/xl/workbook.xml", ContentType: `${SHEET_TYPE}.sheet.main+xml` }),
  xml("Override", { PartName: "/xl/worksheets/sheet1.xml", ContentType: `${SHEET_TYPE}.worksheet+xml` }),
  xml("Override", { PartName: "/xl/styles.xml", ContentType: `${SHEET_TYPE}.styles+xml` }),
);

function relationships(...targets: readonly (readonly [type: string, target: string])[]): string {
  const each = targets.map(([type, target], place) =>
    xml("Relationship", { Id: `rId${place + 1}`, Type: `${OFFICE_RELATIONSHIPS}/${type}`, Target: target }),
  );
  return xml("Relationships", { xmlns: `${PACKAGE}/relationships` }, ...each);
}

function workbookXml(name: string | undefined): string {
  const sheetName = String(name || "Sheet1")
    .replace(/[\\/?*[\]:]/g, "\u3000")
    .slice(0, 31);
  const sheet = xml("sheet", { name: sheetName, sheetId: 1, "r:id": "rId1" });
  return xml("workbook", { xmlns: MAIN, "xmlns:r": OFFICE_RELATIONSHIPS }, xml("sheets", {}, sheet));
}

const STYLES = stylesXml();

function stylesXml(): string {
  const list = (name: string, ...entries: readonly string[]) => xml(name, { count: entries.length }, ...entries);
  const font = (...bold: readonly string[]) =>
    xml(
      "font",
      {},
      ...bold,
      xml("sz", { val: 11 }),
      xml("color", { theme: 1 }),
      xml("name", { val: "ＭＳ Ｐゴシック" }),
      xml("family", { val: 3 }),
      xml("charset", { val: 128 }),
    );
  const pattern = (patternType: string, ...colours: readonly string[]) =>
    xml("fill", {}, xml("patternFill", { patternType }, ...colours));
  const thin = (side: string) => xml(side, { style: "thin" }, xml("color", { rgb: "FFBFBFBF" }));
  const sides = ["left", "right", "top", "bottom"];
  const format = (ids: Attributes, applied: readonly string[], alignment: Attributes) => {
    const applies = ["Border", "Alignment", ...applied].map((what) => [`apply${what}`, 1]);
    const all = { numFmtId: 0, fontId: 0, fillId: 0, borderId: 1, xfId: 0, ...ids, ...Object.fromEntries(applies) };
    return xml("xf", all, xml("alignment", alignment));
  };
  return xml(
    "styleSheet",
    { xmlns: MAIN },
    list("numFmts", xml("numFmt", { numFmtId: 164, formatCode: "# ???/?????" })),
    list("fonts", font(), font(xml("b"))),
    list(
      "fills",
      pattern("none"),
      pattern("gray125"),
      pattern("solid", xml("fgColor", { rgb: "FFEAF1FB" }), xml("bgColor", { indexed: 64 })),
    ),
    list(
      "borders",
      xml("border", {}, ...[...sides, "diagonal"].map((side) => xml(side))),
      xml("border", {}, ...sides.map(thin), xml("diagonal")),
    ),
    list("cellStyleXfs", xml("xf", { numFmtId: 0, fontId: 0, fillId: 0, borderId: 0 })),
    list(
      "cellXfs",
      format({}, [], { vertical: "top" }),
      format({ fontId: 1, fillId: 2 }, ["Font", "Fill"], { horizontal: "center", vertical: "center", wrapText: 1 }),
      format({}, [], { vertical: "top", wrapText: 1 }),
      format({ numFmtId: 164 }, ["NumberFormat"], { horizontal: "right", vertical: "top" }),
    ),
    list("cellStyles", xml("cellStyle", { name: "Normal", xfId: 0, builtinId: 0 })),
  );
}

function sheetXml({ columns = [], rows, freezeRows = 0 }: XlsxSheet): string {
  const width = Math.max(1, columns.length, ...rows.map((row) => row.length));
  const cols = columns.map((column, index) =>
    xml("col", { min: index + 1, max: index + 1, width: Number(column.width) || 12, customWidth: 1 }),
  );
  const data = rows.map((row, index) => {
    const cells = row.map((cell, column) => cellXml(cell, `${columnName(column)}${index + 1}`));
    return xml("row", { r: index + 1 }, ...cells);
  });
  return xml(
    "worksheet",
    { xmlns: MAIN },
    xml("dimension", { ref: `A1:${columnName(width - 1)}${Math.max(1, rows.length)}` }),
    xml("sheetViews", {}, xml("sheetView", { tabSelected: 1, workbookViewId: 0 }, ...frozen(Number(freezeRows)))),
    xml("sheetFormatPr", { defaultRowHeight: 15 }),
    ...(cols.length === 0 ? [] : [xml("cols", {}, ...cols)]),
    xml("sheetData", {}, ...data),
  );
}

function frozen(rowCount: number): readonly string[] {
  if (!(rowCount > 0)) return [];
  const below = `A${rowCount + 1}`;
  return [
    xml("pane", { ySplit: rowCount, topLeftCell: below, activePane: "bottomLeft", state: "frozen" }),
    xml("selection", { pane: "bottomLeft", activeCell: below, sqref: below }),
  ];
}

function cellXml({ v = "", t, s = 0 }: XlsxCell = {}, r: string): string {
  const isEmpty = v === null || v === "" || (t === "n" && !Number.isFinite(Number(v)));
  if (isEmpty) return xml("c", { r, s });
  if (t === "n") return xml("c", { r, s }, xml("v", {}, String(Number(v))));
  return xml("c", { r, s, t: "inlineStr" }, xml("is", {}, xml("t", { "xml:space": "preserve" }, xmlEscape(v))));
}

/** A to Z, then AA. */
function columnName(index: number): string {
  return index < 0 ? "" : columnName(Math.floor(index / 26) - 1) + String.fromCharCode(65 + (index % 26));
}
