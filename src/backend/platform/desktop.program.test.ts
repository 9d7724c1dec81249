/*
 * Opens a real window on the headless platform and checks the bridge to the back end, the limits
 * set on the page, and how the window closes. Before each test a new folder gets a page, a second
 * page and a picture, and the window opens with a bridge that records what reaches it. The tests
 * then act through the browser and compare that record, the state of the page or the files of the
 * profile. They share the variables below, which are set anew each time, so they must run one
 * after another.
 */
import { once } from "node:events";
import { type Dirent, mkdtempSync, readdirSync, readFileSync, writeFileSync } from "node:fs";
import { rm } from "node:fs/promises";
import { type AddressInfo, createServer } from "node:net";
import { tmpdir } from "node:os";
import { join } from "node:path";
import type { Page } from "puppeteer-core";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { eventually } from "../../testing/eventually";
import { contextMenu } from "../context-menu";
import { createHeadlessPlatform, type HeadlessPlatform } from "./headless";
import type { PageBridge, ProgramWindow } from "./platform";

/**
 * Two fields to type in, and two links that try to leave the page, one in the same window and one
 * in a new one.
 */
const PAGE = `<!doctype html><meta charset="utf-8"><title>題</title>
  <input id="name"> <textarea id="memo"></textarea>
  <a id="link" href="other.html">別の頁</a> <a id="blank" href="other.html" target="_blank">別の窓</a>`;

/**
 * Characters with a meaning in addresses or patterns. The %41 would turn into A if the name were
 * decoded once too often, and the # would cut it off if it were not encoded.
 */
const PAGE_NAME = "頁 [1] 100% ^'#%41;.html";

/**
 * Serves both as a file and as a data address, so that the picture itself cannot be the reason
 * when only the file is refused.
 */
const PICTURE = "<svg xmlns='http://www.w3.org/2000/svg' width='9' height='9'/>";

let folder: string;
let platform: HeadlessPlatform;
let opened: ProgramWindow;
let page: Page;
/**
 * Requests are kept as name and content, changes of listening as name and true or false, in the
 * order of their arrival.
 */
const heard: unknown[][] = [];
const bridge: PageBridge = {
  operations: [
    "fileBridge.readProjectPath",
    "fileBridge.onOpenProjectPath",
    "protectionBridge.getStatus",
    "protectionBridge.revealStorage",
    "personIndexBridge.search",
    "lifecycleBridge.closeReady",
  ],
  // The request is recorded before the error is thrown, so a failing operation shows up in the
  // record too.
  async answer(name, request) {
    heard.push([name, request]);
    if (name === "protectionBridge.getStatus") throw new Error("保存先を作れません。");
    return { ok: true };
  },
  listens: (name, listening) => void heard.push([name, listening]),
};

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), "zelkora-test-"));
  writeFileSync(join(folder, PAGE_NAME), PAGE);
  writeFileSync(join(folder, "other.html"), "別の頁");
  writeFileSync(join(folder, "picture.svg"), PICTURE);
  platform = createHeadlessPlatform(join(folder, "data"));
  heard.length = 0;
  opened = await platform.openWindow({
    page: join(folder, PAGE_NAME),
    title: "ゼルコーラ",
    backgroundColor: "#ffffff",
    size: { width: 1000, height: 700 },
    minimumSize: { width: 900, height: 600 },
    maximized: false,
    bridge,
    contextMenu,
  });
  page = platform.page();
});

// The profile lies in the folder, so the browser must end first; the removal is tried again while
// files are still held. Some tests have closed the window themselves, so a second close must do no
// harm.
afterEach(async () => {
  await opened.close();
  await rm(folder, { recursive: true, force: true, maxRetries: 5 });
});

test("the page has all bridge objects, with the operations that are served", async () => {
  const members = await page.evaluate(() =>
    Object.fromEntries(
      Object.entries(globalThis)
        .filter(([name]) => name.endsWith("Bridge"))
        .map(([name, object]) => [name, Object.keys(object)]),
    ),
  );
  // An object without served operations is still there, but empty, so the page can ask for an
  // operation without checking the object first.
  expect(members).toEqual({
    fileBridge: ["readProjectPath", "onOpenProjectPath"],
    protectionBridge: ["getStatus", "revealStorage"],
    personIndexBridge: ["search"],
    lifecycleBridge: ["closeReady"],
    pdfBridge: [],
    windowBridge: [],
    imeBridge: [],
    eudcBridge: [],
    gaijiAppBridge: [],
  });
});

