import { resolve } from "node:path";
import type { Page } from "puppeteer-core";
import { createHeadlessPlatform } from "../../../backend/platform/headless";
import { startProgram } from "../../../backend/start";

/** Starts the real program on no screen, with the data folder and what its command line names. */
export async function runProgram(userData: string, ...named: string[]) {
  const platform = createHeadlessPlatform(userData);
  const { now, after } = platform.clock;
  // A slow machine does not end the program before its page has answered.
  const clock = { now, after: (ms: number, action: () => void) => (ms < 5000 ? after(ms, action) : () => {}) };
  const launch = { commandLine: ["q4", ...named], folder: userData };
  const program = await startProgram({ ...platform, clock }, { launch, page: resolve("dist/page/index.html") });
  if (program === undefined) throw new Error("The program runs already.");
  return { program, platform, page: platform.page() };
}

/** Presses a button until its window is there: a press does nothing while something else is still being saved or opened. */
export async function press(page: Page, button: string, opened: string): Promise<void> {
  await page.waitForFunction(
    (button, opened) => {
      if (document.querySelector(opened) !== null) return true;
      document.querySelector<HTMLElement>(button)?.click();
      return false;
    },
    { polling: 100 },
    button,
    opened,
  );
}

/** Adds a person in the way of the user. */
export async function addPerson(page: Page, name: string): Promise<void> {
  await page.click("#addCardFromList");
  await page.locator("#nameInput").fill(name);
  await page.click("#saveModalTop");
  await page.waitForFunction(
    (text) => document.querySelector("#mainCanvas")?.textContent?.includes(text) === true,
    {},
    name,
  );
  await page.click("#closeModal");
}

/** Waits until one of the kept copies has this text. */
export async function isKept(page: Page, text: string): Promise<void> {
  await page.waitForFunction(
    async (wanted) => {
      const store = window.protectionBridge;
      for (const { id } of (await store?.listRecoveryPoints?.())?.points ?? []) {
        const copy = await store?.readRecoveryPoint?.(id);
        if (copy?.ok && copy.text.includes(wanted)) return true;
      }
      return false;
    },
    { polling: 200 },
    text,
  );
}
