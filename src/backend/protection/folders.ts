/*
 * Works out where protected data lies below the user data folder, and creates those folders. The
 * path functions build on one another and touch no disk, so one of the two ensure functions has to
 * run before something is written there.
 */
import { mkdirSync } from "node:fs";
import { mkdir } from "node:fs/promises";
import { join } from "node:path";
import type { Platform } from "../platform/platform";

export const AUTOSAVE_FILE_NAME = "autosave-current.zkbackup";

type WithFolders = Pick<Platform, "folders">;

/** Holds everything that is kept encrypted. */
export function getProtectionRoot({ folders }: WithFolders): string {
  return join(folders.userData, "DataProtection");
}

function getAutosaveDirectory(platform: WithFolders): string {
  return join(getProtectionRoot(platform), "Autosave");
}

export function getAutosavePath(platform: WithFolders): string {
  return join(getAutosaveDirectory(platform), AUTOSAVE_FILE_NAME);
}

export function getBackupDirectory(platform: WithFolders): string {
  return join(getProtectionRoot(platform), "Backups");
}

export function getPersonIndexDirectory(platform: WithFolders): string {
  return join(getProtectionRoot(platform), "PersonIndex");
}

/**
 * With user data in /u this is /u/DataProtection/PersonIndex/Backups.
 */
export function getPersonIndexBackupDirectory(platform: WithFolders): string {
  return join(getPersonIndexDirectory(platform), "Backups");
}

/**
 * Folders that exist already are no error, so this can run before each use.
 */
export async function ensureProtectionDirectories(platform: WithFolders): Promise<void> {
  for (const folder of neededFolders(platform)) await mkdir(folder, { recursive: true });
}

export function ensureProtectionDirectoriesSync(platform: WithFolders): void {
  for (const folder of neededFolders(platform)) mkdirSync(folder, { recursive: true });
}

/**
 * Only the innermost folders: creating them recursively also makes the root and PersonIndex.
 */
function neededFolders(platform: WithFolders): readonly string[] {
  return [getAutosaveDirectory(platform), getBackupDirectory(platform), getPersonIndexBackupDirectory(platform)];
}
