import type { ProjectDocument } from "../document/types";

/** `error` is a text for the user. */
export type AutoSaveOutcome = { readonly ok: true } | { readonly ok: false; readonly error: string };

/**
 * Keeps the open chart in the protected store. Nothing comes back when nothing was to be done or can be done: without a
 * back end, or put off. A forced save is never put off: it waits for a running one and gives how it ended itself.
 */
export async function performProtectedAutoSave(_reason: string, _forced = false): Promise<AutoSaveOutcome | undefined> {
  return undefined;
}

/** Tells of a change that is to be kept under a reason of its own. */
export function scheduleProtectedAutoSave(_reason?: string): void {}

export function isAutoSaveRunning(): boolean {
  return false;
}

/** Says that a chart need not be kept until it changes: it comes from a file, or is blank. */
export function countAsStored(_document: ProjectDocument): void {}

/** Whether the chart on screen is the one last kept, a changed zoom aside. */
export function isChartStored(): boolean {
  return true;
}

/** From now on changes of the project are kept, and the end of heavy work is heard. */
export function installAutosave(): void {}

/** Looks every 45 seconds whether something is left to keep. */
export function startIntervalCheck(): void {}
