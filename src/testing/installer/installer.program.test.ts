/*
 * Builds the installer, runs it under Wine and follows the installed program until it is removed.
 * The tests share one Wine folder, one display and one page, and they build on each other: the
 * first installs, the third opens the window that the later ones use, and the last closes it and
 * uninstalls. A small executable in the place of Edge passes what it is told through a local port
 * to a real browser outside Wine.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "puppeteer-core";
import { afterAll, beforeAll, describe, expect, test } from "vitest";
import { startVirtualDisplay } from "../../../scripts/display.mjs";
import { isThere } from "../../../scripts/install.mjs";
import { makeExecutable } from "../../../scripts/installer/executable.mjs";
import { collectProgram, makeInstaller } from "../../../scripts/installer.mjs";
import { installWindowsPackages } from "../../../scripts/windows-packages.mjs";
import { eventually } from "../eventually";
import { type Ended, wineIn } from "../windows/wine";
import { serveRealBrowser } from "./real-browser";

// On a real Windows it would replace the developer's own program.
const canInstall = process.platform === "linux" && isThere("wine") && isThere("makensis");

/**
 * Twenty minutes, for each test as well as for the preparation and the cleaning up.
 */
const TIME_LIMIT_MS = 1_200_000;

describe.skipIf(!canInstall)("the program that the installer leaves", { timeout: TIME_LIMIT_MS }, () => {
  const folder = mkdtempSync(join(tmpdir(), "zelkora-installer-"));
  const setup = join(folder, "ZelkoraQ4-Setup.exe");
  const driveC = join(folder, "wine/drive_c");
  let programFolder: string;
  let dataFolder: string;
  let run: (command: string, ...args: string[]) => Promise<Ended>;
  let realBrowser: Awaited<ReturnType<typeof serveRealBrowser>>;
  let display: Awaited<ReturnType<typeof startVirtualDisplay>>;
  // Set when the third test starts the program, and awaited only in the last, after the window has
  // been closed.
  let programEnded: Promise<Ended>;
  let page: Page;
  const textOf = (selector: string) => page.$eval(selector, (element) => element.textContent);

  beforeAll(async () => {
    installWindowsPackages();
    display = await startVirtualDisplay();
    realBrowser = await serveRealBrowser(driveC, display.name);
    // Needs the name of the display and the port of the browser, so both are started before.
    run = wineIn(join(folder, "wine"), { DISPLAY: display.name, BROWSER_PORT: String(realBrowser.port) });
    // Wine sets up its drive while the installer is being made. It has to be done before the
    // folders of its users are read below.
    const windows = run("wine", "wineboot", "-i");
    await collectProgram(join(folder, "program"));
    makeInstaller(join(folder, "program"), setup, { isCompressed: false });
    await windows;

    // Wine chooses the user's name, so it is taken from the one folder beside Public.
    const [user] = readdirSync(join(driveC, "users")).filter((name) => name !== "Public");
    programFolder = join(driveC, "users", user!, "AppData/Local/Programs/ZelkoraQ4");
    dataFolder = join(driveC, "users", user!, "AppData/Roaming");
    const browserFolder = join(driveC, "Program Files (x86)/Microsoft/Edge/Application");
    mkdirSync(browserFolder, { recursive: true });
    const script = "src/testing/installer/browser.cjs";
    makeExecutable({ script, file: join(browserFolder, "msedge.exe"), name: "Stand-in", version: "1.0.0" });
  }, TIME_LIMIT_MS);

  afterAll(async () => {
    // Ends whatever still runs in this Wine, before its folder is deleted. `run` and `display` are
    // missing if the preparation failed early.
    await run?.("wineserver", "-k");
    display?.end();
    rmSync(folder, { recursive: true, force: true, maxRetries: 5 });
  }, TIME_LIMIT_MS);

  /** All that the user's part of the registry says of programs, as text. */
  const registry = async () => {
    // The file is written anew for each call, hence `/y`. Such an export is in UTF-16.
    await run("wine", "reg", "export", "HKCU\\Software", "C:\\software.reg", "/y");
    return readFileSync(join(driveC, "software.reg"), "utf16le");
  };

  test("stands in the start menu, in the list of programs and behind its files; an older one is gone", async () => {
    // A name from before the installation. It has to outlast the installation and the removal, and
    // the window's title shows it.
    await run("wine", "reg", "add", "HKCU\\Software\\Zelkora\\Q4", "/v", "ConsentUserName", "/d", "山田太郎", "/f");
    mkdirSync(join(programFolder, "backend"), { recursive: true });
    // Empty files play the older program: one that the new program replaces and one that it no
    // longer has.
    for (const file of ["ZelkoraQ4.exe", "backend/older.js"]) writeFileSync(join(programFolder, file), "");
    expect(await run("wine", setup, "/S")).toMatchObject({ code: 0 });

    // Compares only the names at the top, so the old file inside `backend` is looked for
    // separately.
    expect(readdirSync(programFolder).sort()).toEqual(
      [...readdirSync(join(folder, "program")), "uninstall.exe"].sort(),
    );
    expect(existsSync(join(programFolder, "backend/older.js"))).toBe(false);
    expect(existsSync(join(dataFolder, "Microsoft/Windows/Start Menu/Programs/ゼルコーラQ4.lnk"))).toBe(true);
    const texts = await registry();
    expect(texts).toContain('"DisplayName"="ゼルコーラQ4"');
    expect(texts).toContain('"ConsentUserName"="山田太郎"');
    expect(texts).toMatch(/\\\.zelkora\]\r\n@="Zelkora\.Q4\.Project"/);
    expect(texts).toMatch(/\\Zelkora\.Q4\.Project\]\r\n@="ゼルコーラQ4データ"/);
  });

  test("ends at once when it is started for debugging", async () => {
    expect(await run("wine", join(programFolder, "ZelkoraQ4.exe"), "--inspect")).toMatchObject({ code: 1 });
  });

  test("opens a file by the command of the file type, and takes the next one into the same window", async () => {
    // In the export each quotation mark within a value has a backslash before it and each
    // backslash is doubled. The group catches the path of the program, and the next line halves
    // its backslashes.
    const command = /\\Zelkora\.Q4\.Project\\shell\\open\\command\]\r\n@="\\"(.*)\\" \\"%1\\""/.exec(await registry());
    const program = command![1]!.replaceAll("\\\\", "\\");
    // Starts the program in the folder of the files, so a bare file name is enough, and waits for
    // its end.
    const open = (file: string) => run("wine", "start", "/wait", "/d", "C:\\案件", program, file);
    mkdirSync(join(driveC, "案件"));
    // The space in the names shows whether a path arrives in one piece.
    for (const name of ["山田 太郎", "佐藤 花子"]) {
      const project = { cards: [{ dataset: { ledgerId: "L0001", name } }] };
      writeFileSync(join(driveC, "案件", `${name}.zelkora`), JSON.stringify(project));
    }

    // Not awaited, because this first program runs for as long as its window is open.
    programEnded = open("山田 太郎.zelkora");
    page = await realBrowser.page();
    await eventually(async () => {
      expect(await textOf("#mainCanvas")).toContain("山田 太郎");
      expect(await page.title()).toBe("相続関係図作成補助ツール ゼルコーラQ4（利用者：山田太郎）");
    });

    // The second start ends by itself, and its file appears in the `page` that was there already.
    expect(await open("C:\\案件\\佐藤 花子.zelkora")).toMatchObject({ code: 0 });
    await eventually(async () => expect(await textOf("#mainCanvas")).toContain("佐藤 花子"));
  });

  test("asks for a file in a dialog of Windows", async () => {
    /** What a dialog hears when one of its buttons is pressed; 0 changes nothing. */
    const whenDialogIsThere = (message: number) => {
      const CANCEL = 2;
      // Runs in the installed program itself, used as Node.js. It looks for the dialog every 100
      // ms and ends with 77 once the message is posted, or with 1 if it could not be.
      const script = `
        const user32 = require("koffi").load("user32.dll");
        const find = user32.func("intptr FindWindowW(str16, str16)");
        const post = user32.func("int PostMessageW(intptr, uint32, uintptr, intptr)");
        setInterval(() => {
          const dialog = find("#32770", "ゼルコーラを開く");
          if (dialog) process.exit(post(dialog, ${message}, ${CANCEL}, 0) ? 77 : 1);
        }, 100);`;
      return run("wine", join(programFolder, "ZelkoraQ4.exe"), "-e", script);
    };
    // A press does nothing while the file from before is still being opened, or when the dialog is there.
    const pressing = setInterval(
      () => void page.$eval("#loadFileBtn", (button) => (button as HTMLElement).click()),
      200,
    );
    // Only looks, as message 0 leaves the dialog open.
    const found = await whenDialogIsThere(0);
    // Has to stop before the dialog is cancelled, or the next press could open another one.
    clearInterval(pressing);
    expect(found).toMatchObject({ code: 77 });
    const COMMAND = 0x0111;
    expect(await whenDialogIsThere(COMMAND)).toMatchObject({ code: 77 });
  });

  test("does not hold on to the folder in which it was started", async () => {
    // Windows does not rename a folder in which a running program has its working directory. The
    // program was started in this one and still runs.
    expect(await run("wine", "cmd", "/c", "ren", "C:\\案件", "済")).toMatchObject({ code: 0 });
  });

  test("is neither replaced nor removed while it runs", async () => {
    // Taken with all subfolders, to show that neither refusal has touched a file.
    const before = readdirSync(programFolder, { recursive: true });
    expect(await run("wine", setup, "/S")).toMatchObject({ code: 2 });
    // Without the last argument it goes on in a copy of itself, whose exit code nobody hears.
    const inPlace = "_?=C:\\";
    expect(await run("wine", join(programFolder, "uninstall.exe"), "/S", inPlace)).toMatchObject({ code: 2 });
    expect(readdirSync(programFolder, { recursive: true })).toEqual(before);
  });

  test("is removed without the user's data and name", async () => {
    // Without this option the page would close without its handlers for leaving, unlike a window
    // that a user closes.
    await page.close({ runBeforeUnload: true });
    expect(await programEnded).toMatchObject({ code: 0 });
    // Listed after the program has ended, so that nothing it still writes can make a difference.
    const data = readdirSync(join(dataFolder, "zelkora-q4"), { recursive: true });

    // This time the uninstaller goes on in its copy and the command returns early, so the next two
    // checks are repeated until they hold.
    await run("wine", join(programFolder, "uninstall.exe"), "/S");
    await eventually(() => expect(existsSync(programFolder)).toBe(false));
    await eventually(async () => expect(await registry()).not.toMatch(/ZelkoraQ4|Zelkora\.Q4|\.zelkora/));
    expect(await registry()).toContain('"ConsentUserName"="山田太郎"');
    expect(existsSync(join(dataFolder, "Microsoft/Windows/Start Menu/Programs/ゼルコーラQ4.lnk"))).toBe(false);
    expect(readdirSync(join(dataFolder, "zelkora-q4"), { recursive: true })).toEqual(data);
  });
});
