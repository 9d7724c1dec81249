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
import { inheritanceAuditLog } from "./heirs/audit/log";
import { getStage4A1CanonicalAuditInfo } from "./heirs/audit/signature";
import type { AuditStatus } from "./heirs/audit/status";
import { houseHeadRules, specialRelationRules } from "./heirs/old-law/published";
import { adoptionRules, inheritanceRules, relationWordRules, specialAdoptionRules } from "./heirs/published";
import { ensureLayoutStatus } from "./layout/common-plan";
import { ensureLineStatus } from "./lines/common-plan";
import { deleteSelectedRelationship } from "./lines/delete-relation";
import { isRelationshipHiddenByKey, setRelationshipHiddenByKey } from "./lines/hidden";
import { isLightweightModeActive, toggleLightweightMode } from "./lines/lightweight";
import { operationPerformance } from "./lines/performance-status";
import { canonicalRelationRows, relationSignature, sameRelationValue } from "./persons/canonical";
import { getCommonContext } from "./persons/common-context";
import { relationshipInspector } from "./persons/inspector";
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
import { centerGuides, deselectByKey, paletteToMiddle, selectAll } from "./shortcuts";

const now = () => performance.timeOrigin + performance.now();
const newLawFor = () => new Set<string>();
const houseHeads = houseHeadRules(currentDocument, newLawFor);
const relationWords = relationWordRules(currentDocument, now);
const auditLog = inheritanceAuditLog(now);
const inheritance = inheritanceRules(currentDocument, newLawFor, auditLog, now);
const recordAudit = (status: AuditStatus) => auditLog.record(currentDocument(), status);
const { getAuditHistory } = inheritance.bridge;

const relationSummary = () => {
  const { status, tally } = summaryRecord.read();
  return { last: status ?? null, tally: tally ?? null };
};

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
  __zelkoraStage2C: Object.freeze({
    stage: "2C",
    readOnly: true,
    writeBack: false,
    getCommonContext: () => getCommonContext(currentDocument(), new Date().toISOString()),
    ensureLineStatus: () => ensureLineStatus(),
  }),
  __zkStage2CEnsureStatus: () => ensureLineStatus(),
  __zkStage2DEnsureStatus: () => ensureLayoutStatus(),
  __zelkoraStage2E: relationWords,
  __zkStage2EEnsureStatus: relationWords.ensureKinshipStatus,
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
  __zkOldLawAdoptionRelation: adoptionRules(currentDocument),
  __zelkoraSpecialAdoptionAssessmentApi: specialAdoptionRules(currentDocument),

  __zelkoraStage2FReadOnlyBridge: inheritance.bridge,
  __zelkoraStage2F1: inheritance.comparison,
  get __zelkoraInheritanceProductionStatus() {
    return auditLog.latest();
  },
  get __zelkoraInheritanceAuditHistory() {
    return auditLog.latest() && getAuditHistory();
  },
  get __zelkoraInheritanceAuditTally() {
    return auditLog.tally();
  },
  __zkStage3A7RecordAudit: recordAudit,
  __zkStage3A8RecordAudit: recordAudit,
  __zkStage3A7GetAuditHistory: getAuditHistory,
  __zkStage3A8GetAuditHistory: getAuditHistory,
  __zkStage4A1GetCanonicalAuditInfo: () => getStage4A1CanonicalAuditInfo(currentDocument()),
  __zkStage4A1RunFastProductionTest: inheritance.runFastProductionTest,
  __zkStage4A2RunFastProductionTest: inheritance.runFastProductionTest,

  __getSelectedRelationshipKey: () => selection().line,
  __setRelationshipHiddenByKey: setRelationshipHiddenByKey,
  __isRelationshipHiddenByKey: isRelationshipHiddenByKey,
  __zkDeleteSelectedRelationshipSafely: deleteSelectedRelationship,
  __zkToggleLightweightMode: toggleLightweightMode,
  __zkIsLightweightModeActive: isLightweightModeActive,
  __zkStage4A4OperationPerformance: operationPerformance(relationSummary),

  __handlePageCenterGuideGlobalKeydown: centerGuides.press,
  __handlePageCenterGuideGlobalKeyup: centerGuides.release,
  __handlePaletteShortcutGlobalKeydown: paletteToMiddle.press,
  __handlePaletteShortcutGlobalKeyup: paletteToMiddle.release,
  __handleSelectAllCardsGlobalKeydown: selectAll.press,
  __handleSelectAllCardsGlobalKeyup: selectAll.release,
  __setPageCenterGuidesVisible: setPageCenterGuidesVisible,

  __zkRefreshProjectFolderPath: refreshProjectFolderPath,
  get __zelkoraCurrentProjectPath() {
    return currentProjectPath();
  },
  get __zkStage4A6V4LoadRelationBaselineStatus() {
    return lastLoadStatus();
  },

  __zkHeavyOperationState: heavyOperationState,
  __zkBeginHeavyOperation: beginHeavyOperation,
  __zkEndHeavyOperation: endHeavyOperation,
  __zkIsHeavyOperationActive: isHeavyOperationActive,
  __zkIsAutoSaveRunning: isAutoSaveRunning,
};

export function publishNames(): void {
  Object.defineProperties(window, Object.getOwnPropertyDescriptors(publicNames));
}
