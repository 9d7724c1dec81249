import { randomBytes, scryptSync } from "node:crypto";
import { existsSync, lstatSync, readdirSync, renameSync } from "node:fs";
import { hostname, userInfo } from "node:os";
import { join } from "node:path";
import { errorText } from "#shared/errors";
import { atomicWriteFileSync, readJsonFileSyncSafe } from "../files/atomic";
import { safeTimestampForFile } from "../files/names";
import type { Platform } from "../platform/platform";
import { protection } from "../settings";
import { ensureProtectionDirectoriesSync, getProtectionRoot } from "./folders";

const KEY_FILE_NAME = "protection.key";
const UNREADABLE_PREFIX = `${KEY_FILE_NAME}.unreadable-`;
const KEY_BYTES = 32;
const FALLBACK_MODE = "machineFallback";

/** The keys for everything that the program keeps encrypted of its own accord. */
export interface ProtectionKeys {
  /** Encrypts all that this run writes. Throws a text for the user while no key can be had. */
  getProtectionKey(): Uint8Array;
  /** The same, for a file that is written now: the next start finds the key, even if somebody removed it meanwhile. */
  getLastingKey(): Uint8Array;
  /** The keys of former runs that can be read now, the newest first. */
  earlierKeys(): Iterable<Uint8Array>;
  /** Whether this run found a key that it could not read. */
  isLost(): boolean;
  /** Where that key lies now; empty when it could not be moved. */
  quarantinedPath(): string;
  /** Where the last key lies that this run or a former one had to replace; empty when there is none. */
  replacedKeyPath(): string;
}

type KeyPlatform = Pick<Platform, "folders" | "protectedStorage" | "clock">;

export function createProtectionKeys(platform: KeyPlatform): ProtectionKeys {
  const root = getProtectionRoot(platform);
  const keyPath = join(root, KEY_FILE_NAME);
  let current: Uint8Array | undefined;
  /** What the key's file holds. */
  let record: StoredKey = {};
  let isLost = false;
  let quarantinedPath = "";

  /** The moved file stays usable, should its protected storage come back. */
  const quarantineProtectionKeyFile = () => {
    isLost = true;
    const path = join(root, UNREADABLE_PREFIX + safeTimestampForFile(new Date(platform.clock.now())));
    try {
      renameSync(keyPath, path);
    } catch (error) {
      console.warn("[保護鍵] 保護鍵ファイルを退避できませんでした:", errorText(error));
      throw notWritable(error);
    }
    quarantinedPath = path;
    console.warn("[保護鍵] 読み取れない保護鍵ファイルを退避しました:", path);
  };

  const isThere = () => lstatSync(keyPath, { throwIfNoEntry: false }) !== undefined;
  const replacedKeys = () => {
    const names = existsSync(root) ? readdirSync(root).filter((name) => name.startsWith(UNREADABLE_PREFIX)) : [];
    return names
      .sort()
      .reverse()
      .map((name) => join(root, name));
  };

  const getProtectionKey = () => {
    if (current !== undefined) return current;
    ensureProtectionDirectoriesSync(platform);
    if (isThere()) {
      record = readJsonFileSyncSafe(keyPath);
      current = keyOf(record, platform);
      if (current === undefined) quarantineProtectionKeyFile();
    }
    if (current === undefined) {
      const created = createNewProtectionKey(platform);
      writeKeyFile(keyPath, created.record);
      ({ key: current, record } = created);
    }
    return current;
  };

  return {
    getProtectionKey,
    getLastingKey() {
      const key = getProtectionKey();
      if (!isThere()) writeKeyFile(keyPath, record);
      return key;
    },
    *earlierKeys() {
      for (const path of replacedKeys()) {
        const key = keyOf(readJsonFileSyncSafe(path), platform);
        if (key !== undefined) yield key;
      }
      yield fallbackKeyOf(platform);
    },
    isLost: () => isLost,
    quarantinedPath: () => quarantinedPath,
    replacedKeyPath: () => replacedKeys()[0] ?? "",
  };
}

/** How new keys are kept on this computer, for the user to read. */
export function protectionModeLabel({ protectedStorage }: Pick<Platform, "protectedStorage">): string {
  return protectedStorage.isAvailable() ? "Windows保護鍵（DPAPI）" : "端末固定鍵";
}

/** The key of a computer without protected storage: the same at every start, and another one for another computer or user. */
export function fallbackProtectionKey(host: string, user: string, userDataFolder: string): Uint8Array {
  const material = [host, user, userDataFolder, protection.productTag].join("|");
  return scryptSync(material, protection.salt, KEY_BYTES, protection.scryptCosts);
}

/** What the file of a key holds. Without protected storage that is no key, only how to work it out. */
interface StoredKey {
  readonly mode?: unknown;
  readonly data?: unknown;
  readonly createdAt?: unknown;
}

/** The key for which a record stands; undefined when it cannot be read now. */
function keyOf({ mode, data }: StoredKey, platform: KeyPlatform): Uint8Array | undefined {
  if (mode === FALLBACK_MODE) return fallbackKeyOf(platform);
  if (mode !== protection.storedKeyMode || typeof data !== "string") return undefined;
  try {
    const key = Buffer.from(platform.protectedStorage.decrypt(Buffer.from(data, "base64")), "base64");
    return key.length === KEY_BYTES ? key : undefined;
  } catch {
    return undefined;
  }
}

function createNewProtectionKey(platform: KeyPlatform): { readonly key: Uint8Array; readonly record: StoredKey } {
  const { protectedStorage, clock } = platform;
  const createdAt = new Date(clock.now()).toISOString();
  if (!protectedStorage.isAvailable()) {
    return { key: fallbackKeyOf(platform), record: { mode: FALLBACK_MODE, createdAt } };
  }
  const key = randomBytes(KEY_BYTES);
  try {
    const data = Buffer.from(protectedStorage.encrypt(key.toString("base64"))).toString("base64");
    return { key, record: { mode: protection.storedKeyMode, data, createdAt } };
  } catch (error) {
    throw notWritable(error);
  }
}

function writeKeyFile(keyPath: string, record: StoredKey): void {
  try {
    atomicWriteFileSync(keyPath, JSON.stringify(record, null, 2));
  } catch (error) {
    // A key that is worked out needs no file: the next start works out the same one.
    if (record.mode !== FALLBACK_MODE) throw notWritable(error);
  }
}

function fallbackKeyOf({ folders }: KeyPlatform): Uint8Array {
  return fallbackProtectionKey(hostname(), userName(), folders.userData);
}

function userName(): string {
  try {
    return userInfo().username;
  } catch {
    return "";
  }
}

function notWritable(error: unknown): Error {
  return new Error(`保存データの保護鍵を書き込めませんでした。\n${errorText(error)}`);
}
