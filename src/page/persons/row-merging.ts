import type { ChildEntry, ParentEntry, SpouseEntry } from "./model";
import { isSpouseKosekiOnlyRow, storedText } from "./stored-rows";

const UNSPECIFIC = new Set(["子", "養子", "養女", "親", "人物"]);

/** One row for each partner, at the place of his first. Later fields win, blank ones too. Rows that only hold register data stay. */
export function dedupeSpouseEntries(rows: readonly SpouseEntry[]): readonly SpouseEntry[] {
  return oneRowEach(
    rows.filter((row) => row.personId !== "" || isSpouseKosekiOnlyRow(row)),
    mergeSpouseRows,
  );
}

/**
 * One row for each child or parent, at the place of the first. The first most specific relation word and the first
 * status stay, of dates and texts the last that is not blank; flags and marks are those of the first row.
 */
export function dedupeRelationRowsByIdentity<Entry extends ChildEntry | ParentEntry>(
  rows: readonly Entry[],
): readonly Entry[] {
  return oneRowEach(
    rows.filter((row) => row.personId !== ""),
    mergeFamilyRows,
  );
}

function oneRowEach<Entry extends { readonly personId: string }>(
  rows: readonly Entry[],
  merge: (first: Entry, later: Entry) => Entry,
): readonly Entry[] {
  const result: Entry[] = [];
  const places = new Map<string, number>();
  for (const row of rows) {
    const place = row.personId === "" ? undefined : places.get(row.personId);
    if (place === undefined) {
      places.set(row.personId, result.length);
      result.push(row);
    } else {
      result[place] = merge(result[place]!, row);
    }
  }
  return result;
}

function mergeSpouseRows(first: SpouseEntry, later: SpouseEntry): SpouseEntry {
  const given = Object.entries(later).filter(([field, value]) => says(later, field, value));
  return {
    ...first,
    ...Object.fromEntries(given),
    name: later.name || first.name,
    stored: { ...first.stored, ...later.stored },
  };
}

/** Whether a field was given, and does not only hold what an absent one means. */
function says(row: SpouseEntry, field: string, value: unknown): boolean {
  if (field === "status") return row.status === "former" || storedText(row.stored.status) !== "";
  const absent = field === "dateSyncEnabled" ? value === true : value === "" || value === false;
  return !absent || field in row.stored;
}

function mergeFamilyRows<Entry extends ChildEntry | ParentEntry>(first: Entry, later: Entry): Entry {
  const merged = {
    ...first,
    name: first.name || later.name,
    relation: specificity(first.relation) >= specificity(later.relation) ? first.relation : later.relation,
    adoptionDate: later.adoptionDate || first.adoptionDate,
    dissolutionDate: later.dissolutionDate || first.dissolutionDate,
    adoptionDateEnabled: firstFlag(first, later, "adoptionDateEnabled"),
    dissolutionDateEnabled: firstFlag(first, later, "dissolutionDateEnabled"),
    memo: later.memo || first.memo,
    prevHonseki: later.prevHonseki || first.prevHonseki,
    prevHeadName: later.prevHeadName || first.prevHeadName,
    nextHonseki: later.nextHonseki || first.nextHonseki,
    nextHeadName: later.nextHeadName || first.nextHeadName,
    stored: { ...later.stored, ...first.stored },
  };
  if (!("status" in first) || !("status" in later)) return merged;
  return {
    ...merged,
    status: first.status || later.status,
    noSpouseCoParent: first.noSpouseCoParent || later.noSpouseCoParent,
    spouseJointAdoption: first.spouseJointAdoption || later.spouseJointAdoption,
  };
}

function specificity(relation: string): number {
  if (relation === "") return 0;
  return UNSPECIFIC.has(relation) ? 1 : 2;
}

function firstFlag(
  first: ChildEntry | ParentEntry,
  later: ChildEntry | ParentEntry,
  flag: "adoptionDateEnabled" | "dissolutionDateEnabled",
): boolean {
  return first[flag] || (!(flag in first.stored) && later[flag]);
}
