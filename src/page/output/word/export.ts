/*
 * Runs the Word export from the pending import to the saved file. Lines are prepared before the
 * user is asked for the line mode, and an undefined result from either step ends the export
 * without a message. Errors after that are logged and shown.
 */
import { errorText } from "#shared/errors";
import { getSafeTimestamp } from "#shared/timestamp";
import { showAlert } from "../../base/messages";
import { finalizePendingImport } from "../../canvas/pending-group";
import { currentDocument } from "../../document/store";
import { prepareLinesForOutput } from "../../lines/lightweight";
import { saveTextFileSmart } from "../../project/files";
import { pictureChart } from "../chart-picture";
import { askLineMode } from "./choice";
import { wordDocument, wordImages } from "./document";
import { packWithImages } from "./mhtml";

/** Saves the chart as a Word document, with its lines drawn as the user wants them, and opens it. */
export async function openWordOutputChoiceModal(): Promise<void> {
  finalizePendingImport();
  const lines = await prepareLinesForOutput();
  if (lines === undefined) return;
  const mode = await askLineMode();
  if (mode === undefined) return;
  try {
    const picture = pictureChart(lines);
    // Taken from the same picture as the text below, so that the content IDs in both agree.
    const images = wordImages(picture);
    const html = wordDocument(picture, images, currentDocument().display, mode);
    const now = new Date();
    // Without pictures the plain HTML is saved; the package is needed just to carry image parts.
    const text = images.length === 0 ? html : packWithImages(html, images, now);
    const fileName = `相続関係図_Word出力_${getSafeTimestamp(now)}.doc`;
    await saveTextFileSmart(text, fileName, "application/msword", { openAfterSave: true });
  } catch (error) {
    console.error("[word] export failed:", error);
    void showAlert(`保存に失敗しました。\n${errorText(error)}`);
  }
}
