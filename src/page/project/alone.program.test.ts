import { mkdtempSync, readdirSync, readFileSync, rmSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { afterAll, expect, test } from "vitest";
import { launchBrowser } from "../../backend/platform/browser";
import { addPerson } from "./testing/program";

const folder = mkdtempSync(join(tmpdir(), "zelkora-alone-"));
afterAll(() => rmSync(folder, { recursive: true }));

test("alone in a browser, the page saves by download and opens the same file as often as it is chosen", async () => {
  const browser = await launchBrowser({ headless: true });
  try {
    const page = await browser.newPage();
    const session = await page.createCDPSession();
    await session.send("Browser.setDownloadBehavior", { behavior: "allow", downloadPath: folder });
    await page.goto(pathToFileURL("dist/page/index.html").href);
    const persons = () => page.$$eval("#mainCanvas > .person", (cards) => cards.length);

    await addPerson(page, "山田太郎");
    await page.click("#saveFileBtn");
    await page.click("#cryptoChoicePlain");
    await expect.poll(() => readdirSync(folder)).toEqual([expect.stringMatching(/^相続関係図_\d{8}_\d{6}\.zelkora$/)]);
    const file = join(folder, readdirSync(folder)[0]!);
    expect(JSON.parse(readFileSync(file, "utf8")).cards).toHaveLength(2);

    for (const _ of ["first", "second"]) {
      await addPerson(page, "山田花子");
      const [chooser] = await Promise.all([page.waitForFileChooser(), page.click("#loadFileBtn")]);
      await chooser.accept([file]);
      await expect.poll(persons).toBe(2);
      await page.waitForSelector("#zkLoadCompletedNotice.open");
    }
  } finally {
    await browser.close();
  }
});
