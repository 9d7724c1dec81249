/*
 * Runs the benchmarks that work in Node.js alone, then starts a headless browser for those of the
 * page and for dragging.
 */
import { fileURLToPath } from "node:url";
import { launchBrowser, openOnly } from "../backend/platform/browser";
import { benchDiagnostics } from "./bench-diagnostics";
import { benchDrag } from "./bench-drag";
import { benchFiles } from "./bench-files";
import { benchPersonIndex } from "./bench-person-index";
import { benchProjectFile } from "./bench-project-file";
import { benchRelations } from "./bench-relations";

// What needs no page. Operations on what the user sees stand in bench.page.ts.
await benchProjectFile();
await benchRelations();
await benchFiles();
await benchPersonIndex();
await benchDiagnostics();

const browser = await launchBrowser({ headless: true });
try {
  const page = await browser.newPage();
  // Has to come before `runBench`, whose results are printed in the page's console and would not
  // be seen here.
  page.on("console", (message) => console.log(message.text()));
  await openOnly(page, fileURLToPath(new URL("index.html", import.meta.url)));
  // Waits for the promise that `runBench` returns.
  await page.evaluate("runBench()");
  await benchDrag(page);
} finally {
  await browser.close();
}
