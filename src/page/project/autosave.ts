import type { ReplyTo } from "#shared/bridge";
import { errorText } from "#shared/errors";
import { runningDrag } from "../base/drag";
import { isHeavyOperationActive } from "../base/heavy-operations";
import { createListeners } from "../document/listeners";
import { projectRecord } from "../document/project-file";
import { currentDocument, onDocumentChange } from "../document/store";
import { timed } from "../document/timed";
import type { ProjectDocument } from "../document/types";
import { paceFor, waitBeforeSave } from "./autosave-rules";
import { isSameChart } from "./same-chart";

export type AutoSaveOutcome = ReplyTo<"protectionBridge.autosave">;

const SWITCH_KEY = "zelkora.autosave.enabled.v1";
const AFTER_A_SAVE_MS = 1500;
const AFTER_HEAVY_WORK_MS = 3000;
const CHECK_MS = 45_000;

let isOn = readSwitch();
/** The chart that was kept last, or that need not be kept. */
let stored = currentDocument();
let running: Promise<AutoSaveOutcome> | undefined;
let savedAt = -Infinity;
let timer = 0;
const endListeners = createListeners<[outcome: AutoSaveOutcome, forced: boolean]>();

/**
 * Keeps the open chart in the protected store. Nothing comes back when nothing was to be done or can be done: without a
 * back end, or put off. A forced save is never put off: it waits for a running one and gives how it ended itself.
 */
export async function performProtectedAutoSave(reason: string, forced = false): Promise<AutoSaveOutcome | undefined> {
  const send = window.protectionBridge?.autosave;
  if (send === undefined || !(forced || (await isDue(reason)))) return undefined;
  while (running !== undefined) await running;
  running = save((text) => send({ text, reason, forceSnapshot: forced }), forced);
  const outcome = await running;
  running = undefined;
  return outcome;
}

/** Starts the delay after a change anew. Without a reason it counts as a change of the project. */
export function scheduleProtectedAutoSave(reason = "autosave"): void {
  saveIn(paceFor(currentDocument().cards.length).delay, reason);
}

export function isAutoSaveRunning(): boolean {
  return running !== undefined;
}

/** Hears how each save ended. */
export function onAutoSaveEnd(listener: (outcome: AutoSaveOutcome, forced: boolean) => void): () => void {
  return endListeners.add(listener);
}

/** Says that a chart need not be kept until it changes: it comes from a file, or is blank. */
export function countAsStored(document: ProjectDocument): void {
  stored = document;
}

/** Whether the chart on screen is the one last kept, a changed zoom aside. */
export function isChartStored(): boolean {
  return isSameChart(currentDocument(), stored);
}

export function isProtectedAutoSaveEnabled(): boolean {
  return isOn;
}

/** Switches the saves while the user works. The forced ones remain. */
export function setProtectedAutoSaveEnabled(enabled: boolean): void {
  isOn = enabled;
  try {
    localStorage.setItem(SWITCH_KEY, enabled ? "1" : "0");
  } catch {
    // Then the choice holds until the page closes.
  }
  if (enabled && !isChartStored()) scheduleProtectedAutoSave("autosave-enabled");
}

/** From now on changes of the project are kept, and the end of heavy work is heard. */
export function installAutosave(): void {
  onDocumentChange((now, before) => {
    if (!isSameChart(now, before)) scheduleProtectedAutoSave();
  });
  window.addEventListener("zelkora:heavy-operation-end", () => saveIn(AFTER_HEAVY_WORK_MS, "after-heavy-operation"));
}

/** Looks every 45 seconds whether something is left to keep: who works without a pause never lets the delay run out. */
export function startIntervalCheck(): void {
  setInterval(() => void performProtectedAutoSave("interval"), CHECK_MS);
}

/** Only one save waits at a time. */
function saveIn(milliseconds: number, reason: string): void {
  clearTimeout(timer);
  timer = window.setTimeout(() => void performProtectedAutoSave(reason), milliseconds);
}

async function isDue(reason: string): Promise<boolean> {
  if (!isItsTurn(reason)) return false;
  const timeout = paceFor(currentDocument().cards.length).idleWait;
  if (timeout === 0) return true;
  await new Promise((resolve) => requestIdleCallback(resolve, { timeout }));
  return isItsTurn(reason);
}

/** A save that has to wait comes again by itself, with its reason. */
function isItsTurn(reason: string): boolean {
  if (running !== undefined) return false; // Its end looks for changes.
  const wait = waitBeforeSave({
    now: performance.now(),
    savedAt,
    personCount: currentDocument().cards.length,
    isOn,
    isStored: isChartStored(),
    isDragging: runningDrag() !== undefined,
    isHeavyWorkRunning: isHeavyOperationActive(),
  });
  if (wait !== undefined && wait > 0) saveIn(wait, reason);
  return wait === 0;
}

async function save(send: (text: string) => Promise<AutoSaveOutcome>, forced: boolean): Promise<AutoSaveOutcome> {
  const document = currentDocument();
  const storedBefore = stored;
  let outcome: AutoSaveOutcome;
  try {
    outcome = await send(JSON.stringify(timed("collect-state", projectRecord)));
  } catch (error) {
    outcome = { ok: false, error: errorText(error) };
  }
  if (outcome.ok) {
    savedAt = performance.now();
    // Another project may have come in meanwhile, and counts as stored.
    if (stored === storedBefore) stored = document;
  } else {
    console.error("[data-protection] autosave failed:", outcome.error);
  }
  if (!isSameChart(currentDocument(), document)) saveIn(AFTER_A_SAVE_MS, "pending-change");
  endListeners.tell(outcome, forced);
  return outcome;
}

/** Only a switch that was turned off is off: a first start begins with it on. */
function readSwitch(): boolean {
  try {
    return localStorage.getItem(SWITCH_KEY) !== "0";
  } catch {
    return true;
  }
}
