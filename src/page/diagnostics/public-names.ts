/*
 * Gathers the diagnostics under fixed property names, which outside callers depend on. Getters and
 * arrow functions look things up when they are used, so their answers follow the open project and
 * the latest save; the other entries are functions and objects bound once when the module loads.
 * Several names share one function, so a change to ensureDetailedAudit, for example, reaches each
 * name that points to it.
 */
import { currentDocument } from "../document/store";
import { lastLoadStatus } from "../project/session";
import { calculationLog } from "./audit/calculation-log";
import { ensureDetailedAudit, inheritance, lastDetailedAudit } from "./audit/open-project";
import { dataSignatureOf } from "./audit/signature";
import type { AuditStatus } from "./audit/status";
import { summaryRecord } from "./common-model/relation-summary";
import { relationshipInspector } from "./inspection/inspector";
import { installBrowserUi } from "./inspector/screen";
import { resultToText } from "./inspector/text-report";
import { operationPerformance } from "./operation-performance";
import { lastPersonSave } from "./person-save/record";
import { collectInheritanceReportSnapshot } from "./report/calculation";

const timeText = () => new Date().toISOString();
/**
 * Files the status with the document that is open at the moment of the call.
 */
const recordAudit = (status: AuditStatus) => calculationLog.record(currentDocument(), status);

/** What other programs may ask about the state of the data, and about comparisons of calculations. */
export const diagnosticsNames = {
  __zelkoraRelationshipInspector: Object.freeze({
    ...relationshipInspector(() => currentDocument().cards, timeText),
    resultToText,
    installBrowserUi,
  }),

  __zkCollectInheritanceReportSnapshot: collectInheritanceReportSnapshot,
  __zkStage4A4OperationPerformance: operationPerformance,

  // These four are functions to be called, not values to be read. Each call works out the whole
  // report anew and returns one part of it; the load status is left out because just the
  // transaction carries it.
  __zkStage3AEnsureStatus: () => lastPersonSave().comparison,
  __zkStage3A2EnsureStatus: () => lastPersonSave().parentChild,
  __zkStage3A3EnsureStatus: () => lastPersonSave().adoption,
  __zkStage3A4EnsureStatus: () => lastPersonSave().spouse,
  // Undefined until a save has been attempted. As with the other getters, copying this object with
  // a spread would read the value once and keep it, so the property itself has to be carried over
  // to stay current.
  get __zkStage4A5SaveTransactionStatus() {
    return lastPersonSave(lastLoadStatus()).transaction;
  },
  get __zelkoraStage2BRelationSummaryStatus() {
    return summaryRecord.read().status;
  },
  // Reads the record anew, separately from the status getter above.
  get __zelkoraStage2BRelationSummaryTally() {
    return summaryRecord.read().tally;
  },

  __zelkoraStage2FReadOnlyBridge: inheritance.bridge,
  __zelkoraStage2F1: Object.freeze({ ...inheritance.comparison, ensureStatus: () => ensureDetailedAudit(true) }),
  __zkStage2F1EnsureStatus: ensureDetailedAudit,
  __zkStage3A6EnsureStatus: ensureDetailedAudit,
  __zkStage3A7EnsureStatus: ensureDetailedAudit,
  __zkStage3A8EnsureStatus: ensureDetailedAudit,
  __zkStage3A7RecordAudit: recordAudit,
  __zkStage3A8RecordAudit: recordAudit,
  __zkStage3A7GetAuditHistory: inheritance.bridge.getAuditHistory,
  __zkStage3A8GetAuditHistory: inheritance.bridge.getAuditHistory,
  __zkStage4A1GetCanonicalAuditInfo: () => dataSignatureOf(currentDocument()),
  __zkStage4A1RunFastProductionTest: inheritance.runFastProductionTest,
  __zkStage4A2RunFastProductionTest: inheritance.runFastProductionTest,

  get __zelkoraStage4A1LastDetailedAudit() {
    return lastDetailedAudit();
  },
  get __zelkoraInheritanceProductionStatus() {
    return calculationLog.latest();
  },
  // As long as the log has no latest entry, that empty value itself is returned and the history is
  // not asked for.
  get __zelkoraInheritanceAuditHistory() {
    return calculationLog.latest() && inheritance.bridge.getAuditHistory();
  },
  get __zelkoraInheritanceAuditTally() {
    return calculationLog.tally();
  },
};
