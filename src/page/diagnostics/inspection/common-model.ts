/*
 * Turns the rows that each person's card holds about others into one relation per pair of persons,
 * and compares the resulting keys with those of the inspection. Persons are first indexed by
 * unique ID, then their rows are resolved to two known persons; what fails either step goes to one
 * shared list of unresolved relations. The resolved rows are split by kind, grouped by key and
 * sorted, so that two cards about the same link end as two declarations of one relation. The
 * result is deeply frozen unless the caller declines.
 */
import { groupBy } from "../../base/group-by";
import {
  deepFreeze,
  isDateShareStored,
  pairKey,
  parentChildKey,
  type RelationKeyLists,
  type ReportOptions,
  type Subject,
  storedSpouseStatus,
  subjectsOf,
  trimmed,
} from "../../persons/strict-reading";
import { type ResolvedRow, resolvedRows, type UnresolvedRelation, unresolvedPersons } from "./resolved-rows";

export interface CommonRelationshipModel {
  readonly schemaVersion: "zelkora-common-relations-v1";
  readonly generatedAt: string;
  readonly readOnly: true;
  readonly writeBackEnabled: false;
  readonly source: "person-card-datasets";
  /**
   * A person whose ID is missing or shared with another is not in here, but among the unresolved.
   */
  readonly personsById: Readonly<Record<string, CommonModelPerson>>;
  readonly spouseRelations: readonly SpouseRelation[];
  readonly parentChildRelations: readonly ParentChildRelation[];
  readonly adoptionRelations: readonly AdoptionRelation[];
  /** What cannot be tied to exactly one person by ID. It is never guessed. */
  readonly unresolvedRelations: readonly UnresolvedRelation[];
  /**
   * The same keys as in the lists above, kept apart so that they can be compared with the
   * inspection's.
   */
  readonly relationKeys: RelationKeyLists;
  readonly summary: {
    readonly personCount: number;
    readonly spouseRelationCount: number;
    readonly parentChildRelationCount: number;
    readonly adoptionRelationCount: number;
    readonly unresolvedRelationCount: number;
  };
}

export interface CommonModelPerson {
  readonly ledgerId: string;
  readonly name: string;
  /**
   * The stored text, trimmed; it is empty when nothing was entered and need not be one of the
   * known words.
   */
  readonly sex: string;
  readonly isDecedent: boolean;
}

/**
 * These types follow from what the builder functions return, so a change to a returned object
 * changes the model's type too.
 */
export type SpouseRelation = ReturnType<typeof spouseRelation>;
export type ParentChildRelation = ReturnType<typeof parentChildRelation>;
export type AdoptionRelation = ReturnType<typeof adoptionRelation>;

/** All persons and their relations by ID alone, read from flat persons (`collectPersons`). Bad data never fails it. */
export function buildReadOnlyRelationshipModel(
  persons: unknown,
  { at, freezeResult = true }: ReportOptions,
): CommonRelationshipModel {
  const subjects = subjectsOf(persons);
  const unresolvedRelations = unresolvedPersons(subjects);
  // This call also appends the rows it cannot resolve to the list passed in, so it must run before
  // that list is counted for the summary.
  const rows = resolvedRows(subjects.unique, unresolvedRelations);
  const personIds = [...subjects.unique.keys()].sort();
  const spouseRelations = relationsOfRows(
    rows.filter((row) => row.field === "spouseEntries"),
    spouseRelation,
  );
  const parentChildRelations = relationsOfRows(
    rows.filter((row) => row.parent !== undefined),
    parentChildRelation,
  );
  const adoptionRelations = relationsOfRows(
    rows.filter((row) => row.field === "adoptionEntries" || (row.parent && row.kind === "adoptive")),
    adoptionRelation,
  );
  const keysOf = (relations: readonly { readonly key: string }[]) => relations.map((relation) => relation.key);
  const model: CommonRelationshipModel = {
    schemaVersion: "zelkora-common-relations-v1",
    generatedAt: at,
    readOnly: true,
    writeBackEnabled: false,
    source: "person-card-datasets",
    personsById: Object.fromEntries(personIds.map((id) => [id, modelPerson(subjects.unique.get(id)!)])),
    spouseRelations,
    parentChildRelations,
    adoptionRelations,
    unresolvedRelations,
    relationKeys: {
      personIds,
      spouseRelationKeys: keysOf(spouseRelations),
      parentChildRelationKeys: keysOf(parentChildRelations),
      adoptionRelationKeys: keysOf(adoptionRelations),
    },
    summary: {
      personCount: personIds.length,
      spouseRelationCount: spouseRelations.length,
      parentChildRelationCount: parentChildRelations.length,
      adoptionRelationCount: adoptionRelations.length,
      unresolvedRelationCount: unresolvedRelations.length,
    },
  };
  return freezeResult ? deepFreeze(model) : model;
}

