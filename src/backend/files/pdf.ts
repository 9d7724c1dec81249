import { randomBytes } from "node:crypto";
import { mkdir, readdir, rm, writeFile } from "node:fs/promises";
import { join } from "node:path";
import type { BackEnd } from "../bridge";
import { eudcFontFaceCss, injectEudcFontFaceIntoHtml, readWindowsEudcFontForRenderer } from "../eudc-font";
import { restoreWindowKeyboardFocus } from "../focus";
import type { Platform } from "../platform/platform";
import { trackWrite } from "../writes";
import { ALL_FILES, sanitizeFileName } from "./names";
import { saveOutput } from "./output";
import type { ProjectFolder } from "./user-settings";

const PRINT_FILE_PREFIX = "zelkora-print-";

/** Text that is laid out before the face has loaded would keep its empty boxes. The print page shows itself in time. */
const HIDDEN_AT_FIRST = "html{display:none}";

/** Turns HTML of the page into a PDF file and shows it. */
export function servePdfExport(backEnd: BackEnd, folder: ProjectFolder): void {
  const { platform, mainWindow, handle } = backEnd;
  handle("pdfBridge.exportPreviewPdf", async ({ defaultFileName, html }) => {
    try {
      return await saveOutput(backEnd, folder, {
        title: "PDFを保存",
        defaultFileName: sanitizeFileName(defaultFileName, "相続関係図.pdf"),
        filters: [{ name: "PDFファイル", extensions: ["pdf"] }, ALL_FILES],
        openAfterSave: true,
        content: () => printHtml(platform, html),
      });
    } finally {
      await restoreWindowKeyboardFocus(await mainWindow, platform.clock);
    }
  });
}

/** Deletes what an export that was cut off has left. Never rejects. */
export async function sweepPrintTempDirectory(platform: Pick<Platform, "folders">): Promise<void> {
  const folder = getPrintTempDirectory(platform);
  const entries = await readdir(folder, { withFileTypes: true }).catch(() => []);
  const leftOver = entries.filter((entry) => entry.isFile() && entry.name.startsWith(PRINT_FILE_PREFIX));
  await Promise.all(leftOver.map(({ name }) => rm(join(folder, name)).catch(() => {})));
}

async function printHtml(platform: Platform, html: string): Promise<Uint8Array> {
  if (!html?.trim()) throw new Error("PDF化する内容が空です。");
  const fontFace = eudcFontFaceCss(await readWindowsEudcFontForRenderer(platform));
  const waitEudcFont = fontFace !== "";
  const printedHtml = waitEudcFont ? injectEudcFontFaceIntoHtml(html, fontFace + HIDDEN_AT_FIRST) : html;
  const folder = getPrintTempDirectory(platform);
  const name = [process.pid, platform.clock.now(), randomBytes(6).toString("hex")].join("-");
  const htmlFile = join(folder, `${PRINT_FILE_PREFIX}${name}.html`);
  await mkdir(folder, { recursive: true });
  try {
    await trackWrite(writeFile(htmlFile, printedHtml));
    const { pdf, prepared } = await platform.printToPdf(htmlFile, waitUntilPrintable, { waitEudcFont });
    if (waitEudcFont && !prepared.eudcReady) {
      console.warn("[外字] PDF用ウィンドウで外字フォントを適用できませんでした。");
    }
    if (pdf.length === 0) throw new Error("PDFデータを作成できませんでした。");
    return pdf;
  } finally {
    await rm(htmlFile, { force: true }).catch(() => {});
  }
}

/** The chart holds personal data in plain text, so it never lies in a folder that other users can read. */
function getPrintTempDirectory({ folders }: Pick<Platform, "folders">): string {
  return join(folders.userData, "PrintTemp");
}

/** Runs in the print page and uses nothing from outside itself. */
async function waitUntilPrintable({ waitEudcFont }: { waitEudcFont: boolean }): Promise<{ eudcReady: boolean }> {
  const after = (milliseconds: number) =>
    new Promise<false>((resolve) => {
      setTimeout(() => resolve(false), milliseconds);
    });
  // The document's fonts can be ready before this face has begun to load.
  const loadEudcFont = () =>
    document.fonts.load('400 16px "ZelkoraEUDC"', "\ue000").then(
      (faces) => faces.length > 0,
      () => false,
    );
  const eudcReady = waitEudcFont && (await Promise.race([loadEudcFont(), after(5000)]));
  document.documentElement.style.display = "block";
  await document.fonts.ready;

  const pending = [...document.images].filter((image) => !image.complete);
  const settled = (image: HTMLImageElement) =>
    new Promise((resolve) => {
      image.addEventListener("load", resolve);
      image.addEventListener("error", resolve);
    });
  await Promise.all(pending.map((image) => Promise.race([settled(image), after(3000)])));

  for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame);
  return { eudcReady };
}
