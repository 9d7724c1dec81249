import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { BackEnd } from "../bridge";
import { delay } from "../delay";
import type { FileFilter, Platform } from "../platform/platform";
import { atomicWriteFile } from "./atomic";
import { canceled, chooseSavePath, showOpenDialog } from "./dialogs";
import {
  ensureExtension,
  PROJECT_DATA_FILTERS,
  sanitizeFileName,
  saveFiltersFor,
  withBomWhenNeeded,
  withoutBom,
} from "./names";
import type { ProjectFolder } from "./user-settings";

interface Output {
  readonly title: string;
  readonly defaultFileName: string;
  readonly filters: readonly FileFilter[];
  readonly openAfterSave: boolean;
  /** Made only when the user has chosen a file. */
  content(filePath: string): string | Uint8Array | Promise<Uint8Array>;
}

/** Files that the user hands on, and files that are read for their content. Neither changes the project or its folder. */
export function serveOutputFiles(backEnd: BackEnd, folder: ProjectFolder): void {
  const { handle } = backEnd;
  const saveNamed = (defaultFileName: string, openAfterSave: boolean | undefined, content: Output["content"]) =>
    saveOutput(backEnd, folder, {
      title: "名前を付けて保存",
      defaultFileName,
      filters: saveFiltersFor(defaultFileName),
      openAfterSave: openAfterSave === true,
      content,
    });

  handle("fileBridge.saveTextFile", ({ defaultFileName, text = "", openAfterSave }) =>
    saveNamed(sanitizeFileName(defaultFileName, "ゼルコーラQ4.txt"), openAfterSave, (filePath) =>
      withBomWhenNeeded(text, filePath),
    ),
  );
  handle("fileBridge.saveBinaryFile", ({ defaultFileName, base64 = "", openAfterSave }) =>
    saveNamed(sanitizeFileName(defaultFileName, "export.csv"), openAfterSave, () => Buffer.from(base64, "base64")),
  );

  handle("fileBridge.openJsonFile", async () => {
    const filePath = await showOpenDialog(backEnd, {
      title: "保存データを開く",
      path: await folder.getPreferredProjectFolder(),
      filters: PROJECT_DATA_FILTERS,
    });
    return filePath === "" ? canceled : { ok: true, filePath, text: withoutBom(await readFile(filePath, "utf8")) };
  });
}

/** Asks for the file, writes it, and opens it with its program if that is wanted. */
export async function saveOutput(
  backEnd: BackEnd,
  folder: ProjectFolder,
  { title, defaultFileName, filters, openAfterSave, content }: Output,
) {
  const path = join(await folder.getPreferredProjectFolder(), defaultFileName);
  const choice = await chooseSavePath(backEnd, { title, path, filters }, (chosenPath) =>
    ensureExtension(chosenPath, defaultFileName),
  );
  if (choice === undefined) return canceled;
  const { filePath } = choice;
  // A file that cannot be replaced, because Excel has it open, leaves no copy with the client's data beside it.
  await atomicWriteFile(filePath, await content(filePath), { isRepeated: true });
  return {
    ok: true,
    filePath,
    openError: openAfterSave ? await openSavedFile(backEnd.platform, filePath) : "",
  } as const;
}

/** Gives the system's error, or the empty text. */
async function openSavedFile(platform: Platform, filePath: string): Promise<string> {
  await delay(platform.clock, 120);
  return platform.openPath(filePath);
}
