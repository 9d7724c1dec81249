/*
 * Reduces the rows of an inheritance calculation to plain values and finds where two such results
 * differ. Building goes from the project's relations to the decedent, then to the calculated rows,
 * which are cut down and sorted by person. Comparing pairs the rows of both sides by a person key
 * and runs one routine over four groups of fields. Values are normalised on the way into that
 * comparison, so a missing field and a blank or zero one count as the same.
 */
import { compareJapanese } from "../../base/japanese-order";
import type { ProjectDocument } from "../../document/types";
import type { BuildOptions, Form2Row } from "../../heirs/law/types";
import { buildForm2Rows } from "../../heirs/rows";
import { relationsOf } from "../../persons/relations";

export type SnapshotRow = ReturnType<typeof snapshotRow>;
export type InheritanceComparison = ReturnType<typeof compareSnapshots>;

/**
 * The decedent's ID here is the one that was found, even when the caller passed an empty one.
 */
export interface InheritanceSnapshot {
  readonly generatedAt: string;
  readonly decedentLedgerId: string;
  readonly order: number;
  readonly rows: readonly SnapshotRow[];
}

/** Who inherits what in a project, without the words around it. An empty ID stands for the project's decedent. */
export function buildSnapshot(
  document: ProjectDocument,
  decedentId: string,
  order: number,
  options: BuildOptions,
  at: string,
): InheritanceSnapshot {
  const relations = relationsOf(document);
  const decedent = decedentId === "" ? relations.decedent : relations.person(decedentId);
  if (decedent === undefined) throw new Error("被相続人を特定できません。");
  // The caller's options are spread last, so they can override skipNextSuccessionDepth.
  const rows = buildForm2Rows(relations, decedent.id, order, { skipNextSuccessionDepth: true, ...options });
  return { generatedAt: at, decedentLedgerId: decedent.id, order, rows: snapshotRows(rows) };
}

/** Only what decides an inheritance, sorted by person. */
export function snapshotRows(rows: readonly Form2Row[]): readonly SnapshotRow[] {
  return rows
    .map(snapshotRow)
    .toSorted((a, b) => compareJapanese(a.ledgerId, b.ledgerId) || compareJapanese(a.name, b.name));
}

/**
 * Where two results of the same inheritance differ. Whoever is in one of them only differs from nobody. Shares are compared as
 * texts: 1/2 is not 2/4.
 */
export function compareSnapshots(legacy: { readonly rows: Rows }, common: { readonly rows: Rows }) {
  // A Map holds one row for a key: if two rows of one result share a key, the later one replaces
  // the earlier.
  const [legacyRows, commonRows] = [legacy, common].map(({ rows }) => new Map(rows.map((row) => [keyOf(row), row])));
  // The union of both key sets brings in persons known to one side only. Sorting makes the order
  // of the mismatches independent of the order of the rows.
  const keys = [...new Set([...legacyRows!.keys(), ...commonRows!.keys()])].sort();
  const pairs = keys.map((key): Pair => {
    const [legacyRow, commonRow] = [legacyRows!.get(key), commonRows!.get(key)];
    // Each key came from one of the two maps, so at least one row exists. The legacy row gives the
    // ID and name if there is one.
    return { who: legacyRow ?? commonRow!, legacy: legacyRow ?? NOBODY, common: commonRow ?? NOBODY };
  });

  // A pair gives one item for a group however many of its fields differ: another candidate word
  // and another relation together count once.
  const candidateMismatches = mismatches(pairs, { candidate: "Candidate", relationToDecedent: "Relation" });
  const rankMismatches = mismatches(pairs, {
    rankCategory: "Rank",
    ascendantGeneration: "AscendantGeneration",
    oldLawIsanRank: "OldLawIsanRank",
    oldLawDesignatedInheritanceType: "OldLawDesignatedInheritanceType",
  });
  const representationMismatches = mismatches(pairs, {
    representationKind: "Representation",
    branchKey: "Branch",
    siblingWeight: "SiblingWeight",
  });
  // The empty suffix makes the keys of an item plain legacy and common.
  const legalShareMismatches = mismatches(pairs, { legalShare: "" });
  const lists = { candidateMismatches, rankMismatches, representationMismatches, legalShareMismatches };
  // Adds up items, not persons. Somebody who differs in candidate and rank counts twice, so the
  // total can exceed comparedPersonCount.
  const mismatchCount = Object.values(lists).reduce((total, list) => total + list.length, 0);
  return { comparedPersonCount: keys.length, ...lists, mismatchCount };
}

