import { refreshAllDateRows } from "./base/date-row";
import { getJapaneseDateSortValue } from "./base/era-dates";
import { showAppAlert, showAppConfirm, showAppModalAlert, showAppModalConfirm, showEditorAlert } from "./base/messages";
import { paperFontSettings } from "./canvas/card-style";
import { cleanUpReferences, deletedReferenceCleanupStatus } from "./canvas/delete-cards";
import {
  deleteCardElements,
  groupCardElements,
  groupedCardElements,
  importedCardElement,
  pinCardElement,
  selectedCardElement,
} from "./canvas/handed-out";
import { finalizePendingImport, hasPendingCards } from "./canvas/pending-group";
import { isCardPinned } from "./canvas/pins";
import { selectCardByLedgerId } from "./canvas/show-card";
import { hideSuccessionFloatWindow, showSuccessionFloatWindow } from "./canvas/succession-windows";
import { setPageCenterGuidesVisible } from "./canvas/surface";
import { collectAppState, restoreAppState } from "./document/project-file";
import { selectCard, selection } from "./document/selection";
import { clearUndo, currentDocument, endUndoStep, performUndo } from "./document/store";
import { handleUndoKey } from "./document/undo-key";
import { savePersonFromButton, summaryRecord } from "./editor/dialog";
import { inputRecoveryLog, recoverEditorInput } from "./editor/input-recovery";
import { lastPersonSave } from "./editor/session";
import { houseHeadRules, specialRelationRules } from "./heirs/old-law/published";
import { canonicalRelationRows, relationSignature, sameRelationValue } from "./persons/canonical";
import { relationshipInspector } from "./persons/inspector";
import { getCommonEstimatedRelationMap } from "./persons/kinship";
import { highestUsedNumber } from "./persons/person-ids";
import { getRelationReadCacheStats, relationsOf } from "./persons/relations";
import {
  isOldLawSpecialRelationLeakedIntoSpouseEntries,
  isOldLawSpecialRelationReservedId,
  isSpouseKosekiOnlyRow,
} from "./persons/rows";
import { refreshProjectFolderPath } from "./project/project-folder";
import { centerGuides, deselectByKey, paletteToMiddle, selectAll } from "./shortcuts";

const houseHeads = houseHeadRules(currentDocument, () => new Set());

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

  __getZoomScale: () => currentDocument().display.zoomScale,
  get __zelkoraPaperFontSettings() {
    return paperFontSettings();
  },
  __isCardPinned: isCardPinned,
  __setCardPinned: pinCardElement,

  get __selectedCard() {
    return selectedCardElement();
  },
  get __zkLinkedSelectionActive() {
    return selection().linked;
  },
  __getSelectedCardForPalette: selectedCardElement,
  __getGroupedCardsForPalette: groupedCardElements,
  __selectCardByLedgerId: selectCardByLedgerId,
  __clearSelectedCard() {
    selectCard("");
    return true;
  },
  __setGroupedCardsForPalette: groupCardElements,
  __clearGroupedCardsForPalette: () => groupCardElements([]),
  __clearCanvasSelectionForEscape: deselectByKey,

  __zkImportPersonFromIndex: importedCardElement,
  __deletePersonCardsForPalette: deleteCardElements,
  __zkCleanupMissingPersonReferences: cleanUpReferences,
  get __zkDeletedReferenceCleanupStatus() {
    return deletedReferenceCleanupStatus();
  },
  __showSuccessionFloatWindow: showSuccessionFloatWindow,
  __hideSuccessionFloatWindow: hideSuccessionFloatWindow,

  __zkHasPendingImportedCards: hasPendingCards,
  __zkFinalizeImportedPendingCards: finalizePendingImport,

  __zelkoraRelationshipInspector: relationshipInspector(
    () => currentDocument().cards,
    () => new Date().toISOString(),
  ),
  __zelkoraStage2E: {
    getCommonEstimatedRelationMap() {
      const relations = relationsOf(currentDocument());
      return getCommonEstimatedRelationMap(relations, getJapaneseDateSortValue(relations.decedent?.data.death));
    },
  },
  zkComputeMaxUsedLedgerNumber: () => highestUsedNumber(currentDocument()),
  __zkCanonicalRelationRowsV4: canonicalRelationRows,
  __zkRelationSignatureV4: relationSignature,
  __zkSameRelationValueV4: sameRelationValue,
  __zkIsOldLawSpecialRelationReservedId: isOldLawSpecialRelationReservedId,
  __zkIsOldLawSpecialRelationLeak: isOldLawSpecialRelationLeakedIntoSpouseEntries,
  __zkIsSpouseKosekiOnlyRow: isSpouseKosekiOnlyRow,
  __zkGetRelationReadCacheStats: getRelationReadCacheStats,

  refreshAllDateRows,
  __savePersonFromButton: savePersonFromButton,
  __zelkoraRecoverEditorInput: recoverEditorInput,
  __zelkoraInputRecoveryLog: inputRecoveryLog,
  get __zelkoraStage2BRelationSummaryStatus() {
    return summaryRecord.read().status;
  },
  get __zelkoraStage2BRelationSummaryTally() {
    return summaryRecord.read().tally;
  },
  get __zkStage4A5SaveTransactionStatus() {
    return lastPersonSave().transaction;
  },
  __zkStage3A2EnsureStatus: () => lastPersonSave().parentChild,
  __zkStage3A3EnsureStatus: () => lastPersonSave().adoption,
  __zkStage3A4EnsureStatus: () => lastPersonSave().spouse,
  __zkStage3AEnsureStatus: () => lastPersonSave().comparison,

  __zkGetKatokuTransferEventInfo: houseHeads.getKatokuTransferEventInfo,
  __zkHasLifetimeKatokuTransferBeforeDeath: houseHeads.hasLifetimeKatokuTransferBeforeDeath,
  __zkGetKatokuSuccessionAssessment: houseHeads.getKatokuSuccessionAssessment,
  __zkOldLawSelectionTargetsDecedent: houseHeads.oldLawSelectionTargetsDecedent,
  __oldLawSpecialRelations: specialRelationRules(currentDocument),

  __handlePageCenterGuideGlobalKeydown: centerGuides.press,
  __handlePageCenterGuideGlobalKeyup: centerGuides.release,
  __handlePaletteShortcutGlobalKeydown: paletteToMiddle.press,
  __handlePaletteShortcutGlobalKeyup: paletteToMiddle.release,
  __handleSelectAllCardsGlobalKeydown: selectAll.press,
  __handleSelectAllCardsGlobalKeyup: selectAll.release,
  __setPageCenterGuidesVisible: setPageCenterGuidesVisible,

  __zkRefreshProjectFolderPath: refreshProjectFolderPath,
};

export function publishNames(): void {
  Object.defineProperties(window, Object.getOwnPropertyDescriptors(publicNames));
}
