/*
 * Gives the shape of what an audit run reports and puts a count beside each list of mismatches.
 * Every field of a status is optional, so its readers supply their own defaults. The result for a
 * run without a comparison goes through the same function as a real one, so both have the same
 * keys.
 */
import type { InheritanceComparison, InheritanceSnapshot } from "./snapshot";

/** What a run says of itself. Names and texts are those of reports. */
export interface AuditStatus extends Partial<InheritanceComparison> {
  readonly checkedAt?: string;
  readonly mode?: string;
  readonly label?: string;
  readonly auditMode?: string;
  readonly executionSource?: string;
  readonly executionDurationMs?: number;
  readonly commonModelUsable?: boolean;
  readonly commonDataUsed?: boolean;
  readonly fallbackUsed?: boolean;
  readonly fallbackCategory?: string;
  readonly reason?: string;
  /**
   * The tally adds up these four counts and does not look at the lists, so a record without them
   * adds 0.
   */
  readonly candidateMismatchCount?: number;
  readonly rankMismatchCount?: number;
  readonly representationMismatchCount?: number;
  readonly legalShareMismatchCount?: number;
  readonly decedentLedgerId?: string;
  /** What a detailed audit compared. */
  readonly legacySnapshot?: InheritanceSnapshot;
  readonly commonSnapshot?: InheritanceSnapshot;
  readonly dataSignature?: string;
  readonly personCountAtExecution?: number;
  readonly commonSpouseRelationCount?: number;
  readonly commonParentChildRelationCount?: number;
  readonly commonAdoptionRelationCount?: number;
  readonly commonUnresolvedRelationCount?: number;
  readonly performanceBreakdown?: Readonly<Record<string, string | number>>;
}

/** No run changes what is stored; the others are what reports have always said. */
export const UNCHANGED = {
  relationshipWriteBack: false,
  saveDataWriteBack: false,
  inheritanceDisplayChanged: true,
  inheritanceCalculationChanged: true,
} as const;

/**
 * The overall mismatchCount is passed on as it came; only the four counts by kind are worked out
 * here. Two items in rankMismatches, for example, give a rankMismatchCount of 2.
 */
export function comparisonFields(comparison: InheritanceComparison) {
  const { candidateMismatches, rankMismatches, representationMismatches, legalShareMismatches } = comparison;
  return {
    ...comparison,
    candidateMismatchCount: candidateMismatches.length,
    rankMismatchCount: rankMismatches.length,
    representationMismatchCount: representationMismatches.length,
    legalShareMismatchCount: legalShareMismatches.length,
  };
}

/**
 * With a mismatchCount of 0, a record that holds these fields goes into matchTotal in the tally.
 */
export const NOTHING_COMPARED = comparisonFields({
  comparedPersonCount: 0,
  candidateMismatches: [],
  rankMismatches: [],
  representationMismatches: [],
  legalShareMismatches: [],
  mismatchCount: 0,
});
