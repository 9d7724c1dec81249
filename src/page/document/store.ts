import type { ProjectDocument } from "./types";

export type ChangeReason = "edit" | "undo" | "restore";
export type DocumentListener = (now: ProjectDocument, before: ProjectDocument, why: ChangeReason) => void;

export interface ChangeOptions {
  /** Successive changes with the same text are one undo step: typing in one field, a drag, a slider. */
  readonly joins?: string;
  /** False for what is no edit: the zoom, the palette's place, repairs after loading. */
  readonly undo?: boolean;
}

export const MAX_UNDO_STEPS = 40;

let current: ProjectDocument;
let undoSteps: readonly ProjectDocument[] = [];
let joining: string | undefined;
const listeners: DocumentListener[] = [];
const waiting: (() => void)[] = [];
let running = false;

/** The project now. */
export function currentDocument(): ProjectDocument {
  return current;
}

/**
 * Replaces the open project by what `change` makes of it. The same object returned means that nothing happened; an
 * error changes nothing and reaches the caller. Asked by a listener, it waits until all listeners have heard of the
 * change before.
 */
export function changeDocument(
  change: (document: ProjectDocument) => ProjectDocument,
  options: ChangeOptions = {},
): void {
  inTurn(() => {
    const before = current;
    const next = change(before);
    if (next === before) return;
    if (options.undo !== false) {
      if (options.joins === undefined || options.joins !== joining) {
        undoSteps = [...undoSteps, before].slice(-MAX_UNDO_STEPS);
      }
      joining = options.joins;
    }
    become(next, "edit");
  });
}

/** Makes a whole checked document the open one. The undo history is left alone. */
export function replaceDocument(document: ProjectDocument): void {
  inTurn(() => {
    joining = undefined;
    become(document, "restore");
  });
}

export function onDocumentChange(listener: DocumentListener): () => void {
  listeners.push(listener);
  return () => {
    const index = listeners.indexOf(listener);
    if (index >= 0) listeners.splice(index, 1);
  };
}

/** Takes the last step back. There is no redo. */
export function performUndo(): boolean {
  const step = undoSteps.at(-1);
  if (step === undefined) return false;
  inTurn(() => {
    undoSteps = undoSteps.slice(0, -1);
    joining = undefined;
    become(step, "undo");
  });
  return true;
}

/** The next change is a step of its own, whatever it joins. Called after every focus change and pointer release. */
export function endUndoStep(): void {
  joining = undefined;
}

export function clearUndo(): void {
  undoSteps = [];
  joining = undefined;
}

export function undoStepCount(): number {
  return undoSteps.length;
}

function inTurn(step: () => void): void {
  if (running) {
    waiting.push(step);
    return;
  }
  step();
}

function become(next: ProjectDocument, why: ChangeReason): void {
  const before = current;
  current = next;
  running = true;
  for (const listener of [...listeners]) {
    try {
      listener(next, before, why);
    } catch (error) {
      console.error("[project] a listener failed", error);
    }
  }
  running = false;
  waiting.shift()?.();
}
