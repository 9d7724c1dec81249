/*
 * Tries the Windows implementation against the real system: registry, windows of Notepad, file
 * dialogs and a message box. Windows and dialogs appear at their own pace, so the tests poll with
 * `wait` before they act or compare. Buttons are pressed by posting messages to the dialog found
 * by its title. What a test creates, such as keys, folders and Notepad processes, is removed when
 * it finishes.
 */
import { spawn } from "node:child_process";
import { mkdtempSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import { expect, onTestFinished, test } from "vitest";
import type { SystemWindow } from "./system";
import { windows } from "./windows";
import { focusedField } from "./windows-input";
import { systemLibrary } from "./windows-library";

const advapi32 = systemLibrary("advapi32.dll");
const user32 = systemLibrary("user32.dll");

/** Gives what `look` sees as soon as it sees anything. */
async function wait<Seen>(look: () => Seen | undefined | false | 0): Promise<Seen> {
  // Has no limit of its own; if nothing is ever seen, the test runs into its time limit.
  for (;;) {
    const seen = look();
    if (seen) return seen;
    await delay(20);
  }
}

test("a text of the registry comes as it is, a missing one is empty", () => {
  // Windows usually replaces variables in a value of this type, so the test would notice if
  // %SystemRoot% were expanded.
  const [CURRENT_USER, EXPANDABLE_TEXT] = [0x80000001 | 0, 2];
  const key = "Software\\Zelkora\\Test";
  const text = "%SystemRoot%\\Fonts\\外字.tte";
  const data = Buffer.from(`${text}\0`, "utf16le");
  const write = advapi32("int RegSetKeyValueW(intptr, str16, str16, uint32, uint8 *, uint32)");
  write(CURRENT_USER, key, "外字", EXPANDABLE_TEXT, data, data.length);
  onTestFinished(() => advapi32("int RegDeleteTreeW(intptr, str16)")(CURRENT_USER, key));

  expect(windows.userRegistryText(key, "外字")).toBe(text);
  // First the value is missing, then the whole key.
  expect(windows.userRegistryText(key, "missing")).toBe("");
  expect(windows.userRegistryText(`${key}\\missing`, "外字")).toBe("");
});

test("the window of another process gets the focus, loses it in front, and gets it back in the same field", async () => {
  const first = await openNotepad();
  const second = await openNotepad();
  // The window opened last is in front, so the first one has to win the focus from another
  // process.
  await wait(() => second.hasFocus());
  expect(first.hasFocus()).toBe(false);

  first.moveToTop();
  first.focus();
  await wait(() => first.hasFocus() && fieldInFront());
  const field = fieldInFront();

  first.blur();
  // Losing the focus does not send the window back: it is still in front, but none of its fields
  // has the focus.
  expect([first.hasFocus(), fieldInFront()]).toEqual([true, 0]);
  first.moveToTop();
  first.focus();
  expect([first.hasFocus(), fieldInFront()]).toEqual([true, field]);
});

test("the save dialog proposes a Japanese name, and gives the path or nothing", async () => {
  const folder = mkdtempSync(join(tmpdir(), "相続-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const path = join(folder, "山田家.zelkora");
  const choose = async (button: "OK" | "cancel") => {
    // The title contains the button, so the second search cannot find the first dialog.
    const title = `プロジェクトを保存 ${button}`;
    const filters = [{ name: "プロジェクト", extensions: ["zelkora"] }];
    // Not awaited yet, as the promise settles only after the button is pressed.
    const chosen = windows.showDialog({ kind: "save", dialog: { title, path, filters }, browserProcess: 0 });
    await press(title, button === "OK" ? 1 : 2);
    return chosen;
  };
  expect(await choose("OK")).toBe(path);
  expect(await choose("cancel")).toBe("");
});

test("the window that owns a dialog can be used again, also when the dialog breaks off", async () => {
  const notepad = await openNotepad();
  await wait(() => notepad.hasFocus());
  const owner = user32("intptr GetForegroundWindow()")();
  const takesInput = () => user32("int IsWindowEnabled(intptr)")(owner) === 1;
  const title = "フォルダを選択";
  const dialog = { title, path: tmpdir(), filters: [] };
  const chosen = windows.showDialog({ kind: "folder", dialog, browserProcess: processOf(owner) });
  const shown = await wait(() => findDialog(title));
  // An open dialog disables its owner; only after that does the last check prove anything.
  await wait(() => !takesInput());
  // Ends the process that shows the dialog before it can answer, so the promise rejects.
  process.kill(processOf(shown));
  await expect(chosen).rejects.toThrow();
  expect(takesInput()).toBe(true);
});

test("an error at the start stays on the screen until the user has read it", async () => {
  const isRead = windows.showStartError("ブラウザーが見つかりません。");
  await press("ゼルコーラQ4", 2);
  await isRead;
});

/** Presses a button of a dialog as soon as that is there. */
async function press(title: string, button: number): Promise<void> {
  const COMMAND = 0x0111;
  const dialog = await wait(() => findDialog(title));
  // Posted rather than sent, so the call does not wait until the dialog has handled it.
  user32("int PostMessageW(intptr, uint32, uintptr, intptr)")(dialog, COMMAND, button, 0);
}

function findDialog(title: string): number {
  // "#32770" is the window class that Windows gives to dialogs. The title has to match in full; 0
  // means none yet.
  return user32("intptr FindWindowW(str16, str16)")("#32770", title);
}

function processOf(window: number): number {
  const found = [0];
  user32("uint32 GetWindowThreadProcessId(intptr, _Out_ uint32 *)")(window, found);
  return found[0] ?? 0;
}

async function openNotepad(): Promise<SystemWindow> {
  const notepad = spawn("notepad.exe");
  onTestFinished(() => void notepad.kill());
  // The window appears some time after the process has started.
  return wait(() => windows.windowOf(notepad.pid ?? 0));
}

function fieldInFront(): number {
  const front = user32("intptr GetForegroundWindow()")();
  // The focus is kept per thread, so the thread of the window in front is looked up first.
  return focusedField(user32("uint32 GetWindowThreadProcessId(intptr, void *)")(front, null));
}
