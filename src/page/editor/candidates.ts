import type { ProjectDocument } from "../document/types";
import type { WordOption } from "../persons/vocabulary";
import type { Draft } from "./draft";
import type { ChildRow, ParentRow, SpouseRow } from "./draft-rows";

/** The persons that the select of a row offers: `value` is the person ID, empty for nobody. */
export function personOptions(
  _document: ProjectDocument,
  _draft: Draft,
  _list: "spouseEntries" | "parents" | "children",
  _row: SpouseRow | ParentRow | ChildRow,
): readonly WordOption[] {
  return [];
}
