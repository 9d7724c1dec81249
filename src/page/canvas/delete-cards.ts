import { isTypingTarget } from "../base/elements";
import { showConfirm } from "../base/messages";
import { findCard, removeCards } from "../document/cards";
import { selectCard, selection } from "../document/selection";
import { changeDocument, clearUndo, currentDocument } from "../document/store";
import type { ProjectDocument } from "../document/types";
import { expectedRelation } from "../heirs/estimated-relations";
import { type ReferenceCleanupStatus, withoutReferencesTo } from "../persons/reference-cleanup";
import { withRelationWordsSince } from "../persons/relation-words";

interface DeleteOptions {
  /** The persons were selected as a group, which counts also when it has one member. */
  readonly rangeDelete?: boolean;
  readonly skipConfirm?: boolean;
  /** What else goes with them, in the same change. */
  readonly also?: (project: ProjectDocument) => ProjectDocument;
}

/**
 * Deletes persons, with all that names them elsewhere, after the user has agreed. One person is an undo step; the deletion
 * of a group empties the undo history. False when nobody was deleted, also while an earlier question is still open.
 */
export async function deletePersonCardsFromCanvas(
  personIds: readonly string[],
  { rangeDelete = false, skipConfirm = false, also = (project) => project }: DeleteOptions = {},
): Promise<boolean> {
  const onChart = () => personIds.filter((personId) => findCard(currentDocument(), personId) !== undefined);
  const count = onChart().length;
  const isGroup = rangeDelete || count > 1;
  if (count === 0) return false;
  if (!skipConfirm && !(await isAgreed(isGroup ? GROUP_QUESTION : QUESTION))) return false;

  const deleted = new Set(onChart());
  if (deleted.size === 0) return false;
  changeDocument((project) => also(withoutPersons(project, deleted)));
  selectCard("");
  if (isGroup) clearUndo();
  return true;
}

/** Delete takes away the selected group, else the selected person. */
export function handleDeleteKey(event: KeyboardEvent): void {
  const { focus, cards } = selection();
  if (event.key !== "Delete" || focus === "" || isTypingTarget(document.activeElement)) return;
  event.preventDefault();
  void deletePersonCardsFromCanvas(cards.length > 0 ? cards : [focus], { rangeDelete: cards.length > 0 });
}

/** What the last clean-up of references did. */
export function deletedReferenceCleanupStatus(): ReferenceCleanupStatus | undefined {
  return lastCleanup;
}

/** The step by which a project that is read names nobody who is not on its chart. */
export function withoutMissingPersons(project: ProjectDocument): ProjectDocument {
  return withoutReferences(project, { pruneMissing: true });
}

/** Takes away what names deleted or missing persons, outside the undo history. */
export function cleanUpReferences(what: ReferencesToGo): ReferenceCleanupStatus | undefined {
  changeDocument((project) => withoutReferences(project, what), { undo: false });
  return lastCleanup;
}

interface ReferencesToGo {
  readonly deletedIds?: readonly string[];
  /** Also those to persons who are not on the chart. */
  readonly pruneMissing?: boolean;
}

const QUESTION = "選択されている人物カードを削除します。";
const GROUP_QUESTION = "範囲選択した人物カードを削除します。\nこの操作は元に戻せません\nよろしいですか？";

let isAsking = false;
let lastCleanup: ReferenceCleanupStatus | undefined;

async function isAgreed(question: string): Promise<boolean> {
  if (isAsking) return false;
  isAsking = true;
  try {
    return await showConfirm(question);
  } finally {
    isAsking = false;
  }
}

function withoutPersons(project: ProjectDocument, deleted: ReadonlySet<string>): ProjectDocument {
  const left = removeCards(withoutReferences(project, { deletedIds: [...deleted] }), deleted);
  return withRelationWordsSince(project, left, expectedRelation);
}

function withoutReferences(project: ProjectDocument, what: ReferencesToGo): ProjectDocument {
  const cleanup = withoutReferencesTo(project, { ...what, checkedAt: new Date() });
  lastCleanup = cleanup.status;
  return cleanup.document;
}
