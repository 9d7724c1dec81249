import { uint8ArrayToBase64 } from "./base64";
import { element } from "./elements";
import { showAlert } from "./messages";

export interface BytesToSave {
  readonly fileName: string;
  readonly mimeType: string;
  /** What the console calls the file. */
  readonly label: string;
  /** What the user is told when a step fails for a reason that nobody gave. */
  readonly notSaved: string;
  readonly notOpened: string;
  readonly notDownloaded: string;
}

/**
 * Lets the user save a file and opens it with its program. The user hears of every failure here, so the promise is always
 * fulfilled; a cancel says nothing. Only without a back end it is a download.
 */
export async function saveBytes(bytes: Uint8Array, file: BytesToSave): Promise<void> {
  const save = window.fileBridge?.saveBinaryFile;
  try {
    if (save === undefined) {
      triggerDownload(new Blob([new Uint8Array(bytes)], { type: file.mimeType }), file.fileName);
      return;
    }
    const base64 = uint8ArrayToBase64(bytes);
    const reply = await save({ base64, defaultFileName: file.fileName, openAfterSave: true });
    if (reply.canceled) return;
    if (!reply.ok) void showAlert(reply.error || file.notSaved);
    else if (reply.openError !== "") void showAlert(`${file.notOpened}\n${reply.openError}`);
  } catch (error) {
    console.error(`${file.label}出力エラー`, error);
    void showAlert(save === undefined ? file.notDownloaded : file.notSaved);
  }
}

export function triggerDownload(content: Blob, fileName: string): void {
  const link = element("a", { href: URL.createObjectURL(content), download: fileName });
  document.body.append(link);
  link.click();
  setTimeout(() => {
    URL.revokeObjectURL(link.href);
    link.remove();
  }, 1000);
}