/**
 * Its return type is SnapshotRow. A field added here enters snapshots but is compared only once it
 * is also listed in compareSnapshots.
 */
function snapshotRow(row: Form2Row) {
  const { ledgerId, name, relationToDecedent, candidate, rankCategory, ascendantGeneration, siblingWeight } = row;
  const { branchKey, legalShare, oldLawDesignatedInheritanceType, oldLawIsanRank } = row;
  return {
    ledgerId,
    name,
    relationToDecedent,
    candidate,
    rankCategory,
    ascendantGeneration,
    siblingWeight,
    branchKey,
    representationKind: representationKind(relationToDecedent),
    legalShare,
    oldLawDesignatedInheritanceType,
    oldLawIsanRank,
  };
}

/**
 * Works from the relation's wording. The word must end there or be followed by ・, so 孫 and 孫・ with
 * more after it match, but 孫 followed directly by another character does not.
 */
function representationKind(relation: string): "" | "直系卑属の代襲" | "兄弟姉妹の代襲" {
  if (/^(孫|曾孫|玄孫|第[0-9]+世代卑属)(・|$)/.test(relation)) return "直系卑属の代襲";
  return /^(甥姪|甥|姪)(・|$)/.test(relation) ? "兄弟姉妹の代襲" : "";
}

type Rows = readonly Partial<SnapshotRow>[];

interface Pair {
  readonly who: Partial<SnapshotRow>;
  readonly legacy: Partial<SnapshotRow>;
  readonly common: Partial<SnapshotRow>;
}

/**
 * Its fields read as "" or 0, so a person on one side only shows up just in the groups where that
 * side holds something else.
 */
const NOBODY: Partial<SnapshotRow> = {};

/**
 * A blank ID falls back to the name as well, hence || and not ??. The prefix keeps a name from
 * meeting an equal ID.
 */
function keyOf({ ledgerId, name }: Partial<SnapshotRow>): string {
  return ledgerId?.trim() || `name:${name?.trim() ?? ""}`;
}

/** One item for each pair that differs in any of the fields, with all their values: candidate → legacyCandidate, commonCandidate. */
function mismatches(pairs: readonly Pair[], fields: { readonly [Field in keyof SnapshotRow]?: string }) {
  const names = Object.entries(fields) as [keyof SnapshotRow, string][];
  return pairs
    .filter(({ legacy, common }) => names.some(([field]) => fieldOf(legacy, field) !== fieldOf(common, field)))
    .map(({ who, legacy, common }) => ({
      ledgerId: fieldOf(who, "ledgerId"),
      name: fieldOf(who, "name"),
      ...Object.fromEntries(
        names.flatMap(([field, name]) => [
          [`legacy${name}`, fieldOf(legacy, field)],
          [`common${name}`, fieldOf(common, field)],
        ]),
      ),
    }));
}

/**
 * These are compared as numbers, with a missing value as 0. A numeric field left out of this set
 * would be compared as text, where missing and 0 differ.
 */
const NUMBERS: ReadonlySet<keyof SnapshotRow> = new Set([
  "rankCategory",
  "ascendantGeneration",
  "siblingWeight",
  "oldLawIsanRank",
]);

function fieldOf(row: Partial<SnapshotRow>, field: keyof SnapshotRow): string | number {
  return NUMBERS.has(field) ? Number(row[field] ?? 0) : String(row[field] ?? "").trim();
}
