/*
 * Binds the rules on persons, layout, lines and inheritance to the open document and gathers them
 * in one table under their public names. The binding happens once, when the module loads, but the
 * rules receive currentDocument as a function and not a document. The rules for house heads and
 * for inheritance share acceptedNewLaw. Inheritance and the audits share one calculation log.
 */
import { currentDocument } from "./document/store";
import { getStage4A1CanonicalAuditInfo } from "./heirs/audit/signature";
import type { AuditStatus } from "./heirs/audit/status";
import { houseHeadRules, specialRelationRules } from "./heirs/old-law/published";
import { adoptionRules, inheritanceRules, relationWordRules, specialAdoptionRules } from "./heirs/published";
import { acceptedNewLaw } from "./inheritance/calculation";
import { calculationLog as log } from "./inheritance/calculation-log";
import { ensureLayoutStatus } from "./layout/common-plan";
import { ensureLineStatus } from "./lines/common-plan";
import { getCommonContext } from "./persons/inspection/common-context";

/**
 * Milliseconds since 1970 with fractions, like Date.now, but setting the system clock does not
 * make it jump while the page is open.
 */
const now = () => performance.timeOrigin + performance.now();
const timeText = () => new Date().toISOString();

const commonModel = Object.freeze({
  stage: "2C",
  readOnly: true,
  writeBack: false,
  // The time goes in as ISO text in UTC, whereas the rules below are given now, which yields a
  // number.
  getCommonContext: () => getCommonContext(currentDocument(), timeText()),
  ensureLineStatus: () => ensureLineStatus(),
});
/**
 * Passes no arguments on, so whatever an outside caller hands over is dropped.
 */
const layoutStatus = () => ensureLayoutStatus();
const relationWords = relationWordRules(currentDocument, now);

const adoptions = adoptionRules(currentDocument);
const specialAdoptions = specialAdoptionRules(currentDocument);
const specialRelations = specialRelationRules(currentDocument);
const houseHeads = houseHeadRules(currentDocument, acceptedNewLaw);

const inheritance = inheritanceRules(currentDocument, acceptedNewLaw, log, now);
const audits = {
  // The caller gives the status alone; the document is the one open at the moment of recording.
  record: (status: AuditStatus) => log.record(currentDocument(), status),
  latest: log.latest,
  // While the log has no latest entry, its empty answer is returned and the bridge is not asked.
  history: () => log.latest() && inheritance.bridge.getAuditHistory(),
  tally: log.tally,
};

/** What other programs may ask of persons and inheritance: the rules, bound to the open project and to the clock. */
export const ruleNames = {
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

  // This and the next two are getters because a plain value would stay as it was when the module
  // loaded. Copying the table by spread would freeze them likewise, so it has to be carried over
  // by property descriptors.
  get __zelkoraInheritanceProductionStatus() {
    return audits.latest();
  },
  get __zelkoraInheritanceAuditHistory() {
    return audits.history();
  },
  get __zelkoraInheritanceAuditTally() {
    return audits.tally();
  },
};
