import { stat } from "node:fs/promises";
import { dirname, join, resolve } from "node:path";
import type { Folders, Platform } from "../platform/platform";
import { atomicWriteFile, readJsonFileSafe } from "./atomic";

const USER_SETTINGS_FILE_NAME = "zelkora-q4-user-settings.json";

/** What Windows and its programs keep for one user. Before it, a path may have the user's name in its short form. */
const LOCAL_DATA = /\\AppData\\Local\\/i;

/** Where the dialogs for projects and output files open. Every function gives the folder that is in force afterwards. */
export interface ProjectFolder {
  /** The remembered folder. Documents take its place for good when it is gone. */
  getPreferredProjectFolder(): Promise<string>;
  /** Rejects with a text for the user when there is no such folder, or it cannot be remembered. */
  setPreferredProjectFolder(folderPath: string): Promise<string>;
  /**
   * Takes the folder of a project that was just opened or saved, by its absolute path. A file out of a mail or an archive
   * lies where Windows soon deletes it: that folder is not taken. Never rejects.
   */
  rememberProjectFolderForFile(filePath: string): Promise<string>;
}

type Settings = Readonly<Record<string, unknown>>;

export function createProjectFolder({ folders, clock }: Pick<Platform, "folders" | "clock">): ProjectFolder {
  const settingsPath = join(folders.userData, USER_SETTINGS_FILE_NAME);
  let settings: Promise<Settings> | undefined;

  const loadUserSettings = () => {
    settings ??= readJsonFileSafe(settingsPath);
    return settings;
  };
  const saveUserSettings = async (changes: Settings) => {
    const updatedAt = new Date(clock.now()).toISOString();
    const changed = { ...(await loadUserSettings()), ...changes, version: 1, updatedAt };
    await atomicWriteFile(settingsPath, JSON.stringify(changed, null, 2), { isRepeated: true });
    settings = Promise.resolve(changed);
  };

  const getPreferredProjectFolder = async () => {
    const remembered = await existingDirectoryPath((await loadUserSettings()).projectFolder);
    if (remembered !== "") return remembered;
    const projectFolder = await defaultProjectFolderPath(folders);
    // Without the file, the next call finds the same folder.
    await saveUserSettings({ projectFolder }).catch(() => {});
    return projectFolder;
  };

  return {
    getPreferredProjectFolder,
    async setPreferredProjectFolder(folderPath) {
      const projectFolder = await existingDirectoryPath(folderPath);
      if (projectFolder === "") throw new Error("指定したフォルダを確認できません。");
      await saveUserSettings({ projectFolder });
      return projectFolder;
    },
    async rememberProjectFolderForFile(filePath) {
      const projectFolder = LOCAL_DATA.test(filePath) ? "" : await existingDirectoryPath(dirname(filePath));
      if (projectFolder === "") return getPreferredProjectFolder();
      if (projectFolder !== (await loadUserSettings()).projectFolder) {
        await saveUserSettings({ projectFolder }).catch(() => {});
      }
      return projectFolder;
    },
  };
}

async function defaultProjectFolderPath({ documents, home }: Folders): Promise<string> {
  return (await existingDirectoryPath(documents)) || (await existingDirectoryPath(home)) || process.cwd();
}

/** The absolute path of a folder that exists, otherwise the empty text. */
async function existingDirectoryPath(value: unknown): Promise<string> {
  if (typeof value !== "string" || value.trim() === "") return "";
  const path = resolve(value.trim());
  const isDirectory = await stat(path).then(
    (found) => found.isDirectory(),
    () => false,
  );
  return isDirectory ? path : "";
}
