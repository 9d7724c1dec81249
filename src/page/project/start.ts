import { waitForHeavyWorkToFinish } from "../base/heavy-operations";
import { installAutosave, isChartStored, performProtectedAutoSave, startIntervalCheck } from "./autosave";
import { saveBeforeClose } from "./before-close";
import { installAutosaveWarning } from "./failed-autosave";
import { loadProjectFromAssociatedPath } from "./open";
import { inQueue } from "./queue";
import { showRecoveryScreen } from "./recovery-screen";
import { currentProjectPath, hasUnsavedChanges, setProjectPath } from "./session";
import { refreshStorageStatus } from "./storage-status";

/** As long as heavy work may hold up the end of the program; the window closes by itself after twice that time. */
const MAX_WAIT_AT_CLOSE_MS = 2500;

/** Opens the project with which the program was started, and from then on loses nothing. */
export async function initializeDataProtection(): Promise<void> {
  const { fileBridge, lifecycleBridge } = window;
  const initial = fileBridge?.getInitialOpenPath?.();
  // The first file may wait long for its password: whatever comes meanwhile has to be heard.
  fileBridge?.onOpenProjectPath?.((filePath) => void loadProjectFromAssociatedPath(filePath));
  lifecycleBridge?.onPrepareClose?.(() => void prepareClose());
  installAutosave();
  installAutosaveWarning();
  void setProjectPath("");

  const reply = await initial;
  if (reply?.ok && reply.filePath !== "") await loadProjectFromAssociatedPath(reply.filePath);
  await refreshStorageStatus();
  await inQueue(offerRecovery);
  startIntervalCheck();
}

/** After a crash the program offers what it kept, unless the user came for a project of their own. */
async function offerRecovery(): Promise<void> {
  if (currentProjectPath() !== "") return;
  const reply = await window.protectionBridge?.listRecoveryPoints?.();
  if (reply?.ok && reply.previousSessionUnclean && reply.points.length > 0) await showRecoveryScreen(true);
}

/**
 * Answers only when the chart on screen is kept. Without an answer the next start offers recovery. A chart on which nobody
 * has worked leaves the newest copy to the last one on which somebody did.
 */
async function prepareClose(): Promise<void> {
  const othersSaved = saveBeforeClose();
  const isGateFree = waitForHeavyWorkToFinish(MAX_WAIT_AT_CLOSE_MS);
  if (hasUnsavedChanges() || !isChartStored()) await performProtectedAutoSave("close", true);
  if (!(await isGateFree)) return;
  await othersSaved;
  if (!isChartStored()) await performProtectedAutoSave("close", true);
  if (isChartStored()) window.lifecycleBridge?.closeReady?.();
}
