import { randomBytes } from "node:crypto";
import { closeSync, fsyncSync, mkdirSync, openSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { mkdir, open, readFile, rename, rm, stat } from "node:fs/promises";
import { dirname } from "node:path";
import { errorText } from "#shared/errors";
import { fieldsOf } from "#shared/fields";
import { trackWrite } from "../writes";
import { safeTimestampForFile } from "./names";

export interface AtomicWriteOptions {
  /** The same content is written again soon: a failure leaves no copy of it behind. */
  readonly isRepeated?: boolean;
}

/**
 * Replaces a file, or makes it together with its folder. Whatever happens, either the old or the new file is there, whole.
 * When Windows refuses to replace it, the new content stays beside it under the name that the error's message gives.
 */
export function atomicWriteFile(
  filePath: string,
  content: string | Uint8Array,
  { isRepeated = false }: AtomicWriteOptions = {},
): Promise<void> {
  return trackWrite(replaceFile(filePath, content, isRepeated));
}

/** For the little that must be on the disk before the program goes on. A failure leaves no copy of the content. */
export function atomicWriteFileSync(filePath: string, content: string): void {
  mkdirSync(dirname(filePath), { recursive: true });
  const temporaryPath = temporaryPathFor(filePath);
  try {
    const file = openSync(temporaryPath, "wx");
    try {
      writeFileSync(file, content);
      fsyncSync(file);
    } finally {
      closeSync(file);
    }
    renameSync(temporaryPath, filePath);
  } catch (error) {
    rmSync(temporaryPath, { force: true });
    throw error;
  }
}

/** The object in a JSON file; an empty one when the file is missing or holds anything else. */
export async function readJsonFileSafe(filePath: string): Promise<Readonly<Record<string, unknown>>> {
  return parseRecord(await readFile(filePath, "utf8").catch(() => ""));
}

export function readJsonFileSyncSafe(filePath: string): Readonly<Record<string, unknown>> {
  try {
    return parseRecord(readFileSync(filePath, "utf8"));
  } catch {
    return {};
  }
}

async function replaceFile(filePath: string, content: string | Uint8Array, isRepeated: boolean): Promise<void> {
  await mkdir(dirname(filePath), { recursive: true });
  const temporaryPath = temporaryPathFor(filePath);
  const removeTemporary = () => rm(temporaryPath, { force: true }).catch(() => {});
  try {
    await writeToDisk(temporaryPath, content, (await stat(filePath).catch(() => undefined))?.mode);
  } catch (error) {
    await removeTemporary();
    throw error;
  }
  try {
    await putInPlace(temporaryPath, filePath);
  } catch (error) {
    if (isWindows() && !isRepeated) {
      throw new Error(`${errorText(error)}\n書き込み途中のデータを次の場所に残しました。\n${temporaryPath}`);
    }
    await removeTemporary();
    throw error;
  }
}

/**
 * The content must have left the system's memory before it takes the old file's place, or a power cut costs both. With the
 * old file's `mode`, nobody can read it who could not read that one.
 */
async function writeToDisk(filePath: string, content: string | Uint8Array, mode?: number): Promise<void> {
  const file = await open(filePath, "wx", mode);
  try {
    await file.writeFile(content);
    await file.sync();
  } finally {
    await file.close();
  }
}

/** Windows may refuse to replace a file that another program has open, and still let it be renamed. */
async function putInPlace(temporaryPath: string, filePath: string): Promise<void> {
  try {
    return await rename(temporaryPath, filePath);
  } catch (error) {
    if (!isWindows()) throw error;
  }
  const rescuePath = `${filePath}.${safeTimestampForFile()}.bak`;
  const isRescued = await rename(filePath, rescuePath).then(
    () => true,
    () => false,
  );
  try {
    await rename(temporaryPath, filePath);
  } catch (error) {
    if (isRescued) await rename(rescuePath, filePath).catch(() => {});
    throw error;
  }
  if (isRescued) await rm(rescuePath).catch(() => {});
}

/** In the same folder, so that the last step is a rename. */
function temporaryPathFor(filePath: string): string {
  return `${filePath}.${process.pid}.${Date.now()}.${randomBytes(4).toString("hex")}.tmp`;
}

function isWindows(): boolean {
  return process.platform === "win32";
}

function parseRecord(text: string): Readonly<Record<string, unknown>> {
  try {
    return fieldsOf(JSON.parse(text));
  } catch {
    return {};
  }
}
