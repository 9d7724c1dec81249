import type { ProjectDocument } from "../../document/types";

export interface DataAuditInfo {
  readonly personCount: number;
  readonly dataSignature: string;
}

/**
 * Tells whether two results were worked out from the same persons: names, dates, house heads and relations, wherever the cards
 * stand. Sex, 廃除 and who the decedent is are not in it.
 */
export function dataSignatureOf({ cards }: Pick<ProjectDocument, "cards">): DataAuditInfo {
  const persons = cards.map(({ dataset }) =>
    [...TEXTS.map((field) => dataset[field] ?? ""), ...LISTS.map((field) => dataset[field] ?? "[]")].join("\u001f"),
  );
  return { personCount: cards.length, dataSignature: hashOfText(persons.sort().join("\u001e")) };
}

/** 32-bit FNV-1a, but over 16-bit units, as eight hexadecimal digits. */
export function hashOfText(text: string): string {
  let hash = 2166136261;
  for (let place = 0; place < text.length; place += 1) {
    hash = Math.imul(hash ^ text.charCodeAt(place), 16777619);
  }
  return (hash >>> 0).toString(16).padStart(8, "0");
}

const TEXTS = [
  "ledgerId",
  "name",
  "isDecedent",
  "birth",
  "death",
  "nyufuMarriageEnabled",
  "nyufuMarriage",
  "retirementEnabled",
  "retirement",
  "nyufuDivorceEnabled",
  "nyufuDivorce",
  "nyufuMarriageKeepHouseHead",
  "oldLawKoshu",
  "oldLawDissolvedAdoptionRep",
  "oldLawReceiveEnabled",
  "oldLawReceiveType",
  "oldLawFromLedgerId",
  "oldLawFromName",
];
const LISTS = ["spouseEntries", "children", "parents", "adoptionEntries"];
