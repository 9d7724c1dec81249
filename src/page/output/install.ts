import { command } from "../base/commands";
import { openPrintPreview } from "./preview/dialog";

/** PDF出力 and Word出力. */
export function installOutput(): void {
  command("openPrintPreview", openPrintPreview);
}
