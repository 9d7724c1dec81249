/*
 * Turns sheets into one HTML text, has the desktop bridge save it and tells the outcome in an
 * alert. A refused save and a thrown error end in the same failure text.
 */
import type { Requests } from "#shared/bridge";
import { errorText } from "#shared/errors";
import { showAlert } from "../../base/messages";
import { printDocument } from "./print-document";

/** Has sheets saved as a PDF file and opened. The user hears here how it went; a cancel says nothing. */
export async function exportPdf(sheets: readonly Element[]): Promise<void> {
  if (sheets.length === 0) {
    void showAlert("PDF化するプレビューがありません。");
    return;
  }
  const save = window.pdfBridge?.exportPreviewPdf;
  if (save === undefined) {
    void showAlert("この機能は exe 版で使用してください。");
    return;
  }
  try {
    const reply = await save({ html: printDocument(sheets), defaultFileName: "相続関係図.pdf" });
    if (!reply.canceled) void showAlert(outcome(reply));
  } catch (error) {
    void showAlert(failure(errorText(error)));
  }
  // Runs after a save, a cancel or a failure alike, without waiting for the alert.
  void window.windowBridge?.refocusMain?.();
}

type Reply = Requests["pdfBridge.exportPreviewPdf"]["reply"];

function outcome(reply: Exclude<Reply, { canceled: true }>): string {
  if (!reply.ok) return failure(reply.error);
  if (reply.openError === "") return `PDFを作成しました。\n${reply.filePath}`;
  return `PDFは作成しました。\n保存先: ${reply.filePath}\n\nただし自動で開けませんでした。`;
}

function failure(reason: string): string {
  console.error("[pdf] export failed:", reason);
  // An empty reason falls back to the general sentence, so the second line is never blank.
  return `${FAILED}\n${reason || FAILED}`;
}

const FAILED = "PDF作成に失敗しました。";
