import "./progress-window.css";
import { createDialog } from "./dialog-parts";
import { type DialogHandle, openDialog } from "./dialogs";
import { element } from "./elements";
import { levels } from "./levels";

export { painted as waitForLoadProcessingPaint } from "./painted";

const MESSAGE = "保存データを読み込んでいます。";
const SUB_MESSAGE = "しばらくお待ちください。処理中は画面を操作しないでください。";

let progress: ReturnType<typeof createProgress> | undefined;
let shown: DialogHandle<never> | undefined;

/** Covers the page while long work runs, and says which step it is at. Neither pointer nor keys reach the page. */
export function showLoadProcessingWindow(message?: string, subMessage?: string): void {
  progress ??= createProgress();
  updateLoadProcessingWindow(message || MESSAGE, subMessage || SUB_MESSAGE);
  shown ??= openDialog(progress.backdrop, {
    level: levels.loadWindow,
    escape: false,
    clickBeside: false,
    stays: true,
    focus: progress.box,
  });
}

/** Replaces the texts that are given. A hidden window stays hidden. */
export function updateLoadProcessingWindow(message?: string, subMessage?: string): void {
  progress ??= createProgress();
  if (message) progress.message.textContent = message;
  if (subMessage) progress.subMessage.textContent = subMessage;
}

export function hideLoadProcessingWindow(): void {
  shown?.close();
  shown = undefined;
}

function createProgress() {
  const parts = createProgressParts("zelkoraLoadProcessing");
  const { title, message, subMessage, track } = parts;
  title.textContent = "読込中です";
  return { ...parts, ...createProgressBox("zelkoraLoadProcessingBackdrop", parts, message, track, subMessage) };
}

type ProgressParts = ReturnType<typeof createProgressParts>;

/** What every box says that covers the page while long work runs. The ids begin with `name`. */
export function createProgressParts(name: string) {
  const bar = element("div", { id: `${name}Bar` });
  return {
    title: element("h2", { id: `${name}Title` }),
    message: element("p", { id: `${name}Message` }),
    subMessage: element("p", { id: `${name}Sub`, class: "hint" }),
    bar,
    track: element("div", { class: "load-processing-track" }, bar),
  };
}

/** The closed box with these parts, which takes the focus itself. */
export function createProgressBox(id: string, parts: ProgressParts, ...content: readonly HTMLElement[]) {
  const { title, message, subMessage } = parts;
  const { backdrop, box } = createDialog(id, title, title, ...content);
  box.classList.add("load-processing", "brief");
  box.setAttribute("aria-describedby", `${message.id} ${subMessage.id}`);
  box.tabIndex = -1;
  return { backdrop, box };
}
