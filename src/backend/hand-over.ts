import { statSync } from "node:fs";
import { resolve } from "node:path";
import { extensionOf, LEGACY_PROJECT_EXTENSION, PROJECT_EXTENSION } from "./files/names";
import type { ProgramWindow } from "./platform/platform";

/** Knows which project file the page has open, and which one waits to be opened. */
export interface HandOver {
  /** The absolute path of the file that the page has open; empty for none. */
  currentProjectPath(): string;
  /** Says that a file was read or saved in this run, so that the page may name it as the open project. */
  rememberProjectFile(filePath: string): void;
  /** The empty text means that no project is open. */
  setCurrentProjectPath(filePath: string): void;
  /** Gives the path to the page, or keeps it until the page asks or listens. A later path replaces one that still waits. */
  sendProjectOpenPath(filePath: string): void;
  /** The path that waits, once. */
  takeWaitingPath(): string;
  /** Says whether the page listens for paths now. */
  pageListens(listens: boolean): void;
}

export function createHandOver(tellPage: ProgramWindow["notify"]): HandOver {
  const knownFiles = new Set<string>();
  let current = "";
  let waiting = "";
  let listening = false;

  const takeWaitingPath = () => {
    const filePath = waiting;
    waiting = "";
    return filePath;
  };
  const deliver = () => {
    if (listening && waiting !== "") tellPage("fileBridge.onOpenProjectPath", takeWaitingPath());
  };

  return {
    currentProjectPath: () => current,
    rememberProjectFile(filePath) {
      knownFiles.add(resolve(filePath));
    },
    setCurrentProjectPath(filePath) {
      if (filePath !== "" && !knownFiles.has(resolve(filePath))) {
        throw new Error("このファイルは、まだ読み込みも保存もされていません。");
      }
      current = filePath === "" ? "" : resolve(filePath);
    },
    sendProjectOpenPath(filePath) {
      if (filePath === "") return;
      waiting = filePath;
      deliver();
    },
    takeWaitingPath,
    pageListens(listens) {
      listening = listens;
      deliver();
    },
  };
}

export function isSupportedProjectPath(filePath: string): boolean {
  return [PROJECT_EXTENSION, LEGACY_PROJECT_EXTENSION].includes(extensionOf(filePath));
}

/** The first project file that a command line names, as an absolute path; empty for none. `folder` is where that command was given. */
export function extractProjectPath(commandLine: readonly string[], folder: string): string {
  for (const argument of commandLine) {
    const filePath = argument.replace(/^"/, "").replace(/"$/, "");
    if (isSupportedProjectPath(filePath) && isFile(resolve(folder, filePath))) return resolve(folder, filePath);
  }
  return "";
}

function isFile(filePath: string): boolean {
  try {
    return statSync(filePath).isFile();
  } catch {
    return false;
  }
}
