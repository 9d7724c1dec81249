/*
 * Implements the `System` interface for Windows by calling its libraries directly. Questions about
 * folders, screens and the registry go through `orElse` and give an empty answer on failure, while
 * tasks for the shell run in another process through `askShell`. Whatever changes the focus or the
 * window in front first joins the input of the thread concerned, by way of `withInputOf`.
 * `blurredFields` links `blur` with a later `focus`, which gives the focus back to the same field.
 */
import { homedir } from "node:os";
import { join } from "node:path";
import { errorText } from "#shared/errors";
import type { Rectangle } from "./platform";
import type { System, SystemWindow } from "./system";
import { inputMethodOf } from "./windows-input";
import { systemLibrary } from "./windows-library";
import { askShell, type ShellTask } from "./windows-shell";
import { protectedStorage } from "./windows-storage";

const advapi32 = systemLibrary("advapi32.dll");
const kernel32 = systemLibrary("kernel32.dll");
const shcore = systemLibrary("shcore.dll");
const shell32 = systemLibrary("shell32.dll");
const user32 = systemLibrary("user32.dll");

export const windows: System = {
  isWindows: true,
  dataFolder: process.env.APPDATA || join(homedir(), "AppData", "Roaming"),
  documentsFolder: () => orElse("", documentsFolder),
  workAreas: () => orElse([], workAreas),
  userRegistryText: (key, valueName) => orElse("", () => userRegistryText(key, valueName)),
  protectedStorage,

  instanceAddress: (_userData, name) => `\\\\.\\pipe\\zelkora-q4-${name}`,
  allowOthersForward: () => orElse(undefined, allowOthersForward),

  // Both give the empty text on success and the text of the error otherwise; they do not reject.
  openPath: (path) => errorOf({ kind: "open", path }),
  showInFolder: (path) => errorOf({ kind: "show", path }),
  async showDialog({ kind, dialog, browserProcess }) {
    // The dialog belongs to a new process, which could not come to the front without this
    // permission.
    allowOthersForward();
    const owner = topWindowOf(browserProcess);
    try {
      return await askShell({ kind: "dialog", mode: kind, dialog, owner });
    } finally {
      // The owner takes no input meanwhile. A dialog that breaks off would leave it so.
      user32("int EnableWindow(intptr, int)")(owner, 1);
    }
  },
  showStartError: (text) =>
    new Promise((resolve) => {
      const ERROR_IN_FRONT = 0x10010;
      const show = user32("int MessageBoxW(intptr, str16, str16, uint32)");
      // Called asynchronously, so the event loop goes on while the box is open; the promise
      // resolves when it is closed.
      show.async(0, text, "ゼルコーラQ4", ERROR_IN_FRONT, () => resolve());
    }),
  windowOf(browserProcess) {
    const handle = orElse(0, () => topWindowOf(browserProcess));
    return handle === 0 ? undefined : systemWindow(handle);
  },
};

/** A library that does not load costs the program only what needs it. */
function orElse<Value>(fallback: Value, ask: () => Value): Value {
  try {
    return ask();
  } catch (error) {
    console.warn(error);
    return fallback;
  }
}

/**
 * Turns a failure into its text, so the caller has nothing to catch.
 */
async function errorOf(task: ShellTask): Promise<string> {
  try {
    allowOthersForward();
    return await askShell(task);
  } catch (error) {
    return errorText(error);
  }
}

function documentsFolder(): string {
  const DOCUMENTS = 5;
  // Room for 260 UTF-16 units of two bytes each.
  const path = Buffer.alloc(2 * 260);
  const failure = shell32("int SHGetFolderPathW(intptr, int, intptr, uint32, _Out_ uint8 *)")(0, DOCUMENTS, 0, 0, path);
  return failure ? "" : textIn(path);
}

function userRegistryText(key: string, valueName: string): string {
  const CURRENT_USER = 0x80000001 | 0;
  // Keeps variables such as %SystemRoot% in the text instead of replacing them.
  const TEXT_AS_IT_IS = 0x10000006;
  const text = Buffer.alloc(64 * 1024);
  const read = advapi32("int RegGetValueW(intptr, str16, str16, uint32, void *, _Out_ uint8 *, _Inout_ uint32 *)");
  // Anything but 0 is a failure: a missing key or value, another type, or a text that does not fit
  // into the 64 KiB.
  const failure = read(CURRENT_USER, key, valueName, TEXT_AS_IT_IS, null, text, [text.length]);
  return failure ? "" : textIn(text);
}

function textIn(buffer: Buffer): string {
  const text = buffer.toString("utf16le");
  // The buffer is larger than the text, which ends at the first zero character.
  return text.slice(0, text.indexOf("\0"));
}

