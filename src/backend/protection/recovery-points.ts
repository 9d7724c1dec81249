import { existsSync } from "node:fs";
import { type FileHandle, open, readdir } from "node:fs/promises";
import { join } from "node:path";
import type { RecoveryPoint } from "#shared/bridge";
import type { Platform } from "../platform/platform";
import { isProtectedEnvelope, type ProtectedFiles } from "./envelope";
import { AUTOSAVE_FILE_NAME, getAutosavePath, getBackupDirectory } from "./folders";

export const BACKUP_EXTENSION = ".zkbackup";
/** So ends the name of a backup with work that was left unsaved. */
export const LEFT_ENDING = `-left${BACKUP_EXTENSION}`;
const HEAD_BYTES = 4096;
const BEFORE_DATA = ',"data":"';
const AFTER_DATA = '"}';

/** The autosave and the backups, the newest first. Nothing is decrypted, and files of another kind are left out. */
export async function listRecoveryPoints(platform: Pick<Platform, "folders">): Promise<RecoveryPoint[]> {
  const folder = getBackupDirectory(platform);
  const names = await readdir(folder).catch(() => []);
  const backups = names.filter((name) => name.endsWith(BACKUP_EXTENSION));
  const points = await Promise.all([
    describe(getAutosavePath(platform), AUTOSAVE_FILE_NAME, "autosave"),
    ...backups.map((name) => describe(join(folder, name), name, "backup")),
  ]);
  const timeOf = ({ savedAt }: RecoveryPoint) => Date.parse(savedAt) || 0;
  return points.filter((point) => point !== undefined).sort((a, b) => timeOf(b) - timeOf(a));
}

/** The name that a backup gets when its work turns out to have been left unsaved. */
export function leftNameOf(fileName: string): string {
  return fileName.endsWith(LEFT_ENDING) ? fileName : fileName.slice(0, -BACKUP_EXTENSION.length) + LEFT_ENDING;
}

/** `id` may name a file of the two folders only; steps to other folders are dropped. */
export async function readRecoveryPoint(
  platform: Pick<Platform, "folders">,
  files: ProtectedFiles,
  id: string,
): Promise<{ text: string; savedAt: string; reason: string }> {
  const name = id?.replace(/^.*[/\\]/s, "");
  if (!name?.endsWith(BACKUP_EXTENSION)) throw new Error("復元データが指定されていません。");
  const { payload, text } = await files.readProtectedRecoveryFile(pathOf(platform, name));
  return { text, savedAt: payload.savedAt ?? "", reason: payload.reason ?? "" };
}

/** A backup may have got its other name since it was listed. */
function pathOf(platform: Pick<Platform, "folders">, name: string): string {
  if (name === AUTOSAVE_FILE_NAME) return getAutosavePath(platform);
  const [path, renamed] = [name, leftNameOf(name)].map((each) => join(getBackupDirectory(platform), each));
  return existsSync(path!) ? path! : renamed!;
}

async function describe(filePath: string, id: string, type: RecoveryPoint["type"]): Promise<RecoveryPoint | undefined> {
  const file = await open(filePath).catch(() => undefined);
  try {
    const stats = await file?.stat();
    if (file === undefined || !stats?.isFile()) return undefined;
    const envelope = await readEnvelopeHead(file, stats.size);
    if (!isProtectedEnvelope(envelope)) return undefined;
    const { savedAt, reason } = envelope;
    return { id, type, savedAt: savedAt || stats.mtime.toISOString(), reason: reason || type, size: stats.size };
  } catch {
    return undefined;
  } finally {
    await file?.close();
  }
}

/** The members before `data`. That is by far the longest and stands last, so a few bytes from both ends do in general. */
async function readEnvelopeHead(file: FileHandle, size: number): Promise<unknown> {
  const head = await readBytes(file, 0, HEAD_BYTES);
  const dataStart = head.indexOf(BEFORE_DATA);
  const isWhole = (await readBytes(file, size - AFTER_DATA.length, AFTER_DATA.length)) === AFTER_DATA;
  if (dataStart !== -1 && isWhole) {
    try {
      return JSON.parse(`${head.slice(0, dataStart)}}`);
    } catch {
      // Something else has such a member too. The whole file tells.
    }
  }
  return JSON.parse(await file.readFile("utf8"));
}

async function readBytes(file: FileHandle, position: number, length: number): Promise<string> {
  const { buffer, bytesRead } = await file.read(Buffer.alloc(length), 0, length, Math.max(position, 0));
  return buffer.toString("utf8", 0, bytesRead);
}
