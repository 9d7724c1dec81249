import type { Browser, CDPSession, Page } from "puppeteer-core";
import { type NoticeName, operations } from "#shared/bridge";
import { errorText } from "#shared/errors";
import { launchBrowser, openOnly } from "./browser";
import { showContextMenus } from "./page-menu";
import { addCloseGuard, guardPage, type PageMessage, publishBridge, type RequestAnswer } from "./page-script";
import { trackPlacement } from "./placement";
import type { ProgramWindow, Question, WindowEvent, WindowOptions } from "./platform";
import type { DialogRequest, System } from "./system";

const CLOSE_LIMIT_MS = 5000;

export interface WindowSurroundings {
  readonly system: System;
  readonly headless: boolean;
  /** The folder of the browser's lasting profile. */
  readonly profile: string;
  /** Gets the page before it loads. */
  onPage?(page: Page): void;
}

/** Opens the program's window: one page, alone in a window of the computer's browser. */
export async function openWindow(options: WindowOptions, surroundings: WindowSurroundings): Promise<ProgramWindow> {
  const browser = await launchBrowser({
    headless: surroundings.headless,
    profile: surroundings.profile,
    args: windowArguments(options),
  });
  try {
    return await showPage(browser, options, surroundings);
  } catch (error) {
    await browser.close();
    throw error;
  }
}

function windowArguments({ title, backgroundColor, size, position }: WindowOptions): string[] {
  const text = title.replace(/[&<]/g, (letter) => `&#${letter.charCodeAt(0)};`);
  const firstFrame = `<title>${text}</title><body style="background:${backgroundColor}">`;
  return [
    `--app=data:text/html;charset=utf-8,${encodeURIComponent(firstFrame)}`,
    `--window-size=${size.width},${size.height}`,
    ...(position ? [`--window-position=${position.x},${position.y}`] : []),
  ];
}

async function showPage(
  browser: Browser,
  options: WindowOptions,
  { system, headless, onPage }: WindowSurroundings,
): Promise<ProgramWindow> {
  const page = await onlyPage(browser);
  const session = await page.createCDPSession();
  const listeners = new Map<WindowEvent, (() => void)[]>();
  const emit = (event: WindowEvent) => {
    for (const listener of listeners.get(event) ?? []) listener();
  };
  const placement = await trackPlacement(session, options, emit);
  const browserProcess = browser.process()?.pid ?? 0;
  const systemWindow = () => (headless ? undefined : system.windowOf(browserProcess));
  let title = options.title;

  /** The page can be reloading or the window closing: whoever asks then gets nothing. */
  const attempt = async <Answer>(ask: () => Answer | Promise<Answer>): Promise<Answer | undefined> => {
    try {
      return placement.now() && (await ask());
    } catch {
      return undefined;
    }
  };
  const writeTitle = () => attempt(() => page.evaluate(setDocumentTitle, title));

  const onFocus = async () => {
    await attempt(placement.look);
    emit("focus");
  };

  browser.once("disconnected", () => {
    placement.stop();
    emit("closed");
  });
  const prepared = new Promise<void>((resolve) => {
    page.on("domcontentloaded", async () => {
      await writeTitle();
      await attempt(() => guardClose(page));
      resolve();
    });
  });
  // The browser asks the user whether to close the window. The program answers before that shows.
  page.on("dialog", async (dialog) => {
    if (dialog.type() !== "beforeunload") return;
    await attempt(() => dialog.dismiss());
    await attempt(placement.look);
    emit("closeRequest");
  });

  await page.exposeFunction(
    "zelkoraDesktop",
    answerPage(options, {
      onFocus,
      edit: (command) => edit(session, command),
    }),
  );
  await page.evaluateOnNewDocument(guardPage);
  await page.evaluateOnNewDocument(publishBridge, operations, options.bridge.operations);
  await page.evaluateOnNewDocument(showContextMenus);
  onPage?.(page);
  await openOnly(page, options.page);
  await prepared;
  await session.send("Page.resetNavigationHistory");

  const pageHasFocus = async () => (await attempt(() => page.evaluate(() => document.hasFocus()))) ?? false;
  const choose = async (request: DialogRequest) => (placement.now() ? system.showDialog(request) : "");

  // The page hears of no focus that it had from the start.
  void pageHasFocus().then((hasFocus) => (hasFocus ? onFocus() : undefined));

  return {
    on: (event, listener) => void listeners.set(event, [...(listeners.get(event) ?? []), listener]),
    placement: placement.now,
    setTitle(text) {
      title = text;
      void writeTitle();
    },
    close: () => closeBrowser(browser),
    notify: (name, ...payload) =>
      void attempt(() => page.evaluate((...notice) => zelkoraDesktop.notify?.(...notice), name, payload)),

    restore: async () => void (await attempt(placement.restore)),
    async focus() {
      await attempt(() => systemWindow()?.focus());
      await attempt(() => page.bringToFront());
    },
    moveToTop: async () => void (await attempt(() => systemWindow()?.moveToTop())),
    focusPage: async () => void (await attempt(() => page.bringToFront())),
    blur: async () => void (await attempt(() => systemWindow()?.blur())),
    hasFocus: async () => (await attempt(() => systemWindow()?.hasFocus())) ?? pageHasFocus(),
    pageHasFocus,
    inputMethod: () => systemWindow()?.inputMethod(),

    chooseSaveFile: (dialog) => choose({ kind: "save", dialog, browserProcess }),
    chooseOpenFile: (dialog) => choose({ kind: "open", dialog, browserProcess }),
    chooseFolder: (dialog) => choose({ kind: "folder", dialog: { ...dialog, filters: [] }, browserProcess }),
    confirm: async (question) => (await attempt(() => page.evaluate(askOnPage, question))) ?? false,
  };
}

