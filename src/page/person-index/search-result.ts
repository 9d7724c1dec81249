/*
 * Builds the card of one found person: name, case, a list of facts and three buttons. Taking the
 * person onto the canvas is done here, while opening the source folder and deleting are handed to
 * the caller through ResultActions, since they need the index and the page.
 */
import type { StoredPersonIndexRecord } from "#shared/person-index";
import { button } from "../base/dialog-parts";
import { element } from "../base/elements";
import { showAlert } from "../base/messages";
import { importPersonFromIndexRecord } from "../canvas/add-card";
import { textOf } from "../document/values";
import { NO_NAME } from "../persons/rows";
import { timeText } from "./texts";

export interface ResultActions {
  revealSource(): void;
  /**
   * Receives the pressed button, so the caller can disable it while the deletion runs.
   */
  remove(pressed: HTMLButtonElement): void;
}

/** A person who was found, with the ways to use the find. */
export function createSearchResult(record: StoredPersonIndexRecord, actions: ResultActions): HTMLElement {
  const text = (field: keyof StoredPersonIndexRecord) => textOf(record[field]).trim();
  // The separator belongs to the date of death: with 1950 and 2020 the line reads 1950 ／ 2020,
  // without a death just 1950.
  const death = text("death") === "" ? "" : ` ／ ${text("death")}`;
  const facts = [
    ["人物ID", text("personId")],
    ["生年月日／死亡年月日", `${text("birth")}${death}`],
    ["続柄表記", text("displayRelation")],
    ["住所", text("address")],
    ["本籍", text("honseki")],
    ["登記簿上の住所", text("regAddress")],
    ["元案件ファイル", text("sourceFileName") || "未登録"],
    ["案件情報更新日時", timeText(text("updatedAt"))],
  ] as const;

  const take = button("キャンバスへ取込", { class: "small-btn" });
  take.addEventListener("click", () => {
    const personId = importPersonFromIndexRecord(record);
    // After a failure the button stays usable, and the user can try again.
    if (personId === undefined) {
      void showAlert("キャンバスへの取込に失敗しました。");
      return;
    }
    take.textContent = `取込済み（新ID: ${personId}）`;
    // Prevents a second import from this card. The state lives in the button alone, so a card
    // drawn anew by a later search can be used again.
    take.disabled = true;
  });
  // Without a stored path there is nothing to open.
  const reveal = button("元ファイルの場所を開く", { class: "small-btn", disabled: text("sourceFilePath") === "" });
  // Handed over as a bare function, so an implementation of revealSource must not rely on this.
  reveal.addEventListener("click", actions.revealSource);
  const remove = button("案件情報から削除", { class: "small-btn danger" });
  remove.addEventListener("click", () => actions.remove(remove));

  return element(
    "section",
    { class: "person-index-result" },
    element(
      "div",
      { class: "person-index-case-head" },
      element("h3", {}, text("name") || NO_NAME, " ", element("span", { class: "hint" }, text("kana"))),
      element("p", {}, `${text("caseId")}\u3000${text("caseName")}`),
    ),
    element(
      "dl",
      {},
      ...facts.map(([label, value]) => element("div", {}, element("dt", {}, label), element("dd", {}, value))),
    ),
    element("div", { class: "button-row" }, take, reveal, remove),
  );
}
