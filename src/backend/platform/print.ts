import { launchBrowser, openOnly } from "./browser";
import type { Platform } from "./platform";

/** Prints in a browser of its own: what is printed never meets the program's page, its window or its profile. */
export const printToPdf: Platform["printToPdf"] = async (htmlFile, prepare, sent) => {
  const browser = await launchBrowser({ headless: true });
  try {
    const page = await browser.newPage();
    await openOnly(page, htmlFile);
    const prepared = await page.evaluate(prepare as (sent: unknown) => ReturnType<typeof prepare>, sent);
    const pdf = await page.pdf({ format: "A4", preferCSSPageSize: true, printBackground: true, timeout: 0 });
    return { pdf, prepared };
  } finally {
    await browser.close();
  }
};
