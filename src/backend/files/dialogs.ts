import { existsSync } from "node:fs";
import { resolve } from "node:path";
import type { BackEnd } from "../bridge";
import { restoreFocusAfterNativeDialog } from "../focus";
import type { FileDialog, FolderDialog, ProgramWindow } from "../platform/platform";

type DialogOwner = Pick<BackEnd, "platform" | "mainWindow">;

/** The reply to a request whose dialog the user closed without choosing. */
export const canceled = { ok: false, canceled: true } as const;

/**
 * These dialogs give an absolute path, or the empty text when the user cancelled. Afterwards the user can go on typing; a
 * file to open need not wait for that.
 */
export async function showOpenDialog({ platform, mainWindow }: DialogOwner, dialog: FileDialog): Promise<string> {
  const window = await mainWindow;
  return window.chooseOpenFile(dialog).finally(() => void restoreFocusAfterNativeDialog(window, platform.clock));
}

export function showFolderDialog(owner: DialogOwner, dialog: FolderDialog): Promise<string> {
  return askUser(owner, (window) => window.chooseFolder(dialog));
}

/**
 * Asks where to save. `complete` gives the chosen path its extension. Undefined: nothing may be written, because the user
 * cancelled, or keeps the file that has the completed name.
 */
export async function chooseSavePath(
  owner: DialogOwner,
  dialog: FileDialog,
  complete: (chosenPath: string) => string,
): Promise<{ chosenPath: string; filePath: string } | undefined> {
  const chosenPath = await askUser(owner, (window) => window.chooseSaveFile(dialog));
  if (chosenPath === "") return undefined;
  const filePath = complete(chosenPath);
  const mayWrite = await confirmOverwriteAfterExtensionChange(owner, chosenPath, filePath);
  return mayWrite ? { chosenPath, filePath } : undefined;
}

/** The save dialog has asked about the path that it gave, not about a completed one. */
async function confirmOverwriteAfterExtensionChange(
  owner: DialogOwner,
  chosenPath: string,
  filePath: string,
): Promise<boolean> {
  if (resolve(chosenPath) === resolve(filePath) || !existsSync(filePath)) return true;
  return askUser(owner, (window) =>
    window.confirm({
      title: "上書きの確認",
      message: [
        "同じ名前のファイルが既にあります。上書きしますか？",
        filePath,
        "入力されたファイル名の拡張子を、このアプリの形式に合わせて変更しました。",
      ].join("\n\n"),
      confirm: "上書きする",
      cancel: "キャンセル",
    }),
  );
}

async function askUser<Answer>(
  { platform, mainWindow }: DialogOwner,
  ask: (window: ProgramWindow) => Promise<Answer>,
): Promise<Answer> {
  const window = await mainWindow;
  try {
    return await ask(window);
  } finally {
    await restoreFocusAfterNativeDialog(window, platform.clock);
  }
}
