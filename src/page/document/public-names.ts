/*
 * Puts document functions and live readings under one object, mostly as functions to call.
 */
import { collectAppState, restoreAppState } from "./project-file";
import { selection } from "./selection";
import { clearUndo, currentDocument, endUndoStep } from "./store";

export const documentNames = {
  collectAppState,
  restoreAppState,
  __undoPushSnapshot: endUndoStep,
  __clearUndoStackForPalette: clearUndo,

  __getZoomScale: () => currentDocument().display.zoomScale,
  __getSelectedRelationshipKey: () => selection().line,
  // A getter, so each access asks the selection anew; a spread copies one moment's value.
  get __zkLinkedSelectionActive() {
    return selection().linked;
  },
};
