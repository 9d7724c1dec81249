import { findCard } from "../document/cards";
import type { Card, ProjectDocument } from "../document/types";
import { linesBesideMemo, normalizeMemoMoveUp } from "../persons/card-face";
import { withPrintedDates } from "../persons/printed-dates";
import { withRows } from "../persons/rows";
import { type ChildRow, type DraftLists, readLists, storedRows, typedRows } from "./draft-rows";
import { type BasicField, type BasicFields, readFields, withFields } from "./fields";
import { areRowsChanged, withOwnRelations } from "./own-relations";

/** What the dialog shows of a person and lets the user change. */
interface DraftContent extends DraftLists {
  readonly fields: BasicFields;
}

/** The input of the open dialog. It is never changed, only replaced. */
export interface Draft extends DraftContent {
  readonly personId: string;
  /** The person's card when he was opened or last saved. */
  readonly card: Card;
  /** What the dialog showed then. Whatever differs now is the user's change; the rest stays as it is stored. */
  readonly opened: DraftContent;
  /** Children about whom a question was answered since then, also those who are in no row any more. The last answer counts. */
  readonly answered: readonly ChildRow[];
}

/** What the dialog shows when it opens for a person; undefined when he is not on the chart. */
export function openDraft(document: ProjectDocument, personId: string): Draft | undefined {
  const card = findCard(document, personId);
  if (card === undefined) return undefined;
  const content = { fields: readFields(card.dataset), ...readLists(document, personId) };
  return { personId, card, ...content, opened: content, answered: [] };
}

/** What the dialog goes on with after a save: everything as it is stored, but the basic fields as the user typed them. */
export function reopenDraft(document: ProjectDocument, { personId, fields, opened }: Draft): Draft {
  const now = openDraft(document, personId)!;
  const typed = Object.entries(fields).filter(([field, text]) => text !== opened.fields[field as BasicField]);
  const { displayRelation } = now.fields;
  return { ...now, fields: { ...now.fields, ...Object.fromEntries(typed), displayRelation } };
}

const drafts = new WeakMap<Draft, { readonly document: ProjectDocument; readonly card: Card }>();

/**
 * The person's card as 保存 would write it, on top of whatever else changed on it. It has every relation that the dialog
 * shows, also one that only the other person's card records so far.
 */
export function draftCard(document: ProjectDocument, draft: Draft): Card {
  const known = drafts.get(draft);
  if (known?.document === document) return known.card;
  const card = writtenCard(document, draft, true);
  drafts.set(draft, { document, card });
  return card;
}

/** The card that the save stores. Without a change of relations, one that only the other card records stays so. */
export function savedCard(document: ProjectDocument, draft: Draft): Card {
  return areRelationsChanged(draft) ? draftCard(document, draft) : writtenCard(document, draft, false);
}

/** Whether the dialog holds the same input in both. 続柄表記 is stored while it is typed, so it is never unsaved. */
export function isSameInput(now: Draft, before: Draft): boolean {
  const input = (draft: Draft) => JSON.stringify([{ ...draft.fields, displayRelation: "" }, typedRows(draft)]);
  return now === before || input(now) === input(before);
}

/** Whether 保存 carries anything over to the other cards. */
export function areRelationsChanged(draft: Draft): boolean {
  return draft.fields.sex !== draft.opened.fields.sex || areRowsChanged(draft, draft.opened);
}

function writtenCard(document: ProjectDocument, draft: Draft, withRelations: boolean): Card {
  const { opened } = draft;
  const before = findCard(document, draft.personId) ?? draft.card;
  const dataset = withFields(before.dataset, draft.fields, opened.fields);
  let card = dataset === before.dataset ? before : { ...before, dataset };
  for (const list of ["kosekiEntries", "honsekiHistoryEntries"] as const) {
    if (draft[list] !== opened[list]) card = withRows(card, list, storedRows(list, draft[list], opened[list]));
  }
  const related = withRelations ? withOwnRelations(card, document, draft, opened) : card;
  if (related !== card) card = withPrintedDates(related);
  return card === before ? card : withMemoOnFace(card);
}

/** The memo stands no higher than the card has lines. */
function withMemoOnFace(card: Card): Card {
  const wanted = normalizeMemoMoveUp(card.dataset.memoMoveUp);
  const possible = Math.min(wanted, linesBesideMemo(card.dataset, false).length);
  const memoMoveUp = possible === 0 ? "" : String(possible);
  return memoMoveUp === (card.dataset.memoMoveUp ?? "") ? card : { ...card, dataset: { ...card.dataset, memoMoveUp } };
}
