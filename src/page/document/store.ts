import { isDialogOpen } from "../base/dialogs";
import { createListeners, inTurn } from "./listeners";
import { startDocument } from "./start";
import type { ProjectDocument } from "./types";

/** "restore": another project, or another state of this one, took the place of what was open. */
export type ChangeReason = "edit" | "undo" | "restore";
export type DocumentListener = (now: ProjectDocument, before: ProjectDocument, why: ChangeReason) => void;

export interface ChangeOptions {
  /** Successive changes with the same text are one undo step: typing in one field, a drag, a slider. */
  readonly joins?: string;
  /** False for what is no edit: the zoom, the palette's place, repairs after loading. */
  readonly undo?: boolean;
  /** What the pointer moves, and the way back when that is called off: no step follows it. */
  readonly byPointer?: boolean;
}

/** What else has to change because of a change; the same project where nothing has to. */
type ChangeStep = (now: ProjectDocument, before: ProjectDocument) => ProjectDocument;

export const MAX_UNDO_STEPS = 40;

let current = startDocument;
let undoSteps: readonly ProjectDocument[] = [];
let joining: string | undefined;
const documentListeners = createListeners<Parameters<DocumentListener>>();
const undoListeners = createListeners<[possible: boolean]>();
const changeSteps: ChangeStep[] = [];

/** The project now. */
export function currentDocument(): ProjectDocument {
  return current;
}

/**
 * Replaces the open project by what `change` makes of it. The same object returned means that nothing happened; an
 * error changes nothing and reaches the caller. A joined change back to the project with which its step began takes
 * that step away, so a drag can be called off. Asked by a listener, it waits until all listeners have heard of the
 * change before.
 */
export function changeDocument(
  change: (document: ProjectDocument) => ProjectDocument,
  options: ChangeOptions = {},
): void {
  inTurn(() => {
    const changed = change(current);
    if (changed === current) return;
    const next = options.byPointer ? changed : changeSteps.reduce((now, step) => step(now, current), changed);
    let steps = undoSteps;
    if (options.undo !== false) {
      const joined = options.joins !== undefined && options.joins === joining;
      const isCalledOff = joined && next === undoSteps.at(-1);
      if (!joined) steps = [...undoSteps, current].slice(-MAX_UNDO_STEPS);
      if (isCalledOff) steps = undoSteps.slice(0, -1);
      joining = isCalledOff ? undefined : options.joins;
    }
    become(next, steps, "edit");
  });
}

/** A step that follows every change, in the order of registration and within the same undo step. */
export function registerChangeStep(step: ChangeStep): void {
  changeSteps.push(step);
}

/** Makes a whole checked document the open one. The undo history is left alone. */
export function replaceDocument(document: ProjectDocument): void {
  inTurn(() => {
    joining = undefined;
    become(document, undoSteps, "restore");
  });
}

/** Listeners run right after each change, in the order of their registration. */
export function onDocumentChange(listener: DocumentListener): () => void {
  return documentListeners.add(listener);
}

/** Takes the last step back, also the zoom and whatever else changed since. There is no redo, and no undo beneath an open dialog. */
export function performUndo(): void {
  if (isDialogOpen()) return;
  inTurn(() => {
    const step = undoSteps.at(-1);
    if (step === undefined) return;
    joining = undefined;
    become(step, undoSteps.slice(0, -1), "undo");
  });
}

/** The next change is a step of its own, whatever it joins. Called after every focus change and pointer release. */
export function endUndoStep(): void {
  joining = undefined;
}

export function clearUndo(): void {
  joining = undefined;
  keepUndoSteps([]);
}

export function undoStepCount(): number {
  return undoSteps.length;
}

/** Hears whether there is something to undo, each time that this changes. At the start there is nothing. */
export function onUndoChange(listener: (possible: boolean) => void): () => void {
  return undoListeners.add(listener);
}

function become(next: ProjectDocument, steps: readonly ProjectDocument[], why: ChangeReason): void {
  const before = current;
  current = next;
  keepUndoSteps(steps);
  documentListeners.tell(next, before, why);
}

function keepUndoSteps(steps: readonly ProjectDocument[]): void {
  const wasPossible = undoSteps.length > 0;
  undoSteps = steps;
  if (steps.length > 0 !== wasPossible) undoListeners.tell(!wasPossible);
}
