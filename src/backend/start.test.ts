/*
 * Drives `startProgram` against the desktop in memory and checks the close, a failed start, a
 * second launch, the title and the context menu. `platform.asked` shows which calls reached the
 * desktop and in what order, while `window.ask` and `window.listen` play the part of the page.
 * Starting twice on one platform keeps the same user data folder, so the second run reads the
 * window state and session marker that the first one wrote.
 */
import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test, vi } from "vitest";
import { startProgram } from "./start";
import { createTestPlatform, type TestPlatform } from "./testing/platform";

test("the page is asked before the window closes, and everything ends", async () => {
  const platform = createTestPlatform();
  const program = await start(platform);
  const window = platform.window();
  window.listen("lifecycleBridge.onPrepareClose", () => void window.ask("lifecycleBridge.closeReady"));
  window.place({ normalBounds: { x: 30, y: 40, width: 1000, height: 700 } });
  window.raise("closeRequest");
  expect(await program?.ended).toBe(true);
  // Three entries are enough for the order that matters: the page is told first, then the window
  // closes, and the platform ends last.
  expect(platform.asked.slice(-3)).toEqual([["notify", "lifecycleBridge.onPrepareClose"], ["close"], ["end"]]);

  // Possible on the same platform because `end` has given up the claim on the instance. The bounds
  // were saved when the close was requested.
  await start(platform);
  expect(platform.window().options).toMatchObject({ size: { width: 1000, height: 700 }, position: { x: 30, y: 40 } });
});

test("a window that is gone without a request ends the program uncleanly", async () => {
  const platform = createTestPlatform();
  const program = await start(platform);
  // This raises `closed` with no `closeRequest` before it, so the handshake is finished with
  // false.
  void platform.window().close();
  expect(await program?.ended).toBe(false);
});

test("a start without a window does not count as a crash", async () => {
  const platform = createTestPlatform();
  vi.spyOn(platform, "openWindow").mockRejectedValueOnce(new Error("no browser"));
  await expect(start(platform)).rejects.toThrow("no browser");
  // The failed start still holds the instance. Without this call the next start would count as a
  // later launch and open no window.
  await platform.end();
  await start(platform);
  expect(await platform.window().ask("protectionBridge.getStatus")).toMatchObject({ previousSessionUnclean: false });
});

test("a second launch brings the window forward and hands over the file of its own folder", async () => {
  const platform = createTestPlatform();
  const { userData } = platform.folders;
  // The same name in two folders: the full path in the result shows which folder it was resolved
  // against.
  for (const folder of ["first", "second"]) {
    mkdirSync(join(userData, folder));
    writeFileSync(join(userData, folder, "山田.zelkora"), "{}");
  }
  await start(platform, ["q4.exe", "山田.zelkora"], join(userData, "first"));
  const window = platform.window();
  const waiting = () => window.ask("fileBridge.getInitialOpenPath");
  expect(await waiting()).toEqual({ ok: true, filePath: join(userData, "first", "山田.zelkora") });
  // Taking the path uses it up, so a page that asks again does not open the file a second time.
  expect(await waiting()).toEqual({ ok: true, filePath: "" });

  const opened: string[] = [];
  window.listen("fileBridge.onOpenProjectPath", (filePath) => void opened.push(filePath));
  const second = await start(platform, ["q4.exe", "山田.zelkora"], join(userData, "second"));
  // The notice travels through promises. A turn of 0 lets them finish without moving the clock.
  await platform.clock.turn(0);
  expect(second).toBeUndefined();
  expect(opened).toEqual([join(userData, "second", "山田.zelkora")]);
  expect(platform.asked.slice(-2)).toEqual([["restore"], ["focus"]]);

  const refused = await window.ask("fileBridge.setCurrentProject", { filePath: opened[0] ?? "" });
  expect(refused).toEqual({ ok: false, error: expect.stringMatching(/./) });
  expect(await window.ask("fileBridge.clearCurrentProject")).toEqual({ ok: true });
});

// Control characters go first and the outer blanks after them, so the blank behind U+0007 is
// trimmed too, and the line break inside the name closes up to 山田太郎. Of 81 characters 80 remain.
test.each([
  ["no recorded name", undefined, ""],
  ["control characters", "\u0007 山田\n太郎\u007f ", "（利用者：山田太郎）"],
  ["a long name", "山".repeat(81), `（利用者：${"山".repeat(80)}）`],
])("the title names the user: %s", async (_, recorded, expected) => {
  const platform = createTestPlatform();
  if (recorded !== undefined) platform.registry.set("Software\\Zelkora\\Q4\\ConsentUserName", recorded);
  await start(platform);
  expect(platform.asked.at(-1)).toEqual(["setTitle", `相続関係図作成補助ツール ゼルコーラQ4${expected}`]);
});

test("the menu of a right click", async () => {
  const platform = createTestPlatform();
  await start(platform);
  const menu = (editable: boolean, selection: string) =>
    platform
      .window()
      .options.contextMenu({ editable, selection, canCut: true, canCopy: true, canPaste: false })
      .map((entry) => (entry === "separator" ? "-" : `${entry.label}${entry.enabled ? "" : " (off)"}`));
  // A selection of blanks counts as none: cut and copy are off although `canCut` and `canCopy` are
  // true.
  expect(menu(true, " ")).toEqual(["切り取り (off)", "コピー (off)", "貼り付け (off)", "-", "すべて選択"]);
  expect(menu(true, "山田")).toEqual(["切り取り", "コピー", "貼り付け (off)", "-", "すべて選択"]);
  expect(menu(false, "山田")).toEqual(["コピー", "-", "すべて選択"]);
  // U+3000, the ideographic space, is a blank as well. With nothing to edit or copy the menu is
  // empty.
  expect(menu(false, "\u3000 ")).toEqual([]);
});

function start(platform: TestPlatform, commandLine = ["q4.exe"], folder = platform.folders.userData) {
  return startProgram(platform, { launch: { commandLine, folder }, page: "index.html" });
}
