import { countOfClosed, handleDialogKey, isDialogOpen } from "./dialogs";
import { isTypingTarget } from "./elements";

/** Takes a key by preventing the event's default action; the handlers after it then do not hear it. */
export type KeyHandler = (event: KeyboardEvent) => void;

/**
 * The page's one listener for keys that are no typing. A press goes to the dialog on top alone; without a dialog to
 * the handlers of `pressed` in their order. `released` always hears all releases, or a chord would hang when a dialog
 * opens. Keys in a window that keeps its keys reach nobody here. A key that has closed a dialog presses nothing more until
 * it is let go: the button that opened the dialog has the focus again.
 */
export function listenToKeys(pressed: readonly KeyHandler[], released: readonly KeyHandler[]): void {
  let closedBefore = 0;
  document.addEventListener(
    "keydown",
    (event) => {
      if (!event.repeat) closedBefore = countOfClosed();
      if (closedBefore !== countOfClosed()) {
        event.preventDefault();
        event.stopPropagation();
        return;
      }
      if (keepsItsKeys(event)) return;
      if (isDialogOpen()) {
        if (!isComposing(event)) handleDialogKey(event);
        return;
      }
      for (const handle of pressed) {
        handle(event);
        if (event.defaultPrevented) break;
      }
    },
    true,
  );
  document.addEventListener(
    "keyup",
    (event) => {
      if (keepsItsKeys(event)) return;
      for (const handle of released) handle(event);
    },
    true,
  );
}

export interface ChordOptions {
  /** Must go down while every second key is up. */
  readonly first: string;
  /** What each second key does. */
  readonly second: Readonly<Record<string, () => void>>;
  /** Makes the chord last while its keys are held, and is called when it is over. */
  readonly end?: () => void;
}

export interface Chord {
  readonly press: KeyHandler;
  readonly release: KeyHandler;
}

/** Two keys held together, the first pressed first. It fires once until one of them is released. */
export function chord({ first, second, end }: ChordOptions): Chord {
  const lasts = end !== undefined;
  const held = new Set<string>();
  let begunByFirst = false;
  let fired = false;

  const isSecondHeld = () => Object.keys(second).some((key) => held.has(key));
  const finish = () => {
    if (fired) end?.();
    fired = false;
  };
  const forget = () => {
    held.clear();
    begunByFirst = false;
    finish();
  };
  window.addEventListener("blur", forget);
  document.addEventListener("visibilitychange", () => {
    if (document.hidden) forget();
  });

  return {
    press(event) {
      const key = event.key.toLowerCase();
      const run = Object.hasOwn(second, key) ? second[key] : undefined;
      if (key !== first && run === undefined) return;
      if (isNoShortcut(event)) {
        if (lasts) finish();
        return;
      }
      if (event.repeat && !lasts) return;
      if (run === undefined && !event.repeat) begunByFirst = !isSecondHeld();
      held.add(key);
      if (run === undefined || !begunByFirst || !held.has(first)) return;
      event.preventDefault();
      event.stopPropagation();
      if (!fired) run();
      fired = true;
    },
    release(event) {
      const key = event.key.toLowerCase();
      if (!held.delete(key)) return;
      if (key === first) begunByFirst = false;
      if (!held.has(first) || !isSecondHeld()) finish();
    },
  };
}

function isNoShortcut(event: KeyboardEvent): boolean {
  return event.ctrlKey || event.altKey || event.metaKey || isComposing(event) || isTypingTarget(event.target);
}

/** Whether the key belongs to an input method that is composing a text. */
export function isComposing(event: KeyboardEvent): boolean {
  return event.isComposing || event.keyCode === 229;
}

/** Whether the key was pressed in a window that stands beside the program and hears its keys itself, as its attribute says. */
export function keepsItsKeys({ target }: Event): boolean {
  return target instanceof Element && target.closest("[data-keeps-keys]") !== null;
}
