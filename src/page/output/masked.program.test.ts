/*
 * Runs the real program on a project in which a mask covers a name, and checks that the name is in
 * neither the PDF nor the Word file while the other texts are in both. The project is written to a
 * temporary folder, opened by the program and exported through the same dialogs that a user sees.
 * Paths for saving are queued in `platform.answers` before the program asks for them. The PDF is
 * turned into text by `pdftotext`, and without that tool the test is skipped.
 */
import { execFileSync, spawnSync } from "node:child_process";
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { afterAll, expect, test } from "vitest";
import { eventually } from "../../testing/eventually";
import { press, runProgram } from "../project/testing/program";

const folder = mkdtempSync(join(tmpdir(), "zelkora-masked-"));
// Files can stay locked for a moment after a program ends, so the removal is tried again a few
// times.
afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

/**
 * `spawnSync` does not throw when a command is missing but reports it in `error`.
 */
const hasPdfReader = spawnSync("pdftotext", ["-v"]).error === undefined;

test.skipIf(!hasPdfReader)("a name under a mask is in neither file, and everything else is", async () => {
  // The card lies at 20, 10, so the mask covers the strip from 50 to 65 px below its top edge. The
  // relation, the birth and the memo have to stay outside it.
  const points = [
    { x: 20, y: 60 },
    { x: 200, y: 60 },
    { x: 200, y: 75 },
    { x: 20, y: 75 },
  ];
  const birth = "昭和36年3月3日";
  const masked = { ledgerId: "L0001", relation: "長男", name: "山田一郎", birth, memo: "遠方", memoShow: "1" };
  // His last line just reaches the lower edge of the first sheet.
  const atTheEdge = { ledgerId: "L0002", relation: "二男", name: "佐藤二郎", birth };
  const project = {
    paper: { cols: 1, rows: 2 },
    cards: [
      { style: { left: "20px", top: "10px" }, dataset: masked },
      { style: { left: "20px", top: "1058px" }, dataset: atTheEdge },
      { style: { left: "20px", top: "1200px" }, dataset: { ledgerId: "L0003", relation: "長女", name: "佐藤花子" } },
    ],
    display: { personCardFontFamily: "MS Mincho" },
    annotations: { items: [{ id: "ann-1", type: "mask", points }] },
  };
  const projectFile = join(folder, "山田.zelkora");
  writeFileSync(projectFile, JSON.stringify(project));
  const { program, platform, page } = await runProgram(join(folder, "data"), projectFile);
  await page.waitForSelector("#zkLoadCompletedNotice.open");

  const [pdf, word] = [join(folder, "図.pdf"), join(folder, "図.doc")];
  // Has to be queued before the export starts, because the program asks for the path while the
  // export runs.
  platform.answers.push(pdf);
  await press(page, "#openPrintPreview", "#printPreviewModal.open");
  await page.click("#printFromPreview");
  await page.waitForSelector("#zkAppModalAlertBackdrop.open");
  expect(await page.$eval("#zkAppModalAlertText", (text) => text.textContent)).toBe(`PDFを作成しました。\n${pdf}`);
  await page.click("#zkAppModalAlertOk");
  await page.click("#closePrintPreview");

  platform.answers.push(word);
  await press(page, "#exportWordBtn", "#wordOutputChoiceBackdrop.open");
  await page.click("#wordOutputChoiceExecute");
  // The request to open the file is the sign that the export is finished. Without this wait the
  // file could be read below before it exists.
  await eventually(() => expect(platform.asked).toContainEqual(["openPath", word]));

  // The masked name is looked for in two halves, so that a part which is left over is noticed too.
  // Neither half occurs in the names of the others.
  const isIn = (text: string) =>
    [birth, "（長男）", "遠方", "佐藤二郎", "佐藤花子", "山田", "一郎"].map((part) => text.includes(part));
  const rest = [true, true, true, true, true, false, false];
  expect(isIn(execFileSync("pdftotext", [pdf, "-"], { encoding: "utf8" }))).toEqual(rest);
  expect(isIn(readFileSync(word, "utf8"))).toEqual(rest);
  // The program has to end before the folder that holds its data is removed.
  program.requestClose();
  expect(await program.ended).toBe(true);
});
