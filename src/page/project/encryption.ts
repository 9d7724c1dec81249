import { isRecord } from "#shared/fields";
import { base64ToUint8Array, uint8ArrayToBase64 } from "../base/base64";
import type { OpenRecord } from "../document/types";

const ENCRYPTED_STATE_FORMAT = "oldlaw-encrypted-v1";
const ENCRYPTED_STATE_ITERATIONS = 150_000;
/** A file that asks for more would hold up the program for minutes or days. */
const MAX_ITERATIONS = 10_000_000;

/** A project file under a password. */
export interface EncryptedProjectEnvelope {
  readonly format: typeof ENCRYPTED_STATE_FORMAT;
  readonly savedAt: string;
  readonly algorithm: "AES-GCM";
  readonly kdf: "PBKDF2";
  readonly hash: "SHA-256";
  readonly iterations: number;
  readonly salt: string;
  readonly iv: string;
  /** The cipher text, with the tag at its end. */
  readonly data: string;
}

/** The password counts exactly as it was typed. */
export async function encryptAppState(state: unknown, password: string): Promise<EncryptedProjectEnvelope> {
  const salt = crypto.getRandomValues(new Uint8Array(16));
  const iv = crypto.getRandomValues(new Uint8Array(12));
  const key = await deriveEncryptedStateKey(password, salt, ENCRYPTED_STATE_ITERATIONS);
  const plain = new TextEncoder().encode(JSON.stringify(state));
  const data = await crypto.subtle.encrypt({ name: "AES-GCM", iv }, key, plain);
  return {
    format: ENCRYPTED_STATE_FORMAT,
    savedAt: new Date().toISOString(),
    algorithm: "AES-GCM",
    kdf: "PBKDF2",
    hash: "SHA-256",
    iterations: ENCRYPTED_STATE_ITERATIONS,
    salt: uint8ArrayToBase64(salt),
    iv: uint8ArrayToBase64(iv),
    data: uint8ArrayToBase64(new Uint8Array(data)),
  };
}

export function isEncryptedState(value: unknown): value is OpenRecord {
  return isRecord(value) && value.format === ENCRYPTED_STATE_FORMAT;
}

/** Gives what the envelope holds. A wrong password and a damaged file cannot be told apart. */
export async function decryptAppState(payload: unknown, password: string): Promise<unknown> {
  if (!isEncryptedState(payload)) throw new Error("暗号化データの形式が正しくありません。");
  if (!canEncrypt()) throw new Error(NO_CRYPTOGRAPHY);
  try {
    const [salt, iv, data] = [payload.salt, payload.iv, payload.data].map((text) =>
      base64ToUint8Array(String(text ?? "")),
    );
    const iterations = Number(payload.iterations) || ENCRYPTED_STATE_ITERATIONS;
    if (!Number.isInteger(iterations) || iterations < 1 || iterations > MAX_ITERATIONS) throw new RangeError();
    const key = await deriveEncryptedStateKey(password, salt!, iterations);
    const plain = await crypto.subtle.decrypt({ name: "AES-GCM", iv: iv! }, key, data!);
    return JSON.parse(new TextDecoder().decode(plain));
  } catch {
    throw new Error("パスワードが違うか、ファイルが壊れています。");
  }
}

/** A page that comes neither from a file nor over a safe connection has no cryptography. */
export function canEncrypt(): boolean {
  return globalThis.crypto?.subtle !== undefined;
}

const NO_CRYPTOGRAPHY = "このブラウザでは暗号化機能が使えません。";

async function deriveEncryptedStateKey(
  password: string,
  salt: Uint8Array<ArrayBuffer>,
  iterations: number,
): Promise<CryptoKey> {
  if (!canEncrypt()) throw new Error(NO_CRYPTOGRAPHY);
  const material = await crypto.subtle.importKey("raw", new TextEncoder().encode(password), "PBKDF2", false, [
    "deriveKey",
  ]);
  return crypto.subtle.deriveKey(
    { name: "PBKDF2", hash: "SHA-256", salt, iterations },
    material,
    { name: "AES-GCM", length: 256 },
    false,
    ["encrypt", "decrypt"],
  );
}
