import { createHash } from "node:crypto";
import { existsSync } from "node:fs";
import { readFile } from "node:fs/promises";
import { join } from "node:path";
import type { BackEnd } from "../bridge";
import { atomicWriteFile, readJsonFileSafe } from "../files/atomic";
import { PROJECT_EXTENSION, safeTimestampForFile } from "../files/names";
import { pruneBackupFiles } from "../files/prune";
import type { Platform } from "../platform/platform";
import type { ProtectedFiles } from "./envelope";
import { ensureProtectionDirectories, getAutosavePath, getBackupDirectory, getProtectionRoot } from "./folders";
import { type ProtectionKeys, protectionModeLabel } from "./key";
import { BACKUP_EXTENSION, listRecoveryPoints, readRecoveryPoint } from "./recovery-points";

const MAX_BACKUP_FILES = 30;
const BACKUP_INTERVAL_MS = 10 * 60 * 1000;

/** What is known of the last autosave and the last backup. Members that are not known here survive. */
interface Manifest {
  readonly lastHash?: unknown;
  readonly lastAutosaveAt?: unknown;
  readonly lastBackupAt?: unknown;
}

interface AutosaveRequest {
  readonly hash: string;
  readonly forceSnapshot: boolean;
  /** Whether the file of the last autosave is gone. */
  readonly isMissing: boolean;
}

/** What a request writes. A backup comes when it is forced, and every ten minutes as long as the text keeps changing. */
export function planAutosave(manifest: Manifest, { hash, forceSnapshot, isMissing }: AutosaveRequest, now: number) {
  const changed = hash !== manifest.lastHash;
  const sinceBackup = now - Date.parse(textOf(manifest.lastBackupAt));
  // A clock that was ahead may have left a time in the future.
  const hasRecentBackup = sinceBackup >= 0 && sinceBackup < BACKUP_INTERVAL_MS;
  return {
    changed,
    writesAutosave: changed || forceSnapshot || isMissing,
    writesBackup: forceSnapshot || (changed && !hasRecentBackup),
  };
}

/**
 * Keeps the work in progress, and gives it back after a crash. What comes back is to be called when the page was lost
 * while the program ran: it then starts as after a crash.
 */
export function serveAutosave(
  { platform, projects, handle }: BackEnd,
  {
    keys,
    files,
    previousSessionUnclean,
  }: { keys: ProtectionKeys; files: ProtectedFiles; previousSessionUnclean: boolean },
): () => void {
  const autosavePath = getAutosavePath(platform);
  const backupDirectory = getBackupDirectory(platform);
  const manifestPath = join(getProtectionRoot(platform), "manifest.json");
  let isAfterCrash = previousSessionUnclean;
  /** Until the first autosave the file holds work of an earlier run. The last one may have crashed, or kept nothing itself. */
  let holdsEarlierWork = true;

  handle("protectionBridge.getStatus", async () => {
    await ensureProtectionDirectories(platform);
    const manifest: Manifest = await readJsonFileSafe(manifestPath);
    return {
      ok: true,
      currentProjectPath: projects.currentProjectPath(),
      autosavePath,
      backupDirectory,
      lastAutosaveAt: textOf(manifest.lastAutosaveAt),
      lastBackupAt: textOf(manifest.lastBackupAt),
      previousSessionUnclean: isAfterCrash,
      protectionMode: protectionModeLabel(platform),
      customExtension: PROJECT_EXTENSION,
      protectionKeyLost: keys.isLost(),
      protectionKeyQuarantinedPath: keys.quarantinedPath(),
    };
  });

  handle("protectionBridge.autosave", async ({ text, reason, forceSnapshot }) => {
    if (!text?.trim()) throw new Error("自動保存するデータが空です。");
    await ensureProtectionDirectories(platform);
    const now = platform.clock.now();
    const time = new Date(now).toISOString();
    const hash = createHash("sha256").update(text).digest("hex");
    const manifest: Manifest = await readJsonFileSafe(manifestPath);
    const isMissing = !existsSync(autosavePath);
    const request = { hash, forceSnapshot: forceSnapshot === true, isMissing };
    const { changed, writesAutosave, writesBackup } = planAutosave(manifest, request, now);
    const keepAsBackup = async () =>
      atomicWriteFile(freeBackupPath(backupDirectory, now), await readFile(autosavePath), { isRepeated: true });

    if (writesAutosave) {
      if (holdsEarlierWork && !isMissing && !(await isAmongBackups(platform))) await keepAsBackup();
      holdsEarlierWork = false;
      await files.writeProtectedRecoveryFile(autosavePath, text, { reason: reason || "autosave", isRepeated: true });
    }
    if (writesBackup) {
      await keepAsBackup();
      await pruneBackupFiles(backupDirectory, BACKUP_EXTENSION, MAX_BACKUP_FILES);
    }
    const written: Manifest = {
      ...manifest,
      ...(writesAutosave && { lastHash: hash, lastAutosaveAt: time }),
      ...(writesBackup && { lastBackupAt: time }),
    };
    await atomicWriteFile(manifestPath, JSON.stringify(written, null, 2), { isRepeated: true });
    return {
      ok: true,
      changed,
      backupCreated: writesBackup,
      savedAt: textOf(written.lastAutosaveAt) || time,
      autosavePath,
      backupDirectory,
    };
  });

  handle("protectionBridge.listRecoveryPoints", async () => {
    await ensureProtectionDirectories(platform);
    return { ok: true, points: await listRecoveryPoints(platform), previousSessionUnclean: isAfterCrash };
  });

  handle("protectionBridge.readRecoveryPoint", async ({ id }) => ({
    ok: true,
    ...(await readRecoveryPoint(platform, files, id)),
  }));

  handle("protectionBridge.revealStorage", async ({ kind }) => {
    await ensureProtectionDirectories(platform);
    const path = kind === "backup" ? backupDirectory : getProtectionRoot(platform);
    const error = await platform.openPath(path);
    return error === "" ? { ok: true, error, path } : { ok: false, error, path };
  });

  return () => {
    isAfterCrash = true;
    holdsEarlierWork = true;
  };
}

/** Whether the autosave has a copy, which bears its time. */
async function isAmongBackups(platform: Pick<Platform, "folders">): Promise<boolean> {
  const points = await listRecoveryPoints(platform);
  const autosave = points.find(({ type }) => type === "autosave");
  return points.some(({ type, savedAt }) => type === "backup" && savedAt === autosave?.savedAt);
}

/** Named after a moment; a later millisecond when that name is taken. */
function freeBackupPath(folder: string, time: number): string {
  const path = join(folder, `backup-${safeTimestampForFile(new Date(time))}${BACKUP_EXTENSION}`);
  return existsSync(path) ? freeBackupPath(folder, time + 1) : path;
}

function textOf(value: unknown): string {
  return typeof value === "string" ? value : "";
}
