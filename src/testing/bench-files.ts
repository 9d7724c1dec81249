/*
 * Sets up the back end's autosave and printing over a temporary folder, then times the saving of a
 * changed chart and the printing of ten sheets. The handle given to serveAutosave and the answer
 * used for saving come from the same bridge, so the service has to be set up before the first
 * save. The folder is removed at the end, also after an error.
 */
import { mkdtempSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { type BackEnd, createBackEndBridge } from "../backend/bridge";
import { createHandOver } from "../backend/hand-over";
import { createPlatform } from "../backend/platform/desktop";
import { serveAutosave } from "../backend/protection/autosave";
import { createProtectedFiles } from "../backend/protection/envelope";
import { createProtectionKeys } from "../backend/protection/key";
import { projectRecord } from "../page/document/project-file";
import { replaceDocument } from "../page/document/store";
import { time, timeOne } from "./timing";

/** Prints how long the back end takes for what is saved and printed. */
export async function benchFiles(): Promise<void> {
  const userData = mkdtempSync(join(tmpdir(), "zelkora-bench-"));
  const platform = createPlatform({ userData, headless: true });
  const { handle, answer } = createBackEndBridge();
  // The promise of the main window never settles, so anything that waits for it here would wait
  // forever.
  const backEnd: BackEnd = { platform, mainWindow: new Promise(() => {}), projects: createHandOver(() => {}), handle };
  const keys = createProtectionKeys(platform);
  const files = createProtectedFiles(keys, platform.clock);
  serveAutosave(backEnd, { keys, files, previousSessionUnclean: false });
  try {
    let change = 0;
    await time({
      "save a changed chart by itself": (document) => {
        replaceDocument(document);
        const text = JSON.stringify(projectRecord());
        // One more line break in each run makes the text differ from the one before, while the
        // JSON keeps its meaning.
        return () => answer("protectionBridge.autosave", { text: `${text}${"\n".repeat(++change)}` });
      },
    });

    const sheet = `<section style="break-after: page">${"<p>被相続人 山田太郎</p>".repeat(30)}</section>`;
    const htmlFile = join(userData, "chart.html");
    writeFileSync(htmlFile, `<!doctype html><meta charset="utf-8">${sheet.repeat(10)}`);
    await timeOne("print ten sheets", () => platform.printToPdf(htmlFile, async () => {}, undefined));
  } finally {
    rmSync(userData, { recursive: true });
  }
}
