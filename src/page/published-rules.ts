import { currentDocument } from "./document/store";
import { inheritanceAuditLog } from "./heirs/audit/log";
import type { AuditStatus } from "./heirs/audit/status";
import { houseHeadRules, specialRelationRules } from "./heirs/old-law/published";
import { adoptionRules, inheritanceRules, relationWordRules, specialAdoptionRules } from "./heirs/published";
import { ensureLayoutStatus } from "./layout/common-plan";
import { ensureLineStatus } from "./lines/common-plan";
import { getCommonContext } from "./persons/inspection/common-context";
import { relationshipInspector } from "./persons/inspection/inspector";

// What other programs may ask of persons and inheritance: the rules, bound to the open project and to the clock.

const now = () => performance.timeOrigin + performance.now();
const timeText = () => new Date().toISOString();
/** The decedents for whom 附則25条2項 was accepted: nobody, as long as no calculation asks the user. */
const newLawFor = () => new Set<string>();

export const inspector = relationshipInspector(() => currentDocument().cards, timeText);
export const commonModel = Object.freeze({
  stage: "2C",
  readOnly: true,
  writeBack: false,
  getCommonContext: () => getCommonContext(currentDocument(), timeText()),
  ensureLineStatus: () => ensureLineStatus(),
});
export const layoutStatus = () => ensureLayoutStatus();
export const relationWords = relationWordRules(currentDocument, now);

export const adoptions = adoptionRules(currentDocument);
export const specialAdoptions = specialAdoptionRules(currentDocument);
export const specialRelations = specialRelationRules(currentDocument);
export const houseHeads = houseHeadRules(currentDocument, newLawFor);

const log = inheritanceAuditLog(now);
export const inheritance = inheritanceRules(currentDocument, newLawFor, log, now);
export const audits = {
  record: (status: AuditStatus) => log.record(currentDocument(), status),
  latest: log.latest,
  history: () => log.latest() && inheritance.bridge.getAuditHistory(),
  tally: log.tally,
};
