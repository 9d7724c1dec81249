import { findCard, updateCards } from "../document/cards";
import { createListeners } from "../document/listeners";
import { selectCard } from "../document/selection";
import { changeDocument, currentDocument, onDocumentChange } from "../document/store";
import { timed } from "../document/timed";
import type { Card, ProjectDocument } from "../document/types";
import { keepGrownCardsOnSheets } from "../layout/grown-cards";
import { type Draft, draftCard, isSameInput, openDraft } from "./draft";
import { typedRelation } from "./fields";
import { type SaveResult, savePerson } from "./save/save-person";

/** "open" also when another person takes the place of the one before, "input" when the user changed anything in the dialog. */
export type EditorNews = "open" | "input" | "save" | "close";

/** One press of 保存. */
export interface SaveAttempt {
  /** The project and the dialog's input before it. */
  readonly document: ProjectDocument;
  readonly draft: Draft;
  readonly result: SaveResult;
  readonly endedAt: Date;
  readonly durationMs: number;
}

let draft: Draft | undefined;
/** What the dialog showed when it opened or last saved. */
let untouched: Draft | undefined;
const listeners = createListeners<[news: EditorNews]>();
const saveListeners = createListeners<[attempt: SaveAttempt]>();

/** Selects the person and opens the editor on him. What was typed for another one is thrown away. */
export function openEditor(personId: string): void {
  timed("editor-open", () => {
    const opened = openDraft(currentDocument(), personId);
    if (opened === undefined) return;
    selectCard(personId);
    draft = opened;
    untouched = opened;
    listeners.tell("open");
  });
}

/** Closes the editor and throws away what was not saved. */
export function hideEditorModal(): void {
  if (draft === undefined) return;
  draft = undefined;
  listeners.tell("close");
}

/** Whom the editor is open on, and his card with what was not saved yet. */
export function editedPerson(): { readonly id: string; readonly card: Card } | undefined {
  return draft && { id: draft.personId, card: draftCard(currentDocument(), draft) };
}

/** Hears when the editor opens, closes, saves or takes input. */
export function onEditorChange(listener: (news: EditorNews) => void): () => void {
  return listeners.add(listener);
}

/** What the dialog shows; undefined while it is closed. */
export function currentDraft(): Draft | undefined {
  return draft;
}

/** Whether anything was typed, chosen or ticked since the editor opened or saved. */
export function hasUnsavedInput(): boolean {
  return draft !== undefined && untouched !== undefined && !isSameInput(draft, untouched);
}

/** Every input of the dialog comes this way. The same object returned means that nothing changed. */
export function changeDraft(change: (draft: Draft) => Draft): void {
  if (draft === undefined) return;
  const next = change(draft);
  if (next === draft) return;
  draft = next;
  listeners.tell("input");
}

/** 続柄表記 is stored while it is typed, and stays when the dialog closes without a save. */
export function typeDisplayRelation(text: string): void {
  if (draft === undefined || draft.fields.isDecedent === "1") return;
  const { personId, opened } = draft;
  changeDocument((document) => updateCards(document, [{ personId, dataset: typedRelation(text) }]), {
    joins: `displayRelation ${personId}`,
  });
  changeDraft((now) => ({
    ...now,
    fields: { ...now.fields, displayRelation: text },
    opened: { ...opened, fields: { ...opened.fields, displayRelation: text } },
  }));
}

/** What both 保存 buttons do: one undo step, or none when nothing changed or the save was refused. */
export function saveEditor(): SaveResult | undefined {
  const typed = draft;
  const isBrokenOff = (result: SaveResult) => !result.ok && result.error !== undefined;
  return typed && timed("person-save", () => save(typed), isBrokenOff);
}

/** Hears of every save, also of one that was refused or failed. */
export function onSaveAttempt(listener: (attempt: SaveAttempt) => void): () => void {
  return saveListeners.add(listener);
}

/** Closes the editor when its person is gone or another project comes. */
export function followEditedPerson(): void {
  onDocumentChange((document, _before, why) => {
    if (draft !== undefined && (why !== "edit" || findCard(document, draft.personId) === undefined)) hideEditorModal();
  });
}

function save(typed: Draft): SaveResult {
  const [document, start] = [currentDocument(), performance.now()];
  const result = savePerson(document, typed, new Date(), () => performance.now());
  const durationMs = performance.now() - start;
  saveListeners.tell({ document, draft: typed, result, endedAt: new Date(), durationMs });
  if (!result.ok && result.error !== undefined) console.error("[editor] a save failed", result.error);
  draft = result.draft;
  if (result.ok) {
    untouched = draft;
    changeDocument(() => keepGrownCardsOnSheets(result.document, document));
  }
  listeners.tell(result.ok ? "save" : "input");
  return result;
}
