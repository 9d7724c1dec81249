import { isRecord } from "#shared/fields";
import { rememberFor } from "#shared/remember";
import { findCard, updateCards } from "../document/cards";
import type { Card, CardData, OpenRecord, ProjectDocument } from "../document/types";
import { recordsOf } from "../document/values";
import { personsInLineKey } from "./line-keys";
import type { RowList } from "./model";
import { changeStoredRows, PERSON_ID_FIELDS, storedPersonId, storedRowsOf, storedText } from "./stored-rows";

// By these a card names other persons. Beside the cards, the keys of shifted and hidden lines and the register
// requests name some too.

/** Lists whose rows are about one other person, and go with him. */
export const RELATION_LISTS = ["spouseEntries", "parents", "children", "adoptionEntries", "marriageEntries"] as const;
const ROW_LISTS: readonly RowList[] = [...RELATION_LISTS, "kosekiEntries"];
export const SPECIAL_PARTIES = ["specialParentId", "childId", "connectingParentId"];
/** The attributes for one person's ID, each with the one for his name. */
const SINGLE_IDS = new Map([
  ["oldLawFromLedgerId", "oldLawFromName"],
  ["adoptionPopupTargetLedgerId", "adoptionPopupTargetName"],
]);
/** Records with keys such as "L0012|auto": what holds for the estate of L0012. */
export const SCOPED_FLAGS = ["disinheritanceScoped", "renunciationScoped"];

/** Every ID that these cards bear or name, also for persons who are not among them. */
export function collectPersonIds(cards: readonly Card[]): ReadonlySet<string> {
  return new Set(cards.flatMap((card) => idsOnCard(card.dataset)));
}

/** Every ID that anything in the project bears or names. */
export function personIdsIn(document: ProjectDocument): ReadonlySet<string> {
  const { bundleHorizontalOffsets, relationshipLineOffsets } = document.relationshipLayout;
  const lineKeys = [
    ...Object.keys(bundleHorizontalOffsets),
    ...Object.keys(relationshipLineOffsets),
    ...document.hiddenRelationshipKeys,
  ];
  return new Set([
    ...collectPersonIds(document.cards),
    ...lineKeys.flatMap(personsInLineKey),
    ...document.kosekiRequestRows.map((row) => storedText(row.ledgerId)),
  ]);
}

/** The cards with other person IDs, in everything by which they name somebody. Each ID is replaced once: an old ID may be a new one too. */
export function translatePersonIds(cards: readonly Card[], ids: ReadonlyMap<string, string>): readonly Card[] {
  const newId = (text: string) => ids.get(text.trim()) ?? text;
  return cards.map((card) => {
    const dataset = Object.entries(card.dataset).map(([field, text]) => {
      if (["ledgerId", "partnerLedgerId"].includes(field) || SINGLE_IDS.has(field)) return [field, newId(text)];
      return [field, /^\s*[[{]/.test(text) ? translateStored(text, newId) : text];
    });
    return { ...card, dataset: Object.fromEntries(dataset) };
  });
}

/** Brings the name that stands beside a person's ID up to date on all cards. */
export function refreshPersonName(document: ProjectDocument, id: string): ProjectDocument {
  const name = findCard(document, id)?.dataset.name?.trim();
  if (name === undefined) return document;
  return updateCards(
    document,
    document.cards.map((card) => ({ ...card, dataset: withName(card.dataset, id, name) })),
  );
}

const idsOnCard = rememberFor((data: CardData): readonly string[] => {
  const special = storedRowsOf(data, "oldLawSpecialRelations");
  const designations = special.flatMap((record) => recordsOf(record.grandchildren));
  const named = [
    storedText(data.ledgerId),
    ...ROW_LISTS.flatMap((list) => idsInRows(data, list)),
    ...special.flatMap((record) => SPECIAL_PARTIES.map((field) => storedText(record[field]))),
    ...designations.flatMap((entry) => [storedText(entry.childId), storedText(entry.parentId)]),
    ...[...SINGLE_IDS.keys()].map((field) => storedText(data[field])),
    ...SCOPED_FLAGS.flatMap((field) => Object.keys(scopedFlags(data[field])).map(decedentOf)),
  ];
  return named.filter((id) => id !== "");
});

/** A damaged text still names whom it named. */
function idsInRows(data: CardData, list: RowList): readonly string[] {
  const rows = storedRowsOf(data, list);
  if (rows.length === 0) return [...(data[list] ?? "").matchAll(/"\s*(L\d+)\s*"/gi)].map((match) => match[1]!);
  return rows.flatMap((row) => PERSON_ID_FIELDS[list].map((field) => storedText(row[field])));
}

export function scopedFlags(text = ""): OpenRecord {
  const value = text === "" ? undefined : parseStored(text);
  return isRecord(value) ? value : {};
}

export function decedentOf(scopeKey: string): string {
  return scopeKey.split("|")[0]!.trim();
}

function parseStored(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

/** The stored text with each ID replaced, also those at the head of keys such as "L0012|auto". */
function translateStored(text: string, newId: (text: string) => string): string {
  const translate = (value: unknown): unknown => {
    if (typeof value === "string") return newId(value);
    if (Array.isArray(value)) return value.map(translate);
    if (!isRecord(value)) return value;
    const entries = Object.entries(value).map(([key, inner]) => {
      const [id = "", ...scope] = key.split("|");
      return [scope.length === 0 ? key : [newId(id), ...scope].join("|"), translate(inner)];
    });
    return Object.fromEntries(entries);
  };
  const stored = parseStored(text);
  const result = JSON.stringify(translate(stored));
  return stored === undefined || result === JSON.stringify(stored) ? text : result;
}

function withName(data: CardData, id: string, name: string): CardData {
  let result = data;
  for (const list of ROW_LISTS) {
    result = changeStoredRows(result, list, (row) => (storedPersonId(list, row) === id ? renamed(row, name) : row));
  }
  for (const [idField, nameField] of SINGLE_IDS) {
    if (storedText(data[idField]) === id) result = { ...result, [nameField]: name };
  }
  return result;
}

/** A stored row with another name for its person, where it has one. */
export function renamed(row: OpenRecord, name: string): OpenRecord {
  const fields = ["name", "partnerName"].filter((field) => storedText(row[field]) !== "");
  if (fields.every((field) => row[field] === name)) return row;
  return { ...row, ...Object.fromEntries(fields.map((field) => [field, name])) };
}
