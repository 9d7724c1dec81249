import "./register-view.css";
import { button } from "../base/dialog-parts";
import { element } from "../base/elements";
import { changeDocument, currentDocument } from "../document/store";
import { createIdLink } from "./id-link";
import { presentCards } from "./present-cards";
import { listRegisters, type RegisterRow } from "./register-list";

const STATUS_MS = 1400;

/** The tab 戸籍情報一覧. It is drawn when it is shown and by 集約, not while the user types a memo. */
export function createRegisterView(openPerson: (personId: string) => void) {
  const line = element("span", { class: "hint" });
  const status = element("span", { id: "kosekiInfoAggregateStatus", role: "status", hidden: true }, "集約しました。");
  const aggregate = button("集約", { id: "kosekiInfoAggregateBtn", "data-action": "koseki-info-aggregate" });
  const head = element("div", { class: "koseki-headline" }, element("h3", {}, "戸籍情報一覧"), line);
  const table = element("div", { class: "koseki-table" });

  let hiding: ReturnType<typeof setTimeout> | undefined;
  const show = () => {
    const registers = listRegisters(presentCards(), currentDocument().kosekiInfoMemos);
    const isEmpty = registers.length === 0;
    line.textContent = isEmpty
      ? "人物カードの婚姻情報・縁組情報・戸籍情報・転籍情報の各情報欄に入力された戸籍情報を集約して表示します。"
      : "人物カードの婚姻情報・縁組情報・戸籍情報・転籍情報から抽出した戸籍と戸主・筆頭者を一覧表示しています。";
    status.hidden = true;
    table.replaceChildren(isEmpty ? createEmptyNotice() : createTable(registers, openPerson));
  };
  aggregate.addEventListener("click", () => {
    show();
    status.hidden = table.querySelector("table") === null;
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

const HEADS = ["戸籍ID", "戸主・筆頭者名", "戸主・筆頭者ID", "本籍地", "関連人物氏名", "関連人物ID", "備考"];

function createTable(registers: readonly RegisterRow[], openPerson: (personId: string) => void): HTMLElement {
  const heads = HEADS.map((text) => element("th", { scope: "col" }, text));
  const lines = registers.map(({ displayId, headName, headPersonId, honseki, relatedPersons, memo, memoKey }) => {
    const names = relatedPersons.map(({ name }) => name).join("、");
    const links = relatedPersons.filter(({ id }) => id !== "").map(({ id }) => createIdLink(id, openPerson));
    return element(
      "tr",
      {},
      element("td", {}, element("span", { class: "koseki-id" }, displayId)),
      element("td", {}, headName),
      element("td", {}, headPersonId),
      element("td", { class: "koseki-honseki" }, honseki),
      element("td", {}, names || "－"),
      element(
        "td",
        {},
        ...(links.length === 0 ? ["－"] : links.flatMap((link, i) => (i === 0 ? [link] : ["、", link]))),
      ),
      element("td", {}, createMemo(memoKey, memo)),
    );
  });
  return element(
    "table",
    { class: "table", id: "kosekiInfoTable" },
    element("thead", {}, element("tr", {}, ...heads)),
    element("tbody", {}, ...lines),
  );
}

function createMemo(key: string, memo: string): HTMLInputElement {
  const input = element("input", {
    type: "text",
    class: "koseki-info-memo-input",
    placeholder: "備考",
    autocomplete: "off",
    "data-koseki-memo-key": key,
  });
  input.value = memo;
  input.addEventListener("input", () =>
    changeDocument(
      (document) => ({ ...document, kosekiInfoMemos: { ...document.kosekiInfoMemos, [key]: input.value } }),
      { joins: `koseki memo ${key}` },
    ),
  );
  return input;
}
