import { currentDocument } from "./document/store";
import type { AuditStatus } from "./heirs/audit/status";
import { houseHeadRules, specialRelationRules } from "./heirs/old-law/published";
import { adoptionRules, inheritanceRules, relationWordRules, specialAdoptionRules } from "./heirs/published";
import { acceptedNewLaw } from "./inheritance/calculation";
import { calculationLog as log } from "./inheritance/calculation-log";
import { ensureLayoutStatus } from "./layout/common-plan";
import { ensureLineStatus } from "./lines/common-plan";
import { getCommonContext } from "./persons/inspection/common-context";
import { relationshipInspector } from "./persons/inspection/inspector";

// What other programs may ask of persons and inheritance: the rules, bound to the open project and to the clock.

const now = () => performance.timeOrigin + performance.now();
const timeText = () => new Date().toISOString();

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
export const houseHeads = houseHeadRules(currentDocument, acceptedNewLaw);

export const inheritance = inheritanceRules(currentDocument, acceptedNewLaw, log, now);
export const audits = {
  record: (status: AuditStatus) => log.record(currentDocument(), status),
  latest: log.latest,
  history: () => log.latest() && inheritance.bridge.getAuditHistory(),
  tally: log.tally,
};
