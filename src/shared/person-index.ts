/** One registered person of one case. */
export interface PersonIndexRecord {
  readonly recordKey: string;
  readonly caseId: string;
  readonly caseName: string;
  readonly personId: string;
  readonly decedent: boolean;
  readonly name: string;
  readonly kana: string;
  readonly sex: string;
  readonly displayRelation: string;
  readonly birth: string;
  readonly death: string;
  readonly address: string;
  readonly honseki: string;
  readonly regAddress: string;
  readonly kosekiObtained: boolean;
  readonly memo: string;
  readonly sourceFileName: string;
  readonly sourceFilePath: string;
  readonly createdAt: string;
  readonly updatedAt: string;
}

/** A record as the index gives it. One from an imported file stays as it was there: any field may be missing or hold anything. */
export type StoredPersonIndexRecord = { readonly [Field in keyof PersonIndexRecord]?: unknown };

/** A person as the page sends it for a registration. */
export type PersonIndexRegistrationRow = Omit<
  PersonIndexRecord,
  "recordKey" | "caseId" | "caseName" | "sourceFileName" | "sourceFilePath" | "createdAt" | "updatedAt"
>;

/** Counts of a case's register request rows; the last three add up to `total`. */
export interface KosekiStatus {
  readonly total: number;
  readonly obtained: number;
  readonly requesting: number;
  readonly pending: number;
}

export interface PersonIndexCaseSummary {
  readonly caseId: string;
  readonly caseName: string;
  readonly personCount: number;
  readonly updatedAt: string;
  readonly sourceFilePath: string;
  readonly sourceFileName: string;
  readonly kosekiStatus: KosekiStatus | null;
  readonly kosekiStatusAt: string;
  readonly memo: string;
  readonly exportedAt: string;
  readonly fiscalYear: string;
  readonly groupName: string;
  readonly progress: string;
}

export interface PersonIndexGroupSummary {
  readonly fiscalYear: string;
  readonly groupName: string;
  readonly count: number;
  /** The earliest export of its cases; empty as soon as one of them was never exported. */
  readonly exportedAt: string;
}

export interface PersonIndexProgressItem {
  /** Empty: the cases without a progress word. */
  readonly progress: string;
  readonly count: number;
  readonly isDefault: boolean;
}

// How long texts may be, in UTF-16 code units.
export const PERSON_INDEX_CASE_ID_MAX = 120;
export const PERSON_INDEX_CASE_NAME_MAX = 500;
export const PERSON_INDEX_CASE_MEMO_MAX = 4000;
export const PERSON_INDEX_GLOBAL_MEMO_MAX = 8000;
export const PERSON_INDEX_GROUP_NAME_MAX = 20;
const PERSON_INDEX_PROGRESS_MAX = 10;

/** The progress words that every list shows first, in this order. A case may have any other word. */
export const PERSON_INDEX_PROGRESS_DEFAULTS: readonly string[] = [
  "未着手",
  "作業中",
  "点検中",
  "納品",
  "補正中",
  "完了",
];

/**
 * A value as a text of the index: trimmed, then cut. What is no text, number or truth value counts as missing and gives the
 * empty text. A second pass changes nothing, so a stored ID and the same ID sent again are equal.
 */
export function trimIndexText(value: unknown, maxLength = 4000): string {
  if (value === undefined || value === null || typeof value === "object") return "";
  const text = String(value);
  // It is asked for every field of every record, and looking is much faster than replacing.
  return (text.includes("\0") ? text.replaceAll("\0", "") : text).trim().slice(0, maxLength).trimEnd();
}

/** The ID of a case as the user types it: full-width digits name the same case as plain ones. */
export function normalizePersonIndexCaseIdInput(value: unknown): string {
  return trimIndexText(trimIndexText(value, Infinity).normalize("NFKC"), PERSON_INDEX_CASE_ID_MAX);
}

/** Four plain digits; empty for anything else. */
export function sanitizeFiscalYear(value: unknown): string {
  const year = trimIndexText(value, 20).replace(/[０-９]/g, (digit) => digit.normalize("NFKC"));
  return /^[0-9]{4}$/.test(year) ? year : "";
}

export function sanitizeGroupName(value: unknown): string {
  return trimIndexText(value, PERSON_INDEX_GROUP_NAME_MAX);
}

export function sanitizeProgress(value: unknown): string {
  return trimIndexText(value, PERSON_INDEX_PROGRESS_MAX);
}
