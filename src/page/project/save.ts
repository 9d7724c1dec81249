/*
 * Turns the open chart into a project file. saveProject asks whether to encrypt, asks twice for a
 * password if so, takes the chart, encrypts it where wanted and hands the text to
 * saveTextFileSmart. A cancel at any question ends the whole run without a message. Only a
 * successful write marks the chart as saved.
 */
import { getSafeTimestamp } from "#shared/timestamp";
import { button, createDialog } from "../base/dialog-parts";
import { openDialog } from "../base/dialogs";
import { byId, element } from "../base/elements";
import { levels } from "../base/levels";
import { showAlert } from "../base/messages";
import { askTextInput } from "../base/text-prompt";
import { finalizePendingImport } from "../canvas/pending-group";
import { projectRecord } from "../document/project-file";
import { currentDocument } from "../document/store";
import { timed } from "../document/timed";
import type { OpenRecord } from "../document/types";
import { canEncrypt, encryptAppState } from "./encryption";
import { saveTextFileSmart } from "./files";
import { attempt, ifQueueIsFree, tellFailure } from "./queue";
import { countAsSaved } from "./session";

/** Saves the project to a file, after asking whether to encrypt it. */
export function saveProject(): Promise<void> {
  return ifQueueIsFree(() =>
    attempt("保存に失敗しました。", async () => {
      finalizePendingImport();
      const choice = await openCryptoChoiceModal();
      if (choice === undefined) return;
      // Three outcomes share this variable: null ends the save, "" means a plain file, anything
      // else is the password. They cannot be confused, because the prompt refuses an empty
      // password.
      const password = choice === "encrypted" ? await askNewPassword() : "";
      if (password === null) return;

      // The chart is taken after all questions, and may be changed again while the file is being written.
      const document = currentDocument();
      // No await lies between this line and the one above, so the record and the document are the
      // same state of the chart.
      const state = timed("collect-state", projectRecord);
      const content = password === "" ? state : await encrypt(state, password);
      // encrypt has already told the user about its failure.
      if (content === undefined) return;
      const text = JSON.stringify(content, null, 2);
      const fileName = `相続関係図_${getSafeTimestamp()}${password === "" ? "" : "_encrypted"}.zelkora`;
      // Marks the document taken above, not the one now on screen: an edit made during the write
      // still counts as unsaved.
      if (await saveTextFileSmart(text, fileName, "application/json", { projectFile: true })) countAsSaved(document);
    }),
  );
}

/** Undefined for a cancel. */
function openCryptoChoiceModal(): Promise<"plain" | "encrypted" | undefined> {
  choiceWindow ??= createChoiceWindow();
  const { backdrop, cancel, plain, encrypted } = choiceWindow;
  const dialog = openDialog<"plain" | "encrypted">(backdrop, { level: levels.saveChoice, focus: encrypted });
  // The window is reused, so the handlers are assigned anew; each assignment replaces one that
  // would close an earlier dialog.
  cancel.onclick = () => dialog.close();
  plain.onclick = () => dialog.close("plain");
  encrypted.onclick = () => dialog.close("encrypted");
  return dialog.answer;
}

/** Null for a cancel, and for two passwords that differ. */
async function askNewPassword(): Promise<string | null> {
  if (!canEncrypt()) {
    // The alert is not awaited, so the save ends while the message is still open.
    void showAlert("このブラウザでは暗号化保存が使えません。");
    return null;
  }
  const password = await askPassword("暗号化パスワードを入力してください。", "パスワードを入力してください。");
  if (password === null) return null;
  const repeated = await askPassword(
    "確認のため、同じパスワードをもう一度入力してください。",
    "確認用パスワードを入力してください。",
  );
  // Covers two cases at once: a cancelled repetition gives null, an equal one gives the password
  // itself.
  if (repeated === null || repeated === password) return repeated;
  void showAlert("パスワードが一致しません。").then(() => byId("saveFileBtn").focus());
  return null;
}

function askPassword(message: string, refusal: string): Promise<string | null> {
  return askTextInput({
    title: "暗号化して保存",
    message,
    password: true,
    // The trimming only serves the test. " " is refused, while "秘密 " passes and keeps its blank.
    validate: (typed) => typed.trim() !== "" || refusal,
  });
}

/**
 * Catches the error itself, so that the message names the encryption and not the save as a whole.
 * Undefined tells the caller to stop.
 */
async function encrypt(state: OpenRecord, password: string) {
  try {
    return await timed("encrypt-state", () => encryptAppState(state, password));
  } catch (error) {
    tellFailure("暗号化に失敗しました。", error);
    return undefined;
  }
}

let choiceWindow: ReturnType<typeof createChoiceWindow> | undefined;

function createChoiceWindow() {
  const title = element("h2", { id: "cryptoChoiceTitle" }, "保存方法を選択");
  const text = element(
    "p",
    { class: "crypto-choice-text" },
    "保存時に暗号化するか選択できます。暗号化した場合は、読込時に同じパスワードが必要です。",
  );
  const cancel = button("キャンセル", { id: "cryptoChoiceCancel" });
  const plain = button("暗号化しない", { id: "cryptoChoicePlain" });
  const encrypted = button("暗号化して保存", { id: "cryptoChoiceEncrypted", class: "btn primary" });
  const actions = element("div", { class: "button-row" }, cancel, plain, encrypted);
  const { backdrop, box } = createDialog("cryptoChoiceBackdrop", title, title, text, actions);
  backdrop.classList.add("crypto-choice-backdrop");
  box.classList.add("crypto-choice-modal", "brief");
  return { backdrop, cancel, plain, encrypted };
}
