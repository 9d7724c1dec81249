/*
 * Stands in for the desktop in tests: files go to a real temporary folder, while windows, dialogs,
 * registry, displays and time live in memory. The platform and its windows share one record,
 * `asked`, and one queue, `answers`, so a test reads the calls in a single order and lines up its
 * replies beforehand. The window passes what the page asks and listens to on to `options.bridge`,
 * which lets a test act as page and desktop alike. Timers fire only inside `turn`.
 */
import { mkdtempSync } from "node:fs";
import { rm } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { onTestFinished } from "vitest";
import type { NoticeName, Notices, ReplyTo, Request, RequestName } from "#shared/bridge";
import type {
  Clock,
  Launch,
  Placement,
  Platform,
  ProgramWindow,
  Rectangle,
  WindowEvent,
  WindowOptions,
} from "../platform/platform";

/** A desktop in memory, with a folder of its own for the user data until the test ends. */
export interface TestPlatform extends Platform {
  readonly clock: TestClock;
  /** What was asked of the desktop, in order: the name of the function, then what it was given. */
  readonly asked: readonly (readonly unknown[])[];
  /** What the next dialogs and questions give. Without an answer the user cancels. */
  readonly answers: (string | boolean)[];
  /** Values of the registry, by "key\\name". */
  readonly registry: Map<string, string>;
  /** Whether the protected storage is there. */
  storageAvailable: boolean;
  /**
   * The very array that `workAreas` gives back, so a test may change it in place.
   */
  readonly displays: Rectangle[];
  /** The window that was opened last. */
  window(): TestWindow;
}

export interface TestClock extends Clock {
  /** Lets the time pass. What is due runs in its order, and what it sets off is done before the next. */
  turn(milliseconds: number): Promise<void>;
}

export interface TestWindow extends ProgramWindow {
  readonly options: WindowOptions;
  /**
   * Changes the placement without raising an event; call `raise` afterwards if the program should
   * notice. After a close it has no effect.
   */
  place(placement: Partial<Placement>): void;
  /** Raises an event as the desktop would. */
  raise(event: WindowEvent): void;
  /** Asks as the page would. */
  ask<Name extends RequestName>(name: Name, request?: Request<Name>): Promise<ReplyTo<Name>>;
  /** Listens as the page would. */
  listen<Name extends NoticeName>(name: Name, listener: (...payload: Notices[Name]) => void): () => void;
}

/**
 * Call it inside a running test, since `onTestFinished` needs one to attach the removal of the
 * folder to.
 */
export function createTestPlatform(parent = tmpdir()): TestPlatform {
  const userData = mkdtempSync(join(parent, "zelkora-test-"));
  onTestFinished(() => rm(userData, { recursive: true, force: true, maxRetries: 5 }));

  const asked: unknown[][] = [];
  const note = (...call: unknown[]) => void asked.push(call);
  const answers: (string | boolean)[] = [];
  const registry = new Map<string, string>();
  const displays: Rectangle[] = [{ x: 0, y: 0, width: 1920, height: 1040 }];
  const clock = createTestClock();
  let onLaterLaunch: ((launch: Launch) => void) | undefined;
  let openedWindow: TestWindow | undefined;

  // The methods look things up through this name, so a test that sets `storageAvailable` later
  // changes what they do from then on.
  const platform: TestPlatform = {
    isWindows: true,
    version: "4.0.0",
    folders: { userData, documents: userData, home: userData },
    clock,
    asked,
    answers,
    registry,
    displays,
    storageAvailable: true,
    protectedStorage: {
      isAvailable: () => platform.storageAvailable,
      encrypt(text) {
        if (!platform.storageAvailable) throw new Error("The protected storage is not available.");
        // Reversed bytes differ from the plain text in general, yet are easy to turn back. It
        // imitates storage and hides nothing.
        return Buffer.from(text).reverse();
      },
      decrypt(data) {
        if (!platform.storageAvailable) throw new Error("The protected storage is not available.");
        // `Buffer.from` copies, so the caller's data keep their order. The bytes are put right
        // before they are decoded, which keeps characters of several bytes whole.
        return Buffer.from(data).reverse().toString();
      },
    },
    async claimInstance(launch, onLaunch) {
      // The first claim leaves its callback here. A later one passes its launch to that callback
      // and gets false, until `end` clears it.
      if (onLaterLaunch !== undefined) {
        onLaterLaunch(launch);
        return false;
      }
      onLaterLaunch = onLaunch;
      return true;
    },
    async openWindow(options) {
      note("openWindow", options);
      openedWindow = createTestWindow(options, note, answers);
      return openedWindow;
    },
    window() {
      if (openedWindow === undefined) throw new Error("No window was opened.");
      return openedWindow;
    },
    workAreas: () => displays,
    allowOthersForward() {},
    async openPath(path) {
      note("openPath", path);
      return "";
    },
    async showInFolder(filePath) {
      note("showInFolder", filePath);
      return "";
    },
    async printToPdf(htmlFile, _prepare, sent) {
      note("printToPdf", htmlFile, sent);
      // The call is noted before it fails, so a test can check both the request and how the
      // failure is handled.
      throw new Error("This desktop has no printer.");
    },
    userRegistryText: (key, valueName) => registry.get(`${key}\\${valueName}`) ?? "",
    beginEnd() {},
    async end() {
      note("end");
      onLaterLaunch = undefined;
    },
  };
  return platform;
}

