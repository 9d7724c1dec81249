/*
 * Keeps the audit records of a session in memory, at most `MAX_HISTORY` of them, with a tally that
 * goes on counting beyond that. A calculation merely fills the slot `noted`; each method that
 * reads or records first calls `compareNoted`, which audits it and passes the status to `add`.
 * There the status is completed, judged beside the history, stored and counted. The order matters,
 * because each record is compared with those before it.
 */
import type { ProjectDocument } from "../../document/types";
import { collectPersons } from "../../persons/strict-reading";
import { buildReadOnlyRelationshipModel } from "../inspection/common-model";
import { auditCalculation, type Calculation } from "./calculation";
import { compareWithEarlierAudits, MAX_HISTORY } from "./continuity";
import { dataSignatureOf } from "./signature";
import { type AuditStatus, NOTHING_COMPARED, UNCHANGED } from "./status";
import { type AuditTally, addToTally, startTally } from "./tally";

export type AuditRecord = ReturnType<typeof completed> &
  ReturnType<typeof compareWithEarlierAudits> & { readonly auditHistoryCount: number };

/** The newest record also has the last five in short. */
export interface LatestAuditRecord extends AuditRecord {
  readonly auditHistoryPreview: readonly ReturnType<typeof previewOf>[];
}

export type InheritanceAuditLog = ReturnType<typeof inheritanceAuditLog>;

/**
 * What comparisons of calculations found since the program was started. A calculation is only noted, and compared when somebody
 * asks for the result. `now` gives milliseconds since 1970.
 */
export function inheritanceAuditLog(now: () => number) {
  const timeText = () => new Date(now()).toISOString();
  // Made once, so the waiting status bears the time at which the log was created.
  const ready = { ...READY, checkedAt: timeText() };
  // Signatures stay here after their records have left the history, so data that comes back is not
  // counted as new.
  const signatures = new Set<string>();
  // Holds a single calculation: a newer one replaces an earlier one that nobody has asked about,
  // and that one is never compared.
  let noted: Calculation | undefined;
  let latest: LatestAuditRecord | undefined;
  let history: readonly AuditRecord[] = [];
  let tally: AuditTally | undefined;

  const add = (document: ProjectDocument, status: AuditStatus): LatestAuditRecord => {
    // Counts on from the latest record and not from the length of the history, which stops at
    // `MAX_HISTORY`; otherwise numbers would repeat.
    const next = completed(document, status, (latest?.auditSequence ?? 0) + 1, now());
    // Needs the history without the new record; adding it first would make the record its own
    // predecessor.
    const continuity = compareWithEarlierAudits(history, next);
    // The size that the history has after the next line: 1 for the first record, and 20 from the
    // twentieth on.
    const entry = { ...next, ...continuity, auditHistoryCount: Math.min(history.length + 1, MAX_HISTORY) };
    history = [...history, entry].slice(-MAX_HISTORY);
    latest = { ...entry, auditHistoryPreview: history.slice(-5).map(previewOf) };
    // Whether the data is new must be asked before its signature is added below, or no data would
    // ever count as new.
    tally = addToTally(tally ?? startTally(entry.recordedAt), entry, !signatures.has(entry.dataSignature));
    signatures.add(entry.dataSignature);
    return latest;
  };

  const compareNoted = () => {
    const calculation = noted;
    // Emptied before the comparison: if that throws, the next reading does not run into the same
    // calculation again.
    noted = undefined;
    if (calculation !== undefined) add(calculation.document, auditCalculation(calculation, now));
  };

  return {
    /** Numbers and keeps the status of a run on these persons. What was calculated before comes first. */
    record(document: ProjectDocument, status: AuditStatus): LatestAuditRecord {
      // Without this, a calculation made earlier would get a higher number than this run and be
      // compared with it as its predecessor.
      compareNoted();
      return add(document, status);
    },
    /** The estate that a former house head left at death is never compared. */
    noteCalculation(calculation: Calculation) {
      // An ignored calculation leaves the slot alone, so one noted before it still waits.
      if (calculation.options.estateBasis !== "death") noted = calculation;
    },
    latest() {
      compareNoted();
      return latest;
    },
    /** The newest record, or that nothing was calculated yet. */
    status() {
      compareNoted();
      return latest ?? ready;
    },
    history() {
      compareNoted();
      return history;
    },
    tally() {
      compareNoted();
      return tally;
    },
  };
}

const READY: AuditStatus = {
  mode: "production-ready",
  label: "共通データ本番参照・待機中",
  commonModelUsable: true,
  commonDataUsed: false,
  fallbackUsed: false,
  ...NOTHING_COMPARED,
  reason: "次回の相続判定時に、共通データを本番参照し、従来方式を影運転します。",
  ...UNCHANGED,
};

/** The status with its number, and with what the run did not say itself. */
function completed(document: ProjectDocument, status: AuditStatus, auditSequence: number, at: number) {
  // Works on the document passed in, which must be the one that the status tells about.
  const { personCount, dataSignature } = dataSignatureOf(document);
  const recordedAt = new Date(at).toISOString();
  // The first record gets `0001`; from 10000 on the number simply grows longer.
  const number = String(auditSequence).padStart(4, "0");
  // Relation counts stand first, so a status that brings its own keeps them; the number, ID and
  // times stand last and cannot be overridden. `||` also replaces an empty text and 0, so a person
  // count of 0 gives way to the counted one.
  return {
    ...relationCounts(document, recordedAt),
    ...status,
    auditSequence,
    auditId: `P4A6SA1-${number}-${Math.floor(at).toString(36).toUpperCase()}`,
    recordedAt,
    executionSource: status.executionSource || "相続計算本番経路",
    executionDurationMs: Math.max(status.executionDurationMs || 0, 0),
    fallbackCategory: status.fallbackCategory || fallbackCategoryOf(status),
    dataSignature: status.dataSignature || dataSignature,
    personCountAtExecution: status.personCountAtExecution || personCount,
  };
}

function relationCounts({ cards }: ProjectDocument, at: string) {
  const { summary } = buildReadOnlyRelationshipModel(collectPersons(cards), { at, freezeResult: false });
  return {
    commonSpouseRelationCount: summary.spouseRelationCount,
    commonParentChildRelationCount: summary.parentChildRelationCount,
    commonAdoptionRelationCount: summary.adoptionRelationCount,
    commonUnresolvedRelationCount: summary.unresolvedRelationCount,
  };
}

function fallbackCategoryOf({ fallbackUsed, mismatchCount = 0, commonModelUsable }: AuditStatus): string {
  if (!fallbackUsed) return "なし";
  // Mismatches decide first. After that, `commonModelUsable` must be exactly false to blame the
  // common data: an audit refused because of the open editor has a usable model and ends up as
  // `その他の安全退避`.
  if (mismatchCount > 0) return "影運転比較不一致";
  return commonModelUsable === false ? "共通データ利用不可" : "その他の安全退避";
}

function previewOf(record: AuditRecord) {
  const { auditId, recordedAt, executionSource, dataSignature, personCountAtExecution } = record;
  const { executionDurationMs, fallbackCategory, mismatchCount = 0, label, mode } = record;
  return {
    auditId,
    recordedAt,
    executionSource,
    dataSignature,
    personCountAtExecution,
    executionDurationMs,
    fallbackCategory,
    mismatchCount,
    label: label || mode || "",
  };
}
