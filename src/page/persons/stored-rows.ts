import { isRecord } from "#shared/fields";
import { rememberFor } from "#shared/remember";
import type { CardData, OpenRecord } from "../document/types";
import { recordsOf } from "../document/values";
import type { RowList } from "./model";

const USUAL = ["spouseId", "ledgerId", "partnerLedgerId", "partnerId", "id"];
const ENTRY = ["partnerLedgerId", "spouseId", "ledgerId", "partnerId", "id"];
const OLDER = ["personId", "targetLedgerId", "targetId", "relatedPersonId"];

/** The fields that may name the person of a row; the first with a text counts. */
export const PERSON_ID_FIELDS: Readonly<Record<RowList, readonly string[]>> = {
  spouseEntries: [...USUAL, ...OLDER],
  children: [...USUAL, "childLedgerId", ...OLDER],
  parents: [...USUAL, "parentLedgerId", ...OLDER],
  marriageEntries: [...ENTRY, ...OLDER],
  adoptionEntries: [...ENTRY, ...OLDER],
  kosekiEntries: [...USUAL, "headPersonId", ...OLDER],
  honsekiHistoryEntries: [],
};

/** Where a written row has the ID and the name of its person. The other two lists keep them as they are. */
export const NAMING: Partial<Record<RowList, { readonly ids: readonly string[]; readonly name: string }>> = {
  spouseEntries: { ids: ["spouseId", "ledgerId", "partnerLedgerId"], name: "name" },
  children: { ids: ["ledgerId"], name: "name" },
  parents: { ids: ["ledgerId"], name: "name" },
  marriageEntries: { ids: ["partnerLedgerId"], name: "partnerName" },
  adoptionEntries: { ids: ["partnerLedgerId"], name: "partnerName" },
};

const REGISTER_TEXTS = [
  "marriageDate",
  "divorceDate",
  "memo",
  "prevHonseki",
  "prevHeadName",
  "nextHonseki",
  "nextHeadName",
  "next2Honseki",
  "next2HeadName",
  "adoptionDate",
  "dissolutionDate",
  "transferDate",
  "partnerLedgerId",
  "partnerName",
  "adoptionRole",
  "kosekiDate",
  "kosekiMemo",
  "honseki",
  "headName",
];
const REGISTER_FLAGS = ["marriageDateEnabled", "divorceDateEnabled", "adoptionDateEnabled", "dissolutionDateEnabled"];

/** The list that a stored text holds; anything else reads as an empty one. */
export function parseStoredArray(text: string | undefined): readonly unknown[] {
  if (text === undefined || text === "" || text === "[]") return [];
  try {
    const value: unknown = JSON.parse(text);
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}

export function serializeStoredArray(value: unknown): string {
  return Array.isArray(value) ? JSON.stringify(value) : "[]";
}

/** The rows of a stored list as they are in the file. */
export function parseStoredRows(text: string | undefined): readonly OpenRecord[] {
  return recordsOf(parseStoredArray(text));
}

/** The same for a list of a card, which is parsed once. */
export function storedRowsOf(data: CardData, list: string): readonly OpenRecord[] {
  return recordsOf(storedListOf(data, list));
}

/** The card's data with some rows of a list replaced, or taken out by undefined. When every row stays, so does the data. */
export function changeStoredRows(
  data: CardData,
  list: string,
  change: (row: OpenRecord) => OpenRecord | undefined,
): CardData {
  const rows = storedListOf(data, list);
  const next = rows.map((row) => (isRecord(row) ? change(row) : row));
  if (next.every((row, index) => row === rows[index])) return data;
  return { ...data, [list]: serializeStoredArray(next.filter((row) => row !== undefined)) };
}

/** A stored value as trimmed text; what is neither text nor number is none. */
export function storedText(value: unknown): string {
  if (typeof value === "string") return value.trim();
  return typeof value === "number" ? String(value) : "";
}

export function storedPersonId(list: RowList, row: OpenRecord): string {
  return firstText(row, PERSON_ID_FIELDS[list]);
}

/** The same without knowing the list: only the fields that every list has. */
export function relationEntryId(row: OpenRecord): string {
  return firstText(row, USUAL);
}

/** Empty also for the word that stands where nobody was chosen. */
export function storedName(row: OpenRecord): string {
  const name = firstText(row, ["name", "partnerName"]);
  return name === "未選択" ? "" : name;
}

/** Whether a row holds any date, memo, register text or ticked date. */
export function hasMeaningfulKosekiEntry(row: unknown): boolean {
  const fields = isRecord(row) ? row : {};
  return (
    REGISTER_TEXTS.some((field) => storedText(fields[field]) !== "") ||
    REGISTER_FLAGS.some((field) => fields[field] === true)
  );
}

/** A spouse row that names nobody but holds register data: a marriage whose partner is not on the chart. */
export function isSpouseKosekiOnlyRow(row: unknown): boolean {
  const fields = isRecord(row) ? row : {};
  return (
    storedPersonId("spouseEntries", fields) === "" && storedName(fields) === "" && hasMeaningfulKosekiEntry(fields)
  );
}

/** A row without an ID that still has somebody's name. */
export function isNameOnlyRow(list: RowList, row: OpenRecord): boolean {
  return storedPersonId(list, row) === "" && storedName(row) !== "";
}

/** IDs of special relation records (継親子, 嫡母庶子) are never person IDs. */
export function isSpecialRelationId(value: unknown): boolean {
  return storedText(value).startsWith("olsr-");
}

/** A special relation record that an old version copied among the spouse rows. */
export function isMisplacedSpecialRelation(row: unknown): boolean {
  const fields = isRecord(row) ? row : {};
  if (isSpecialRelationId(specialRelationId(fields))) return true;
  const special = ["step", "legitimate_mother"].includes(storedText(fields.type));
  return special && storedText(fields.childId) !== "" && storedText(fields.specialParentId) !== "";
}

/** The record ID of such a copy, which may stand in a field of the spouse row. */
export function specialRelationId(row: OpenRecord): string {
  return firstText(row, ["id", "spouseId", "partnerLedgerId", "ledgerId"]);
}

const parsedLists = rememberFor((_: CardData): Record<string, readonly unknown[]> => ({}));

function storedListOf(data: CardData, list: string): readonly unknown[] {
  const known = parsedLists(data);
  known[list] ??= parseStoredArray(data[list]);
  return known[list];
}

function firstText(row: OpenRecord, fields: readonly string[]): string {
  for (const field of fields) {
    const text = storedText(row[field]);
    if (text !== "") return text;
  }
  return "";
}
