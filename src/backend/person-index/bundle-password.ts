import { createCipheriv, createDecipheriv, pbkdf2, randomBytes } from "node:crypto";
import { promisify } from "node:util";
import type { PersonIndexExportBundle } from "./bundle";
import { fieldsOf } from "./fields";

const PERSON_INDEX_EXPORT_ENCRYPTED_FORMAT = "zelkora-person-index-export-encrypted-v1";
const PERSON_INDEX_EXPORT_ITERATIONS = 210_000;
/** The number comes from the file. More would keep the user waiting for minutes. */
const MAX_ITERATIONS = 10_000_000;
const ALGORITHM = "aes-256-gcm";
const TAG_BYTES = 16;

/** A bundle behind the user's password, as its file holds it. Binary members are Base64. */
interface PersonIndexEncryptedExport {
  readonly format: typeof PERSON_INDEX_EXPORT_ENCRYPTED_FORMAT;
  readonly savedAt: string;
  readonly algorithm: "AES-GCM";
  readonly kdf: "PBKDF2";
  readonly hash: "SHA-256";
  readonly iterations: number;
  readonly salt: string;
  readonly iv: string;
  readonly tag: string;
  readonly data: string;
}

export function isEncryptedExport(content: unknown): content is PersonIndexEncryptedExport {
  return fieldsOf(content).format === PERSON_INDEX_EXPORT_ENCRYPTED_FORMAT;
}

export async function encryptExportBundle(
  bundle: PersonIndexExportBundle,
  password: string,
  savedAt: string,
): Promise<PersonIndexEncryptedExport> {
  const salt = randomBytes(16);
  const iv = randomBytes(12);
  const key = await deriveKey(password, salt, PERSON_INDEX_EXPORT_ITERATIONS);
  const cipher = createCipheriv(ALGORITHM, key, iv, { authTagLength: TAG_BYTES });
  const data = Buffer.concat([cipher.update(JSON.stringify(bundle), "utf8"), cipher.final()]);
  return {
    format: PERSON_INDEX_EXPORT_ENCRYPTED_FORMAT,
    savedAt,
    algorithm: "AES-GCM",
    kdf: "PBKDF2",
    hash: "SHA-256",
    iterations: PERSON_INDEX_EXPORT_ITERATIONS,
    salt: salt.toString("base64"),
    iv: iv.toString("base64"),
    tag: cipher.getAuthTag().toString("base64"),
    data: data.toString("base64"),
  };
}

/** Rejects with a text for the user. */
export async function decryptExportBundle(envelope: PersonIndexEncryptedExport, password: string): Promise<unknown> {
  try {
    const { salt, iv, tag, data } = envelope;
    const iterations = Math.max(Math.floor(envelope.iterations || PERSON_INDEX_EXPORT_ITERATIONS), 1);
    if (iterations > MAX_ITERATIONS) throw new RangeError("Too many iterations.");
    const key = await deriveKey(password, Buffer.from(salt, "base64"), iterations);
    const decipher = createDecipheriv(ALGORITHM, key, Buffer.from(iv, "base64"), { authTagLength: TAG_BYTES });
    decipher.setAuthTag(Buffer.from(tag, "base64"));
    return JSON.parse(Buffer.concat([decipher.update(data, "base64"), decipher.final()]).toString());
  } catch {
    throw new Error("パスワードが違うか、ファイルが壊れています。");
  }
}

function deriveKey(password: string, salt: Uint8Array, iterations: number): Promise<Buffer> {
  return promisify(pbkdf2)(password, salt, iterations, 32, "sha256");
}
