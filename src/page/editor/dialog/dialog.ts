/*
 * Builds the editing window once and ties it to the editor session, whose news opens, refreshes or
 * closes it. A press on 保存 is first noted in a flag and then carried out by saveIfPressed, either
 * while the buttons look busy or earlier, when something is about to close the dialog. A user's
 * closing goes through the session, and the window shuts when the session has no draft left.
 */
import "./editor.css";
import { withBusyLook } from "../../base/busy-look";
import { button, createWindow } from "../../base/dialog-parts";
import { type DialogHandle, openDialog } from "../../base/dialogs";
import { byId, element } from "../../base/elements";
import { showAlert } from "../../base/messages";
import { beforeClose } from "../../project/before-close";
import type { Draft } from "../draft";
import { currentDraft, hasUnsavedInput, hideEditorModal, onEditorChange, saveEditor } from "../session";
import { askWhatIsOpen } from "./ask";
import { createForm } from "./form";
import { createInputRecoveryButton } from "./input-recovery";
import { showOldLawAlert } from "./old-law-notice";

/** The dialog 人物情報の編集. It shows the draft of the session, and is open exactly while there is one. */
export function installDialog(): void {
  const form = createForm();
  const dialog = createEditorDialog(form.grid);
  for (const save of dialog.saveButtons) save.addEventListener("click", savePersonFromButton);
  for (const close of dialog.closeButtons) close.addEventListener("click", closeByUser);
  beforeClose(async () => saveIfPressed());

  let shown: DialogHandle<never> | undefined;
  const open = () => {
    // The constant lets the handler below tell its own opening from a later one that has replaced
    // it in shown.
    const handle = openDialog(dialog.backdrop, { escape: false, mayClose, focus: form.name });
    shown = handle;
    // A press beside the dialog, or another chart.
    void handle.answer.then(() => shown === handle && closeByUser());
  };
  const close = () => {
    // shown is cleared before the handle is closed. The answer of that handle then no longer
    // matches, so closing from the session does not call closeByUser again.
    const handle = shown;
    shown = undefined;
    handle?.close();
  };
  const begin = () => {
    // Another person may be opened while the window is up. It is reused then, and the focus has to
    // be set by hand.
    if (shown === undefined) open();
    else form.name.focus();
    form.name.setSelectionRange(form.name.value.length, form.name.value.length);
    dialog.body.scrollTop = 0;
  };

  onEditorChange((news) => {
    const draft = currentDraft();
    document.body.classList.toggle("editor-modal-open", draft !== undefined);
    if (draft === undefined || news === "close") {
      close();
      return;
    }
    // The form is filled before begin() runs, because the caret goes behind the name of the new
    // person.
    form.show(draft, news);
    if (news !== "input") dialog.showPerson(draft);
    if (news === "open") begin();
  });
}

/**
 * Set by a press and cleared by whichever caller of saveIfPressed comes first, so one press leads
 * to one save.
 */
let isSavePressed = false;

/** What both 保存 buttons do. */
export function savePersonFromButton(): void {
  askWhatIsOpen(() => {
    isSavePressed = true;
    // saveIfPressed is passed on twice. The second run returns at once unless a new press has set
    // the flag in the meantime.
    const buttons = ["saveModalTop", "savePersonBtn"].map((id) => byId(id));
    // A press while the buttons still show the save before is not lost.
    void withBusyLook(buttons, saveIfPressed).then(saveIfPressed);
  });
}

function saveIfPressed(): void {
  if (!isSavePressed) return;
  // Cleared before the save starts, so a call that arrives during it does not save again.
  isSavePressed = false;
  void tellResult(saveEditor());
}

async function tellResult(result: ReturnType<typeof saveEditor>): Promise<void> {
  if (result === undefined) return;
  // A message does not rule out success: a date may be refused while the rest is stored. The
  // notice on the old law waits until the alert is answered.
  if (result.message !== "") await showAlert(result.message);
  if (result.ok) showOldLawAlert(result.events);
}

/** A press beside the dialog is easily made by mistake, and would throw the input away. */
function mayClose(): boolean {
  // Must come first, or input whose save is already pressed would count as unsaved and keep the
  // dialog open.
  saveIfPressed();
  return !hasUnsavedInput();
}

/** A save that was pressed just before still takes place. */
function closeByUser(): void {
  saveIfPressed();
  hideEditorModal();
}

function createEditorDialog(form: HTMLElement) {
  const saveAtHead = button("保存", { id: "saveModalTop", class: "btn primary" });
  const saveAtFoot = button("保存", { id: "savePersonBtn", class: "btn primary" });
  const closeAtHead = button("閉じる", { id: "closeModal" });
  const closeAtFoot = button("閉じる", { id: "closeModal2" });

  const name = element("span", { id: "modalEditingName" });
  const personId = element("span", { id: "modalLedgerId" });
  const title = element("h2", { id: "modalTitle" }, "人物情報の編集", name, personId);
  const footer = element(
    "div",
    { class: "editor-footer" },
    createInputRecoveryButton(form),
    element("div", { class: "button-row" }, saveAtFoot, closeAtFoot),
  );
  const { backdrop, body } = createWindow("editorModal", title, {
    head: [saveAtHead],
    body: [form, footer],
    closeButton: closeAtHead,
  });
  return {
    backdrop,
    body,
    saveButtons: [saveAtHead, saveAtFoot],
    closeButtons: [closeAtHead, closeAtFoot],
    showPerson({ personId: id, fields }: Draft): void {
      const text = fields.name.trim();
      name.textContent = text === "" ? "" : `／ ${text}`;
      name.title = text;
      personId.textContent = `ID: ${id}`;
    },
  };
}
