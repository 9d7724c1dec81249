import { showAlert } from "../base/messages";
import { triggerDownload } from "../base/save-bytes";
import { performProtectedAutoSave } from "./autosave";
import { refreshProjectFolderPath } from "./project-folder";
import { setProjectPath } from "./session";

export interface SaveOptions {
  /** The text is the open project, and the file becomes its file. */
  readonly projectFile?: boolean;
  /** Opens the saved file with its program. */
  readonly openAfterSave?: boolean;
}

interface OpenedFile {
  readonly text: string;
  readonly filePath: string;
}

/** Says that there is no back end to ask for a file: the page needs a file chooser of its own. */
export const OPEN_JSON_BROWSER_FALLBACK = Symbol("no back end");

/** Lets the user save a text: false for a cancel, an error with a text for the user for a failure. Without a back end it is a download. */
export async function saveTextFileSmart(
  text: string,
  fileName: string,
  mimeType = "application/json",
  { projectFile = false, openAfterSave = false }: SaveOptions = {},
): Promise<boolean> {
  const { saveProjectFile, saveTextFile } = window.fileBridge ?? {};
  if (saveProjectFile === undefined || saveTextFile === undefined) {
    triggerDownload(new Blob([text], { type: mimeType }), fileName);
    return true;
  }
  if (projectFile) {
    const reply = await saveProjectFile({ text, defaultFileName: fileName });
    if (reply.canceled) return false;
    if (!reply.ok) throw new Error(reply.error || "保存に失敗しました。");
    await afterProjectSave(reply);
    return true;
  }
  const reply = await saveTextFile({ text, defaultFileName: fileName, openAfterSave });
  if (reply.canceled) return false;
  if (!reply.ok) throw new Error(reply.error || "保存に失敗しました。");
  if (openAfterSave && reply.openError !== "") {
    await showAlert(`保存しましたが、自動で開けませんでした。\n${reply.filePath}\n\n${reply.openError}`);
  }
  return true;
}

/** Lets the user choose a project file: null for a cancel. Nothing of the open project changes by it. */
export async function openJsonTextSmart({
  forImport = false,
} = {}): Promise<OpenedFile | null | typeof OPEN_JSON_BROWSER_FALLBACK> {
  const { openProjectFile, openJsonFile } = window.fileBridge ?? {};
  if (openProjectFile === undefined || openJsonFile === undefined) return OPEN_JSON_BROWSER_FALLBACK;
  const reply = forImport ? await openJsonFile() : await openProjectFile();
  if (reply.canceled) return null;
  if (!reply.ok) throw new Error(reply.error || "読込に失敗しました。");
  return reply;
}

/** For a page without a back end: hears of each file chosen in its file input, also of the same one again. */
export function onFileChosen(input: HTMLInputElement, take: (file: File) => Promise<void>): void {
  input.addEventListener("change", () => {
    const [file] = input.files ?? [];
    input.value = "";
    if (file !== undefined) void take(file);
  });
}

/** The file is written: whatever fails now, it stays saved. */
async function afterProjectSave({ filePath, folderPath }: { filePath: string; folderPath: string }): Promise<void> {
  try {
    await setProjectPath(filePath);
    await refreshProjectFolderPath(folderPath);
    await performProtectedAutoSave("manual-save", true);
  } catch (error) {
    console.error("[project] after saving:", error);
  }
}
