/*
 * Builds the table of living heirs with its filters, paging, memo fields and CSV output. The
 * choice and the page live in module variables; the controls set them through change, which then
 * asks for the form to be shown, and the form host compares the inputs to decide whether
 * buildForm4 must run. A build takes the rows from the calculation, filters and sorts them, then
 * cuts out one page. Typing a memo goes round this path: it changes the document but keeps the
 * view.
 */
import { saveCsvFile } from "../../base/csv-file";
import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { personData, updateCards } from "../../document/cards";
import { changeDocument, currentDocument } from "../../document/store";
import type { CardData } from "../../document/types";
import { shownCalculation } from "../../inheritance/calculation";
import { showForm } from "../dialog";
import type { LedgerForm } from "../forms";
import { heirNotices, mayWriteFile } from "../notices";
import { timeLedger } from "../performance-status";
import { emptyRow, groupHead, pageButtons, pageOf } from "../table";
import { askForFilter } from "./dropdown";
import { type Column, chosenRows, FILTER_COLUMNS, type Form4Choice, offeredValues, shownValue } from "./filters";
import { type Form4Row, form4Rows } from "./rows";

const PAGE_SIZE = 20;
const UNCHOSEN: Form4Choice = { filters: {} };

let choice = UNCHOSEN;
let page = 0;
/** The persons as the list shows them, with a key of their own for every change that came from elsewhere. */
let listed: { readonly persons: readonly CardData[]; readonly key: object } = { persons: [], key: {} };

/** 様式4（相続人（生存）一覧）: who is alive and has a part, at the end of all inheritances. */
export const form4: LedgerForm = {
  inputs: () => [listedPersons(), shownCalculation(), choice, page],
  page: () => page,
  build: () => timeLedger("form4-view", buildForm4),
};

/** Another project has other names: its list begins without filters. The sorting stays. */
export function resetForm4(): void {
  choice = { ...choice, filters: {} };
  page = 0;
}

/**
 * Gives the same key object as long as the persons array is the one last seen, and a fresh one
 * otherwise. The form host compares inputs by Object.is, so a fresh key is what makes it build the
 * list anew.
 */
function listedPersons(): object {
  const persons = personData(currentDocument());
  if (persons !== listed.persons) listed = { persons, key: {} };
  return listed.key;
}

/** What is typed stands in its field already, which must not be built anew under the caret. */
function changeMemo(personId: string, form4Memo: string): void {
  // Asked before the change: if the persons had already changed elsewhere, the key must still be
  // renewed, or the list would go on showing the old data.
  const isCurrent = listed.persons === personData(currentDocument());
  changeDocument((document) => updateCards(document, [{ personId, dataset: { form4Memo } }]), {
    joins: `form4Memo ${personId}`,
  });
  // Takes over the persons with the new memo under the old key, so that listedPersons sees no
  // difference and the field keeps its caret.
  if (isCurrent) listed = { ...listed, persons: personData(currentDocument()) };
}

function buildForm4(): HTMLElement {
  const calculation = shownCalculation();
  // Ages are counted to the moment of the build; a view that is reused keeps them.
  const all = calculation === undefined ? [] : form4Rows(currentDocument(), calculation, new Date());
  const rows = chosenRows(all, choice);
  const shown = pageOf(rows, { page, size: PAGE_SIZE });
  // pageOf moves a page that no longer exists back to the last one, and the pager below reads the
  // result. With 41 rows, page 2 is the third; when 40 are left there are two pages and this
  // becomes 1.
  page = shown.page;
  return element(
    "div",
    { id: "ledgerForm4Wrap" },
    head(),
    ...notices(),
    element(
      "table",
      { id: "ledgerForm4Table", class: "table ledger-form4" },
      element("colgroup", {}, ...[...COLUMNS, "memo"].map(() => element("col"))),
      element(
        "thead",
        {},
        groupHead([{ span: 5, label: "相続人（生存）一覧" }]),
        element("tr", {}, ...COLUMNS.map((column) => columnHead(column, all)), element("th", {}, "備考")),
      ),
      element(
        "tbody",
        { id: "ledgerForm4Tbody" },
        ...(shown.rows.length === 0 ? [emptyRow(5, "該当する相続人が見つかりません。")] : shown.rows.map(tableRow)),
      ),
    ),
    pages(rows.length, shown.pageCount),
  );
}