/** Where the keys of the model differ from those that the inspection found by its own reading. */
export function compareRelationshipModel(
  model: Partial<Pick<CommonRelationshipModel, "relationKeys" | "summary">>,
  inspectionResult: { readonly snapshot?: Partial<RelationKeyLists> },
  { at, freezeResult = true }: ReportOptions,
) {
  const mismatches = COMPARED.flatMap(({ list, code, label }) => {
    // A list that is missing on either side counts as empty, so its keys show up as mismatches of
    // the other side.
    const [common, inspected] = [model.relationKeys?.[list] ?? [], inspectionResult.snapshot?.[list] ?? []];
    const commonModelOnly = missingFrom(inspected, common);
    const inspectionOnly = missingFrom(common, inspected);
    // Lists with the same keys in a different order agree.
    if (commonModelOnly.length + inspectionOnly.length === 0) return [];
    const counts = `共通データのみ：${commonModelOnly.length}件、既存検査のみ：${inspectionOnly.length}件。`;
    const message = `${label}の解釈が既存検査と一致しません。${counts}`;
    return [{ code, label, message, commonModelOnly, inspectionOnly }];
  });
  const comparison = {
    checkedAt: at,
    mismatchCount: mismatches.length,
    unresolvedRelationCount: model.summary?.unresolvedRelationCount ?? 0,
    isConsistent: mismatches.length === 0,
    mismatches,
  };
  return freezeResult ? deepFreeze(comparison) : comparison;
}

const COMPARED = [
  { list: "personIds", code: "COMMON_MODEL_PERSON_MISMATCH", label: "人物ID" },
  { list: "spouseRelationKeys", code: "COMMON_MODEL_SPOUSE_MISMATCH", label: "配偶者関係" },
  { list: "parentChildRelationKeys", code: "COMMON_MODEL_PARENT_CHILD_MISMATCH", label: "親子関係" },
  { list: "adoptionRelationKeys", code: "COMMON_MODEL_ADOPTION_MISMATCH", label: "養親子・縁組関係" },
] as const;

/**
 * Gives the keys that `others` lacks. The filter makes a new array, so the sort leaves the model's
 * own lists as they are.
 */
function missingFrom(others: readonly string[], keys: readonly string[]): readonly string[] {
  const known = new Set(others);
  return keys.filter((key) => !known.has(key)).sort();
}

/** One relation for all rows with the same key, sorted by it. Child and parent rows have a direction, the others none. */
function relationsOfRows<Relation>(
  rows: readonly ResolvedRow[],
  relationOf: (key: string, rows: readonly ResolvedRow[]) => Relation,
): readonly Relation[] {
  // For parent L2 and child L1 the key is "L2::L1", whichever card the row is on. A marriage or an
  // entry of 縁組情報 between them gives "L1::L2" from both sides.
  const groups = groupBy(rows, ({ source, target, parent, child }) =>
    parent && child ? parentChildKey(parent.id, child.id) : pairKey(source.id, target.id),
  );
  // Keys are unique after grouping, so the comparison needs no case for equal ones. It goes by
  // character and does not depend on the locale.
  return [...groups].sort(([a], [b]) => (a < b ? -1 : 1)).map(([key, group]) => relationOf(key, group));
}

function modelPerson({ id, name, isDecedent, data }: Subject): CommonModelPerson {
  return { ledgerId: id, name, sex: trimmed(data.sex), isDecedent };
}

/**
 * Keeps what each card says side by side without settling contradictions; whoever reads the
 * relation must choose between the declarations. A group has at least one row, so the first is
 * there.
 */
function spouseRelation(key: string, rows: readonly ResolvedRow[]) {
  return {
    key,
    ...inOrder(rows[0]!),
    declarations: rows.map(({ source, target, rowIndex, stored }) => ({
      sourceLedgerId: source.id,
      targetLedgerId: target.id,
      status: storedSpouseStatus(stored),
      dateSyncEnabled: isDateShareStored(stored),
      marriageDate: trimmed(stored.marriageDate),
      divorceDate: trimmed(stored.divorceDate),
      rowIndex,
    })),
  };
}

function parentChildRelation(key: string, rows: readonly ResolvedRow[]) {
  const { parent, child } = rows[0]!;
  const declaredKinds = [...new Set(rows.map((row) => row.kind))];
  // Looks for a second kind besides "unknown". Adoptive and unknown give "adoptive", adoptive and
  // biological give "mixed", and unknown alone leaves `kind` undefined and gives "unknown".
  const [kind, another] = declaredKinds.filter((declared) => declared !== "unknown");
  return {
    key,
    parentId: parent!.id,
    childId: child!.id,
    parentName: parent!.name,
    childName: child!.name,
    relationType: another === undefined ? (kind ?? "unknown") : "mixed",
    declaredKinds,
    declarations: rows.map((row) => ({ ...placeOf(row), declaredKind: row.kind })),
  };
}

/** The first row decides whether the two are parent and child or only named in 縁組情報. */
function adoptionRelation(key: string, rows: readonly ResolvedRow[]) {
  const { parent, child } = rows[0]!;
  // In the first form the parent is `personId1` even with the higher ID, in line with the key; in
  // the second the lower ID comes first.
  const persons =
    parent && child
      ? { relationForm: "parent-child", parentId: parent.id, childId: child.id, ...pair(parent, child) }
      : { relationForm: "explicit-adoption-entry", ...inOrder(rows[0]!) };
  return { key, ...persons, declarations: rows.map(placeOf) };
}

function placeOf({ field, source, rowIndex }: ResolvedRow) {
  return { sourceField: field, sourceLedgerId: source.id, rowIndex };
}

/**
 * IDs are compared as text, so L0002 comes before L0010, but L10 would come before L2.
 */
function inOrder({ source, target }: ResolvedRow) {
  return source.id < target.id ? pair(source, target) : pair(target, source);
}

function pair(first: Subject, second: Subject) {
  return { personId1: first.id, personId2: second.id, person1Name: first.name, person2Name: second.name };
}