/** The window's own page. Any other that comes up is closed. */
async function onlyPage(browser: Browser): Promise<Page> {
  const [first] = await browser.pages();
  if (first === undefined) throw new Error("画面を開けませんでした。");
  // On a slow computer the first frame is still on its way, and would take the place of the page.
  await first.waitForFunction(() => location.href !== "about:blank" && document.readyState === "complete", {
    polling: 10,
  });
  browser.on("targetcreated", async (target) => {
    const other = target.type() === "page" ? await target.page().catch(() => null) : null;
    if (other !== first) await other?.close().catch(() => {}); // It can be gone by itself.
  });
  return first;
}

/** Only a frame in which the user has done something is asked before the window closes; a script run from here counts as that. */
async function guardClose(page: Page): Promise<void> {
  const frame = await page.evaluateHandle(addCloseGuard);
  const inside = await frame.contentFrame();
  await inside.evaluate(() => window.addEventListener("beforeunload", (event) => event.preventDefault()));
}

function answerPage(
  { bridge, contextMenu }: WindowOptions,
  { onFocus, edit }: { onFocus(): Promise<void>; edit(command: string): Promise<void> },
): (message: PageMessage) => Promise<unknown> {
  const heard = new Set<NoticeName>();

  return async (message) => {
    switch (message.kind) {
      case "start":
        for (const name of heard) bridge.listens(name, false);
        return heard.clear();
      case "listens":
        if (message.listening) heard.add(message.name);
        else heard.delete(message.name);
        return bridge.listens(message.name, message.listening);
      case "request":
        return bridge
          .answer(message.name, message.request)
          .then(answerWith, (error): RequestAnswer => ({ error: errorText(error) }));
      case "focus":
        return onFocus();
      case "contextMenu":
        return contextMenu(message.click);
      case "edit":
        return edit(message.command);
    }
  };
}

/** As a text every reply reaches the page. One that cannot be written as a text is told as an error, never lost. */
function answerWith(reply: unknown): RequestAnswer {
  try {
    return { reply: JSON.stringify(reply) };
  } catch (error) {
    return { error: errorText(error) };
  }
}

/** Like the browser's own menu: it needs no permission for the clipboard. */
async function edit(session: CDPSession, command: string): Promise<void> {
  await session.send("Input.dispatchKeyEvent", { type: "rawKeyDown", commands: [command] });
  await session.send("Input.dispatchKeyEvent", { type: "keyUp" });
}

async function closeBrowser(browser: Browser): Promise<void> {
  const kill = setTimeout(() => browser.process()?.kill("SIGKILL"), CLOSE_LIMIT_MS);
  await browser.close();
  clearTimeout(kill);
}

/** Runs in the page, which cannot set its title itself. */
function setDocumentTitle(title: string): void {
  Object.getOwnPropertyDescriptor(Document.prototype, "title")?.set?.call(document, title);
}

/** Runs in the page, which shows the question. */
function askOnPage({ message, title, confirm, cancel }: Question): Promise<boolean> | undefined {
  const page = window as Window & { showAppModalConfirm?(message: string, options: object): Promise<boolean> };
  return page.showAppModalConfirm?.(message, { title, yesLabel: confirm, noLabel: cancel, focusNo: true });
}
