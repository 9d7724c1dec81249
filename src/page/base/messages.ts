import { button, createDialog } from "./dialog-parts";
import { countOfAllClosed, type DialogHandle, openDialog } from "./dialogs";
import { element } from "./elements";
import { levels } from "./levels";

export interface AlertOptions {
  /** "お知らせ" when missing or null; an empty title shows no title line. */
  readonly title?: string | null;
}

export interface ConfirmOptions {
  /** "確認" when missing or null; an empty title shows no title line. */
  readonly title?: string | null;
  readonly yesLabel?: string | null;
  readonly noLabel?: string | null;
  /** Puts the focus on the no button, so that Enter does not agree by accident. */
  readonly focusNo?: boolean;
}

let earlierAlerts: Promise<unknown> = Promise.resolve();
let earlierQuestions: Promise<unknown> = Promise.resolve();

/** Shows a message with one button. Alerts wait for earlier alerts; the promise is fulfilled when this one is dismissed. */
export function showAlert(message: unknown, options: AlertOptions = {}): Promise<void> {
  const shown = earlierAlerts.then(() => openAlert(textOf(message), options));
  earlierAlerts = shown.catch(() => undefined);
  return shown;
}

/** Asks a question: true for yes, false for no, Escape and a chart that was replaced. Questions wait for earlier questions. */
export function showConfirm(message: unknown, options: ConfirmOptions = {}): Promise<boolean> {
  const asked = countOfAllClosed();
  const answered = earlierQuestions.then(() =>
    asked === countOfAllClosed() ? openConfirm(textOf(message), options) : false,
  );
  earlierQuestions = answered.catch(() => undefined);
  return answered;
}

interface MessageBox {
  readonly backdrop: HTMLElement;
  readonly title: HTMLElement;
  readonly text: HTMLElement;
}

let alertBox: (MessageBox & { readonly ok: HTMLButtonElement }) | undefined;
let confirmBox: (MessageBox & { readonly no: HTMLButtonElement; readonly yes: HTMLButtonElement }) | undefined;

async function openAlert(message: string, options: AlertOptions): Promise<void> {
  alertBox ??= createAlertBox();
  const { ok } = alertBox;
  const dialog: DialogHandle<never> = openDialog(alertBox.backdrop, {
    level: levels.message,
    clickBeside: false,
    stays: true,
    focus: ok,
    keys(event) {
      if (event.key === "Tab") {
        event.preventDefault();
        ok.focus();
      } else if (event.key === "Enter" || event.key === " ") {
        take(event);
        if (!event.repeat) dialog.close();
      }
    },
  });
  ok.onclick = () => dialog.close();
  write(alertBox, options.title ?? "お知らせ", message);
  await dialog.answer;
}

async function openConfirm(message: string, options: ConfirmOptions): Promise<boolean> {
  confirmBox ??= createConfirmBox();
  const { no, yes } = confirmBox;
  const dialog = openDialog<boolean>(confirmBox.backdrop, {
    level: levels.message,
    clickBeside: false,
    focus: options.focusNo ? no : yes,
    keys(event) {
      if (event.key === "Tab") {
        event.preventDefault();
        (document.activeElement === yes ? no : yes).focus();
      } else if (event.key === "Enter") {
        take(event);
        if (!event.repeat) dialog.close(document.activeElement !== no);
      }
    },
  });
  no.onclick = () => dialog.close(false);
  yes.onclick = () => dialog.close(true);
  write(confirmBox, options.title ?? "確認", message);
  no.textContent = options.noLabel ?? "いいえ";
  yes.textContent = options.yesLabel ?? "はい";
  return (await dialog.answer) ?? false;
}

function createAlertBox() {
  const ok = button("OK", { id: "zkAppModalAlertOk", class: "btn primary" });
  return { ...createBox("zkAppModalAlert", ok), ok };
}

function createConfirmBox() {
  const no = button("", { id: "zkAppModalConfirmNo" });
  const yes = button("", { id: "zkAppModalConfirmYes", class: "btn primary" });
  return { ...createBox("zkAppModalConfirm", no, yes), no, yes };
}

/** A closed box with the elements `${id}Backdrop`, `${id}Title` and `${id}Text`. */
export function createBox(id: string, ...buttons: HTMLButtonElement[]): MessageBox {
  const title = element("h2", { id: `${id}Title`, class: "zk-app-alert-title" });
  const text = element("div", { id: `${id}Text`, class: "zk-app-alert-text" });
  const actions = element("div", { class: "button-row zk-app-alert-actions" }, ...buttons);
  const { backdrop, box } = createDialog(`${id}Backdrop`, title, title, text, actions);
  box.classList.add("zk-app-alert-modal", "brief");
  box.role = "alertdialog";
  box.setAttribute("aria-describedby", text.id);
  return { backdrop, title, text };
}

/** Writes into the open box: a hidden one would not take the scroll position. */
export function write(box: MessageBox, title: string, message: string): void {
  box.title.textContent = title;
  box.title.hidden = title === "";
  box.text.textContent = message;
  box.text.scrollTop = 0;
}

function textOf(value: unknown): string {
  return String(value ?? "");
}

function take(event: KeyboardEvent): void {
  event.preventDefault();
  event.stopPropagation();
}
