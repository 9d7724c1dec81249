/*
 * Exports HTML as PDF through the started test program and checks the file, the reply and what
 * remains in the print folder. The first test prints with the real `printToPdf`, a registered font
 * and a local server that counts connections, and judges the layout by the number of sheets. The
 * others keep the test platform's own printer, which fails, or call the sweep of the print folder
 * directly without starting a program.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { createServer } from "node:http";
import type { AddressInfo } from "node:net";
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { gaijiFont } from "../../testing/gaiji-font";
import { printToPdf } from "../platform/print";
import { ask } from "../testing/ask";
import { createTestPlatform, type TestPlatform } from "../testing/platform";
import { startTestProgram } from "../testing/start";
import { sweepPrintTempDirectory } from "./pdf";

const warn = vi.spyOn(console, "warn").mockImplementation(() => {});
let platform: TestPlatform;
let target: string;

beforeEach(() => {
  platform = createTestPlatform();
  target = join(platform.folders.documents, "関係図.pdf");
});

/**
 * The program starts here and not in `beforeEach`, so that a test can first put its printer, font
 * and registry entry in place. The empty default name falls back to a .pdf name.
 */
async function exportPdf(html: string) {
  await startTestProgram(platform);
  return ask(platform, "pdfBridge.exportPreviewPdf", { defaultFileName: "", html }, target);
}

const printFiles = () => readdirSync(join(platform.folders.userData, "PrintTemp"));
const sheetsOf = (pdf: string) => readFileSync(pdf, "latin1").match(/\/Type \/Page\b(?!s)/g)?.length;

test("the chart is printed with the user's own letters, and nothing else is fetched", { timeout: 60_000 }, async () => {
  // Counts at the level of the connection, so even a WebSocket or a request that never completes
  // is noticed.
  const connections = vi.fn();
  const server = createServer().on("connection", connections).listen(0, "127.0.0.1");
  onTestFinished(() => void server.close());
  // The server has no port number until it listens, and the HTML needs the number.
  await new Promise((resolve) => server.once("listening", resolve));
  const address = `127.0.0.1:${(server.address() as AddressInfo).port}`;

  vi.spyOn(platform, "printToPdf").mockImplementation(printToPdf);
  const { userData } = platform.folders;
  writeFileSync(join(userData, "EUDC.TTE"), Buffer.from(gaijiFont, "base64"));
  platform.registry.set("EUDC\\932\\SystemDefaultEUDCFont", join(userData, "EUDC.TTE"));
  const picture = '<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>';
  writeFileSync(join(userData, "picture.svg"), picture);

  // A picture that loads adds a sheet: only the one that is part of the page may. The wide letter needs a second line,
  // which also adds a sheet.
  const image = (address: string) => `<img src='${address}' onload="this.className = 'loaded'">`;
  const html = `<!doctype html><html lang="ja"><head><meta charset="utf-8"><style>
      @page { size: A4; margin: 0 }
      .sheet, .loaded { display: block; break-after: page }
      .letter { font: 100mm / 160mm sans-serif, ZelkoraEUDC }
    </style></head><body>
      <script>new WebSocket("ws://${address}")</script>
      ${image(`data:image/svg+xml,${encodeURIComponent(picture)}`)}
      ${image(`http://${address}/picture.svg`)}
      ${image(pathToFileURL(join(userData, "picture.svg")).href)}
      <div class="sheet">一</div><div class="letter">二\ue000</div>
      <script>document.body.offsetHeight</script>
    </body></html>`;
  expect(await exportPdf(html)).toEqual({ ok: true, canceled: false, filePath: target, openError: "" });
  // The embedded picture gives one sheet and the block 一 another. The two letters give two more:
  // once the wide one wraps, two lines of 160 mm are 320 mm, more than the 297 mm of A4. Without
  // the user's font the count would fall to three.
  expect(sheetsOf(target)).toBe(4);
  expect(connections).not.toHaveBeenCalled();
  expect(warn).not.toHaveBeenCalled();
  expect(printFiles()).toEqual([]);
});

// Both failures come after the user has chosen a file, since the content is made only then. The
// blank text fails before the print file is written, the missing printer after it, so the second
// row also tests the cleanup.
test.each([
  [" \n", "PDF化する内容が空です。"],
  ["<p>一</p>", "This desktop has no printer."],
])("an export of %j that fails leaves nothing behind", async (html, error) => {
  expect(await exportPdf(html)).toEqual({ ok: false, canceled: false, error });
  const left = readdirSync(platform.folders.userData, { recursive: true, encoding: "utf8" });
  expect(left.filter((name) => /\.(pdf|html)$/.test(name))).toEqual([]);
  expect(platform.asked.at(-1)).toEqual(["focusPage"]);
});

test("what a crash left in the print folder is deleted, nothing else", async () => {
  const folder = join(platform.folders.userData, "PrintTemp");
  // The folder does not exist yet, and the sweep must not reject because of that.
  await sweepPrintTempDirectory(platform);
  // The directory carries the prefix of the print files, but the sweep deletes files only.
  mkdirSync(join(folder, "zelkora-print-folder"), { recursive: true });
  for (const name of ["zelkora-print-1-2-3.html", "other.html"]) writeFileSync(join(folder, name), "");
  await sweepPrintTempDirectory(platform);
  expect(readdirSync(folder)).toEqual(["other.html", "zelkora-print-folder"]);
});
