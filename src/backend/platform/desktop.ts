/*
 * Builds the object through which the rest of the program reaches the desktop. Most of its
 * functions come from one System, which is that of the running platform unless the options give
 * another. The user's data folder is settled first, since the browser profile and the meeting
 * place of launches depend on it. Between calls only the claimed instance is kept: claiming sets
 * it, and the two functions for the end act on it.
 */
import { mkdirSync } from "node:fs";
import { homedir } from "node:os";
import { join } from "node:path";
import type { Page } from "puppeteer-core";
import { version } from "../../../package.json";
import { claimInstance, type Instance } from "./instance";
import { linux } from "./linux";
import type { Platform } from "./platform";
import { printToPdf } from "./print";
import type { System } from "./system";
import { openWindow } from "./window";
import { windows } from "./windows";

export interface DesktopOptions {
  readonly system?: System;
  /** Where the data of this user lie; the same place at every start if missing. */
  readonly userData?: string;
  /** Shows nothing on the screen. */
  readonly headless?: boolean;
  /** Gets the window's page before it loads. */
  onPage?(page: Page): void;
}

export const thisSystem: System = process.platform === "win32" ? windows : linux;

/** The desktop of this computer. */
export function createPlatform(options: DesktopOptions = {}): Platform {
  const system = options.system ?? thisSystem;
  // On Linux, with XDG_CONFIG_HOME unset, this gives ".config/zelkora-q4" in the home folder.
  const userData = options.userData ?? join(system.dataFolder, "zelkora-q4");
  // Claiming the instance writes a secret into this folder, so it must exist by then. The mode
  // counts only for a folder made here; one that already exists keeps its own.
  mkdirSync(userData, { recursive: true, mode: 0o700 });
  let instance: Instance | undefined;

  return {
    isWindows: system.isWindows,
    version,
    folders: {
      userData,
      home: homedir(),
      // Asked at each read, because on Linux the answer comes from running a tool, and creating
      // the platform need not wait for it.
      get documents() {
        return system.documentsFolder();
      },
    },
    clock: {
      now: Date.now,
      after(milliseconds, action) {
        const timer = setTimeout(action, milliseconds);
        return () => clearTimeout(timer);
      },
    },
    protectedStorage: system.protectedStorage,

    async claimInstance(launch, onLaterLaunch) {
      system.allowOthersForward();
      const place = { folder: userData, addressOf: (name: string) => system.instanceAddress(userData, name) };
      instance = await claimInstance(place, launch, onLaterLaunch);
      // False means that another program has taken the launch, and then beginEnd and end have
      // nothing to act on.
      return instance !== undefined;
    },
    openWindow: (windowOptions) =>
      openWindow(windowOptions, {
        system,
        headless: options.headless ?? false,
        profile: join(userData, "Browser"),
        onPage: options.onPage,
      }),
    workAreas: system.workAreas,

    allowOthersForward: system.allowOthersForward,
    openPath: system.openPath,
    showInFolder: system.showInFolder,
    printToPdf,
    userRegistryText: system.userRegistryText,

    beginEnd: () => instance?.beginEnd(),
    async end() {
      await instance?.release();
      instance = undefined;
    },
  };
}
