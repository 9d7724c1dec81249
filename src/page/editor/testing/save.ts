/*
 * Lets a test edit one person as the editor would: open the card, apply changes to the draft,
 * save. `fields`, `row` and `release` build the changes, `typed` applies them in order, and `save`
 * stores the result and throws if saving fails.
 */
import type { ProjectDocument } from "../../document/types";
import { type Family, familyDocument } from "../../persons/testing/family";
import { type Draft, openDraft } from "../draft";
import { blankRow, type DraftList, type DraftLists, type DraftRows } from "../draft-rows";
import type { BasicFields } from "../fields";
import { personIn } from "../save/linked-cards";
import { type Saved, savePerson } from "../save/save-person";

/**
 * Fixed, so that results do not depend on the day of the run. Month 0 is January.
 */
export const TODAY = new Date(2026, 0, 15);

export type Input = (draft: Draft, document: ProjectDocument) => Draft;

/** The persons, by ID, after one of them was opened, changed and saved. */
export function save(before: Family | ProjectDocument, id: string, ...inputs: readonly Input[]) {
  // The key `cards` marks a document, so no person in a family may have that name.
  const document = "cards" in before ? (before as ProjectDocument) : familyDocument(before as Family);
  const result = savePerson(document, typed(document, id, ...inputs), TODAY);
  if (!result.ok) throw result.error ?? new Error(result.message);
  return { ...(result as Saved), person: (of: string) => personIn(result.document, of) };
}

export function typed(document: ProjectDocument, id: string, ...inputs: readonly Input[]): Draft {
  // Later inputs see what earlier ones did. The ID must belong to a card.
  return inputs.reduce((draft, input) => input(draft, document), openDraft(document, id)!);
}

export function fields(changed: Partial<BasicFields>): Input {
  return (draft) => ({ ...draft, fields: { ...draft.fields, ...changed } });
}

function rowsIn<List extends DraftList>(lists: DraftLists, list: List) {
  return lists[list];
}

/** Changes the row for a person, or adds one. */
export function row<List extends DraftList>(
  list: List,
  personId: string,
  changed: Partial<DraftRows[List]> = {},
): Input {
  return (draft, document) => {
    const rows = rowsIn(draft, list);
    const place = rows.findIndex((other) => other.personId === personId);
    const { name } = personIn(document, personId);
    // Without a match `place` is -1 and `rows[-1]` is undefined, so a blank row is used. Person
    // and name come last and cannot be overridden by `changed`.
    const next = { ...(rows[place] ?? blankRow(list, rows)), ...changed, personId, name };
    // `with(-1, …)` would replace the last row, hence the separate case for adding.
    return { ...draft, [list]: place === -1 ? [...rows, next] : rows.with(place, next) };
  };
}

/** 解除: the row stays, without its person. */
export function release<List extends DraftList>(list: List, personId: string): Input {
  return (draft) => {
    const rows = rowsIn(draft, list);
    // The key is kept, so that the emptied row is still the same row.
    return {
      ...draft,
      [list]: rows.map((other) => (other.personId === personId ? { ...blankRow(list, rows), key: other.key } : other)),
    };
  };
}
