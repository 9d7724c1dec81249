/*
 * Answers the page's requests to save, open and read projects and to get or choose their folder. A
 * save goes from the text check through the proposed name and the dialog to the write, and only
 * then are the file and its folder remembered. Both ways of reading end in `readProject`, which
 * registers the file but leaves the folder alone. The shared state lies in `projects`, which knows
 * the open project and the files seen, and in `folder`, which keeps the preferred folder.
 */
import { readFile } from "node:fs/promises";
import { dirname, join, resolve } from "node:path";
import type { BackEnd } from "../bridge";
import { isSupportedProjectPath } from "../hand-over";
import { atomicWriteFile } from "./atomic";
import { canceled, chooseSavePath, showFolderDialog, showOpenDialog } from "./dialogs";
import {
  extensionOf,
  forceProjectExtension,
  LEGACY_PROJECT_EXTENSION,
  PROJECT_DATA_FILTERS,
  proposedProjectName,
  withoutBom,
} from "./names";
import type { ProjectFolder } from "./user-settings";

/** Saves and opens the user's projects. Which of them is the open one, the page says. */
export function serveProjectFiles(backEnd: BackEnd, folder: ProjectFolder): void {
  const { projects, handle } = backEnd;

  /** The page may still refuse the text: until the file is the open project, its folder is not remembered. */
  const readProject = async (filePath: string) => {
    const text = withoutBom(await readFile(filePath, "utf8"));
    // Comes after the read, so a file that could not be read is not registered.
    projects.rememberProjectFile(filePath);
    return { ok: true, filePath, folderPath: dirname(filePath), text } as const;
  };

  handle("fileBridge.saveProjectFile", async ({ defaultFileName, text }) => {
    // Stands before the dialog, so that blank text can neither replace a good project nor make the
    // user choose a file for nothing.
    if (!text?.trim()) throw new Error("保存するデータが空です。");
    const proposedName = proposedProjectName(projects.currentProjectPath(), defaultFileName);
    const choice = await chooseSavePath(
      backEnd,
      {
        title: "ゼルコーラ専用ファイルを保存",
        path: join(await folder.getPreferredProjectFolder(), proposedName),
        filters: [{ name: "ゼルコーラQ4専用ファイル", extensions: ["zelkora"] }],
      },
      forceProjectExtension,
    );
    if (choice === undefined) return canceled;
    const { chosenPath, filePath } = choice;
    // If the write fails, the handler ends here and neither the file nor its folder is remembered.
    await atomicWriteFile(filePath, text);
    projects.rememberProjectFile(filePath);
    // `folderPath` is the folder preferred from now on, which can differ from that of the file.
    // The conversion is judged by `chosenPath`, because `filePath` has the project extension by
    // now.
    return {
      ok: true,
      filePath,
      folderPath: await folder.rememberProjectFolderForFile(filePath),
      convertedFromLegacy: extensionOf(chosenPath) === LEGACY_PROJECT_EXTENSION,
    };
  });

  handle("fileBridge.openProjectFile", async () => {
    const filePath = await showOpenDialog(backEnd, {
      title: "ゼルコーラを開く",
      path: await folder.getPreferredProjectFolder(),
      filters: PROJECT_DATA_FILTERS,
    });
    return filePath === "" ? canceled : readProject(filePath);
  });

  handle("fileBridge.readProjectPath", async ({ filePath }) => {
    if (!isSupportedProjectPath(filePath)) throw new Error("対応していないファイル形式です。");
    // Made absolute first, so that the registered path and the folder in the reply do not depend
    // on the working directory.
    return readProject(resolve(filePath));
  });

  handle("fileBridge.getProjectFolder", async () => ({
    ok: true,
    folderPath: await folder.getPreferredProjectFolder(),
  }));

  handle("fileBridge.chooseProjectFolder", async () => {
    const folderPath = await folder.getPreferredProjectFolder();
    const chosenPath = await showFolderDialog(backEnd, {
      title: "ファイルの保存先フォルダを選択",
      buttonText: "このフォルダを使用",
      path: folderPath,
    });
    // The page gets the unchanged folder even after a cancel and can go on showing it.
    if (chosenPath === "") return { ...canceled, folderPath };
    return { ok: true, folderPath: await folder.setPreferredProjectFolder(chosenPath) };
  });
}
