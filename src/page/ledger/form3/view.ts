/*
 * Draws form 3 as a page of the ledger: a hint as long as no calculation is shown, otherwise a
 * table with a button for the Excel file. The blocks are made once per build, from the current
 * document and the shown calculation, and serve both the table and the file. Each block becomes a
 * table body whose first row also carries the cells about the decedent.
 */
import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { exportXlsx } from "../../base/spreadsheet";
import { personData } from "../../document/cards";
import { currentDocument } from "../../document/store";
import { type Calculation, shownCalculation } from "../../inheritance/calculation";
import type { LedgerForm } from "../forms";
import { heirNotices, mayWriteFile } from "../notices";
import { timeLedger } from "../performance-status";
import { badge, groupHead } from "../table";
import { type Form3Block, type Form3Row, form3Blocks, nobodyLabel, orderLabel } from "./blocks";
import { FORM3_COLUMNS, form3Sheet, pointsToCheck } from "./sheet";

/** 様式3（相続人情報）: what every inheritance of the chain came to. */
export const form3: LedgerForm = {
  // form3Blocks remembers its blocks by these same two values, the person data and the
  // calculation.
  inputs: () => [personData(currentDocument()), shownCalculation()],
  build: () =>
    timeLedger("form3-view", () => {
      const calculation = shownCalculation();
      // Both results have the same id, so the wrapper is found by it with or without a
      // calculation.
      if (calculation === undefined) return element("div", { id: "ledgerForm3Wrap" }, ...notCalculated());
      const blocks = timeLedger("form3-blocks", () => form3Blocks(currentDocument(), calculation));
      return timeLedger("form3-dom", () => {
        return element("div", { id: "ledgerForm3Wrap" }, ...calculated(calculation, blocks));
      });
    }),
};

/**
 * A function, since an element can stand in only one place of the page: each build needs a new
 * one.
 */
const title = () => element("h3", {}, "様式3（相続人情報）");

function notCalculated(): readonly HTMLElement[] {
  const hint = "様式3は、相続計算後にこの「様式3」ボタンを押した時に作成します。";
  return [
    element("div", { class: "ledger-head" }, element("div", {}, title(), element("p", { class: "hint" }, hint))),
    element(
      "p",
      { class: "ledger-empty" },
      "まだ相続計算が実行されていません。メイン画面左の相続ボタンを押してから、様式3ボタンを開いてください。",
    ),
  ];
}

function calculated(calculation: Calculation, blocks: readonly Form3Block[]): readonly HTMLElement[] {
  // The same notices are shown above the table and passed to mayWriteFile before the export.
  const notices = heirNotices(currentDocument(), calculation);
  const save = button("Excel出力", { id: "btnForm3Xlsx", class: "btn primary" });
  // Nothing is written unless mayWriteFile agrees. The file is made from the blocks in the table,
  // not from the document as it is at the click, so both say the same.
  save.addEventListener("click", async () => {
    if (await mayWriteFile(notices)) await exportXlsx(form3Sheet(blocks), "相続人情報.xlsx", "様式3Excel");
  });
  return [
    element(
      "div",
      { class: "ledger-head" },
      element(
        "div",
        {},
        title(),
        element(
          "p",
          { class: "hint" },
          "被相続人ごとに、相続人候補、関係値、相続状態、相続分を一覧表示します。",
          element("br"),
          "作業画面で相続ボタンにより計算した結果を表示します。",
        ),
      ),
      save,
    ),
    ...notices,
    element(
      "table",
      { id: "ledgerForm3Table", class: "table ledger-table" },
      element(
        "thead",
        {},
        groupHead([
          { span: 3, label: "被相続人情報" },
          { span: 6, label: "相続人情報" },
        ]),
        element("tr", {}, ...FORM3_COLUMNS.map((column) => element("th", {}, column))),
      ),
      // A body for each inheritance, whose first cells reach over all its rows.
      ...blocks.map((block) => element("tbody", {}, ...tableRows(block))),
    ),
  ];
}

function tableRows(block: Form3Block): readonly HTMLElement[] {
  // A block without rows still takes one table row. With three heirs the cells about the decedent
  // reach over three, and the second and third row must not have them again.
  const rowspan = Math.max(1, block.rows.length);
  const about = [
    element("td", { rowspan }, block.decedentName, element("div", { class: "hint" }, orderLabel(block))),
    element("td", { rowspan }, block.decedentBirth),
    element("td", { rowspan }, block.decedentDeath),
  ];
  if (block.rows.length === 0) {
    // Six texts for the six columns about the heir, as the group head counts them. One fewer would
    // leave a gap at the end of the row.
    const nobody = [nobodyLabel(block), "", "－", "－", "－", "－"].map((text) =>
      element("td", { class: "hint" }, text),
    );
    return [element("tr", {}, ...about, ...nobody)];
  }
  return block.rows.map((row, place) => element("tr", {}, ...(place === 0 ? about : []), ...heirCells(row)));
}

/**
 * The look of the badge for each state. A new InheritanceState needs an entry here, or heirCells
 * finds none for it.
 */
const STATES = { 承認: "ok", 同時死亡: "out", 廃除: "out", 要確認: "warn" } as const;

function heirCells(row: Form3Row): readonly HTMLElement[] {
  const centred = (...content: readonly (string | HTMLElement)[]) =>
    element("td", { class: "ledger-centred" }, ...content);
  // The sheet takes its remarks from the same function, so table and file list the same points.
  // With none, both show a dash.
  const points = pointsToCheck(row);
  return [
    element("td", {}, row.name),
    element("td", {}, row.relationToDecedent),
    centred(badge(row.inheritanceState, STATES[row.inheritanceState])),
    centred(row.legalShareDisplay),
    centred(row.legalShareFromRootDisplay),
    element(
      "td",
      { class: "ledger-wide" },
      points.length === 0
        ? "－"
        : element("div", { class: "ledger-warning-list" }, ...points.map((text) => badge(text, "warn"))),
    ),
  ];
}
