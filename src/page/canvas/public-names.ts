/*
 * Gathers functions from several canvas modules in one object, under the names by which they are
 * handed out. Calls go straight through to those modules, and the object keeps no state of its
 * own. What changes over time is offered through getters, the rest as plain function references.
 */
import { paperFontSettings } from "./card-style";
import { cleanUpReferences, deletedReferenceCleanupStatus } from "./delete-cards";
import {
  deleteCardElements,
  deselectCard,
  groupCardElements,
  groupedCardElements,
  importedCardElement,
  pinCardElement,
  selectedCardElement,
} from "./handed-out";
import { finalizePendingImport, hasPendingCards } from "./pending-group";
import { hideSuccessionFloatWindow, showSuccessionFloatWindow } from "./person-list/succession-windows";
import { isCardPinned } from "./pins";
import { centerGuides, deselectByKey } from "./shortcuts";
import { selectCardByLedgerId } from "./show-card";
import { setPageCenterGuidesVisible } from "./surface";
import { handleUndoKey, undo } from "./undo";

/**
 * The functions are taken off their modules and objects, so a call through this object gives them
 * another `this`. Neither `press` nor `release` may rely on `this` being centerGuides.
 */
export const canvasNames = {
  performUndo: undo,
  __handleUndoGlobalKeydown: handleUndoKey,

  __setPageCenterGuidesVisible: setPageCenterGuidesVisible,
  __handlePageCenterGuideGlobalKeydown: centerGuides.press,
  __handlePageCenterGuideGlobalKeyup: centerGuides.release,

  __getSelectedCardForPalette: selectedCardElement,
  __getGroupedCardsForPalette: groupedCardElements,
  __setGroupedCardsForPalette: groupCardElements,
  __clearGroupedCardsForPalette: () => groupCardElements([]),
  __clearSelectedCard: deselectCard,
  __clearCanvasSelectionForEscape: deselectByKey,
  __selectCardByLedgerId: selectCardByLedgerId,
  __isCardPinned: isCardPinned,
  __setCardPinned: pinCardElement,
  __zkImportPersonFromIndex: importedCardElement,
  __zkHasPendingImportedCards: hasPendingCards,
  __zkFinalizeImportedPendingCards: finalizePendingImport,
  __deletePersonCardsForPalette: deleteCardElements,
  __zkCleanupMissingPersonReferences: cleanUpReferences,
  __showSuccessionFloatWindow: showSuccessionFloatWindow,
  __hideSuccessionFloatWindow: hideSuccessionFloatWindow,

  // A getter asks anew at every read, where a plain property would keep the value from loading
  // time. Copying the object with a spread would lose this.
  get __selectedCard() {
    return selectedCardElement();
  },
  get __zelkoraPaperFontSettings() {
    return paperFontSettings();
  },
  get __zkDeletedReferenceCleanupStatus() {
    return deletedReferenceCleanupStatus();
  },
};
