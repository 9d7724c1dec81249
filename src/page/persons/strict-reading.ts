import { isRecord } from "#shared/fields";
import { groupBy } from "../base/group-by";
import type { Card, OpenRecord } from "../document/types";
import { textOf } from "../document/values";
import { NO_NAME } from "./rows";

/*
 * How the inspection and the common model read a card: its texts as they are stored, persons by ID alone. They exist to
 * find what the rest of the program forgives, so these rules are stricter than those of the typed rows.
 */

/** A card's attributes as one record. */
export type FlatPerson = OpenRecord;

/** The persons of these cards, each with its place as `__domIndex`. */
export function collectPersons(cards: readonly Pick<Card, "dataset">[]): readonly FlatPerson[] {
  return cards.map(({ dataset }, place) => ({ ...dataset, __domIndex: place }));
}

/** A flat person with what findings say of him. */
export interface Subject {
  readonly id: string;
  readonly name: string;
  readonly isDecedent: boolean;
  readonly data: FlatPerson;
}

export interface Subjects {
  readonly all: readonly Subject[];
  /** In the order in which the IDs first occur. */
  readonly byId: ReadonlyMap<string, readonly Subject[]>;
  /** Whoever is the only one with his ID: nobody else can be meant by it. */
  readonly unique: ReadonlyMap<string, Subject>;
}

/** Whatever is no list reads as nobody. */
export function subjectsOf(persons: unknown): Subjects {
  const all = (Array.isArray(persons) ? persons : []).map((person: unknown): Subject => {
    const data = isRecord(person) ? person : {};
    return {
      id: trimmed(data.ledgerId),
      name: trimmed(data.name) || NO_NAME,
      isDecedent: trimmed(data.isDecedent) === "1" || trimmed(data.relation) === "被相続人",
      data,
    };
  });
  const identified = all.filter((subject) => subject.id !== "");
  const byId = groupBy(identified, (subject) => subject.id);
  const unique = new Map(identified.map((subject) => [subject.id, subject]));
  for (const [id, group] of byId) if (group.length > 1) unique.delete(id);
  return { all, byId, unique };
}

export function trimmed(value: unknown): string {
  return textOf(value).trim();
}

interface StoredList {
  readonly rows: readonly unknown[];
  /** Why nothing can be read: the value is no text, its text no JSON, or its JSON no list. */
  readonly fault?: "no text" | "no JSON" | "no list";
}

export function readStoredList(value: unknown): StoredList {
  if (Array.isArray(value)) return { rows: value };
  if (value === undefined || value === null || value === "") return { rows: [] };
  if (typeof value !== "string") return { rows: [], fault: "no text" };
  try {
    const parsed: unknown = JSON.parse(value);
    return Array.isArray(parsed) ? { rows: parsed } : { rows: [], fault: "no list" };
  } catch {
    return { rows: [], fault: "no JSON" };
  }
}

const ID_FIELDS = [
  "spouseId",
  "partnerLedgerId",
  "partnerId",
  "personId",
  "childLedgerId",
  "parentLedgerId",
  "targetLedgerId",
  "targetId",
  "relatedPersonId",
  "headPersonId",
  "ledgerId",
  "id",
];
const NAME_FIELDS = [
  "name",
  "partnerName",
  "personName",
  "childName",
  "parentName",
  "targetName",
  "relatedPersonName",
  "headPersonName",
];

interface IdFieldInfo {
  /** The first ID of the row, or empty. */
  readonly id: string;
  readonly values: readonly { readonly field: string; readonly value: string }[];
  readonly conflict: boolean;
}

export function idFieldIn(row: OpenRecord): IdFieldInfo {
  const values = ID_FIELDS.filter((field) => field in row)
    .map((field) => ({ field, value: trimmed(row[field]) }))
    .filter(({ value }) => value !== "");
  const id = values[0]?.value ?? "";
  return { id, values, conflict: values.some(({ value }) => value !== id) };
}

export function nameInEntry(row: OpenRecord): string {
  return firstText(row, NAME_FIELDS);
}

export type RelationKind = "adoptive" | "biological";

/** Adoption is tested first. A row that says only 父 or 母 has no kind. */
export function relationKind(row: OpenRecord): RelationKind | undefined {
  const fields = ["relation", "status", "kind", "relationKind", "adoptionRole", "parentType", "childType"];
  const words = fields.map((field) => trimmed(row[field])).join(" ");
  if (/養|adopt/i.test(words)) return "adoptive";
  return /実|嫡出|biological/i.test(words) ? "biological" : undefined;
}

/** "former", "current", empty, or a word that is neither, in lower case. */
export function storedSpouseStatus(row: OpenRecord): string {
  const status = firstText(row, ["status", "marriageStatus", "relationStatus"]).toLowerCase();
  if (/former|divorc|離婚|前婚|元配偶者|解消/.test(status)) return "former";
  return /current|present|現婚|婚姻中|現在|配偶者/.test(status) ? "current" : status;
}

/** Only a row that says so shares its dates. */
export function isDateShareStored(row: OpenRecord): boolean {
  return ["1", "true"].includes(trimmed(row.dateSyncEnabled).toLowerCase());
}

/** The key of two persons whoever names whom. */
export function pairKey(a: string, b: string): string {
  return a < b ? `${a}::${b}` : `${b}::${a}`;
}

export function parentChildKey(parentId: string, childId: string): string {
  return `${parentId}::${childId}`;
}

export interface RelationKeyLists {
  readonly personIds: readonly string[];
  readonly spouseRelationKeys: readonly string[];
  readonly parentChildRelationKeys: readonly string[];
  readonly adoptionRelationKeys: readonly string[];
}

export interface ReportOptions {
  /** The time that the result bears, in ISO 8601. */
  readonly at: string;
  /** False: the caller may change the result. */
  readonly freezeResult?: boolean;
}

export function deepFreeze<Value>(value: Value): Value {
  if (typeof value === "object" && value !== null && !Object.isFrozen(value)) {
    Object.freeze(value);
    for (const part of Object.values(value)) deepFreeze(part);
  }
  return value;
}

function firstText(row: OpenRecord, fields: readonly string[]): string {
  for (const field of fields) {
    const text = trimmed(row[field]);
    if (text !== "") return text;
  }
  return "";
}
