import { baseNames } from "./base/public-names";
import { canvasNames } from "./canvas/public-names";
import { documentNames } from "./document/public-names";
import { editorNames } from "./editor/public-names";
import { inheritanceNames } from "./inheritance/public-names";
import { lineNames } from "./lines/public-names";
import { personNames } from "./persons/public-names";
import { projectNames } from "./project/public-names";
import { ruleNames } from "./published-rules";
import { paletteToMiddle, selectAll } from "./shortcuts";

const shortcutNames = {
import { refreshAllDateRows } from "./base/date-row";
import {
  beginHeavyOperation,
  endHeavyOperation,
  heavyOperationState,
  isHeavyOperationActive,
} from "./base/heavy-operations";
import { showAppAlert, showAppConfirm, showAppModalAlert, showAppModalConfirm, showEditorAlert } from "./base/messages";
import { paperFontSettings } from "./canvas/card-style";
import { cleanUpReferences, deletedReferenceCleanupStatus } from "./canvas/delete-cards";
import {
  deleteCardElements,
  deselectCard,
  groupCardElements,
  groupedCardElements,
  importedCardElement,
  pinCardElement,
  selectedCardElement,
} from "./canvas/handed-out";
import { finalizePendingImport, hasPendingCards } from "./canvas/pending-group";
import { hideSuccessionFloatWindow, showSuccessionFloatWindow } from "./canvas/person-list/succession-windows";
import { isCardPinned } from "./canvas/pins";
import { selectCardByLedgerId } from "./canvas/show-card";
import { setPageCenterGuidesVisible } from "./canvas/surface";
import { collectAppState, restoreAppState } from "./document/project-file";
import { selection } from "./document/selection";
import { clearUndo, currentDocument, endUndoStep, performUndo } from "./document/store";
import { handleUndoKey } from "./document/undo-key";
import { savePersonFromButton, summaryRecord } from "./editor/dialog/dialog";
import { inputRecoveryLog, recoverEditorInput } from "./editor/dialog/input-recovery";
import { lastPersonSave } from "./editor/session";
import { getStage4A1CanonicalAuditInfo } from "./heirs/audit/signature";
import { kosekiMembers, kosekiValues } from "./koseki/public-names";
import { deleteSelectedRelationship } from "./lines/deletion/delete-relation";
import { isRelationshipHiddenByKey, setRelationshipHiddenByKey } from "./lines/hidden";
import { isLightweightModeActive, toggleLightweightMode } from "./lines/lightweight";
import { operationPerformance } from "./lines/performance-status";
import { canonicalRelationRows, relationSignature, sameRelationValue } from "./persons/canonical";
import { highestUsedNumber } from "./persons/person-ids";
import { getRelationReadCacheStats } from "./persons/relations";
import {
  isOldLawSpecialRelationLeakedIntoSpouseEntries,
  isOldLawSpecialRelationReservedId,
  isSpouseKosekiOnlyRow,
} from "./persons/rows";
import { isAutoSaveRunning } from "./project/autosave";
import { refreshProjectFolderPath } from "./project/project-folder";
import { currentProjectPath, lastLoadStatus } from "./project/session";
import {
  adoptions,
  audits,
  commonModel,
  houseHeads,
  inheritance,
  inspector,
  layoutStatus,
  relationWords,
  specialAdoptions,
  specialRelations,
} from "./published-rules";
import { centerGuides, deselectByKey, paletteToMiddle, selectAll } from "./shortcuts";
import { simulatorNames } from "./simulator/public-names";

/** Puts on the page's global object what other programs look for there. Code of this program imports instead. */
export function publishNames(): void {
  Object.assign(window, members);
  for (const [name, get] of Object.entries(values)) Object.defineProperty(window, name, { get, configurable: true });
}

const members = {
  ...kosekiMembers,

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

  __zkRefreshProjectFolderPath: refreshProjectFolderPath,
  __zkHeavyOperationState: heavyOperationState,
  __zkBeginHeavyOperation: beginHeavyOperation,
  __zkEndHeavyOperation: endHeavyOperation,
  __zkIsHeavyOperationActive: isHeavyOperationActive,
  __zkIsAutoSaveRunning: isAutoSaveRunning,

  __getZoomScale: () => currentDocument().display.zoomScale,
  __setPageCenterGuidesVisible: setPageCenterGuidesVisible,
  __handlePageCenterGuideGlobalKeydown: centerGuides.press,
  __handlePageCenterGuideGlobalKeyup: centerGuides.release,
  __handlePaletteShortcutGlobalKeydown: paletteToMiddle.press,
  __handlePaletteShortcutGlobalKeyup: paletteToMiddle.release,
  __handleSelectAllCardsGlobalKeydown: selectAll.press,
  __handleSelectAllCardsGlobalKeyup: selectAll.release,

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

  __getSelectedRelationshipKey: () => selection().line,
  __setRelationshipHiddenByKey: setRelationshipHiddenByKey,
  __isRelationshipHiddenByKey: isRelationshipHiddenByKey,
  __zkDeleteSelectedRelationshipSafely: deleteSelectedRelationship,
  __zkToggleLightweightMode: toggleLightweightMode,
  __zkIsLightweightModeActive: isLightweightModeActive,
  __zkStage4A4OperationPerformance: operationPerformance(summaryRecord.read),

  refreshAllDateRows,
  __savePersonFromButton: savePersonFromButton,
  __zelkoraRecoverEditorInput: recoverEditorInput,
  __zelkoraInputRecoveryLog: inputRecoveryLog,
  __zkStage3AEnsureStatus: () => lastPersonSave().comparison,
  __zkStage3A2EnsureStatus: () => lastPersonSave().parentChild,
  __zkStage3A3EnsureStatus: () => lastPersonSave().adoption,
  __zkStage3A4EnsureStatus: () => lastPersonSave().spouse,

  zkComputeMaxUsedLedgerNumber: () => highestUsedNumber(currentDocument()),
  __zkCanonicalRelationRowsV4: canonicalRelationRows,
  __zkRelationSignatureV4: relationSignature,
  __zkSameRelationValueV4: sameRelationValue,
  __zkIsOldLawSpecialRelationReservedId: isOldLawSpecialRelationReservedId,
  __zkIsOldLawSpecialRelationLeak: isOldLawSpecialRelationLeakedIntoSpouseEntries,
  __zkIsSpouseKosekiOnlyRow: isSpouseKosekiOnlyRow,
  __zkGetRelationReadCacheStats: getRelationReadCacheStats,
  __zelkoraRelationshipInspector: inspector,
  __zelkoraStage2C: commonModel,
  __zkStage2CEnsureStatus: commonModel.ensureLineStatus,
  __zkStage2DEnsureStatus: layoutStatus,
  __zelkoraStage2E: relationWords,
  __zkStage2EEnsureStatus: relationWords.ensureKinshipStatus,

  __zkGetKatokuTransferEventInfo: houseHeads.getKatokuTransferEventInfo,
  __zkHasLifetimeKatokuTransferBeforeDeath: houseHeads.hasLifetimeKatokuTransferBeforeDeath,
  __zkGetKatokuSuccessionAssessment: houseHeads.getKatokuSuccessionAssessment,
  __zkOldLawSelectionTargetsDecedent: houseHeads.oldLawSelectionTargetsDecedent,
  __oldLawSpecialRelations: specialRelations,
  __zkOldLawAdoptionRelation: adoptions,
  __zelkoraSpecialAdoptionAssessmentApi: specialAdoptions,
  __zelkoraStage2FReadOnlyBridge: inheritance.bridge,
  __zelkoraStage2F1: inheritance.comparison,
  __zkStage3A7RecordAudit: audits.record,
  __zkStage3A8RecordAudit: audits.record,
  __zkStage3A7GetAuditHistory: inheritance.bridge.getAuditHistory,
  __zkStage3A8GetAuditHistory: inheritance.bridge.getAuditHistory,
  __zkStage4A1GetCanonicalAuditInfo: () => getStage4A1CanonicalAuditInfo(currentDocument()),
  __zkStage4A1RunFastProductionTest: inheritance.runFastProductionTest,
  __zkStage4A2RunFastProductionTest: inheritance.runFastProductionTest,

  ...simulatorNames,
};

/** Each room has a table of its own, from public name to member. What a getter gives is worked out anew each time. */
export const tables: readonly object[] = [
  baseNames,
  documentNames,
  personNames,
  ruleNames,
  canvasNames,
  lineNames,
  projectNames,
  editorNames,
  inheritanceNames,
  shortcutNames,
];

/** Puts on the page's global object what other programs look for there. Code of this program imports instead. */
export function publishNames(): void {
  for (const table of tables) Object.defineProperties(window, Object.getOwnPropertyDescriptors(table));
}
/** What is found under these names is worked out anew each time. */
const values = {
  ...kosekiValues,
  __zelkoraCurrentProjectPath: currentProjectPath,
  __zkStage4A6V4LoadRelationBaselineStatus: lastLoadStatus,
  __zelkoraPaperFontSettings: paperFontSettings,
  __selectedCard: selectedCardElement,
  __zkLinkedSelectionActive: () => selection().linked,
  __zkDeletedReferenceCleanupStatus: deletedReferenceCleanupStatus,
  __zelkoraStage2BRelationSummaryStatus: () => summaryRecord.read().status,
  __zelkoraStage2BRelationSummaryTally: () => summaryRecord.read().tally,
  __zkStage4A5SaveTransactionStatus: () => lastPersonSave().transaction,
  __zelkoraInheritanceProductionStatus: audits.latest,
  __zelkoraInheritanceAuditHistory: audits.history,
  __zelkoraInheritanceAuditTally: audits.tally,
};
