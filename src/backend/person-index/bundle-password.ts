/*
 * Puts an export bundle behind a password and opens it again. Both ways derive the AES key from
 * the password with PBKDF2; the salt and the number of rounds travel in the envelope, so the
 * password is all that the reader has to know.
 */
import { pbkdf2, randomBytes } from "node:crypto";
import { promisify } from "node:util";
import { fieldsOf } from "#shared/fields";
import { decryptText, type EncryptedText, encryptText } from "../protection/aes-gcm";
import type { PersonIndexExportBundle } from "./bundle";

const PERSON_INDEX_EXPORT_ENCRYPTED_FORMAT = "zelkora-person-index-export-encrypted-v1";
/**
 * Written into each envelope, so files made with another number stay readable. It also stands in
 * when an envelope has no number or zero.
 */
const PERSON_INDEX_EXPORT_ITERATIONS = 210_000;
/** The number comes from the file. More would keep the user waiting for minutes. */
const MAX_ITERATIONS = 10_000_000;

/** A bundle behind the user's password, as its file holds it. */
interface PersonIndexEncryptedExport extends EncryptedText {
  readonly format: typeof PERSON_INDEX_EXPORT_ENCRYPTED_FORMAT;
  readonly savedAt: string;
  readonly algorithm: "AES-GCM";
  readonly kdf: "PBKDF2";
  readonly hash: "SHA-256";
  readonly iterations: number;
  /** Base64. */
  readonly salt: string;
}

/**
 * Looks at the format alone; the other fields are still whatever the file holds.
 */
export function isEncryptedExport(content: unknown): content is PersonIndexEncryptedExport {
  return fieldsOf(content).format === PERSON_INDEX_EXPORT_ENCRYPTED_FORMAT;
}

export async function encryptExportBundle(
  bundle: PersonIndexExportBundle,
  password: string,
  savedAt: string,
): Promise<PersonIndexEncryptedExport> {
  // A new salt for each export gives the same password a different key each time.
  const salt = randomBytes(16);
  const key = await deriveKey(password, salt, PERSON_INDEX_EXPORT_ITERATIONS);
  return {
    format: PERSON_INDEX_EXPORT_ENCRYPTED_FORMAT,
    savedAt,
    algorithm: "AES-GCM",
    kdf: "PBKDF2",
    hash: "SHA-256",
    iterations: PERSON_INDEX_EXPORT_ITERATIONS,
    salt: salt.toString("base64"),
    ...encryptText(key, JSON.stringify(bundle)),
  };
}

/** Rejects with a text for the user. */
export async function decryptExportBundle(envelope: PersonIndexEncryptedExport, password: string): Promise<unknown> {
  try {
    // Zero or a missing number becomes 210,000, 2.7 becomes 2, and -5 becomes 1.
    const iterations = Math.max(Math.floor(envelope.iterations || PERSON_INDEX_EXPORT_ITERATIONS), 1);
    // Must come before the key is derived, which is the slow part. The catch below replaces this
    // text with the one for the user.
    if (iterations > MAX_ITERATIONS) throw new RangeError("Too many iterations.");
    const key = await deriveKey(password, Buffer.from(envelope.salt, "base64"), iterations);
    return JSON.parse(decryptText(key, envelope));
  } catch {
    throw new Error("パスワードが違うか、ファイルが壊れています。");
  }
}

/**
 * 32 bytes make a 256-bit key. The asynchronous pbkdf2 keeps the program responding meanwhile.
 */
function deriveKey(password: string, salt: Uint8Array, iterations: number): Promise<Buffer> {
  return promisify(pbkdf2)(password, salt, iterations, 32, "sha256");
}
