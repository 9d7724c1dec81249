import { type XlsxCell, type XlsxSheet, xlsxStyle } from "../../base/spreadsheet";
import { readShare } from "../../heirs/law/fractions";
import type { LegalShareText } from "../../heirs/law/types";
import { type Form3Block, type Form3Row, nobodyLabel, orderLabel } from "./blocks";

export const FORM3_COLUMNS = [
  "被相続人",
  "生年月日",
  "没年月日",
  "相続人",
  "関係値",
  "相続状態",
  "現在の被相続人に対する相続分",
  "1次被相続人に対する相続分",
  "確認事項",
];
const WIDTHS = [24, 16, 16, 14, 12, 10, 18, 18, 42];

/** Form 3 as an Excel sheet, whose shares are numbers: their sum says whether all is given out. */
export function form3Sheet(blocks: readonly Form3Block[]): XlsxSheet {
  const { header } = xlsxStyle;
  return {
    sheetName: "様式3",
    freezeRows: 1,
    columns: WIDTHS.map((width) => ({ width })),
    rows: [FORM3_COLUMNS.map((v) => ({ v, t: "s", s: header })), ...blocks.flatMap(rowsOf)],
  };
}

/** What is to be looked at, each once. */
export function pointsToCheck({ warnings, warningText }: Form3Row): readonly string[] {
  return [...new Set([...warnings, warningText])].filter((text) => text !== "");
}

function rowsOf(block: Form3Block): readonly (readonly XlsxCell[])[] {
  const { base, wrap } = xlsxStyle;
  const text = (v: string, s: number = base) => ({ v, t: "s", s });
  const about = [
    text(`${block.decedentName}（${orderLabel(block)}）`, wrap),
    text(block.decedentBirth),
    text(block.decedentDeath),
  ];
  const nobody = [text(nobodyLabel(block)), text(""), text("－"), text(""), text(""), text("－", wrap)];
  if (block.rows.length === 0) return [[...about, ...nobody]];
  return block.rows.map((row, place) => [
    ...(place === 0 ? about : [text(""), text(""), text("")]),
    text(row.name),
    text(row.relationToDecedent),
    text(row.inheritanceState),
    shareCell(row.legalShareDisplay),
    shareCell(row.legalShareFromRootDisplay),
    text(pointsToCheck(row).join("\n") || "－", wrap),
  ]);
}

/** The format shows five digits below the line. A longer share is a text, which says all of it. */
const MOST_DIGITS_BELOW = 100_000n;

/** No share and an undecided one are empty, so that a sum passes over both. */
function shareCell(share: LegalShareText): XlsxCell {
  const s = xlsxStyle.fraction;
  const fraction = readShare(share);
  if (fraction === undefined) return { v: "", t: "s", s };
  const { n, d } = fraction;
  return d >= MOST_DIGITS_BELOW ? { v: `${n}/${d}`, t: "s", s } : { v: Number(n) / Number(d), t: "n", s };
}
