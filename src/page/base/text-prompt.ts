import "./text-prompt.css";
import { button, createWindow, field } from "./dialog-parts";
import { isDialogOpen, openDialog } from "./dialogs";
import { element } from "./elements";
import { levels } from "./levels";

export interface TextInputOptions {
  /** "入力" when missing. */
  readonly title?: string;
  readonly message?: string;
  /** Masks the text, and lets the user show it. */
  readonly password?: boolean;
  readonly value?: string;
  readonly placeholder?: string;
  /** Accepts a text with exactly true; any other answer is shown as the reason why not. */
  readonly validate?: (text: string) => unknown;
}

/**
 * Asks for a text: exactly what was typed, or null for a cancel. After an OK the focus stays free for what comes next,
 * and a window that the caller opens at once follows without the page showing between them.
 */
export async function askTextInput(options: TextInputOptions = {}): Promise<string | null> {
  prompt ??= createPrompt();
  const { backdrop, title, message, input, showWrap, show, error, ok } = prompt;
  const { password = false, validate = () => true } = options;
  const type = password ? "password" : "text";
  title.textContent = options.title || "入力";
  message.textContent = options.message ?? "";
  message.hidden = message.textContent === "";
  input.type = type;
  input.autocomplete = password ? "new-password" : "off";
  input.value = options.value ?? "";
  input.placeholder = options.placeholder ?? "";
  showWrap.hidden = !password;
  show.checked = false;
  error.textContent = "";

  const accept = () => {
    const answer = validate(input.value);
    if (answer === true) {
      dialog.close(input.value);
      return;
    }
    error.textContent = String(answer || "入力内容を確認してください。");
    selectAll();
  };
  const selectAll = () => {
    input.focus({ preventScroll: true });
    input.select();
  };
  const dialog = openDialog<string>(backdrop, {
    level: levels.textPrompt,
    focus: input,
    keys(event) {
      if (event.key !== "Enter" || ![input, ok].includes(event.target as HTMLInputElement)) return;
      event.preventDefault();
      if (!event.repeat) accept();
    },
  });
  ok.onclick = accept;
  for (const button of prompt.cancels) button.onclick = () => dialog.close();
  show.onchange = () => {
    input.type = show.checked ? "text" : type;
    input.focus();
    input.setSelectionRange(input.value.length, input.value.length);
  };
  // The window may have lost the keyboard to a dialog of the system.
  if (!document.hasFocus()) void window.windowBridge?.refocusMain?.();
  selectAll();

  const text = await dialog.answer;
  if (!backdrop.classList.contains("open")) input.value = "";
  if (text === undefined) return null;
  if (!isDialogOpen() && document.activeElement instanceof HTMLElement) document.activeElement.blur();
  return text;
}

let prompt: ReturnType<typeof createPrompt> | undefined;

function createPrompt() {
  const title = element("h2", { id: "textInputDialogTitle" });
  const close = button("閉じる", { "data-role": "close" });
  const message = element("p", { id: "textInputDialogMessage" });
  const input = element("input", {
    id: "textInputDialogInput",
    autocapitalize: "off",
    spellcheck: "false",
    "aria-describedby": "textInputDialogMessage textInputDialogError",
  });
  const show = element("input", { type: "checkbox", id: "textInputDialogShowPassword" });
  const showWrap = element(
    "label",
    { id: "textInputDialogShowPasswordWrap", class: "check" },
    show,
    "パスワードを表示",
  );
  const error = element("div", { id: "textInputDialogError", role: "alert" });
  const cancel = button("キャンセル", { "data-role": "cancel" });
  const ok = button("OK", { class: "btn primary", "data-role": "ok" });
  const { backdrop, box } = createWindow("textInputDialogBackdrop", title, {
    body: [message, field("入力", input), showWrap, error, element("div", { class: "button-row" }, cancel, ok)],
    closeButton: close,
    moves: false,
  });
  backdrop.classList.add("title-dialog-overlay");
  box.classList.add("title-dialog");
  return { backdrop, title, message, input, showWrap, show, error, ok, cancels: [close, cancel] };
}
