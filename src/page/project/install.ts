import { command } from "../base/commands";
import { installImport } from "./import";
import { installOpening } from "./open";
import { installProjectFolder } from "./project-folder";
import { showRecoveryScreen } from "./recovery-screen";
import { saveProject } from "./save";
import { installUndoButton, installUndoSteps } from "./undo";

/** 元に戻す, and everything about files. Keeping the project safe begins later, with `initializeDataProtection`. */
export function installProject(): void {
  installUndoButton();
  installUndoSteps();
  installOpening();
  installImport();
  command("saveFileBtn", saveProject);
  command("recoveryBtn", () => showRecoveryScreen(false));
  installProjectFolder();
}
