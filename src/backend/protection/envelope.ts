import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";
import { readFile } from "node:fs/promises";
import { errorText } from "../../shared/errors";
import { type AtomicWriteOptions, atomicWriteFile } from "../files/atomic";
import type { Clock } from "../platform/platform";
import type { ProtectionKeys } from "./key";

const PROTECTED_BACKUP_FORMAT = "zelkora-protected-v1";
const ALGORITHM = "aes-256-gcm";
const TAG_BYTES = 16;

/** An encrypted text as its file holds it. Binary members are Base64; `data` stands last. */
export interface ProtectedEnvelope {
  readonly format: typeof PROTECTED_BACKUP_FORMAT;
  readonly algorithm: "AES-256-GCM";
  readonly savedAt: string;
  readonly reason: string;
  readonly iv: string;
  readonly authTag: string;
  readonly data: string;
}

/** Files that only this user can read, and only on this computer. */
export interface ProtectedFiles {
  writeProtectedRecoveryFile(
    filePath: string,
    text: string,
    options: AtomicWriteOptions & { readonly reason: string },
  ): Promise<void>;
  /** Rejects with a text for the user. */
  readProtectedRecoveryFile(filePath: string): Promise<{ payload: ProtectedEnvelope; text: string }>;
}

export function createProtectedFiles(keys: ProtectionKeys, clock: Clock): ProtectedFiles {
  return {
    async writeProtectedRecoveryFile(filePath, text, { reason, ...options }) {
      const savedAt = new Date(clock.now()).toISOString();
      const envelope = protectText(keys.getProtectionKey(), text, { savedAt, reason });
      await atomicWriteFile(filePath, JSON.stringify(envelope), options);
    },
    async readProtectedRecoveryFile(filePath) {
      const payload: unknown = JSON.parse(await readFile(filePath, "utf8"));
      if (!isProtectedEnvelope(payload)) throw new Error("復元データの保護形式が正しくありません。");
      return { payload, text: unprotectText(keys, payload) };
    },
  };
}

export function isProtectedEnvelope(payload: unknown): payload is ProtectedEnvelope {
  return (
    typeof payload === "object" && payload !== null && "format" in payload && payload.format === PROTECTED_BACKUP_FORMAT
  );
}

function protectText(key: Uint8Array, text: string, about: { savedAt: string; reason: string }): ProtectedEnvelope {
  const iv = randomBytes(12);
  const cipher = createCipheriv(ALGORITHM, key, iv, { authTagLength: TAG_BYTES });
  const data = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
  return {
    format: PROTECTED_BACKUP_FORMAT,
    algorithm: "AES-256-GCM",
    ...about,
    iv: iv.toString("base64"),
    authTag: cipher.getAuthTag().toString("base64"),
    data: data.toString("base64"),
  };
}

function unprotectText(keys: ProtectionKeys, envelope: ProtectedEnvelope): string {
  const currentKey = keys.getProtectionKey();
  try {
    return decrypt(envelope, currentKey);
  } catch (error) {
    for (const key of keys.earlierKeys()) {
      try {
        return decrypt(envelope, key);
      } catch {
        // The tag says that this is not the key either.
      }
    }
    throw new Error(keys.isLost() ? lostKeyText(keys) : damagedText(error));
  }
}

/** Throws unless the key fits and the data are as they were written. */
function decrypt({ iv, authTag, data }: ProtectedEnvelope, key: Uint8Array): string {
  const decipher = createDecipheriv(ALGORITHM, key, Buffer.from(iv, "base64"), { authTagLength: TAG_BYTES });
  decipher.setAuthTag(Buffer.from(authTag, "base64"));
  return Buffer.concat([decipher.update(data, "base64"), decipher.final()]).toString();
}

function lostKeyText(keys: ProtectionKeys): string {
  return [
    "このデータは以前の保護鍵で暗号化されているため復号できません。",
    "以前の保護鍵は次の場所に残してあります。",
    keys.quarantinedPath() || "(退避先を特定できませんでした)",
  ].join("\n");
}

function damagedText(error: unknown): string {
  return `保護されたデータを復号できませんでした。ファイルが壊れている可能性があります。\n${errorText(error)}`;
}
