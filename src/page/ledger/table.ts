import { button } from "../base/dialog-parts";
import { element } from "../base/elements";
import { openCardEditorFromLedgerId } from "../editor/open-person";

export function badge(text: string, kind: "" | "ok" | "out" | "warn" | "alert" | "target" = ""): HTMLElement {
  return element("span", { class: `ledger-badge ${kind}`.trim() }, text);
}

/** The row above the column heads that names groups of columns. */
export function groupHead(groups: readonly { readonly span: number; readonly label: string }[]): HTMLElement {
  return element("tr", { class: "group" }, ...groups.map(({ span, label }) => element("th", { colspan: span }, label)));
}

/** A column: its head, what stands there for a row, and the class of both. */
export type Column<Row> = readonly [head: string, content: (row: Row) => string | HTMLElement, className?: string];

export function headRow<Row>(columns: readonly Column<Row>[]): HTMLElement {
  return element("tr", {}, ...columns.map(([head, , className]) => element("th", { class: className }, head)));
}

/** The row of a person. What is a cell already stays as it is. */
export function personRow<Row>(columns: readonly Column<Row>[], row: Row, personId: string): HTMLElement {
  const cells = columns.map(([, contentOf, className]) => {
    const content = contentOf(row);
    const isCell = content instanceof HTMLTableCellElement;
    return isCell ? content : element("td", { class: className }, content);
  });
  return element("tr", { "data-ledger-id": personId }, ...cells);
}

/** Shown in place of rows. */
export function emptyRow(columns: number, text: string): HTMLElement {
  return element("tr", {}, element("td", { colspan: columns, class: "ledger-empty" }, text));
}

/** A cell with a person's ID. A double click, Enter or Space opens his editor above the ledger. */
export function idCell(personId: string): HTMLElement {
  const cell = element(
    "td",
    {
      class: "ledger-open-id",
      tabindex: 0,
      "data-ledger-id": personId,
      title: "ダブルクリックで人物カードを編集",
    },
    personId,
  );
  const open = (event: Event) => {
    event.preventDefault();
    cell.focus();
    openCardEditorFromLedgerId(personId);
  };
  cell.addEventListener("dblclick", open);
  cell.addEventListener("keydown", (event) => {
    if (event.key === "Enter" || event.key === " ") open(event);
  });
  return cell;
}

/** Which rows a table shows: so many a page, or all. The first page is 0. */
export interface Paging {
  readonly page: number;
  readonly size: number | "all";
}

const SIZES = ["25", "50", "100", "all"];

/** The rows of the page. One that the rows no longer reach is the last one. */
export function pageOf<Row>(rows: readonly Row[], { page, size }: Paging) {
  if (size === "all") return { rows, page: 0, pageCount: 1 };
  const pageCount = Math.max(1, Math.ceil(rows.length / size));
  const shown = Math.min(Math.max(0, page), pageCount - 1);
  return { rows: rows.slice(shown * size, (shown + 1) * size), page: shown, pageCount };
}

/** Leads through the pages of a table. `prefix` begins its ids: "form1" gives "form1PageSizeSelect" and "btnForm1Prev". */
export function pager(prefix: string, rowCount: number, paging: Paging, change: (next: Paging) => void): HTMLElement {
  const { page, pageCount } = pageOf(Array(rowCount), paging);
  const size = element(
    "select",
    { id: `${prefix}PageSizeSelect` },
    ...SIZES.map((value) =>
      element("option", { value, selected: value === String(paging.size) }, value === "all" ? "全件" : `${value}件`),
    ),
  );
  size.addEventListener("change", () => change({ page: 0, size: size.value === "all" ? "all" : Number(size.value) }));
  const text = paging.size === "all" ? `全${rowCount}件` : `${page + 1} / ${pageCount} ページ（全${rowCount}件）`;
  return element(
    "div",
    { class: "ledger-pager" },
    element("label", { for: size.id }, "表示件数："),
    size,
    ...pageButtons(prefix, text, page, pageCount, (next) => change({ ...paging, page: next })),
  );
}

/** The two buttons with the text between them. */
export function pageButtons(
  prefix: string,
  text: string,
  page: number,
  pageCount: number,
  go: (page: number) => void,
): readonly HTMLElement[] {
  const name = `btn${prefix[0]?.toUpperCase()}${prefix.slice(1)}`;
  const previous = button("← 前", { id: `${name}Prev`, disabled: page === 0 });
  const next = button("次 →", { id: `${name}Next`, disabled: page === pageCount - 1 });
  previous.addEventListener("click", () => go(page - 1));
  next.addEventListener("click", () => go(page + 1));
  return [previous, element("span", {}, text), next];
}
