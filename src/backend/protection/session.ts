import { join } from "node:path";
import { atomicWriteFileSync, readJsonFileSyncSafe } from "../files/atomic";
import type { Platform } from "../platform/platform";
import { getProtectionRoot } from "./folders";

type SessionPlatform = Pick<Platform, "folders" | "clock" | "version">;

/** Marks this run as running, and gives whether the last one ended without `markSessionCleanSync`. */
export function initializeSessionMarker(platform: SessionPlatform): { previousSessionUnclean: boolean } {
  const previous = readJsonFileSyncSafe(getSessionMarkerPath(platform));
  writeSessionMarker(platform, false, "startedAt");
  return { previousSessionUnclean: previous.cleanExit === false };
}

export function markSessionCleanSync(platform: SessionPlatform): void {
  writeSessionMarker(platform, true, "closedAt");
}

/** A marker that cannot be written stops neither the start nor the end. */
function writeSessionMarker(platform: SessionPlatform, cleanExit: boolean, timeName: string): void {
  const time = new Date(platform.clock.now()).toISOString();
  const marker = { cleanExit, [timeName]: time, pid: process.pid, version: platform.version };
  try {
    atomicWriteFileSync(getSessionMarkerPath(platform), JSON.stringify(marker, null, 2));
  } catch {}
}

function getSessionMarkerPath(platform: SessionPlatform): string {
  return join(getProtectionRoot(platform), "session.json");
}
