import type { Page } from "puppeteer-core";
import { createPlatform, thisSystem } from "./desktop";
import type { Platform } from "./platform";
import type { System } from "./system";

/** The real desktop for tests: its window is on no screen, and nobody sees its dialogs. */
export interface HeadlessPlatform extends Platform {
  /** What was asked of the system, in order: the name of the function, then what it was given. */
  readonly asked: readonly (readonly unknown[])[];
  /** What the next dialogs give. Without an answer the user cancels. */
  readonly answers: string[];
  /** The page in the window that was opened last. */
  page(): Page;
}

export function createHeadlessPlatform(userData: string): HeadlessPlatform {
  const asked: unknown[][] = [];
  const answers: string[] = [];
  let openedPage: Page | undefined;

  const system: System = {
    ...thisSystem,
    async openPath(path) {
      asked.push(["openPath", path]);
      return "";
    },
    async showInFolder(filePath) {
      asked.push(["showInFolder", filePath]);
      return "";
    },
    async showDialog({ kind, dialog }) {
      asked.push([{ save: "chooseSaveFile", open: "chooseOpenFile", folder: "chooseFolder" }[kind], dialog]);
      return answers.shift() ?? "";
    },
  };
  const platform = createPlatform({
    system,
    userData,
    headless: true,
    onPage(page) {
      openedPage = page;
    },
  });

  return Object.assign(platform, {
    asked,
    answers,
    page() {
      if (openedPage === undefined) throw new Error("No window was opened.");
      return openedPage;
    },
  });
}
