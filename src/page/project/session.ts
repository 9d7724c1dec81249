import { closeAllDialogs } from "../base/dialogs";
import { cancelDrag } from "../base/drag";
import { waitForHeavyWorkToFinish } from "../base/heavy-operations";
import { roundedMs } from "../base/operation-times";
import { scrollToCard } from "../canvas/show-card";
import { createListeners } from "../document/listeners";
import { selection } from "../document/selection";
import { clearUndo, currentDocument, replaceDocument } from "../document/store";
import { timed } from "../document/timed";
import type { ProjectDocument } from "../document/types";
import { relationsOf } from "../persons/relations";
import { countAsStored, performProtectedAutoSave } from "./autosave";
import { refreshProjectFolderPath } from "./project-folder";
import { isSameChart } from "./same-chart";

/** Where a chart comes from. A file that the page read by itself has no path. */
export type Origin =
  | { readonly kind: "file"; readonly filePath: string }
  | { readonly kind: "recoveryPoint"; readonly savedAt: string }
  | { readonly kind: "blank" };

/** How long it took to find out who is related to whom when the last project was opened. */
export interface LoadStatus {
  readonly preparedAt: string;
  readonly personCount: number;
  readonly durationMs: number;
  readonly writeBack: false;
}

let projectPath = "";
/** When the open project came into the page. */
let openedAt = Date.now();
/** The chart as it was opened, saved or started with; none after a restored copy. */
let saved: ProjectDocument | undefined = currentDocument();
/** The chart as 復元 brought it, and the time that its copy bears. */
let restored: { readonly document: ProjectDocument; readonly savedAt: string } | undefined;
let loadStatus: LoadStatus | undefined;
const pathListeners = createListeners<[filePath: string]>();

/** The file of the chart on screen; empty as long as it has none. */
export function currentProjectPath(): string {
  return projectPath;
}

export function onProjectPathChange(listener: (filePath: string) => void): () => void {
  return pathListeners.add(listener);
}

/** Undefined until a project is opened. */
export function lastLoadStatus(): LoadStatus | undefined {
  return loadStatus;
}

/** Whether the chart is another one than was opened, saved or started with. */
export function hasUnsavedChanges(): boolean {
  return !isSameChart(currentDocument(), saved);
}

/** Says which state of the chart the user's file holds. */
export function countAsSaved(document: ProjectDocument): void {
  saved = document;
}

/** Says, here and to the back end, in which file the chart on screen lies. */
export async function setProjectPath(filePath: string): Promise<void> {
  projectPath = filePath;
  pathListeners.tell(filePath);
  const reply = await window.fileBridge?.setCurrentProject?.(filePath);
  if (reply?.ok === false) console.error("[project]", reply.error);
}

/**
 * Puts another chart in the place of the open one, which is kept as a recovery point if it has unsaved changes. Without
 * that copy nothing is replaced, and the error says why; only a blank sheet comes all the same.
 */
export async function replaceProject(document: ProjectDocument, origin: Origin): Promise<void> {
  await keepUnsavedChart(origin.kind);
  if (origin.kind !== "blank") loadStatus = measureRelations(document);
  const staysInFile = origin.kind === "recoveryPoint" && Date.parse(origin.savedAt) > openedAt;

  cancelDrag();
  closeAllDialogs();
  if (origin.kind !== "recoveryPoint") countAsStored(document);
  timed("restore-state", () => replaceDocument(document));
  clearUndo();
  scrollToCard(selection().focus, "nearest", "instant");
  saved = origin.kind === "recoveryPoint" ? undefined : document;
  restored = origin.kind === "recoveryPoint" ? { document, savedAt: origin.savedAt } : undefined;
  if (staysInFile) return;
  openedAt = Date.now();
  await setProjectPath(origin.kind === "file" ? origin.filePath : "");
  if (origin.kind === "file") await refreshProjectFolderPath();
}

/** Results of heavy work belong to the chart for which it began, so the exchange waits for its end. */
async function keepUnsavedChart(next: Origin["kind"]): Promise<void> {
  for (let kept: ProjectDocument | undefined; ; ) {
    await waitForHeavyWorkToFinish();
    if (!hasUnsavedChanges() || isSameChart(currentDocument(), kept)) return;
    kept = currentDocument();
    // Who looks for the right copy goes from one to the next: that must not push any of them out.
    if (next === "recoveryPoint" && (await isInItsCopy(kept))) continue;
    const outcome = await performProtectedAutoSave("autosave", true);
    if (outcome?.ok === false && next !== "blank") throw new Error(outcome.error);
  }
}

/** Whether this is the chart as 復元 brought it, and its copy is still there. */
async function isInItsCopy(document: ProjectDocument): Promise<boolean> {
  if (restored === undefined || !isSameChart(document, restored.document)) return false;
  const reply = await window.protectionBridge?.listRecoveryPoints?.();
  // The next autosave takes the place of the last one.
  return reply?.points.some(({ type, savedAt }) => type === "backup" && savedAt === restored?.savedAt) ?? false;
}

function measureRelations(document: ProjectDocument): LoadStatus {
  const start = performance.now();
  relationsOf(document);
  return {
    preparedAt: new Date().toISOString(),
    personCount: document.cards.length,
    durationMs: roundedMs(performance.now() - start),
    writeBack: false,
  };
}
