import { onAutoSaveEnd } from "./autosave";
import { tellFailure } from "./queue";
import { hasUnsavedChanges } from "./session";

/** Who typed so recently is still typing, and would close a message that he did not expect with the next key. */
const TYPING_MS = 2000;

/**
 * Tells the user when changes cannot be kept: once, and again only after a save has succeeded. Of a forced save its caller
 * tells; a close asks nothing.
 */
export function installAutosaveWarning(): void {
  let isTold = false;
  let typedAt = 0;
  window.addEventListener("keydown", () => (typedAt = Date.now()), true);
  onAutoSaveEnd((outcome, forced) => {
    if (outcome.ok) isTold = false;
    if (outcome.ok || isTold || forced || !hasUnsavedChanges()) return;
    // The next attempt follows within a minute.
    if (Math.abs(Date.now() - typedAt) < TYPING_MS) return;
    isTold = true;
    tellFailure("自動保存に失敗しました。「保存」で案件ファイルに保存してください。", outcome.error);
  });
}
