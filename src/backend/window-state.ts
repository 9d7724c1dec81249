import { join } from "node:path";
import { atomicWriteFileSync, readJsonFileSyncSafe } from "./files/atomic";
import type { Platform, ProgramWindow, Rectangle, Size } from "./platform/platform";

const WINDOW_STATE_FILE_NAME = "zelkora-q4-window-state.json";
const DEFAULT_SIZE: Size = { width: 1400, height: 900 };
export const MINIMUM_SIZE: Size = { width: 900, height: 600 };
const VISIBLE_MARGIN = 80;
const SAVE_DELAY_MS = 400;

/** Place and size belong to the normal state, also while the window is maximised. */
export interface WindowState extends Size {
  /** None: the desktop places the window. */
  readonly position?: { readonly x: number; readonly y: number };
  readonly maximized: boolean;
}

/** Where the window was left. A place that no display shows any more is dropped. */
export function readWindowStateSync(platform: Pick<Platform, "folders" | "workAreas">): WindowState {
  const stored = readJsonFileSyncSafe(getWindowStatePath(platform));
  const width = sizeOr(DEFAULT_SIZE.width, MINIMUM_SIZE.width, stored.width);
  const height = sizeOr(DEFAULT_SIZE.height, MINIMUM_SIZE.height, stored.height);
  const state = { width, height, maximized: stored.maximized === true };

  const position = { x: Math.round(lenientNumber(stored.x)), y: Math.round(lenientNumber(stored.y)) };
  const hasPosition = Number.isFinite(position.x) && Number.isFinite(position.y);
  return hasPosition && isBoundsVisibleOnSomeDisplay({ ...position, width, height }, platform.workAreas())
    ? { ...state, position }
    : state;
}

/** Whether enough of the window can be seen and grasped. Its top edge may lie a little above a display. */
export function isBoundsVisibleOnSomeDisplay(bounds: Rectangle, workAreas: readonly Rectangle[]): boolean {
  return workAreas.some(
    (area) =>
      bounds.x + bounds.width - VISIBLE_MARGIN > area.x &&
      bounds.x + VISIBLE_MARGIN < area.x + area.width &&
      bounds.y + VISIBLE_MARGIN > area.y - VISIBLE_MARGIN &&
      bounds.y + VISIBLE_MARGIN < area.y + area.height,
  );
}

/** Saves soon after the window was moved, and at once when it is maximised. The function that it returns saves now. */
export function attachWindowStatePersistence(
  window: ProgramWindow,
  platform: Pick<Platform, "folders" | "clock">,
): () => void {
  let cancelDelayed = () => {};
  const saveWindowStateNow = () => {
    cancelDelayed();
    const state = captureWindowState(window);
    if (state !== undefined) writeWindowStateSync(getWindowStatePath(platform), state, platform.clock.now());
  };
  window.on("move", () => {
    cancelDelayed();
    cancelDelayed = platform.clock.after(SAVE_DELAY_MS, saveWindowStateNow);
  });
  window.on("maximize", saveWindowStateNow);
  return saveWindowStateNow;
}

function getWindowStatePath({ folders }: Pick<Platform, "folders">): string {
  return join(folders.userData, WINDOW_STATE_FILE_NAME);
}

function captureWindowState(window: ProgramWindow): Required<WindowState> | undefined {
  const placement = window.placement();
  if (placement === undefined) return undefined;
  const { x, y, width, height } = placement.normalBounds;
  return {
    position: { x, y },
    width: Math.max(width, MINIMUM_SIZE.width),
    height: Math.max(height, MINIMUM_SIZE.height),
    maximized: placement.state === "maximized",
  };
}

/** Synchronous, because the last time is right before the end. A failure leaves the former file and is not reported. */
function writeWindowStateSync(filePath: string, state: Required<WindowState>, now: number): void {
  const record = {
    version: 1,
    updatedAt: new Date(now).toISOString(),
    x: Math.round(state.position.x),
    y: Math.round(state.position.y),
    width: Math.round(state.width),
    height: Math.round(state.height),
    maximized: state.maximized,
  };
  try {
    atomicWriteFileSync(filePath, JSON.stringify(record, null, 2));
  } catch {}
}

/** A size below the minimum gives the default, not the minimum. */
function sizeOr(standard: number, minimum: number, stored: unknown): number {
  const size = lenientNumber(stored);
  return Number.isFinite(size) && size >= minimum ? Math.round(size) : standard;
}

/** Null, false and the empty text count as 0; a missing value is no number. */
function lenientNumber(stored: unknown): number {
  return typeof stored === "object" && stored !== null ? Number.NaN : Number(stored);
}
