import { createHash } from "node:crypto";
import { existsSync } from "node:fs";
import { readFile, rename } from "node:fs/promises";
import { join } from "node:path";
import type { BackEnd } from "../bridge";
import { atomicWriteFile, readJsonFileSafe } from "../files/atomic";
import { PROJECT_EXTENSION, safeTimestampForFile } from "../files/names";
import { dateAsNewest, pruneBackupFiles } from "../files/prune";
import type { ProtectedFiles } from "./envelope";
import { ensureProtectionDirectories, getAutosavePath, getBackupDirectory, getProtectionRoot } from "./folders";
import { type ProtectionKeys, protectionModeLabel } from "./key";
import { BACKUP_EXTENSION, LEFT_ENDING, leftNameOf, listRecoveryPoints, readRecoveryPoint } from "./recovery-points";

/** Of work left unsaved, and of all other work. */
const MAX_BACKUP_FILES = 30;
const BACKUP_INTERVAL_MS = 10 * 60 * 1000;
/** The reason that 保存 gives. */
const SAVED = "manual-save";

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

  const keepAsBackup = async (now: number, isLeft: boolean) => {
    const path = freeBackupPath(backupDirectory, now, isLeft ? LEFT_ENDING : BACKUP_EXTENSION);
    await atomicWriteFile(path, await readFile(autosavePath), { isRepeated: true });
    await dateAsNewest(path);
  };

  /** The last work of an earlier run was left unsaved, unless 保存 had it kept. It may have a backup, which bears its time. */
  const keepEarlierWork = async (now: number) => {
    const points = await listRecoveryPoints(platform);
    const autosave = points.find(({ type }) => type === "autosave");
    const backups = points.filter(({ type }) => type === "backup");
    const isLeft = autosave?.reason !== SAVED;
    if (!backups.some(({ savedAt }) => savedAt === autosave?.savedAt)) await keepAsBackup(now, isLeft);
    for (const { id, savedAt, reason } of backups) {
      // Older versions named all backups alike.
      const wasLeft = savedAt === autosave?.savedAt ? isLeft : reason === "close";
      // One that cannot be renamed now is listed all the same.
      if (wasLeft) await rename(join(backupDirectory, id), join(backupDirectory, leftNameOf(id))).catch(() => {});
    }
  };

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

    if (writesAutosave) {
      if (holdsEarlierWork && !isMissing) await keepEarlierWork(now);
      holdsEarlierWork = false;
      await files.writeProtectedRecoveryFile(autosavePath, text, { reason: reason || "autosave", isRepeated: true });
    }
    if (writesBackup) {
      await keepAsBackup(now, request.forceSnapshot && reason !== SAVED);
      for (const isLeft of [true, false]) {
        const isOfKind = (name: string) => name.endsWith(LEFT_ENDING) === isLeft;
        await pruneBackupFiles(backupDirectory, BACKUP_EXTENSION, MAX_BACKUP_FILES, isOfKind);
      }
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

/** Named after a moment; a later millisecond when a backup has that name, be its ending the same or not: it may change. */
function freeBackupPath(folder: string, time: number, ending: string): string {
  const path = join(folder, `backup-${safeTimestampForFile(new Date(time))}`);
  const isTaken = [BACKUP_EXTENSION, LEFT_ENDING].some((other) => existsSync(path + other));
  return isTaken ? freeBackupPath(folder, time + 1, ending) : path + ending;
}

function textOf(value: unknown): string {
  return typeof value === "string" ? value : "";
}
