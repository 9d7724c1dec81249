import { readFile } from "node:fs/promises";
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
      const envelope = protectText(keys.getLastingKey(), text, { savedAt, reason });
      await atomicWriteFile(filePath, fileText(envelope), options);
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

/** JSON. The long text in Base64 is copied as it stands: as a part of a larger text, each of its letters would be looked at. */
function fileText({ data, ...others }: ProtectedEnvelope): Uint8Array {
  const before = `${JSON.stringify(others).slice(0, -1)},"data":"`;
  return Buffer.concat([Buffer.from(before), Buffer.from(data, "latin1"), Buffer.from('"}')]);
}

function unprotectText(keys: ProtectionKeys, envelope: ProtectedEnvelope): string {
  const encrypted = { ...envelope, tag: envelope.authTag };
  const currentKey = keys.getProtectionKey();
  try {
    return decryptText(currentKey, encrypted);
  } catch {
    for (const key of keys.earlierKeys()) {
      try {
        return decryptText(key, encrypted);
      } catch {
        // The tag says that this is not the key either.
      }
    }
    const keyPath = keys.replacedKeyPath();
    throw keyPath === "" ? new Error(DAMAGED) : new KeyGoneError(keyPath);
  }
}

/** Something was encrypted before its key had to be replaced. */
export class KeyGoneError extends Error {
  constructor(keyPath: string) {
    const texts = [
      "このデータは以前の保護鍵で暗号化されているため復号できません。",
      "以前の保護鍵は次の場所に残してあります。",
      keyPath,
    ];
    super(texts.join("\n"));
  }
}

const DAMAGED =
  "保護されたデータを復号できませんでした。ファイルが壊れている可能性があります。\n何も変更していません。ほかの保存データをお試しください。";
