import { isRecord } from "#shared/fields";
import type { OpenRecord } from "../document/types";
import { parseStoredArray, relationEntryId, storedName } from "./stored-rows";

/** Who a row names is compared apart from the other fields; the two marks say only where a row came from. */
const APART = new Set([
  "ledgerId",
  "spouseId",
  "partnerLedgerId",
  "partnerId",
  "id",
  "name",
  "partnerName",
  "reciprocalLink",
  "autoLinkedFromSpouse",
]);

/** Whether two relation lists, as rows or as stored text, mean the same: order, blanks, false flags and names beside an ID do not count. */
export function sameRelationValue(a: unknown, b: unknown): boolean {
  return a === b || relationSignature(a) === relationSignature(b);
}

export function relationSignature(rowsOrText: unknown): string {
  return JSON.stringify(canonicalRelationRows(rowsOrText));
}

export function canonicalRelationRows(rowsOrText: unknown): readonly OpenRecord[] {
  const rows = typeof rowsOrText === "string" ? parseStoredArray(rowsOrText) : rowsOrText;
  if (!Array.isArray(rows)) return [];
  return rows
    .map((row) => canonicalRelationRow(isRecord(row) ? row : {}))
    .map((row) => ({ row, text: JSON.stringify(row) }))
    .sort((a, b) => (a.text < b.text ? -1 : a.text > b.text ? 1 : 0))
    .map(({ row }) => row);
}

export function canonicalRelationRow(row: OpenRecord): OpenRecord {
  const id = relationEntryId(row);
  const name = storedName(row);
  const whom = id !== "" ? [["ledgerId", id]] : name !== "" ? [["name", name]] : [];
  const fields = Object.keys(row)
    .filter((field) => !APART.has(field))
    .sort()
    .map((field) => [field, canonicalValue(field, row[field])])
    .filter(([, value]) => value !== undefined);
  return Object.fromEntries([...whom, ...fields]);
}

/** The value as far as it says anything; undefined when it means the same as an absent field. */
function canonicalValue(field: string, value: unknown): unknown {
  if (value === undefined || value === null) return undefined;
  const text = typeof value === "object" ? JSON.stringify(value) : String(value).trim();
  if (field === "dateSyncEnabled") return ["", "0", "false"].includes(text) ? false : undefined;
  if (typeof value === "number") return value;
  if (text === "" || text === "false") return undefined;
  return text === "true" ? true : text;
}