export function createTestClock(): TestClock {
  const due = new Set<{ at: number; action: () => void }>();
  // A fixed start makes time stamps repeatable. Months count from 0, so 2 is March.
  let now = Date.UTC(2024, 2, 5, 0, 15, 2, 7);
  return {
    now: () => now,
    after(milliseconds, action) {
      const entry = { at: now + milliseconds, action };
      due.add(entry);
      // Cancels the timer. Once it has run, the entry is gone and this does nothing.
      return () => void due.delete(entry);
    },
    async turn(milliseconds) {
      const end = now + milliseconds;
      // Work already under way may still set timers. They have to be in `due`, counted from the
      // old time, before the first search.
      await settle();
      for (;;) {
        // Searched anew in each round, so a timer set by an action still runs if it falls within
        // the span. Timers due at the same moment run in the order they were set, because the set
        // keeps that order and the sort is stable.
        const [next] = [...due].filter((entry) => entry.at <= end).sort((a, b) => a.at - b.at);
        if (next === undefined) break;
        due.delete(next);
        // The action sees its own due time. If it runs at 400 and sets a timer for 10, that one is
        // due at 410, even within a turn of 1000.
        now = next.at;
        next.action();
        await settle();
      }
      now = end;
    },
  };
}

/** Lets everything run that waits for no timer, file or process. */
function settle(): Promise<void> {
  // The immediate comes after the promise callbacks that are queued by then, and after those they
  // queue in turn.
  return new Promise((resolve) => setImmediate(resolve));
}

function createTestWindow(
  options: WindowOptions,
  note: (...call: unknown[]) => void,
  answers: (string | boolean)[],
): TestWindow {
  const events = new Map<WindowEvent, (() => void)[]>();
  const pageListeners = new Map<NoticeName, Set<(...payload: never) => void>>();
  // Undefined once the window is closed. The options come last and win over the defaults; without
  // a position, 100 and 50 remain.
  let placement: Placement | undefined = {
    state: options.maximized ? "maximized" : "normal",
    normalBounds: { x: 100, y: 50, ...options.position, ...options.size },
  };
  const raise = (event: WindowEvent) => {
    for (const listener of events.get(event) ?? []) listener();
  };
  const answer = <Answer extends string | boolean>(call: string, question: unknown, canceled: Answer) => {
    note(call, question);
    // Each question uses up one answer. An empty text or false that a test supplied counts as an
    // answer; `canceled` steps in when the queue is empty.
    return (answers.shift() ?? canceled) as Answer;
  };

  return {
    options,
    place(changes) {
      if (placement !== undefined) placement = { ...placement, ...changes };
    },
    raise,
    ask: (name, request) => options.bridge.answer(name, request ?? {}) as Promise<ReplyTo<typeof name>>,
    listen(name, listener) {
      const listeners = pageListeners.get(name) ?? new Set();
      pageListeners.set(name, listeners.add(listener));
      if (listeners.size === 1) options.bridge.listens(name, true);
      return () => {
        // `delete` gives false the second time, so stopping twice does not tell the bridge twice.
        if (listeners.delete(listener) && listeners.size === 0) options.bridge.listens(name, false);
      };
    },

    // Builds a new list, so a listener added while an event is being raised waits for the next
    // one.
    on: (event, listener) => void events.set(event, [...(events.get(event) ?? []), listener]),
    placement: () => placement,
    setTitle: (title) => note("setTitle", title),
    async close() {
      if (placement === undefined) return;
      note("close");
      // Cleared before the event is raised: listeners for `closed` find no placement, and a
      // `close` called from one of them returns at once instead of raising it again.
      placement = undefined;
      raise("closed");
    },
    notify(name, ...payload) {
      note("notify", name, ...payload);
      for (const listener of pageListeners.get(name) ?? []) listener(...(payload as never));
    },
    restore: async () => note("restore"),
    focus: async () => note("focus"),
    moveToTop: async () => note("moveToTop"),
    focusPage: async () => note("focusPage"),
    blur: async () => note("blur"),
    hasFocus: async () => true,
    pageHasFocus: async () => true,
    inputMethod: () => undefined,
    chooseSaveFile: async (dialog) => answer("chooseSaveFile", dialog, ""),
    chooseOpenFile: async (dialog) => answer("chooseOpenFile", dialog, ""),
    chooseFolder: async (dialog) => answer("chooseFolder", dialog, ""),
    confirm: async (question) => answer("confirm", question, false),
  };
}
