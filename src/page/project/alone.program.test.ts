/*
 * Opens the built page from disk in a headless browser and goes through saving and loading as a
 * user would. The first half lets the download land in a temporary folder and reads it back; the
 * second gives that same file to the file chooser twice. It needs a page already built in
 * dist/page.
 */
import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { afterAll, expect, test, vi } from "vitest";
import { launchBrowser } from "../../backend/platform/browser";
import { eventually } from "../../testing/eventually";
import { addPerson } from "./testing/program";

const folder = mkdtempSync(join(tmpdir(), "zelkora-alone-"));
afterAll(() => rmSync(folder, { recursive: true }));

test("alone in a browser, the page saves by download and opens the same file as often as it is chosen", async () => {
  // Where the language of the system is not installed, Chromium gives a download no Japanese name.
  vi.stubEnv("LC_ALL", "C.UTF-8");
  const browser = await launchBrowser({ headless: true });
  try {
    const page = await browser.newPage();
    const session = await page.createCDPSession();
    await session.send("Browser.setDownloadBehavior", { behavior: "allow", downloadPath: folder });
    await page.goto(pathToFileURL("dist/page/index.html").href);

    await addPerson(page, "山田太郎");
    await page.click("#saveFileBtn");
    await page.click("#cryptoChoicePlain");
    const saved = () => readdirSync(folder).find((name) => /^相続関係図_\d{8}_\d{6}\.zelkora$/.test(name));
    await eventually(() => expect(saved()).toBeDefined());
    const file = join(folder, saved()!);
    // The chart begins with one card, so one added person makes two.
    expect(JSON.parse(readFileSync(file, "utf8")).cards).toHaveLength(2);

    // Each round first makes three cards of the two, so the count falls back to two only if the
    // file was read again. A file input reports no change when the same file is chosen twice,
    // unless its value is emptied in between.
    for (const _ of ["first", "second"]) {
      await addPerson(page, "山田花子");
      // The wait has to begin before the click, or the chooser could open unheard.
      const [chooser] = await Promise.all([page.waitForFileChooser(), page.click("#loadFileBtn")]);
      await chooser.accept([file]);
      await page.waitForFunction(() => document.querySelectorAll("#mainCanvas > .person").length === 2);
      await page.waitForSelector("#zkLoadCompletedNotice.open");
    }
  } finally {
    await browser.close();
  }
});
