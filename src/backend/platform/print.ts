import { errorText } from "#shared/errors";
import { launchBrowser, openOnly } from "./browser";
import type { Platform } from "./platform";

/** Prints in a browser of its own: what is printed never meets the program's page, its window or its profile. */
export const printToPdf: Platform["printToPdf"] = async (htmlFile, prepare, sent) => {
  const browser = await launchBrowser({ headless: true });
  try {
    const page = await browser.newPage();
    await openOnly(page, htmlFile);
    const prepared = await page.evaluate(prepare as (sent: unknown) => ReturnType<typeof prepare>, sent);
    const pdf = await page
      .pdf({ format: "A4", preferCSSPageSize: true, printBackground: true, timeout: 0 })
      .catch(explainFailure);
    return { pdf, prepared };
  } finally {
    await browser.close();
  }
};

/** The browser hands a PDF over in a temporary file. When the disk is full, it only says that it cannot read that. */
function explainFailure(error: unknown): never {
  if (!errorText(error).includes("IO.read")) throw error;
  throw Object.assign(new Error("The temporary folder has no room for the PDF.", { cause: error }), { code: "ENOSPC" });
}
