/*
 * Fixes the vocabulary of the inspection: the table of severities is the one source for the code
 * type and the code list. A code added to the table is therefore accepted in a finding and listed
 * without further changes.
 */
import type { OpenRecord } from "../../document/types";
import type { Subject } from "../../persons/strict-reading";

/** All findings of the inspection, and how serious each is. */
export const SEVERITIES = {
  MISSING_LEDGER_ID: "error",
  DUPLICATE_LEDGER_ID: "error",
  BROKEN_REFERENCE: "error",
  SELF_REFERENCE: "error",
  ONE_WAY_SPOUSE_RELATION: "warning",
  ONE_WAY_PARENT_CHILD_RELATION: "warning",
  CIRCULAR_PARENT_CHILD_RELATION: "error",
  ID_NAME_MISMATCH: "warning",
  NAME_ONLY_REFERENCE: "warning",
  NO_DECEDENT: "warning",
  MULTIPLE_DECEDENTS: "error",
  SPOUSE_RELATION_MISMATCH: "warning",
  DUPLICATE_SPOUSE_RELATION: "warning",
  DUPLICATE_RELATION_ENTRY: "warning",
  RELATION_KIND_MISMATCH: "warning",
  RELATION_ID_FIELD_CONFLICT: "warning",
  INVALID_RELATION_JSON: "warning",
  OLD_LAW_REFERENCE_MISMATCH: "warning",
} as const;

export type IssueCode = keyof typeof SEVERITIES;

/** The codes of all findings, each under its own name. */
export const ERROR_CODES = Object.freeze(
  Object.fromEntries(Object.keys(SEVERITIES).map((code) => [code, code])),
) as Readonly<{ [Code in IssueCode]: Code }>;

/**
 * Both persons are optional, because a finding may concern a single person or an ID that belongs
 * to nobody known.
 */
export interface Finding {
  readonly code: IssueCode;
  readonly source?: Subject;
  readonly target?: Subject;
  readonly relationType: string;
  readonly message: string;
  /**
   * Details beyond the message, such as the IDs along a circle of descent.
   */
  readonly extras?: OpenRecord;
}
