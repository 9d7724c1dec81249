/*
 * Runs the real program on the desktop platform, headless, with a small page that appends each
 * path it is handed to its body and holds back `closeReady` until `window.saving` settles. Both
 * tests share one temporary folder, and its `data` subfolder keeps the user data between launches.
 * That is how a later launch finds the window size of an earlier one, and why a test has to wait
 * for `ended` before the next one starts.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "puppeteer-core";
import { afterAll, expect, test } from "vitest";
import { createPlatform } from "./platform/desktop";
import { startProgram } from "./start";

const folder = mkdtempSync(join(tmpdir(), "zelkora-program-"));
afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

const pageFile = join(folder, "page.html");
writeFileSync(
  pageFile,
  `<!doctype html><title>…</title><script>
    fileBridge.onOpenProjectPath((filePath) => { document.body.textContent += filePath; });
    lifecycleBridge.onPrepareClose(async () => {
      await window.saving;
      lifecycleBridge.closeReady();
    });
  </script><body></body>`,
);

test("a program opens, takes a file from a second launch, and reopens where it was closed", async () => {
  writeFileSync(join(folder, "山田.zelkora"), "{}");
  const first = await launch();
  // The running program takes over the path, so `startProgram` gives undefined here and the file
  // shows up in the first page instead.
  expect(await launch("山田.zelkora")).toMatchObject({ program: undefined });
  await first.page.waitForFunction((text) => document.body.textContent === text, {}, join(folder, "山田.zelkora"));
  expect(await first.page.title()).toBe("相続関係図作成補助ツール ゼルコーラQ4");

  const session = await first.page.createCDPSession();
  const { windowId } = await session.send("Browser.getWindowForTarget");
  await session.send("Browser.setWindowBounds", { windowId, bounds: { width: 1111, height: 777 } });
  await first.page.close({ runBeforeUnload: true });
  expect(await first.program?.ended).toBe(true);

  const second = await launch();
  expect(await second.page.evaluate(() => [outerWidth, outerHeight])).toEqual([1111, 777]);
  second.program?.requestClose();
  expect(await second.program?.ended).toBe(true);
});

test("a file that comes while the program is ending is opened by the next one", async () => {
  writeFileSync(join(folder, "佐藤.zelkora"), "{}");
  const first = await launch();
  // The promise stays pending, so the page cannot report that it is ready. The handle keeps the
  // resolver within reach of the test.
  const endSaving = await first.page.evaluateHandle(() => {
    let end!: () => void;
    Object.assign(window, { saving: new Promise<void>((resolve) => (end = resolve)) });
    return end;
  });
  first.program?.requestClose();
  // Not awaited yet: the first program is still waiting for its page, which the next line
  // releases.
  const next = launch("佐藤.zelkora");
  await endSaving.evaluate((end) => end());
  const { program, page } = await next;
  await page.waitForFunction((text) => document.body.textContent === text, {}, join(folder, "佐藤.zelkora"));
  program?.requestClose();
  expect(await program?.ended).toBe(true);
});

async function launch(...named: string[]) {
  let page!: Page;
  const platform = createPlatform({
    userData: join(folder, "data"),
    headless: true,
    // Runs while `startProgram` is under way. A launch that opens no window leaves `page`
    // unassigned.
    onPage: (opened) => (page = opened),
  });
  const program = await startProgram(platform, { launch: { commandLine: ["q4", ...named], folder }, page: pageFile });
  return { program, page };
}