test("requests arrive as the back end expects them", async () => {
  const replies = await page.evaluate(async () => [
    await window.fileBridge?.readProjectPath?.("甲.zelkora"),
    await window.protectionBridge?.revealStorage?.(),
    await window.protectionBridge?.revealStorage?.("backup"),
    await window.personIndexBridge?.search?.(),
    await window.personIndexBridge?.search?.({ query: "" }),
    window.lifecycleBridge?.closeReady?.() === undefined,
    await window.protectionBridge?.getStatus?.().catch((error: Error) => error.message),
  ]);
  // A bare argument becomes a named field, and a missing one is filled in: revealStorage() arrives
  // as kind root, search() as an empty object.
  expect(heard).toEqual([
    ["fileBridge.readProjectPath", { filePath: "甲.zelkora" }],
    ["protectionBridge.revealStorage", { kind: "root" }],
    ["protectionBridge.revealStorage", { kind: "backup" }],
    ["personIndexBridge.search", {}],
    ["personIndexBridge.search", { query: "" }],
    ["lifecycleBridge.closeReady", {}],
    ["protectionBridge.getStatus", {}],
  ]);
  // Five replies, then true because closeReady gives nothing back to wait for, then the text of
  // the error, which reaches the page unchanged.
  expect(replies).toEqual([...Array(5).fill({ ok: true }), true, "保存先を作れません。"]);
});

test("a notice reaches each listener until it is removed", async () => {
  const received = await page.evaluateHandle(() => {
    const received: string[] = [];
    const listen = window.fileBridge?.onOpenProjectPath as (listener: unknown) => () => void;
    const removeFirst = listen((path: string) => received.push(`1 ${path}`));
    listen((path: string) => received.push(`2 ${path}`));
    // Even something that cannot be called gives back a function for its removal, and calling that
    // must not disturb the others.
    listen("no function")();
    removeFirst();
    removeFirst();
    return received;
  });
  // Two listeners were added and one removed, but the back end hears only that listening began,
  // since one is left.
  expect(heard).toEqual([["fileBridge.onOpenProjectPath", true]]);

  opened.notify("fileBridge.onOpenProjectPath", "/甲.zelkora");
  await eventually(async () => expect(await received.jsonValue()).toEqual(["2 /甲.zelkora"]));

  // The wait starts together with the reload, or the navigation could be over before anyone waits
  // for it. The back end then learns that listening has ended, though the page never removed its
  // second listener.
  await Promise.all([page.waitForNavigation(), page.evaluate(() => location.reload())]);
  expect(heard).toEqual([
    ["fileBridge.onOpenProjectPath", true],
    ["fileBridge.onOpenProjectPath", false],
  ]);
});

// A refusal seen in the page could also come from a broken reply, so a real server counts the
// connections that reach it.
test("the page reaches neither a network nor another file", async () => {
  let connections = 0;
  const listener = createServer((socket) => {
    connections++;
    socket.destroy();
  }).listen(0, "127.0.0.1");
  await once(listener, "listening");
  const { port } = listener.address() as AddressInfo;

  // The function runs in the browser and sees no variables of the test, so host and picture are
  // handed over as arguments.
  const outcomes = await page.evaluate(
    async (host, picture) => {
      const load = (source: string) =>
        new Promise((resolve) => {
          const image = new Image();
          image.onload = () => resolve("loaded");
          image.onerror = () => resolve("refused");
          image.src = source;
        });
      return {
        address: await fetch(`http://${host}/`).catch(() => "refused"),
        socket: await new Promise((resolve) => {
          new WebSocket(`ws://${host}/`).onerror = () => resolve("refused");
        }),
        remotePicture: await load(`http://${host}/picture.svg`),
        filePicture: await load("picture.svg"),
        ownPicture: await load(`data:image/svg+xml,${picture}`),
      };
    },
    `127.0.0.1:${port}`,
    PICTURE,
  );
  listener.close();

  expect(outcomes).toEqual({
    address: "refused",
    socket: "refused",
    remotePicture: "refused",
    filePicture: "refused",
    ownPicture: "loaded",
  });
  expect(connections).toBe(0);
});

