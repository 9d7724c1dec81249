import { currentDocument } from "../document/store";
import { getStage4A1CanonicalAuditInfo } from "../heirs/audit/signature";
import type { AuditStatus } from "../heirs/audit/status";
import { calculationLog } from "../inheritance/calculation-log";
import { relationshipInspector } from "../persons/inspection/inspector";
import { ensureDetailedAudit, inheritance, lastDetailedAudit } from "./audit";
import { installBrowserUi } from "./inspector/screen";
import { resultToText } from "./inspector/text-report";

const timeText = () => new Date().toISOString();
const recordAudit = (status: AuditStatus) => calculationLog.record(currentDocument(), status);

/** What other programs may ask about the state of the data, and about comparisons of calculations. */
export const diagnosticsNames = {
  __zelkoraRelationshipInspector: Object.freeze({
    ...relationshipInspector(() => currentDocument().cards, timeText),
    resultToText,
    installBrowserUi,
  }),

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
  __zkStage4A1GetCanonicalAuditInfo: () => getStage4A1CanonicalAuditInfo(currentDocument()),
  __zkStage4A1RunFastProductionTest: inheritance.runFastProductionTest,
  __zkStage4A2RunFastProductionTest: inheritance.runFastProductionTest,

  get __zelkoraStage4A1LastDetailedAudit() {
    return lastDetailedAudit();
  },
  get __zelkoraInheritanceProductionStatus() {
    return calculationLog.latest();
  },
  get __zelkoraInheritanceAuditHistory() {
    return calculationLog.latest() && inheritance.bridge.getAuditHistory();
  },
  get __zelkoraInheritanceAuditTally() {
    return calculationLog.tally();
  },
};
