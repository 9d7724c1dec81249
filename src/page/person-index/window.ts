import "./person-index.css";
import { createWindow, type WindowParts } from "../base/dialog-parts";
import { type DialogHandle, type DialogOptions, openDialog } from "../base/dialogs";
import { element } from "../base/elements";
import { showAlert } from "../base/messages";

/** The persons of all registered projects, which the back end keeps. */
export type PersonIndex = Required<NonNullable<Window["personIndexBridge"]>>;

/** Undefined without a back end; the user reads why nothing opens. */
export function personIndex(): PersonIndex | undefined {
  const { personIndexBridge } = window;
  if (personIndexBridge === undefined) void showAlert("案件情報はインストール版で利用できます。");
  return personIndexBridge as PersonIndex | undefined;
}

export interface IndexWindowParts extends Omit<WindowParts, "subtitle"> {
  readonly subtitle: string;
  /** Beside the subtitle. */
  readonly counts?: readonly HTMLElement[];
  readonly width: "narrow" | "wide";
}

/** Opens a window with the ids `${name}Backdrop`, `${name}Title` and `${name}Close`. */
export function openIndexWindow<Answer = never>(
  name: string,
  title: string,
  { subtitle, counts = [], width, ...parts }: IndexWindowParts,
  options: DialogOptions = {},
): DialogHandle<Answer> {
  const { backdrop, box, closeButton } = createWindow(`${name}Backdrop`, element("h2", { id: `${name}Title` }, title), {
    ...parts,
    subtitle: element("div", { class: "hint person-index-subtitle" }, subtitle, ...counts),
  });
  box.classList.add(`person-index-${width}`);
  closeButton.id = `${name}Close`;
  const dialog = openIndexDialog<Answer>(backdrop, options);
  closeButton.onclick = async () => {
    if ((await options.mayClose?.("escape")) ?? true) dialog.close();
  };
  return dialog;
}

/** Opens a dialog that leaves the page when it closes. One of the same id that is still open closes first. */
export function openIndexDialog<Answer>(backdrop: HTMLElement, options: DialogOptions): DialogHandle<Answer> {
  opened.get(backdrop.id)?.();
  backdrop.classList.add("person-index-backdrop");
  const dialog = openDialog<Answer>(backdrop, options);
  opened.set(backdrop.id, dialog.close);
  void dialog.answer.then(() => backdrop.remove());
  return dialog;
}

const opened = new Map<string, () => void>();

/** One line in place of the rows of a list. */
export function notice(text: string): HTMLElement {
  return element("p", { class: "person-index-notice" }, text);
}

/** Says that rows are being fetched. If the same ones come back, the user finds them where he had scrolled to. */
export function showWaiting(host: HTMLElement, text: string, comeBack = false): void {
  host.style.minHeight = comeBack ? `${host.offsetHeight}px` : "";
  host.replaceChildren(notice(text));
}

export function showRows(host: HTMLElement, rows: readonly HTMLElement[], otherwise: string): void {
  host.replaceChildren(...(rows.length > 0 ? rows : [notice(otherwise)]));
  host.style.minHeight = "";
}

export function chip(text: string, kind = ""): HTMLElement {
  return element("span", { class: `chip person-index-case-chip ${kind}`.trim() }, text);
}

/** Shows the project file of a case in its folder. The user may also have decided against it; then there is no error text. */
export async function revealSource(index: PersonIndex, filePath: string): Promise<void> {
  const reply = await index.revealSource(filePath);
  if (!reply.ok && reply.error !== "") void showAlert(reply.error);
}
