/*
 * Builds the tab that lists the family registers in a table, each with a memo to type into. The
 * table stays empty until the caller runs show, which reads the cards and memos afresh and
 * replaces all rows. COLUMNS supplies both the heads and the cells. A memo goes from its input
 * straight into the document, and the table is not redrawn for it.
 */
import "./register-view.css";
import { button } from "../base/dialog-parts";
import { element } from "../base/elements";
import { changeDocument, currentDocument } from "../document/store";
import { withRegisterMemo } from "../persons/register-memos";
import { createIdLink } from "./id-link";
import { presentCards } from "./present-cards";
import { listRegisters, type RegisterRow, type RelatedPerson } from "./register-list";

/**
 * How long the message after 集約 stays visible.
 */
const STATUS_MS = 1400;

/** The tab 戸籍情報一覧. It is drawn when it is shown and by 集約, not while the user types a memo. */
export function createRegisterView(openPerson: OpenPerson) {
  const line = element("span", { class: "hint" });
  const status = element("span", { id: "kosekiInfoAggregateStatus", role: "status", hidden: true }, "集約しました。");
  const aggregate = button("集約", { id: "kosekiInfoAggregateBtn", "data-action": "koseki-info-aggregate" });
  const head = element("div", { class: "koseki-headline" }, element("h3", {}, "戸籍情報一覧"), line);
  const table = element("div", { class: "koseki-table" });

  let hiding: ReturnType<typeof setTimeout> | undefined;
  const show = () => {
    // presentCards puts the card in the editor in place of its stored one, so entries not yet
    // saved are listed too.
    const registers = listRegisters(presentCards(), currentDocument().kosekiInfoMemos);
    const isEmpty = registers.length === 0;
    line.textContent = isEmpty
      ? "人物カードの婚姻情報・縁組情報・戸籍情報・転籍情報の各情報欄に入力された戸籍情報を集約して表示します。"
      : "人物カードの婚姻情報・縁組情報・戸籍情報・転籍情報から抽出した戸籍と戸主・筆頭者を一覧表示しています。";
    // Any redraw takes the message away, which is why the click handler sets it after show.
    status.hidden = true;
    table.replaceChildren(isEmpty ? createEmptyNotice() : createTable(registers, openPerson));
  };
  aggregate.addEventListener("click", () => {
    show();
    // With no registers there is a notice instead of a table, and the message stays hidden.
    status.hidden = table.querySelector("table") === null;
    // Without this, the timer of an earlier click would cut the new message short.
    clearTimeout(hiding);
    hiding = setTimeout(() => {
      status.hidden = true;
    }, STATUS_MS);
  });
  const bar = element("div", { class: "koseki-bar" }, head, status, aggregate);
  return { element: element("div", { id: "kosekiInfoContentHost" }, bar, table), show };
}

function createEmptyNotice(): HTMLElement {
  return element("p", { class: "koseki-empty" }, "戸籍情報はまだありません。");
}

type OpenPerson = (personId: string) => void;

type Column = readonly [head: string, cell: (register: RegisterRow, openPerson: OpenPerson) => Node | string];

const COLUMNS: readonly Column[] = [
  ["戸籍ID", ({ displayId }) => element("span", { class: "koseki-id" }, displayId)],
  ["戸主・筆頭者名", ({ headName }) => headName],
  ["戸主・筆頭者ID", ({ headPersonId }) => headPersonId],
  ["本籍地", ({ honseki }) => element("span", { class: "koseki-honseki" }, honseki)],
  ["関連人物氏名", ({ relatedPersons }) => relatedPersons.map(({ name }) => name).join("、") || "－"],
  ["関連人物ID", ({ relatedPersons }, openPerson) => createIdLinks(relatedPersons, openPerson)],
  ["備考", ({ memoKey, memo }) => createMemo(memoKey, memo)],
];

function createTable(registers: readonly RegisterRow[], openPerson: OpenPerson): HTMLElement {
  const heads = COLUMNS.map(([head]) => element("th", { scope: "col" }, head));
  const lines = registers.map((register) =>
    element("tr", {}, ...COLUMNS.map(([, cell]) => element("td", {}, cell(register, openPerson)))),
  );
  return element(
    "table",
    { class: "table", id: "kosekiInfoTable" },
    element("thead", {}, element("tr", {}, ...heads)),
    element("tbody", {}, ...lines),
  );
}

/**
 * Persons whom a row only names have no ID, so this cell may hold fewer entries than the one with
 * the names.
 */
function createIdLinks(persons: readonly RelatedPerson[], openPerson: OpenPerson): Node | string {
  const links = persons.filter(({ id }) => id !== "").map(({ id }) => createIdLink(id, openPerson));
  if (links.length === 0) return "－";
  // The separator goes before each link but the first: two links give three children.
  return element("span", {}, ...links.flatMap((link, index) => (index === 0 ? [link] : ["、", link])));
}

/**
 * The key is fixed when the row is drawn, so typing goes on writing to the same memo.
 */
function createMemo(key: string, memo: string): HTMLInputElement {
  const input = element("input", {
    type: "text",
    class: "koseki-info-memo-input",
    placeholder: "備考",
    autocomplete: "off",
    "data-koseki-memo-key": key,
  });
  input.value = memo;
  // Changes with the same joins text are meant as one step, so the key keeps memos of different
  // registers apart.
  input.addEventListener("input", () =>
    changeDocument((document) => withRegisterMemo(document, key, input.value), { joins: `koseki memo ${key}` }),
  );
  return input;
}
