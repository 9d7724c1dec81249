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
  const title = element("h2", { id: "zelkoraLoadProcessingTitle" }, "読込中です");
  const message = element("p", { id: "zelkoraLoadProcessingMessage" });
  const subMessage = element("p", { id: "zelkoraLoadProcessingSub", class: "hint" });
  const track = element("div", { class: "load-processing-track" }, element("div", { id: "zelkoraLoadProcessingBar" }));
  const { backdrop, box } = createDialog("zelkoraLoadProcessingBackdrop", title, title, message, track, subMessage);
  box.classList.add("load-processing", "brief");
  box.setAttribute("aria-describedby", `${message.id} ${subMessage.id}`);
  box.tabIndex = -1;
  return { backdrop, box, message, subMessage };
}
