import { levels } from "./levels";

export interface DialogOptions {
  /** From `levels`; 50 when not given. Opened over another dialog it stands above that one all the same. */
  readonly level?: number;
  /** Whether Escape cancels; true when not given. */
  readonly escape?: boolean;
  /** Whether a click beside the box cancels; true when not given. */
  readonly clickBeside?: boolean;
  /** Asked before Escape or a click beside the box closes the dialog; false keeps it open. */
  readonly mayClose?: (by: "escape" | "beside") => boolean | Promise<boolean>;
  /** Stays open when the chart is replaced. */
  readonly stays?: boolean;
  /** Hears every key before Escape and Tab are looked at, and takes one by preventing its default action. */
  readonly keys?: (event: KeyboardEvent) => void;
  /** Has the focus at first, in place of the first field. A function is asked each time the focus comes from elsewhere. */
  readonly focus?: HTMLElement | (() => HTMLElement | null);
}

export interface DialogHandle<Answer> {
  /** Undefined means cancelled. */
  readonly answer: Promise<Answer | undefined>;
  /** Closes the dialog with an answer, or as cancelled. The first call counts. */
  close(answer?: Answer): void;
}

interface OpenDialog {
  readonly backdrop: HTMLElement;
  readonly options: DialogOptions;
  readonly level: number;
  focusedBefore: Element | null;
  /** Closes the dialog without asking it. */
  readonly cancel: () => void;
  readonly leave: (by: "escape" | "beside") => void;
}

/** From bottom to top, as the user sees them. */
const stack: OpenDialog[] = [];
let timesClosed = 0;
let timesAllClosed = 0;

/**
 * Shows a dialog above all others; only messages stay above it. A dialog is its backdrop with the box inside, and is
 * open exactly while the backdrop has the class `open`. Opened again, it is first cancelled.
 */
export function openDialog<Answer = never>(backdrop: HTMLElement, options: DialogOptions = {}): DialogHandle<Answer> {
  stack.find((dialog) => dialog.backdrop === backdrop)?.cancel();

  let settle: (answer: Answer | undefined) => void;
  const answer = new Promise<Answer | undefined>((resolve) => {
    settle = resolve;
  });
  const listening = new AbortController();
  const close = (value?: Answer) => {
    if (listening.signal.aborted) return;
    listening.abort();
    hide(dialog);
    settle(value);
  };
  let isAsked = false;
  const leave = async (by: "escape" | "beside") => {
    if (isAsked) return;
    isAsked = true;
    const answer = options.mayClose?.(by) ?? true;
    const mayClose = typeof answer === "boolean" ? answer : await answer;
    isAsked = false;
    if (mayClose) close();
  };
  const dialog = place(backdrop, options, () => close(), leave);

  let pressedBeside = false;
  backdrop.addEventListener(
    "pointerdown",
    (event) => {
      pressedBeside = event.target === backdrop;
    },
    { signal: listening.signal },
  );
  backdrop.addEventListener(
    "click",
    (event) => {
      if (pressedBeside && event.target === backdrop && options.clickBeside !== false) leave("beside");
    },
    { signal: listening.signal },
  );

  backdrop.style.zIndex = String(dialog.level);
  backdrop.classList.add("open");
  backdrop.ariaHidden = "false";
  // Later than the press that opened the dialog, which still moves the focus.
  setTimeout(() => {
    if (stack.at(-1) === dialog && !backdrop.contains(document.activeElement)) focusInside(dialog);
  });
  return { answer, close };
}

/** Cancels every dialog and question, because the chart is about to be replaced. Alerts and dialogs that stay remain. */
export function closeAllDialogs(): void {
  timesAllClosed += 1;
  for (const dialog of stack.toReversed()) {
    if (dialog.options.stays !== true) dialog.cancel();
  }
}

/** Grows with each `closeAllDialogs`: a question that was still waiting for its turn then is not asked any more. */
export function countOfAllClosed(): number {
  return timesAllClosed;
}

export function isDialogOpen(): boolean {
  return stack.length > 0;
}

/** Grows with each dialog that closes, however it does. */
export function countOfClosed(): number {
  return timesClosed;
}

/** Gives a key press to the dialog on top. */
export function handleDialogKey(event: KeyboardEvent): void {
  const dialog = stack.at(-1);
  if (dialog === undefined) return;
  dialog.options.keys?.(event);
  if (event.defaultPrevented) return;
  if (event.key === "Escape" && dialog.options.escape !== false) {
    event.preventDefault();
    event.stopPropagation();
    if (!event.repeat) dialog.leave("escape");
  } else if (event.key === "Tab") {
    keepFocusInside(dialog, event);
  }
}

function place(
  backdrop: HTMLElement,
  options: DialogOptions,
  cancel: OpenDialog["cancel"],
  leave: OpenDialog["leave"],
): OpenDialog {
  const wanted = options.level ?? levels.dialog;
  const firstMessage = wanted >= levels.message ? -1 : stack.findIndex((dialog) => dialog.level >= levels.message);
  const position = firstMessage < 0 ? stack.length : firstMessage;
  const level = Math.max(wanted, (stack[position - 1]?.level ?? 0) + 1);
  const dialog = { backdrop, options, level, focusedBefore: document.activeElement, cancel, leave };
  stack.splice(position, 0, dialog);
  // The messages above lead back into this dialog, not to what it covers.
  for (const message of stack.slice(position + 1)) message.focusedBefore = null;
  return dialog;
}

function hide(dialog: OpenDialog): void {
  const { backdrop, focusedBefore } = dialog;
  const focused = document.activeElement;
  const hadFocus = focused === null || focused === document.body || backdrop.contains(focused);
  timesClosed += 1;
  stack.splice(stack.indexOf(dialog), 1);
  backdrop.classList.remove("open");
  backdrop.ariaHidden = "true";
  if (!hadFocus) return;
  if (focused instanceof HTMLElement) focused.blur();
  if (focusedBefore instanceof HTMLElement) focusedBefore.focus({ preventScroll: true });
  const top = stack.at(-1);
  if (top !== undefined && document.activeElement === document.body) focusInside(top);
}

function focusInside({ backdrop, options }: OpenDialog): void {
  const reachable = focusableIn(backdrop);
  const wanted = typeof options.focus === "function" ? options.focus() : options.focus;
  const first = wanted ?? reachable.find((element) => element.matches("input, select, textarea")) ?? reachable[0];
  first?.focus({ preventScroll: true });
}

function keepFocusInside({ backdrop }: OpenDialog, event: KeyboardEvent): void {
  const reachable = focusableIn(backdrop);
  const [first, last] = event.shiftKey ? [reachable.at(-1), reachable[0]] : [reachable[0], reachable.at(-1)];
  const focused = document.activeElement;
  if (focused !== last && backdrop.contains(focused)) return;
  event.preventDefault();
  first?.focus();
}

function focusableIn(backdrop: HTMLElement): HTMLElement[] {
  const candidates = backdrop.querySelectorAll<HTMLElement>(
    ":is(a[href], button, input, select, textarea, [tabindex]):not(:disabled, [tabindex='-1'])",
  );
  return [...candidates].filter((element) => element.checkVisibility({ visibilityProperty: true }));
}
