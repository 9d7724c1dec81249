/*
 * Opens the one dialog for special relations and stores what was entered. The window is built at
 * the first opening and used again later; each opening fills the fields and binds the buttons to
 * its own relation. On 保存 the fields are read, objections are settled one after the other, and a
 * single document change adds or replaces the record. The dialog closes only if that change was
 * made.
 */
import { button, createWindow } from "../../base/dialog-parts";
import { openDialog } from "../../base/dialogs";
import { element } from "../../base/elements";
import { levels } from "../../base/levels";
import { showAlert, showConfirm } from "../../base/messages";
import { changeDocument, currentDocument } from "../../document/store";
import { collectRelations, isSameRelation, type SpecialRelation } from "../../heirs/descent/special-relations";
import { relationsOf } from "../../persons/relations";
import { withRelation, withRelationReplaced } from "./changes";
import { createFields } from "./fields";
import { objectionsTo, type RelationInput, recordOf } from "./record";

let dialog: ReturnType<typeof createRelationDialog> | undefined;

/** Asks for a new relation of the child, or for changes of `relation`. Only its two buttons close the dialog. */
export function openSpecialRelation(childId: string, relation?: SpecialRelation): void {
  dialog ??= createRelationDialog();
  const { backdrop, title, closeButtons, save, fields } = dialog;
  title.textContent = `嫡母庶子・継親子関係（旧民法期）の${relation === undefined ? "設定" : "変更"}`;
  fields.show(childId, relation);
  const { close } = openDialog(backdrop, {
    level: levels.specialRelation,
    escape: false,
    clickBeside: false,
    focus: fields.type,
  });
  // The handlers are assigned to onclick, which drops those of the opening before. Added listeners
  // would pile up, and one press would also store for the relation opened earlier.
  for (const each of closeButtons) each.onclick = () => close();
  save.onclick = async () => {
    if (await store(fields.read(), relation)) close();
  };
}

/** False when the input was refused, or the user did not agree. */
async function store(input: RelationInput, relation: SpecialRelation | undefined): Promise<boolean> {
  const relations = relationsOf(currentDocument());
  // Objections are taken in their order. A refusal ends the attempt at once, while a question must
  // be agreed to before the next objection is looked at; nothing is stored until all have passed.
  for (const objection of objectionsTo(relations, input, relation)) {
    if ("refusal" in objection) {
      // The alert is not awaited: the answer is false however it is closed.
      void showAlert(objection.refusal);
      return false;
    }
    if (!(await showConfirm(objection.question))) return false;
  }
  // One that is gone by now is stored anew.
  const replaced = relation && collectRelations(relations).find((other) => isSameRelation(other, relation));
  // recordOf also receives the relation as it is stored now, or undefined for a new one, rather
  // than the copy the dialog was opened with.
  const record = recordOf(input, replaced, new Date());
  // One call for either case, so that a save is one undo step. A replacement goes to the card of
  // `replaced.ownerId`, a new record to the child's card.
  changeDocument((document) =>
    replaced === undefined
      ? withRelation(document, input.childId, record)
      : withRelationReplaced(document, replaced, record),
  );
  return true;
}

function createRelationDialog() {
  const title = element("h2", { id: "olsrModalTitle" });
  const [closeAtHead, closeAtFoot] = ["olsrCloseTop", "olsrCloseBottom"].map((id) => button("閉じる", { id }));
  const save = button("保存", { id: "olsrSave", class: "btn primary" });
  const fields = createFields();
  const { backdrop } = createWindow("oldLawSpecialRelationModal", title, {
    closeButton: closeAtHead!,
    body: [fields.element],
    foot: [save, closeAtFoot!],
  });
  return { backdrop, title, closeButtons: [closeAtHead!, closeAtFoot!], save, fields };
}
