import "./progress.css";
import { button } from "../base/dialog-parts";
import { openDialog } from "../base/dialogs";
import { element } from "../base/elements";
import { levels } from "../base/levels";
import { clamp } from "../base/numbers";
import { painted, pause } from "../base/painted";
import { createProgressBox, createProgressParts } from "../base/progress-window";
import { asProcessing } from "./action";

export interface ProgressOptions {
  /** "相続計算中です" when missing. */
  readonly title?: string;
  /** Offers 中止, for work that looks at what `say` gives. */
  readonly canStop?: boolean;
  /** Shows the overlay at once, and at least so long. Otherwise work that is soon done never shows it. */
  readonly atLeastMs?: number;
}

/** Says what comes next, and gives false after 中止. Without `sub` the text below stays. */
export type Say = (message: string, percent: number, sub?: string) => Promise<boolean>;

/** Shorter work is done in one piece, and the user sees nothing but its result. */
const SHORT_WORK_MS = 150;
/** How often the overlay is drawn at most: each time the work waits for it. */
const REDRAW_MS = 100;
const SUB_MESSAGE = "人数が多い場合は、画面を固めないよう段階的に処理します。";

/** Runs long work under an overlay that says how far it is. */
export async function withProgress<Result>(
  { title = "相続計算中です", canStop = false, atLeastMs = 0 }: ProgressOptions,
  work: (say: Say) => Result | Promise<Result>,
): Promise<Result> {
  const start = performance.now();
  let drawnAt: number | undefined;
  let isStopped = false;
  let overlay: ReturnType<typeof openOverlay> | undefined;

  const say: Say = async (message, percent, sub) => {
    if (atLeastMs === 0 && performance.now() - start < SHORT_WORK_MS) return !isStopped;
    overlay ??= openOverlay(title, canStop, () => {
      isStopped = true;
    });
    overlay.write(message, percent, sub);
    if (drawnAt === undefined || performance.now() - drawnAt > REDRAW_MS) {
      await painted();
      drawnAt = performance.now();
    }
    return !isStopped;
  };
  return await asProcessing(async () => {
    try {
      const result = await work(say);
      if (overlay !== undefined) await pause(start + atLeastMs - performance.now());
      return result;
    } finally {
      overlay?.close();
    }
  });
}

function openOverlay(title: string, canStop: boolean, stop: () => void) {
  const parts = createOverlay();
  const { backdrop, message, subMessage, bar, cancel, actions } = parts;
  parts.title.textContent = title;
  actions.hidden = !canStop;
  cancel.onclick = () => {
    stop();
    subMessage.textContent = "中止要求を受け付けました。現在の小処理が終わり次第、停止します。";
    cancel.disabled = true;
  };
  const { close } = openDialog(backdrop, {
    level: levels.calculationOverlay,
    escape: false,
    clickBeside: false,
    stays: true,
    // An Enter still held from the question before must not stop the work.
    focus: parts.box,
  });
  return {
    write(text: string, percent: number, subText?: string) {
      message.textContent = text;
      if (subText !== undefined) subMessage.textContent = subText;
      bar.style.width = `${clamp(percent, 0, 100)}%`;
    },
    close() {
      close();
      backdrop.remove();
    },
  };
}

function createOverlay() {
  const parts = createProgressParts("ledgerProcessing");
  const { message, subMessage, track } = parts;
  subMessage.textContent = SUB_MESSAGE;
  const cancel = button("中止", { id: "ledgerProcessingCancel" });
  const actions = element("div", { class: "button-row" }, cancel);
  const { backdrop, box } = createProgressBox("ledgerProcessingOverlay", parts, message, subMessage, track, actions);
  box.classList.add("ledger-processing");
  return { ...parts, backdrop, box, cancel, actions };
}
