import { collectAppState, restoreAppState } from "./project-file";
import { selection } from "./selection";
import { clearUndo, currentDocument, endUndoStep, performUndo } from "./store";
import { handleUndoKey } from "./undo-key";

export const documentNames = {
  collectAppState,
  restoreAppState,
  performUndo,
  __undoPushSnapshot: endUndoStep,
  __clearUndoStackForPalette: clearUndo,
  __handleUndoGlobalKeydown: handleUndoKey,

  __getZoomScale: () => currentDocument().display.zoomScale,
  __getSelectedRelationshipKey: () => selection().line,
  get __zkLinkedSelectionActive() {
    return selection().linked;
  },
};