/**
 * The heads follow this order, and tableRow writes its cells in the same one: name, age, address,
 * honseki. Both must change together.
 */
const COLUMNS = Object.keys(FILTER_COLUMNS) as Column[];

/**
 * A new filter or sorting starts at the first page, as the old number would point to other rows;
 * the pager passes its own number. Both variables are set before showForm, since a build reads
 * them.
 */
function change(next: Form4Choice, nextPage = 0): void {
  choice = next;
  page = nextPage;
  showForm("form4");
}

function head(): HTMLElement {
  const reload = button("再読込", { id: "btnForm4Reload" });
  // Drops the sorting too, which resetForm4 keeps.
  reload.addEventListener("click", () => change(UNCHOSEN));
  const save = button("CSV出力", { id: "btnForm4Csv", class: "btn primary" });
  save.addEventListener("click", () => void saveCsv());
  return element(
    "div",
    { class: "ledger-head" },
    element(
      "div",
      {},
      element("h3", {}, "様式4（相続人（生存）一覧）"),
      element(
        "p",
        { class: "hint" },
        "相続判定で「候補」となった人物のうち、生存者を一覧表示します。",
        element("br"),
        "列ヘッダーの ▽ ボタンでフィルター・並べ替えができます。",
      ),
    ),
    reload,
    save,
  );
}

function notices(): readonly HTMLElement[] {
  const calculation = shownCalculation();
  return calculation === undefined ? [] : heirNotices(currentDocument(), calculation);
}

/** All pages, with what is typed now. */
async function saveCsv(): Promise<void> {
  const calculation = shownCalculation();
  if (calculation === undefined || !(await mayWriteFile(notices()))) return;
  // Filters and sorting apply to the file, but paging does not, as pageOf is left out here.
  const rows = chosenRows(form4Rows(currentDocument(), calculation, new Date()), choice);
  const lines = rows.map((row) => [
    row.name,
    row.age === undefined ? "" : `${row.age}歳`,
    row.address,
    row.honseki,
    row.memo,
  ]);
  await saveCsvFile([["氏名", "年齢", "住所", "本籍", "備考"], ...lines], "相続人一覧.csv", "様式4CSV");
}

function columnHead(column: Column, rows: readonly Form4Row[]): HTMLElement {
  const label = FILTER_COLUMNS[column];
  // An empty set is a filter as well, so the mark depends on undefined and not on the number of
  // values.
  const isFiltered = choice.filters[column] !== undefined;
  const filter = button(isFiltered ? "▼" : "▽", {
    id: `form4Filter-${column}`,
    class: `form4-filter-btn ${isFiltered ? "active" : ""}`.trim(),
    "data-col": column,
    title: `${label}フィルター`,
  });
  const arrow = choice.sort?.column === column ? (choice.sort.ascending ? " ↑" : " ↓") : "";
  const cell = element("th", {}, label, element("span", { class: "form4-sorted" }, arrow), filter);
  filter.addEventListener("click", async () => {
    // `rows` are those before filtering, so that values hidden now can be chosen again. An answer
    // of undefined leaves the list as it is.
    const next = await askForFilter(cell, column, offeredValues(rows, column), choice);
    if (next !== undefined) change(next);
  });
  return cell;
}

function tableRow(row: Form4Row): HTMLElement {
  const memo = element("input", {
    class: "ledger-form4-memo-input",
    value: row.memo,
    "data-ledger-id": row.ledgerId,
    "aria-label": `備考 ${row.name}`,
  });
  memo.addEventListener("input", () => changeMemo(row.ledgerId, memo.value));
  return element(
    "tr",
    { "data-ledger-id": row.ledgerId },
    element("td", {}, row.name),
    ...(["age", "address", "honseki"] as const).map((column) => element("td", {}, shownValue(row, column))),
    element("td", {}, memo),
  );
}

function pages(rowCount: number, pageCount: number): HTMLElement {
  if (pageCount === 1) return element("div", { class: "ledger-pager" }, `全${rowCount}件`);
  // `page` counts from 0: with 45 rows, page 2 reads "3 / 3".
  const text = `${page + 1} / ${pageCount} ページ（全${rowCount}件）`;
  const buttons = pageButtons("form4", text, page, pageCount, (next) => change(choice, next));
  return element("div", { class: "ledger-pager" }, ...buttons);
}
