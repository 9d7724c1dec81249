import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { isAdoptive } from "../../persons/rows";
import { hasMeaningfulKosekiEntry } from "../../persons/stored-rows";
import { releasePerson } from "../draft-changes";
import { changeDraft } from "../session";
import { createSharingButton } from "./date-sharing";
import { noteToggle } from "./note-toggle";
import type { PersonRowFields } from "./row-fields";

type AdoptionFields = Exclude<PersonRowFields, { readonly list: "spouseEntries" }>;

/** The dates and register texts of an adoption. Only an adoptive row shows them. */
export function createAdoptionBlock(
  fields: AdoptionFields,
  person: HTMLSelectElement,
  ...registers: readonly HTMLElement[]
): HTMLElement {
  const release = button("解除", {
    class: "small-btn js-link-clear",
    title: `この${fields.list === "parents" ? "親" : "子"}との親子リンクを解除します`,
  });
  release.addEventListener("click", () => {
    changeDraft((draft) => releasePerson(draft, fields.list, fields.key));
    // The button is hidden now.
    person.focus();
  });

  const note = element(
    "p",
    {},
    "離縁したときは、離縁年月日を入力してください。「解除」は入力の取り消しです。この行の縁組の内容がすべて消え、保存したときに親子のつながりも外れます。日付の「表示」をチェックすると、その日付が人物カードに載ります。",
  );
  const block = element(
    "div",
    { class: "integrated-adoption-fields" },
    createRowTitle("縁組情報", createSharingButton(fields), noteToggle(note)),
    note,
    element(
      "div",
      { class: "row-line dates" },
      fields.date("adoptionDate", "縁組年月日", "adoptionDateEnabled"),
      fields.date("dissolutionDate", "離縁年月日", "dissolutionDateEnabled"),
    ),
    element(
      "div",
      { class: "row-line released-memo" },
      element("div", { class: "js-link-clear-cell" }, release),
      fields.text("memo", "戸籍情報メモ"),
    ),
    ...registers,
  );
  fields.onShow((row) => {
    // What was typed for nobody keeps the row from being saved, so it has to be seen.
    const isShown = isAdoptive(row) || (row.personId === "" && hasMeaningfulKosekiEntry(row));
    block.hidden = !isShown;
    block.ariaHidden = String(!isShown);
  });
  return block;
}

/** The head of a part of a row. */
export function createRowTitle(title: string, ...beside: readonly HTMLElement[]): HTMLElement {
  return element("div", { class: "integrated-section-title" }, element("span", {}, title), ...beside);
}
