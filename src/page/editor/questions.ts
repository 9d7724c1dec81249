import type { ProjectDocument } from "../document/types";
import type { Draft } from "./draft";

/** What the user just did in a row. */
export interface RowChange {
  readonly list: "spouseEntries" | "parents" | "children";
  readonly key: string;
  /** "kind": 現 or 前, 子区分, 親区分. */
  readonly what: "person" | "kind";
}

/** A yes/no question. The dialog shows `draft` while it is open, and then what the answer makes of it. */
export interface Question {
  readonly message: string;
  readonly draft: Draft;
  readonly yes: (draft: Draft) => Draft;
  readonly no: (draft: Draft) => Draft;
}

/** What to ask after a change that `draft` already has; undefined when nothing is unclear. */
export function questionAfter(_document: ProjectDocument, _draft: Draft, _change: RowChange): Question | undefined {
  return undefined;
}
