/*
 * Runs the whole program with its page and checks that unsaved work can be found again: after a
 * crash, when another file takes its place, and after starts in which nothing was done. The tests
 * run at the same time, so each has a user data folder of its own within one temporary folder.
 * Answers to file dialogs are put into `platform.answers` before the click that asks for them. A
 * run is closed with `end` before the next one uses the same folder.
 */
import { fork } from "node:child_process";
import { once } from "node:events";
import { cpSync, existsSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { basename, join } from "node:path";
import type { Page } from "puppeteer-core";
import { afterAll, expect, test } from "vitest";
import { buildForNode } from "../../../scripts/build.mjs";
import { eventually } from "../../testing/eventually";
import { encryptAppState } from "./encryption";
import { addPerson, isKept, press, runProgram } from "./testing/program";

const folder = mkdtempSync(join(tmpdir(), "zelkora-project-"));
// The retries are for files that a process just ended may still hold for a moment.
afterAll(() => rmSync(folder, { recursive: true, force: true, maxRetries: 5 }));

type Run = Awaited<ReturnType<typeof runProgram>>;

test.concurrent("after a crash nothing is lost", async () => {
  const userData = join(folder, "crashed");
  const projectFile = join(folder, "山田家.zelkora");
  await workUntilKilled(userData, projectFile);
  // Neither the project file nor anything in the user data may show the surname in readable form.
  expect([projectFile, ...filesIn(userData)].filter(namesAPerson)).toEqual([]);
  // A copy of the state right after the crash, because the run below changes the folder and the
  // last part needs the same start again. `cpSync` asks the filter at every level, and a folder
  // that is refused is left out with all it contains.
  const remains = join(folder, "remains");
  cpSync(userData, remains, { recursive: true, filter: (path) => !["Browser", "instance"].includes(basename(path)) });

  const next = await runProgram(userData);
  await next.page.waitForSelector("#zkRecoveryBackdrop.open .recovery-point");
  expect(await textOf(next.page, "#zkRecoveryWarning")).toContain("正常に終了しなかった");
  await next.page.click(".recovery-point button");
  await next.page.waitForSelector("#zkRecoveryBackdrop:not(.open)");
  expect(await textOf(next.page, "#mainCanvas")).toContain("山田二郎");
  // Cancels the dialog just to see the proposed name: recovered work gets a fresh one with date
  // and time, not that of the project file.
  expect(await saveAs(next, "")).toMatch(/^相続関係図_\d{8}_\d{6}\.zelkora$/);

  next.platform.answers.push(projectFile);
  await press(next.page, "#loadFileBtn", "#textInputDialogBackdrop.open");
  await typePassword(next.page);
  // The file has three persons and not 山田二郎, whose name only the recovered work had.
  await next.page.waitForFunction(() => document.querySelectorAll("#mainCanvas > .person").length === 3);
  expect(await textOf(next.page, "#mainCanvas")).not.toContain("山田二郎");
  // A page that was lost while the program ran is no different.
  await next.page.evaluate(() => location.reload());
  await next.page.waitForSelector("#zkRecoveryBackdrop.open .recovery-point");
  await end(next);

  // Who comes with a project of their own is not asked, and finds the lost work later.
  rmSync(userData, { recursive: true });
  // Back to the state after the crash, this time with a project file given at the start.
  cpSync(remains, userData, { recursive: true });
  const other = await runProgram(userData, projectFile);
  await typePassword(other.page);
  await other.page.waitForSelector("#zkLoadCompletedNotice.open");
  await addPerson(other.page, "佐藤三郎");
  await press(other.page, "#newFileBtn", "#zkAppModalConfirmBackdrop.open");
  await other.page.click("#zkAppModalConfirmYes");
  for (const name of ["佐藤三郎", "山田二郎"]) await isKept(other.page, name);
  // The recovery screen stays in the page when it is closed, so a missing element shows that it
  // was not opened in this run.
  expect(await other.page.$("#zkRecoveryBackdrop")).toBe(null);
  await end(other);
});

test.concurrent("of two files at once the second one comes in, whether the first gets its password or not", async () => {
  const userData = join(folder, "two");
  const file = (name: string) => join(folder, `${name}.zelkora`);
  // The password keeps the opening of 甲 waiting at its dialog, which gives 乙 time to arrive in
  // between.
  writeFileSync(file("甲"), JSON.stringify(await encryptAppState(projectOf("甲"), "秘密")));
  writeFileSync(file("乙"), JSON.stringify(projectOf("乙")));
  const run = await runProgram(userData);

  // The first round gives the right password, the second cancels. In both, 乙 has to be open at the
  // end and the unsaved person kept.
  for (const [unsaved, password, key] of [
    ["丙", "秘密", "Enter"],
    ["丁", "", "Escape"],
  ] as const) {
    await addPerson(run.page, unsaved);
    run.platform.answers.push(file("甲"));
    await press(run.page, "#loadFileBtn", "#textInputDialogBackdrop.open");
    // The second start gives up because the program runs already, but its file must reach the
    // running one.
    await expect(runProgram(userData, file("乙"))).rejects.toThrow("runs already");
    // While the password is awaited, the chart with the unsaved person is still there.
    expect(await textOf(run.page, "#mainCanvas")).toContain(unsaved);
    await run.page.keyboard.type(password);
    await run.page.keyboard.press(key);

    await run.page.waitForFunction(() =>
      document.querySelector("#storageSummaryText")?.textContent?.includes("乙.zelkora"),
    );
    await run.page.keyboard.press("Escape"); // the alert that the first one was not opened
    const copy = file(`${unsaved}の後`);
    // The proposed name tells which file the program takes for the open one, and the copy tells
    // what is really on the chart.
    expect(await saveAs(run, copy)).toBe("乙.zelkora");
    expect(JSON.parse(readFileSync(copy, "utf8")).cards).toMatchObject([{ dataset: { name: "乙" } }]);
    await isKept(run.page, unsaved);
  }
  await end(run);
});

// One run with work, one idle, one that only opens a file, and a last one that looks at what is
// left.
test.concurrent("the last work is the newest copy, however often the program was started since and nothing done", async () => {
  const userData = join(folder, "idle");
  const file = join(folder, "佐藤家.zelkora");
  writeFileSync(file, JSON.stringify(projectOf("佐藤三郎")));
  const first = await runProgram(userData);
  await addPerson(first.page, "山田太郎");
  await end(first);
  await end(await runProgram(userData));
  const opened = await runProgram(userData, file);
  await opened.page.waitForSelector("#zkLoadCompletedNotice.open");
  await end(opened);

  const last = await runProgram(userData);
  await press(last.page, "#recoveryBtn", "#zkRecoveryBackdrop.open .recovery-point");
  // Three runs came before, yet two points are expected. The click takes the first in the list,
  // which has to be the work of the first run.
  expect(await last.page.$$(".recovery-point")).toHaveLength(2);
  await last.page.click(".recovery-point button");
  await last.page.waitForSelector("#zkRecoveryBackdrop:not(.open)");
  expect(await textOf(last.page, "#mainCanvas")).toContain("山田太郎");
  await end(last);
});

const projectOf = (name: string) => ({ cards: [{ dataset: { ledgerId: "L0001", name } }] });
const textOf = (page: Page, selector: string) => page.$eval(selector, (element) => element.textContent);

async function typePassword(page: Page): Promise<void> {
  await page.waitForSelector("#textInputDialogBackdrop.open");
  await page.keyboard.type("秘密");
  await page.keyboard.press("Enter");
}

/** Saves without a password, and gives the name that the dialog proposed. Without a file the user cancels. */
async function saveAs({ platform, page }: Run, file: string): Promise<string> {
  // Counted before the click, so that the wait below sees the new dialog and not one from an
  // earlier save.
  const dialogs = () => platform.asked.filter(([name]) => name === "chooseSaveFile");
  const count = dialogs().length;
  platform.answers.push(file);
  await press(page, "#saveFileBtn", "#cryptoChoiceBackdrop.open");
  await page.click("#cryptoChoicePlain");
  await eventually(() => {
    expect(dialogs()).toHaveLength(count + 1);
    // After a cancel there is no file to wait for; otherwise the caller may read it as soon as
    // this returns.
    if (file !== "") expect(existsSync(file)).toBe(true);
  });
  return basename((dialogs().at(-1)![1] as { path: string }).path);
}

async function end({ program }: Run): Promise<void> {
  program.requestClose();
  expect(await program.ended).toBe(true);
}

/**
 * The child is a plain Node process, so its script is built first. It reports the browser's
 * process ID once its work is done. The browser is killed separately, as it would outlive the
 * child, and SIGKILL leaves neither of them a chance to save or tidy up.
 */
async function workUntilKilled(userData: string, projectFile: string): Promise<void> {
  await buildForNode("src/page/project/testing/work-until-killed.ts", "dist/testing");
  const child = fork("dist/testing/work-until-killed.js", [userData, projectFile]);
  const [browserPid] = await once(child, "message");
  child.kill("SIGKILL");
  process.kill(browserPid, "SIGKILL");
  await once(child, "exit");
}

function filesIn(path: string): string[] {
  const names = readdirSync(path, { recursive: true, encoding: "utf8" });
  // A file may vanish between the listing and the look at it; it is then skipped instead of
  // failing the test.
  return names.map((name) => join(path, name)).filter((file) => statSync(file, { throwIfNoEntry: false })?.isFile());
}

/**
 * Searches the raw bytes in both UTF-8 and UTF-16, since a text could lie on the disk in either.
 */
function namesAPerson(file: string): boolean {
  const content = readFileSync(file);
  return content.includes("山田") || content.includes("山田", 0, "utf16le");
}
