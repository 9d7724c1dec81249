/*
 * Brings the keyboard back to the editor when its fields take no input. recoverEditorInput first
 * ends leftover drags and canvas modes, then picks a field, unlocks it and gives it the focus
 * several times over a short while. On the way the steps report what they find as issues, which go
 * into a log of limited length and, unless the call is silent, into a notice in the dialog. The
 * module remembers the field that last had the focus, as a fallback for the choice.
 */
import { errorText } from "#shared/errors";
import { button } from "../../base/dialog-parts";
import { cancelDrag, runningDrag } from "../../base/drag";
import { byId, element } from "../../base/elements";
import { pause } from "../../base/painted";
import { isDrawingOnCanvas, setCanvasMode } from "../../canvas/surface";
import { selection } from "../../document/selection";
import { currentDraft, onEditorChange } from "../session";

/**
 * The code identifies an issue: duplicates are recognised by it, and it goes into the log. The
 * category and cause are shown to the user word for word.
 */
const CODES = {
  NORMAL: {
    code: "ZK-INP-000",
    category: "通常復旧",
    cause: "明確な異常は見つかりませんでしたが、入力状態を再確認しました。",
  },
  CARD_DRAG: {
    code: "ZK-INP-USE-001",
    category: "操作状態の残留",
    cause: "カードドラッグ状態が残っていた可能性があります。",
  },
  LINE_DRAG: {
    code: "ZK-INP-USE-002",
    category: "操作状態の残留",
    cause: "関係線のドラッグ状態が残っていた可能性があります。",
  },
  RANGE_OR_MASK: {
    code: "ZK-INP-USE-003",
    category: "操作状態の残留",
    cause: "範囲選択またはマスキングの操作状態が残っていた可能性があります。",
  },
  BODY_CLASS: {
    code: "ZK-INP-USE-004",
    category: "操作状態の残留",
    cause: "画面全体に操作中の表示状態が残っていた可能性があります。",
  },
  READONLY: {
    code: "ZK-INP-BUG-001",
    category: "アプリ側の不具合疑い",
    cause: "入力欄が readOnly のままになっていた可能性があります。",
  },
  BLOCKING_LAYER: {
    code: "ZK-INP-BUG-002",
    category: "アプリ側の不具合疑い",
    cause: "透明レイヤーまたは別要素が入力欄のクリックを妨害していた可能性があります。",
  },
  FOCUS_FAILED: {
    code: "ZK-INP-BUG-003",
    category: "アプリ側の不具合疑い",
    cause: "入力欄にフォーカスできませんでした。",
  },
  CLICK_STOLEN: {
    code: "ZK-INP-BUG-005",
    category: "アプリ側の不具合疑い",
    cause: "入力欄クリックがカード選択・ドラッグ処理に横取りされた可能性があります。",
  },
  ERROR: {
    code: "ZK-INP-BUG-004",
    category: "アプリ側の不具合疑い",
    cause: "入力復旧の実行中にプログラムのエラーが検出されました。",
  },
} as const;

interface Issue {
  readonly code: string;
  readonly category: string;
  readonly cause: string;
  readonly detail: string;
}

/**
 * Leaves the cause out, since it follows from the code; the detail belongs to the single case and
 * is kept.
 */
interface LogEntry {
  readonly time: string;
  readonly mainCode: string;
  readonly issues: readonly Omit<Issue, "cause">[];
  readonly selectedLedgerId: string;
}

/** The last recoveries, the oldest first. */
export const inputRecoveryLog: LogEntry[] = [];
const MAX_LOG_ENTRIES = 50;

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

/** The field of the editor that had the focus last. */
let lastField: Field | undefined;

/** The button 入力復旧, for the case that no field takes the keyboard. Its press leaves focus and caret where they are. */
export function createInputRecoveryButton(form: HTMLElement): HTMLElement {
  // focusin bubbles, unlike focus, so one listener on the form covers all its fields. Buttons are
  // not usable fields and do not overwrite the last one.
  form.addEventListener("focusin", ({ target }) => {
    if (isUsable(target)) lastField = target;
  });
  const recover = button("入力復旧", {
    id: "zkInputRecoveryButton",
    class: "small-btn zk-input-recovery-btn",
    tabindex: -1,
    title:
      "文字カーソルが出ない時に、入力欄とWindows側のIMEフォーカスを再接続します。\n入力が効かない時に押してください（インターネットのサイトを開いたまま他のアプリを使っていると、その影響で入力が効かなくなることがあります）。",
  });
  // Without the default action of mousedown the browser does not move the focus to the button, so
  // the caret survives the press.
  recover.addEventListener("mousedown", (event) => event.preventDefault());
  recover.addEventListener("click", () => recoverEditorInput());
  return element("div", { class: "zk-input-recovery-row" }, recover);
}

