/*
 * Lists the special relations that concern the edited person and lets the user add, change or
 * delete them. Each change goes straight to the document, and the panel then draws itself again
 * from its document listener, so no handler touches the list directly. Rows are kept in a map from
 * one drawing to the next and reused for relations that are still there.
 */
import "./special-relations.css";
import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { showConfirm } from "../../base/messages";
import { changeDocument, currentDocument, onDocumentChange } from "../../document/store";
import type { SpecialRelation } from "../../heirs/descent/special-relations";
import { relationsOf } from "../../persons/relations";
import { currentDraft } from "../session";
import { withRelationReplaced } from "./changes";
import { openSpecialRelation } from "./dialog";
import { relationsWith, summaryForRow } from "./summary";

/** 嫡母庶子 and 継親子 of the edited person, as they are stored; no 保存 of the editor concerns them. */
export function createSpecialRelationPanel() {
  const add = button("設定", { id: "addOldLawSpecialRelationBtn", class: "small-btn add-row-btn" });
  // The person is looked up at the press, so one panel serves everyone the editor opens on. It
  // needs an open draft.
  add.addEventListener("click", () => openSpecialRelation(currentDraft()!.personId));
  const summary = element("div", { id: "oldLawSpecialRelationSummary" });
  const title = element("h3", {}, "嫡母庶子・継親子関係（旧民法期）");

  const remove = async (relation: SpecialRelation) => {
    if (!(await showConfirm(DELETE_QUESTION))) return;
    // Without a third argument the matching record is dropped instead of exchanged.
    changeDocument((document) => withRelationReplaced(document, relation));
    // The button is gone.
    add.focus();
  };
  let rows = new Map<string, ReturnType<typeof createRow>>();
  const show = (personId: string) => {
    const relations = relationsOf(currentDocument());
    const before = rows;
    // A fresh map takes over the rows still needed, in the order of relationsWith. Rows of
    // relations that are gone stay behind in `before` and vanish with it.
    rows = new Map();
    for (const relation of relationsWith(relations, personId)) {
      // The owner is part of the key because the list can hold records from several cards, for
      // instance when a special parent has more than one child.
      const key = `${relation.ownerId} ${relation.id}`;
      // A row that stays can have the focus again after its dialog.
      const row = before.get(key) ?? createRow(remove);
      row.show(relation, summaryForRow(relations, relation, personId));
      rows.set(key, row);
    }
    const elements = [...rows.values()].map((row) => row.element);
    summary.replaceChildren(...(rows.size > 0 ? elements : [element("p", { class: "hint olsr-note" }, NOTHING)]));
  };
  // Covers the dialog, deletion and every other document change, such as a new name in a summary.
  // While the editor is closed there is nobody to show, and the list is left as it is.
  onDocumentChange(() => {
    const draft = currentDraft();
    if (draft !== undefined) show(draft.personId);
  });

  const head = element("div", { class: "subcard-head" }, title, add);
  return { element: element("section", { id: "oldLawSpecialRelationPanel", class: "subcard" }, head, summary), show };
}

const NOTHING = "登録はありません。通常の配偶者・実親子関係を保存した後、該当するときだけ登録してください。";
const DELETE_QUESTION = "この嫡母庶子・継親子関係の設定を削除しますか？\n通常の親子・配偶者関係は削除されません。";

/**
 * Creates the elements of a row once; `show` then gives them a relation and may be called again
 * with a newer one.
 */
function createRow(remove: (relation: SpecialRelation) => void) {
  const text = element("span", { class: "olsr-summary-text" });
  const change = button("変更", { class: "small-btn" });
  const deletion = button("削除", { class: "small-btn" });
  return {
    element: element(
      "div",
      { class: "olsr-summary-row" },
      text,
      element("div", { class: "olsr-actions" }, change, deletion),
    ),
    show(relation: SpecialRelation, summary: string): void {
      text.textContent = summary;
      change.dataset.olsrEdit = relation.id;
      // Assigning onclick replaces the handler for the relation shown before, so a reused row
      // opens the current one. The dialog gets the relation's child, not the edited person, who
      // may be the special parent.
      change.onclick = () => openSpecialRelation(relation.childId, relation);
      deletion.dataset.olsrDelete = relation.id;
      deletion.onclick = () => remove(relation);
    },
  };
}
