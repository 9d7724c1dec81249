import { link, readFile, rename, stat } from "node:fs/promises";
import { join } from "node:path";
import { isRefused } from "#shared/errors";
import { atomicWriteFile } from "../files/atomic";
import { safeTimestampForFile } from "../files/names";
import { dateAsNewest, pruneBackupFiles } from "../files/prune";
import type { Platform } from "../platform/platform";
import { KeyGoneError, type ProtectedFiles } from "../protection/envelope";
import {
  ensureProtectionDirectories,
  getPersonIndexBackupDirectory,
  getPersonIndexDirectory,
} from "../protection/folders";
import { createEmptyPersonIndex, type PersonIndexData, readPersonIndex, writePersonIndex } from "./document";
import type { Save } from "./operations";

const PERSON_INDEX_FILE_NAME = "Zelkora_PersonIndex.zkidx";
const BACKUP_EXTENSION = ".zkidx";
const MAX_PERSON_INDEX_BACKUPS = 10;

/** The index in its file. While the program runs, nothing else changes that file. */
export interface PersonIndexStore {
  readonly filePath: string;
  /** The index as it was last saved. Rejects with a text for the user while the file cannot be read. */
  loadPersonIndex(): Promise<PersonIndexData>;
  /**
   * Saves the index that the operation makes, and gives its reply. The same index stands for no change. The caller sees to
   * it that one change follows the other.
   */
  changePersonIndex<Reply>(
    reason: string,
    operation: (index: PersonIndexData, save: Save) => { readonly index: PersonIndexData; readonly reply: Reply },
  ): Promise<Reply>;
}

/**
 * `mayBeginAnew` is asked once, when the index was encrypted with a key that is gone. True puts the file aside, where the
 * old key still opens it, and begins an empty index.
 */
export function createPersonIndexStore(
  platform: Pick<Platform, "folders" | "clock">,
  files: ProtectedFiles,
  mayBeginAnew: (filePath: string) => Promise<boolean> = async () => false,
): PersonIndexStore {
  const filePath = join(getPersonIndexDirectory(platform), PERSON_INDEX_FILE_NAME);
  const backupDirectory = getPersonIndexBackupDirectory(platform);
  let current: Promise<PersonIndexData> | undefined;

  let wasAsked = false;

  const createEmpty = () => createEmptyPersonIndex(new Date(platform.clock.now()).toISOString());
  const read = async () => {
    await ensureProtectionDirectories(platform);
    if (await isMissing(filePath)) return createEmpty();
    try {
      return readPersonIndex(await readText());
    } catch (error) {
      if (!(error instanceof KeyGoneError) || wasAsked) throw error;
      wasAsked = true;
      if (!(await mayBeginAnew(filePath))) throw error;
      await rename(filePath, `${filePath}.unreadable-${safeTimestampForFile(new Date(platform.clock.now()))}`);
      return createEmpty();
    }
  };
  const readText = async () => {
    try {
      return (await files.readProtectedRecoveryFile(filePath)).text;
    } catch (error) {
      if (error instanceof KeyGoneError || isRefused(error)) throw error;
      const reason = "案件情報ファイルを読み込めませんでした。ファイルが壊れている可能性があります。";
      throw new Error([reason, filePath, "バックアップは次のフォルダーにあります。", backupDirectory].join("\n"));
    }
  };
  const loadPersonIndex = () => {
    current ??= read().catch((error) => {
      current = undefined;
      throw error;
    });
    return current;
  };
  const backUp = async () => {
    const name = `person-index-${safeTimestampForFile(new Date(platform.clock.now()))}${BACKUP_EXTENSION}`;
    const backup = join(backupDirectory, name);
    // The next save puts a new file in the place of this one, which then goes on under the name of the backup alone.
    await link(filePath, backup).catch(async () =>
      atomicWriteFile(backup, await readFile(filePath), { isRepeated: true }),
    );
    await dateAsNewest(backup);
    await pruneBackupFiles(backupDirectory, BACKUP_EXTENSION, MAX_PERSON_INDEX_BACKUPS);
  };
  const savePersonIndex = async (index: PersonIndexData, reason: string) => {
    await ensureProtectionDirectories(platform);
    // The first save finds no file, and a backup that fails must not cost the user the change.
    await backUp().catch(() => {});
    await files.writeProtectedRecoveryFile(filePath, writePersonIndex(index), { reason });
    current = Promise.resolve(index);
  };

  return {
    filePath,
    loadPersonIndex,
    async changePersonIndex(reason, operation) {
      const before = await loadPersonIndex();
      const updatedAt = new Date(platform.clock.now()).toISOString();
      const { index, reply } = operation(before, { filePath, updatedAt });
      if (index !== before) await savePersonIndex(index, reason);
      return reply;
    },
  };
}

/** A file that is there and cannot be reached must not look like a new, empty index. */
function isMissing(filePath: string): Promise<boolean> {
  return stat(filePath).then(
    () => false,
    (error: NodeJS.ErrnoException) => error.code === "ENOENT",
  );
}
