/*
 * Shows the register requests as a table that can be limited to one person, and lets the user add,
 * remove and export lines. Nothing is drawn until the returned `show` is called; after that each
 * draw reads the current document again and replaces the whole table, so no rows are kept between
 * draws. The filter lives outside the view, and drawing, counting, adding and exporting all depend
 * on it. Adding and removing first change the document and then draw.
 */
import "./request-view.css";
import { saveCsvFile } from "../base/csv-file";
import { element } from "../base/elements";
import { showConfirm } from "../base/messages";
import { changeDocument, currentDocument } from "../document/store";
import { presentCard, presentCards } from "./present-cards";
import { listRegisters } from "./register-list";
import { requestFileName, requestTable } from "./request-csv";
import { createRequestHead } from "./request-head";
import { createRequestLine, type LineActions, type RegisterChoices } from "./request-line";
import {
  countRequests,
  hasContent,
  type KosekiRequestRow,
  personsOfRequests,
  requestRowsOf,
  runningNumbers,
  withNewRequest,
  withoutRequest,
  withPersonValues,
} from "./request-rows";

/** Whose lines are shown; empty: everybody's. It stays when the dialog closes and when another project is opened. */
let shownPersonId = "";

/** The tab 必要戸籍請求整理表. It is drawn when it is shown, and when lines come or go. */
export function createRequestView(openPerson: (personId: string) => void) {
  const head = createRequestHead();
  const table = element("div", { class: "koseki-table" });

  // Works without a redraw, so a changed tick updates the counts while the table and its focus
  // stay.
  const showStatus = () => head.showStatus(countRequests(shownRows()));
  // The filter has to be checked before anything else reads it. When the last line of the shown
  // person is removed, he is no longer among `persons`, and the view falls back to everybody
  // instead of staying empty.
  const draw = () => {
    const persons = personsOfRequests(presentRows());
    if (!persons.some(({ ledgerId }) => ledgerId === shownPersonId)) shownPersonId = "";
    head.showPersons(persons, shownPersonId);
    showStatus();
    const rows = shownRows();
    table.replaceChildren(rows.length === 0 ? createEmptyNotice() : createTable(rows, actions));
  };
  // The default is read at each call: `show()` keeps the filter, while `show("")` lifts it.
  const show = (personId = shownPersonId) => {
    shownPersonId = personId;
    draw();
    table.scrollTop = 0;
  };

  // The new line goes to the end of the document and belongs to the filtered person, so it passes
  // the filter and is the last `tbody` after the draw. Without a filter it belongs to nobody.
  const add = () => {
    changeDocument((document) => withNewRequest(document, shownPersonId));
    draw();
    const line = table.querySelector("tbody:last-child")!;
    line.scrollIntoView({ block: "nearest" });
    line.querySelector<HTMLElement>('[data-f="from"] select')!.focus({ preventScroll: true });
  };
  // Only a line with input needs a confirmation. The document may change during the wait, so the
  // line is removed by ID from whatever document is current afterwards.
  const remove = async (id: string) => {
    const row = requestRowsOf(currentDocument()).find((other) => other.id === id);
    if (row !== undefined && hasContent(row) && !(await showConfirm("この行を削除します。よろしいですか？"))) return;
    changeDocument((document) => withoutRequest(document, id));
    draw();
  };
  // `draw` uses this constant although it is declared later, so `draw` must not run before this
  // point.
  const actions: LineActions = { openPerson, remove, attached: show, ticked: showStatus };

  head.filter.addEventListener("change", () => show(head.filter.value));
  head.add.addEventListener("click", add);
  head.csv.addEventListener("click", () => {
    const fileName = requestFileName(shownPersonId, new Date());
    void saveCsvFile(requestTable(shownRows()), fileName, "必要戸籍請求整理表CSV");
  });
  return { element: element("div", { id: "kosekiRequestTableHost", hidden: true }, head.element, table), show };
}

/** The lines as the user sees them: what they say of their persons comes from the cards and the editor. */
function presentRows(): readonly KosekiRequestRow[] {
  // The values are laid over the rows for display only; the stored lines stay unchanged.
  return withPersonValues(requestRowsOf(currentDocument()), presentCard);
}

function shownRows(): readonly KosekiRequestRow[] {
  return presentRows().filter((row) => shownPersonId === "" || row.ledgerId === shownPersonId);
}

function createEmptyNotice(): HTMLElement {
  const text =
    "行がありません。人物カード編集画面の「📋 必要戸籍請求整理表」ボタンから、人物ごとの整理表を作成してください。";
  return element("p", { class: "koseki-empty" }, text);
}

function createTable(rows: readonly KosekiRequestRow[], actions: LineActions): HTMLElement {
  // Built once per draw and shared by all lines.
  const choices = registerChoices();
  // A filter keeps all lines of a person, so numbers do not depend on it: lines of A, B, A get 1,
  // 1, 2, and A alone gets 1, 2.
  const numbers = runningNumbers(rows);
  const lines = rows.map((row, index) => createRequestLine(row, numbers[index]!, choices, actions));
  const heads = (texts: readonly string[]) => texts.map((text) => element("th", { scope: "col" }, text));
  const personHeads = heads(["ID", "氏名", "生年月日", "死亡年月日", "続柄表記"]);
  const requestHeads = heads(["#", "から", "まで", "筆頭者氏名", "本籍", "請求先", "請求中／取得済", "備考"]);
  // Both head rows must span nine columns: 5 + 3 + 1 above, 8 + 1 below.
  return element(
    "table",
    { class: "table", id: "kosekiRequestTable" },
    element(
      "thead",
      {},
      element("tr", {}, ...personHeads, element("td", { colspan: 3 }), element("td")),
      element("tr", {}, ...requestHeads, element("td")),
    ),
    ...lines,
  );
}

function registerChoices(): RegisterChoices {
  const registers = listRegisters(presentCards(), {});
  const distinct = (texts: readonly string[]) => [...new Set(texts)].filter((text) => text !== "");
  return {
    registers,
    heads: distinct(registers.map((register) => register.headName)),
    honsekis: distinct(registers.map((register) => register.honseki)),
  };
}