/** Ends what may keep the fields from taking input, gives the focus back, and tells what it found. */
export function recoverEditorInput(options: { readonly preferredTarget?: Element; readonly silent?: boolean } = {}) {
  const issues: Issue[] = [];
  const found = (name: keyof typeof CODES, detail = "") => {
    const issue = { ...CODES[name], detail };
    // The first report of a code wins, and a later one is dropped together with its detail.
    if (!issues.some(({ code }) => code === issue.code)) issues.push(issue);
  };
  try {
    const isOpen = currentDraft() !== undefined;
    if (!isOpen) found("NORMAL", "編集パネルは開いていません。");
    // Comes before the field is examined, so that body classes of an unfinished operation no
    // longer affect what lies over the field.
    endOperations(found);
    if (isOpen) recoverField(fieldToRecover(options.preferredTarget), found);
    // A conclusion and not an observation: a leftover drag or a covering element means that clicks
    // may not have reached the field. It can be drawn only after both steps above.
    const isStolen = [CODES.CARD_DRAG, CODES.LINE_DRAG, CODES.BLOCKING_LAYER].some(({ code }) =>
      issues.some((issue) => issue.code === code),
    );
    if (isStolen) found("CLICK_STOLEN");
    // From here on there is at least one issue, in the error branch as well, so the first one can
    // be read below without a check.
    if (issues.length === 0) found("NORMAL");
  } catch (error) {
    found("ERROR", errorText(error));
  }

  // The first issue found, not the gravest. With the dialog closed it is ZK-INP-000, even if a
  // leftover drag follows.
  const mainCode = issues[0]!.code;
  const logItem: LogEntry = {
    time: new Date().toISOString(),
    mainCode,
    issues: issues.map(({ code, category, detail }) => ({ code, category, detail })),
    selectedLedgerId: selection().focus,
  };
  inputRecoveryLog.push(logItem);
  // With 51 entries this removes the oldest one. With 10 the count is -40, which splice treats as
  // zero, so nothing is removed.
  inputRecoveryLog.splice(0, inputRecoveryLog.length - MAX_LOG_ENTRIES);
  if (options.silent !== true) showNotice(issues);
  return { mainCode, issues, logItem };
}

type Found = (name: keyof typeof CODES, detail?: string) => void;

const OPERATION_CLASSES = [
  "dragging",
  "line-dragging",
  "relationship-line-dragging",
  "range-selecting",
  "range-moving",
  "masking-mode",
  "no-text-input",
];

function endOperations(found: Found): void {
  // The kind must be read before cancelDrag() ends the drag. The canvas mode and the body classes
  // below are likewise looked at first and reset afterwards.
  const drag = runningDrag();
  if (drag === "line") found("LINE_DRAG");
  else if (drag === "view") found("CARD_DRAG", "キャンバス移動状態が残っていました。");
  else if (drag !== undefined) found("CARD_DRAG");
  cancelDrag();
  if (isDrawingOnCanvas()) found("RANGE_OR_MASK");
  setCanvasMode("");
  const { classList } = document.body;
  // Several leftover classes make one issue, but all of them are removed.
  if (OPERATION_CLASSES.some((name) => classList.contains(name))) found("BODY_CLASS");
  classList.remove(...OPERATION_CLASSES);
}

function fieldToRecover(preferred: Element | undefined): Field | undefined {
  // The wish of the caller comes first, then the field with the focus, then the last one that had
  // it, then the name. Candidates that are missing, disabled or outside the dialog are skipped.
  return [preferred, document.activeElement, lastField, byId("nameInput")].find(isUsable);
}

/**
 * A read-only field passes on purpose of the later step: recoverField is where that lock is found
 * and lifted.
 */
function isUsable(target: EventTarget | null | undefined): target is Field {
  return (
    target instanceof Element &&
    target.closest("#editorModal") !== null &&
    target.matches(":is(input:not([type='hidden']), textarea, select):enabled")
  );
}

function recoverField(field: Field | undefined, found: Found): void {
  if (field === undefined) {
    found("FOCUS_FAILED", "入力対象が見つかりません。");
    return;
  }
  // A select element has no readOnly property, so it is ruled out first.
  if (!(field instanceof HTMLSelectElement) && field.readOnly) {
    found("READONLY");
    field.readOnly = false;
  }
  const blocking = blockingElement(field);
  // The covering element is reported and left in place. The field gets the focus all the same,
  // since focusing needs no click.
  if (blocking !== undefined) found("BLOCKING_LAYER", nameOf(blocking));
  refocus(field);
}

