/*
 * Loads the built page from disk in a headless browser and checks that it needs nothing beside
 * itself. The build must have filled dist/page before this runs.
 */
import { readdirSync } from "node:fs";
import { pathToFileURL } from "node:url";
import { expect, test } from "vitest";
import { launchBrowser } from "../backend/platform/browser";

test("the built page is one file, and a browser opens it by itself", async () => {
  expect(readdirSync("dist/page")).toEqual(["index.html"]);

  const address = pathToFileURL("dist/page/index.html").href;
  const browser = await launchBrowser({ headless: true });
  try {
    const page = await browser.newPage();
    const requests: string[] = [];
    const messages: string[] = [];
    // The listeners are set before the page is opened, so that nothing requested or reported
    // during loading is missed.
    page.on("request", (request) => requests.push(request.url()));
    page.on("console", (message) => messages.push(message.text()));
    page.on("pageerror", (error) => messages.push(String(error)));
    await page.goto(address);

    expect(await page.title()).toBe("相続関係図作成補助ツール ゼルコーラQ4");
    expect(await page.$$eval("#mainCanvas > .person", (cards) => cards.map((card) => card.clientWidth))).toEqual([
      expect.toSatisfy((width: number) => width > 100),
    ]);
    // A data URL carries its content within itself, so it asks for no other file.
    expect(requests.filter((url) => !url.startsWith("data:"))).toEqual([address]);
    expect(messages).toEqual([]);
  } finally {
    await browser.close();
  }
});
