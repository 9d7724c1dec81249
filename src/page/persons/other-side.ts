import type { ChildEntry, ParentEntry, Person, SpouseEntry } from "./model";
import { childStatusOf, newRow } from "./rows";
import {
  childStatusToParentRelation,
  deriveParentRelationBySex,
  normalizeChildStatusForStorage,
  parentRelationToChildStatus,
} from "./vocabulary";

/** Such rows stand in no file. */
const stored = {};
const BLANK_SPOUSE = { ...newRow("spouseEntries", { personId: "" }), stored };
const BLANK_CHILD = { ...newRow("children", { personId: "" }), stored };
const BLANK_PARENT = { ...newRow("parents", { personId: "" }), stored };

/** The row for `partner` that follows from his own row. */
export function spouseRowFrom(partner: Person, row: SpouseEntry): SpouseEntry {
  const { dateSyncEnabled, marriageDate, divorceDate } = row;
  return {
    ...BLANK_SPOUSE,
    ...whom(partner),
    status: row.status,
    dateSyncEnabled,
    ...(dateSyncEnabled && { marriageDate, divorceDate }),
  };
}

/** The parent's row for `child` that follows from the child's own row. */
export function childRowFrom(child: Person, row: ParentEntry): ChildEntry {
  const status = parentRelationToChildStatus(row.relation, child.sex);
  return { ...BLANK_CHILD, ...whom(child), relation: "子", status, ...adoption(row) };
}

/** The child's row for `parent` that follows from the parent's own row. */
export function parentRowFrom(parent: Person, row: ChildEntry): ParentEntry {
  const status = normalizeChildStatusForStorage(childStatusOf(row), "不明", parent.sex);
  const relation = childStatusToParentRelation(status, parent.sex) || deriveParentRelationBySex("", parent.sex) || "親";
  return { ...BLANK_PARENT, ...whom(parent), relation, ...adoption(row) };
}

/** `person` with what a save of `edited` would leave of his rows for him. Rows that it would add are not made. */
export function linkedAs(edited: Person, person: Person): Person {
  const partner = rowFor(person, edited.spouseEntries);
  const parent = rowFor(person, edited.parents);
  const child = rowFor(person, edited.children);
  const status = parentRelationToChildStatus(parent?.relation ?? "", edited.sex);
  const relation = childStatusToParentRelation(child?.status ?? "", edited.sex);
  return {
    ...person,
    spouseEntries: relinked(edited, person.spouseEntries, partner && { status: partner.status }),
    children: relinked(edited, person.children, parent && (status ? { status } : {})),
    parents: relinked(edited, person.parents, child && (relation ? { relation } : {})),
  };
}

function rowFor<Entry extends { readonly personId: string }>({ id }: Person, rows: readonly Entry[]) {
  return rows.find((row) => row.personId === id);
}

/** The rows with other words in the one for `edited`, or without it. */
function relinked<Entry extends { readonly personId: string }>(
  edited: Person,
  rows: readonly Entry[],
  words: Partial<Entry> | undefined,
): readonly Entry[] {
  const own = rowFor(edited, rows);
  if (own === undefined) return rows;
  return rows.flatMap((row) => (row !== own ? row : words === undefined ? [] : { ...row, ...words }));
}

function whom({ id, name }: Person) {
  return { personId: id, name, reciprocalLink: true };
}

/** Dates cross only when their card shares them. */
function adoption(row: ChildEntry | ParentEntry) {
  const { dateSyncEnabled, adoptionDate, dissolutionDate, adoptionDateEnabled, dissolutionDateEnabled } = row;
  return {
    dateSyncEnabled,
    adoptionDateEnabled,
    dissolutionDateEnabled,
    ...(dateSyncEnabled && { adoptionDate, dissolutionDate }),
  };
}