/** What a click into the middle of the field would reach in its place. A field that is scrolled out of sight has none. */
function blockingElement(field: Field): Element | undefined {
  // Viewport coordinates, as elementFromPoint expects them. A field at left 100 and top 50, 200
  // wide and 30 high, is probed at (200, 65).
  const { left, top, width, height } = field.getBoundingClientRect();
  const [x, y] = [left + width / 2, top + height / 2];
  const view = field.closest(".modal-body")!.getBoundingClientRect();
  // A field without size, or with its middle above or below the visible part of the dialog body,
  // cannot be probed this way.
  if (width === 0 || height === 0 || y < view.top || y > view.bottom) return undefined;
  const reached = document.elementFromPoint(x, y);
  if (reached === null || reached.matches("html, body")) return undefined;
  // An ancestor or an inner part of the field belongs to it and does not block it.
  if (reached.contains(field) || field.contains(reached)) return undefined;
  // A label or field wrapper within the dialog may lie over the input and is not counted as
  // foreign.
  const isOwnLabel = reached.closest("#editorModal") !== null && reached.closest("label, .check, .field") !== null;
  return isOwnLabel ? undefined : reached;
}

function nameOf({ id, classList, tagName }: Element): string {
  if (id !== "") return `#${id}`;
  // An element without an id is named by its classes, such as ".a.b", and one without either by
  // its tag.
  return classList.length > 0 ? `.${[...classList].join(".")}` : tagName;
}

/** The window takes the keyboard back when it can, so the field gets the focus more than once, until the user acts. */
function refocus(field: Field): void {
  // One signal serves two ends: it removes the listeners, and it tells the repeats still to come
  // that the user has acted.
  const acting = new AbortController();
  // Capturing on the window sees the press before a handler further down can stop it.
  const listen = { capture: true, signal: acting.signal };
  for (const type of ["pointerdown", "keydown"]) window.addEventListener(type, () => acting.abort(), listen);
  const focus = () => {
    // Checked at each repeat, because the field may have been disabled or removed since the last.
    if (acting.signal.aborted || !isUsable(field)) return;
    window.focus();
    field.focus({ preventScroll: true });
  };
  // Dropping the focus first makes the next focus() a real change, even for the field that had it
  // already.
  if (document.activeElement instanceof HTMLElement) document.activeElement.blur();
  // Where there is no bridge the chain yields undefined, and the focus follows almost at once. If
  // the bridge's promise is rejected, this focus is left out, but the timed ones still come.
  const answered = Promise.resolve(window.windowBridge?.refocusMain?.({ hardReset: true })).then(focus);
  const later = [45, 140, 340].map((delay) => pause(delay).then(focus));
  // allSettled also waits past a rejection, so the listeners are removed in the end even if the
  // user does nothing.
  void Promise.allSettled([answered, ...later]).then(() => acting.abort());
}

function showNotice(issues: readonly Issue[]): void {
  const blocks = issues.map(({ code, category, cause, detail }) =>
    [
      `診断コード：${code}`,
      `分類：${category}`,
      `原因候補：${cause}`,
      ...(detail === "" ? [] : [`補足：${detail}`]),
    ].join("\n"),
  );
  // One notice element is kept and reused; a later recovery replaces its text and shows it again.
  const notice = document.getElementById("zkInputRecoveryNotice") ?? createNotice();
  notice.querySelector(".zk-input-recovery-notice-text")!.textContent = [
    "入力復旧を実行しました。",
    ...blocks,
    "処置：通常入力モードへ戻し、入力欄へのフォーカスを再実行しました。",
  ].join("\n\n");
  notice.hidden = false;
}

function createNotice(): HTMLElement {
  const close = button("×", {
    class: "close-mark zk-input-recovery-notice-close",
    tabindex: -1,
    "aria-label": "閉じる",
  });
  const notice = element(
    "div",
    { id: "zkInputRecoveryNotice", class: "zk-input-recovery-notice", role: "status" },
    close,
    element("div", { class: "zk-input-recovery-notice-title" }, "入力復旧を実行しました"),
    element("div", { class: "zk-input-recovery-notice-text" }),
  );
  // As with the recovery button, pressing the cross must not take the focus from the field.
  close.addEventListener("mousedown", (event) => event.preventDefault());
  const hide = () => {
    notice.hidden = true;
  };
  close.addEventListener("click", hide);
  // Opening a person hides the notice of an earlier recovery, while other news leaves it standing.
  // The listener is added once, since the element is created once and then found by its id.
  onEditorChange((news) => news === "open" && hide());
  document.querySelector("#editorModal .modal-body")!.prepend(notice);
  return notice;
}
