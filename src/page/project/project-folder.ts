import { byId } from "../base/elements";
import { showAlert } from "../base/messages";
import { whileDisabled } from "../base/while-disabled";

/** Shows where the dialogs for files open, and lets the user change it. */
export function installProjectFolder(): void {
  refreshProjectFolderPath().catch((error: Error) => {
    const path = byId("projectFolderPath");
    path.textContent = "確認できません";
    path.title = error.message;
  });

  const choose = window.fileBridge?.chooseProjectFolder;
  if (choose === undefined) return;
  const button = byId("changeProjectFolderBtn", HTMLButtonElement);
  button.disabled = false;
  button.addEventListener("click", async () => {
    const reply = await whileDisabled(button, choose);
    if (reply.ok) showFolder(reply.folderPath);
    else if (!reply.canceled) await showAlert(`保存先フォルダの変更に失敗しました。\n${reply.error}`);
  });
}

/** Shows the folder that a reply named, or asks the back end. Gives the folder shown; without a back end none is shown. */
export async function refreshProjectFolderPath(knownFolderPath?: string): Promise<string> {
  const known = knownFolderPath?.trim();
  if (known) return showFolder(known);

  const ask = window.fileBridge?.getProjectFolder;
  byId("projectFolderControl").hidden = ask === undefined;
  if (ask === undefined) return "";
  const reply = await ask();
  if (!reply.ok) throw new Error(reply.error);
  return showFolder(reply.folderPath);
}

function showFolder(folderPath: string): string {
  const title = folderPath || "Windowsのドキュメントフォルダ";
  const path = byId("projectFolderPath");
  path.textContent = folderPath || "ドキュメント";
  path.title = title;
  byId("projectFolderControl").title = `読込・保存の開始フォルダ：${title}`;
  return folderPath;
}
