import { readFile } from "node:fs/promises";
import { errorText } from "#shared/errors";
import { fieldsOf } from "#shared/fields";
import { type AtomicWriteOptions, atomicWriteFile } from "../files/atomic";
import type { Clock } from "../platform/platform";
import { decryptText, encryptText } from "./aes-gcm";
import type { ProtectionKeys } from "./key";

const PROTECTED_BACKUP_FORMAT = "zelkora-protected-v1";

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
  return fieldsOf(payload).format === PROTECTED_BACKUP_FORMAT;
}

function protectText(key: Uint8Array, text: string, about: { savedAt: string; reason: string }): ProtectedEnvelope {
  const { iv, tag: authTag, data } = encryptText(key, text);
  return { format: PROTECTED_BACKUP_FORMAT, algorithm: "AES-256-GCM", ...about, iv, authTag, data };
}

function unprotectText(keys: ProtectionKeys, envelope: ProtectedEnvelope): string {
  const encrypted = { ...envelope, tag: envelope.authTag };
  const currentKey = keys.getProtectionKey();
  try {
    return decryptText(currentKey, encrypted);
  } catch (error) {
    for (const key of keys.earlierKeys()) {
      try {
        return decryptText(key, encrypted);
      } catch {
        // The tag says that this is not the key either.
      }
    }
    throw new Error(keys.isLost() ? lostKeyText(keys) : damagedText(error));
  }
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