test("nothing replaces the page, resizes it or opens another window", async () => {
  const session = await page.createCDPSession();
  // Imitates a file dragged in from outside, which a browser would normally open in place of the
  // page.
  const drag = (type: "dragEnter" | "dragOver" | "drop") =>
    session.send("Input.dispatchDragEvent", {
      type,
      x: 300,
      y: 300,
      data: { items: [], files: [join(folder, "other.html")], dragOperationsMask: 1 },
    });
  // Records whether the default action was already prevented when the event reached the window.
  const heardOnPage = await page.evaluateHandle(() => {
    const heard: string[] = [];
    window.addEventListener("keydown", (event) => heard.push(`${event.key} ${event.defaultPrevented}`));
    window.addEventListener("wheel", (event) => heard.push(`wheel ${event.defaultPrevented}`));
    return heard;
  });

  await page.click("#link");
  await page.click("#blank");
  await page.click("#blank", { button: "middle" });
  for (const type of ["dragEnter", "dragOver", "drop"] as const) await drag(type);
  await page.evaluate(() => {
    location.href = "other.html";
    window.open("other.html");
    document.title = "別の題";
  });
  await page.keyboard.press("F5");
  await page.mouse.wheel({ deltaY: 100 });
  // Control stays down from here to the end of the keys, so the second turn of the wheel would
  // zoom and the letters are shortcuts.
  await page.keyboard.down("Control");
  await page.mouse.wheel({ deltaY: 100 });
  for (const key of ["r", "p", "f", "z", "0", "Delete"] as const) await page.keyboard.press(key);
  await page.keyboard.down("Shift");
  for (const key of ["C", "Delete", "ArrowLeft", "Z", "+"] as const) await page.keyboard.press(key);
  await page.keyboard.up("Shift");
  await page.keyboard.up("Control");

  // Reloading, printing and searching are prevented, as is the wheel with Control. Undoing with z
  // and the plain wheel stay with the browser.
  expect(await heardOnPage.jsonValue()).toEqual([
    ...["F5 true", "wheel false"],
    ...["Control false", "wheel true", "r true", "p true", "f true", "z false", "0 false", "Delete false"],
    ...["Shift false", "C true", "Delete true", "ArrowLeft false", "Z false", "+ false"],
  ]);
  expect(await page.browser().pages()).toHaveLength(1);
  // The title is the one given to openWindow, neither that of the HTML nor the one set by the
  // script.
  expect(await page.title()).toBe("ゼルコーラ");
});

test("the browser writes down nothing that is typed", async () => {
  await page.type("#memo", "typed-by-the-user");
  // With each place in its history, a browser remembers what stood in the fields.
  await page.evaluate(() => {
    location.hash = "memo";
  });
  // The browser must have ended before its files are searched, so that what it writes on closing
  // is found too.
  await opened.close();
  const profile = join(folder, "data");
  const files = readdirSync(profile, { recursive: true, withFileTypes: true }).filter((entry) => entry.isFile());
  // Latin-1 turns each byte into one character, so binary files can be searched as well. Without
  // the zero bytes, text stored with two bytes per letter is also found.
  const holdsTyped = ({ parentPath, name }: Dirent) =>
    readFileSync(join(parentPath, name)).toString("latin1").replaceAll("\0", "").includes("typed-by-the-user");
  expect(files.filter(holdsTyped).map(({ name }) => name)).toEqual([]);
});

test("the edit menu works on the field that has the focus", async () => {
  const nameShown = () => page.$eval("#name", (field) => (field as HTMLInputElement).value);
  await page.type("#name", "山田 太郎");
  // Three clicks select the whole text, space included; the entry chosen from the menu then
  // empties the field.
  await page.click("#name", { count: 3 });
  await page.click("#name", { button: "right" });
  await page.locator("[popover]").wait();
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await eventually(async () => expect(await nameShown()).toBe(""));

  await page.click("#name", { button: "right" });
  await page.locator("[popover]").wait();
  await page.keyboard.press("ArrowDown");
  await page.keyboard.press("Enter");
  await eventually(async () => expect(await nameShown()).toBe("山田 太郎"));
  expect(await page.$$("[popover]")).toHaveLength(0);
});

test("a close request is heard, also from a page that hangs, and closes nothing", async () => {
  const first = new Promise<void>((resolve) => opened.on("closeRequest", resolve));
  // With runBeforeUnload the page is only asked to close. The listener was added before, so the
  // request cannot be missed.
  await page.close({ runBeforeUnload: true });
  await first;

  const second = vi.fn();
  opened.on("closeRequest", second);
  // Not awaited, since the loop never ends; the call fails when the window is closed, and that
  // error is swallowed.
  void page
    .evaluate(() => {
      for (;;);
    })
    .catch(() => {});
  await eventually(async () => {
    // The browser overlooks a request as long as it deals with the one before.
    await page.close({ runBeforeUnload: true });
    expect(second).toHaveBeenCalled();
  });
  // A placement is known only while the window is open, so this shows that both requests left it
  // open.
  expect(opened.placement()).toBeDefined();

  await opened.close();
  expect(opened.placement()).toBeUndefined();
  expect(await opened.hasFocus()).toBe(false);
});
