/*
 * Asks for a password in a dialog and gives the answer as a promise. Both exported functions use
 * the same form and differ in its words and in isNew, which decides whether the password is
 * repeated and whether it may be empty. A refused entry leaves the dialog open, so the promise
 * settles only with an accepted password or a cancel.
 */
import { button, createDialog, field } from "../base/dialog-parts";
import { element } from "../base/elements";
import { openIndexDialog } from "./window";

interface PasswordQuestion {
  readonly title: string;
  readonly message: string;
  /** A new password is typed twice, and may be left out. */
  readonly isNew: boolean;
}

/** The password for a file that is about to be written; the empty text stands for none, undefined for a cancel. */
export function askNewPassword(): Promise<string | undefined> {
  return askPassword({
    title: "グループ情報の保存",
    message: "パスワードを設定する場合は入力してください。空欄のまま「OK」を押すと、暗号化せずに保存します。",
    isNew: true,
  });
}

/** The password of an encrypted file, never empty; undefined for a cancel. */
export function askKnownPassword(): Promise<string | undefined> {
  return askPassword({
    title: "グループ情報の読込",
    message: "このファイルは暗号化されています。パスワードを入力してください。",
    isNew: false,
  });
}

function askPassword({ title, message, isNew }: PasswordQuestion): Promise<string | undefined> {
  const passwordField = () => element("input", { type: "password", maxlength: 200, autocomplete: "new-password" });
  // The repetition exists in both cases but enters the form only for a new password, so the
  // handlers below can use it without asking.
  const [password, repetition] = [passwordField(), passwordField()];
  const show = element("input", { type: "checkbox" });
  const error = element("p", { class: "person-index-error", role: "alert" });
  const cancel = button("キャンセル");
  const form = element(
    "form",
    { class: "person-index-form" },
    field("パスワード", password),
    ...(isNew ? [field("パスワード（確認）", repetition)] : []),
    element("label", { class: "check" }, show, "パスワードを表示"),
    error,
    element("div", { class: "button-row" }, cancel, button("OK", { class: "btn primary", type: "submit" })),
  );
  const heading = element("h2", {}, title);
  const text = element("p", {}, message);
  const { backdrop, box } = createDialog("personIndexPasswordBackdrop", heading, heading, text, form);
  box.classList.add("brief");
  const { answer, close } = openIndexDialog<string>(backdrop, { clickBeside: false, focus: password, stays: true });

  // Puts the user back into the field to be corrected and leaves what was typed in place.
  const refuse = (reason: string, input: HTMLInputElement) => {
    error.textContent = reason;
    error.classList.add("visible");
    input.focus();
  };
  // Both fields switch together, so that they can be compared by eye.
  show.onchange = () => {
    for (const input of [password, repetition]) input.type = show.checked ? "text" : "password";
  };
  // Closing without a value is what makes the answer undefined.
  cancel.onclick = () => close();
  form.onsubmit = (event) => {
    // Without this the browser would submit the form and load the page anew.
    event.preventDefault();
    // For a new password "abc" and "abd" are refused, while two empty fields are equal and close
    // with the empty text. Nothing is trimmed, so spaces count as part of the password.
    if (isNew && password.value !== repetition.value) refuse("パスワードが一致しません。", repetition);
    else if (!isNew && password.value === "") refuse("パスワードを入力してください。", password);
    else close(password.value);
  };
  return answer;
}
