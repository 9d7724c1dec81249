/*
 * Keeps running totals of audit records as an immutable value. A tally begins with zeros, and each
 * record then yields a new tally, which the caller has to keep in place of the old one. Beside the
 * totals it holds the first and last mismatch and a few samples.
 */
import type { AuditStatus } from "./status";

/** Counts over all records since the program was started. Nothing in it tells of a person. */
export type AuditTally = ReturnType<typeof startTally>;

/**
 * The ID and time are required here, unlike the fields of a status, because samples and mismatches
 * refer to them.
 */
interface CountedRecord extends AuditStatus {
  readonly auditId: string;
  readonly recordedAt: string;
}

interface Mismatch {
  readonly at: string;
  readonly reason: string;
}

/**
 * The type of a tally is taken from these starting values. The casts widen null and the empty
 * values, which would otherwise not admit what is added later.
 */
export function startTally(startedAt: string) {
  return {
    startedAt,
    auditTotal: 0,
    matchTotal: 0,
    mismatchTotal: 0,
    fallbackTotal: 0,
    candidateMismatchTotal: 0,
    rankMismatchTotal: 0,
    representationMismatchTotal: 0,
    legalShareMismatchTotal: 0,
    distinctDataCount: 0,
    fallbackByCategory: {} as Readonly<Record<string, number>>,
    firstMismatch: null as Mismatch | null,
    lastMismatch: null as Mismatch | null,
    mismatchSamples: [] as readonly ReturnType<typeof sampleOf>[],
  };
}

/**
 * The tally stores no list of signatures, so whether the data is new has to be decided by the
 * caller.
 */
export function addToTally(tally: AuditTally, record: CountedRecord, isNewData: boolean): AuditTally {
  const { mismatchCount = 0, fallbackUsed = false, fallbackCategory = "", recordedAt: at, reason = "" } = record;
  // A record without a mismatchCount counts as a match.
  const isMismatch = mismatchCount > 0;
  const mismatch = isMismatch ? { at, reason } : null;
  // These are numbers of items, while mismatchTotal counts records: one record with three
  // candidate mismatches adds 1 there and 3 to candidateMismatchTotal.
  const { candidate, rank, representation, legalShare } = countsOf(record);
  const { fallbackByCategory } = tally;
  return {
    ...tally,
    auditTotal: tally.auditTotal + 1,
    matchTotal: tally.matchTotal + (isMismatch ? 0 : 1),
    mismatchTotal: tally.mismatchTotal + (isMismatch ? 1 : 0),
    fallbackTotal: tally.fallbackTotal + (fallbackUsed ? 1 : 0),
    candidateMismatchTotal: tally.candidateMismatchTotal + candidate,
    rankMismatchTotal: tally.rankMismatchTotal + rank,
    representationMismatchTotal: tally.representationMismatchTotal + representation,
    legalShareMismatchTotal: tally.legalShareMismatchTotal + legalShare,
    distinctDataCount: tally.distinctDataCount + (isNewData ? 1 : 0),
    fallbackByCategory: fallbackUsed
      ? { ...fallbackByCategory, [fallbackCategory]: (fallbackByCategory[fallbackCategory] ?? 0) + 1 }
      : fallbackByCategory,
    firstMismatch: tally.firstMismatch ?? mismatch,
    lastMismatch: mismatch ?? tally.lastMismatch,
    mismatchSamples:
      isMismatch && tally.mismatchSamples.length < MAX_SAMPLES
        ? [...tally.mismatchSamples, sampleOf(record)]
        : tally.mismatchSamples,
  };
}

/**
 * The first ten mismatches stay as samples. Later ones still move lastMismatch and the totals.
 */
const MAX_SAMPLES = 10;

/**
 * Takes over counts but not the lists of mismatches, whose items hold ledger IDs and names.
 */
function sampleOf(record: CountedRecord) {
  return {
    at: record.recordedAt,
    auditId: record.auditId,
    executionSource: record.executionSource ?? "",
    dataSignature: record.dataSignature ?? "",
    personCountAtExecution: record.personCountAtExecution ?? 0,
    mismatchCount: record.mismatchCount ?? 0,
    ...countsOf(record),
    fallbackCategory: record.fallbackCategory ?? "",
    reason: record.reason ?? "",
  };
}

function countsOf(record: AuditStatus) {
  return {
    candidate: record.candidateMismatchCount ?? 0,
    rank: record.rankMismatchCount ?? 0,
    representation: record.representationMismatchCount ?? 0,
    legalShare: record.legalShareMismatchCount ?? 0,
  };
}