function workAreas(): Rectangle[] {
  const monitors: number[] = [];
  // `push` gives the new length, which is never 0; a visitor that returns 0 would end the
  // enumeration.
  const visit = (monitor: number) => monitors.push(monitor);
  user32("int EnumDisplayMonitors(intptr, void *, MonitorVisitor *, intptr)")(0, null, visit, 0);
  return monitors.map(workAreaOf);
}

/** Bounds of windows count in units of which 96 make an inch. */
function workAreaOf(monitor: number): Rectangle {
  const info = Buffer.alloc(40);
  // Windows expects the size of the structure in its first field and refuses the call without it.
  info.writeUInt32LE(info.length);
  user32("int GetMonitorInfoW(intptr, _Inout_ uint8 *)")(monitor, info);
  const dpi = [96];
  shcore("int GetDpiForMonitor(intptr, int, _Out_ uint32 *, _Out_ uint32 *)")(monitor, 0, dpi, [0]);
  const WORK_AREA = 20;
  // At 144 dpi an edge at pixel 1920 lies at 1920 * 96 / 144 = 1280.
  const edge = (number: number) => (info.readInt32LE(WORK_AREA + 4 * number) * 96) / (dpi[0] ?? 96);
  return { x: edge(0), y: edge(1), width: edge(2) - edge(0), height: edge(3) - edge(1) };
}

/** The window of a process that lies on top and belongs to no other window; 0 for none. */
function topWindowOf(process: number): number {
  const OWNER = 4;
  const windows: number[] = [];
  // Windows lists the windows from top to bottom, so the first match below is the topmost one.
  // Here too the result of `push` keeps the enumeration going.
  user32("int EnumWindows(WindowVisitor *, intptr)")((window: number) => windows.push(window), 0);
  const isMain = (window: number) =>
    ownerOf(window).process === process &&
    user32("int IsWindowVisible(intptr)")(window) !== 0 &&
    user32("intptr GetWindow(intptr, uint32)")(window, OWNER) === 0;
  return windows.find(isMain) ?? 0;
}

function ownerOf(window: number): { thread: number; process: number } {
  const process = [0];
  // The thread is the return value, the process comes through the pointer; both are 0 if there is
  // no such window.
  const thread = user32("uint32 GetWindowThreadProcessId(intptr, _Out_ uint32 *)")(window, process);
  return { thread, process: process[0] ?? 0 };
}

/** The fields from which `blur` took the focus, by their window. */
const blurredFields = new Map<number, number>();

function systemWindow(handle: number): SystemWindow {
  // `SetFocus` reaches only windows that share the input of the calling thread. It gives the
  // window that had the focus before, on which `blur` relies.
  const setFocus = (field: number): number => withInputOf(handle, () => user32("intptr SetFocus(intptr)")(field));
  return {
    hasFocus: () => foregroundWindow() === handle,
    focus() {
      inForeground(() => user32("int SetForegroundWindow(intptr)")(handle));
      // The field gets the focus only after its window has come to the front. It is then
      // forgotten, so that a later call does not return to an outdated field.
      const field = blurredFields.get(handle);
      if (field) setFocus(field);
      blurredFields.delete(handle);
    },
    moveToTop: () => inForeground(() => user32("int BringWindowToTop(intptr)")(handle)),
    // Focus on 0 takes it from every field, while the window stays in front.
    blur: () => void blurredFields.set(handle, setFocus(0)),
    inputMethod: () => inputMethodOf(ownerOf(handle).thread),
  };
}

function foregroundWindow(): number {
  return user32("intptr GetForegroundWindow()")();
}

function allowOthersForward(): void {
  const EVERYONE = -1;
  inForeground(() => user32("int AllowSetForegroundWindow(int)")(EVERYONE));
}

/** Windows lets only the program in front decide who comes next. */
function inForeground(action: () => void): void {
  // Joining the input of the window in front makes this program count as the one that may decide.
  withInputOf(foregroundWindow(), action);
}

/** Whoever shares the input of a window counts as its program in everything that concerns the focus. */
function withInputOf<Result>(window: number, action: () => Result): Result {
  const own = kernel32("uint32 GetCurrentThreadId()")();
  const { thread } = ownerOf(window);
  const share = (isShared: number) => user32("int AttachThreadInput(uint32, uint32, int)")(own, thread, isShared);
  const isShared = share(1);
  try {
    return action();
  } finally {
    // Joining fails when both threads are the same, for example. The action runs all the same, and
    // there is nothing to undo.
    if (isShared) share(0);
  }
}
