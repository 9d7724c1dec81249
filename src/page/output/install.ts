/*
 * Ties the print preview and the Word output to the commands that open their dialogs.
 */
import { command } from "../base/commands";
import { openPrintPreview } from "./preview/dialog";
import { openWordOutputChoiceModal } from "./word/export";

export function installOutput(): void {
  command("openPrintPreview", openPrintPreview);
  command("exportWordBtn", openWordOutputChoiceModal);
}
