import { installRelationshipDelete } from "./deletion/delete-relation";
import { showLines } from "./drawing";
import { installLightweightMode } from "./lightweight";
import { followPointerOverLines } from "./press";

interface LineActions {
  /** The lines come back only when no save of the project is running. */
  readonly isAutoSaveRunning: () => boolean;
}

/** The relationship lines, 線削除 and 軽量. */
export function installLines({ isAutoSaveRunning }: LineActions): void {
  showLines();
  followPointerOverLines();
  installRelationshipDelete();
  installLightweightMode(isAutoSaveRunning);
}
