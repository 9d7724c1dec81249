import { currentDocument } from "../../document/store";
import { editedPerson } from "../../editor/session";
import { acceptedNewLaw } from "../../inheritance/calculation";
import type { Relations } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { inheritanceRules } from "../published/inheritance";
import { calculationLog, now } from "./calculation-log";
import { auditInDetail } from "./detailed";
import type { LatestAuditRecord } from "./log";

/** Calculations of the open project, and their comparisons. */
export const inheritance = inheritanceRules(currentDocument, acceptedNewLaw, calculationLog, now);

let last: { readonly relations: Relations; readonly record: LatestAuditRecord } | undefined;

/** Audits the open project and records the outcome. Unless forced, it does so once for the same persons. */
export function ensureDetailedAudit(force = false): LatestAuditRecord {
  const document = currentDocument();
  const relations = relationsOf(document);
  if (!force && last?.relations === relations) return last.record;
  const options = { newLawFor: acceptedNewLaw(document) };
  const status = auditInDetail({ document, options, isEditorOpen: editedPerson() !== undefined }, now);
  const record = calculationLog.record(document, status);
  last = { relations, record };
  return record;
}

/** What the last detailed audit found, in short; undefined before the first one. */
export function lastDetailedAudit() {
  if (last === undefined) return undefined;
  const { dataSignature, mismatchCount, fallbackUsed, comparedPersonCount = 0, auditId, recordedAt } = last.record;
  const matched = mismatchCount === 0 && !fallbackUsed;
  return { dataSignature, matched, comparedPersonCount, auditId, recordedAt };
}
