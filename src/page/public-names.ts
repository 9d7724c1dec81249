import { showAppAlert, showAppConfirm, showAppModalAlert, showAppModalConfirm, showEditorAlert } from "./base/messages";
import { setPageCenterGuidesVisible } from "./canvas/surface";
import { collectAppState, restoreAppState } from "./document/project-file";
import { clearUndo, endUndoStep, performUndo } from "./document/store";
import { handleUndoKey } from "./document/undo-key";
import { centerGuides, paletteToMiddle, selectAll } from "./shortcuts";

/** What other programs find on the page's global object. Code of this program imports instead. */
const publicNames = {
  showAppModalAlert,
  showAppModalConfirm,
  showEditorAlert,
  showAppAlert,
  showAppConfirm,

  collectAppState,
  restoreAppState,

  performUndo,
  __undoPushSnapshot: endUndoStep,
  __clearUndoStackForPalette: clearUndo,
  __handleUndoGlobalKeydown: handleUndoKey,

  __handlePageCenterGuideGlobalKeydown: centerGuides.press,
  __handlePageCenterGuideGlobalKeyup: centerGuides.release,
  __handlePaletteShortcutGlobalKeydown: paletteToMiddle.press,
  __handlePaletteShortcutGlobalKeyup: paletteToMiddle.release,
  __handleSelectAllCardsGlobalKeydown: selectAll.press,
  __handleSelectAllCardsGlobalKeyup: selectAll.release,
  __setPageCenterGuidesVisible: setPageCenterGuidesVisible,
};

export function publishNames(): void {
  Object.assign(window, publicNames);
}
