import { createCipheriv, createDecipheriv, randomBytes } from "node:crypto";

const ALGORITHM = "aes-256-gcm";
/** Without a fixed length a shortened tag would be accepted, which is easier to forge. */
const TAG = { authTagLength: 16 };

/** An encrypted text; every member is Base64. */
export interface EncryptedText {
  readonly iv: string;
  readonly tag: string;
  readonly data: string;
}

export function encryptText(key: Uint8Array, text: string): EncryptedText {
  const iv = randomBytes(12);
  const cipher = createCipheriv(ALGORITHM, key, iv, TAG);
  const data = Buffer.concat([cipher.update(text, "utf8"), cipher.final()]);
  return { iv: iv.toString("base64"), tag: cipher.getAuthTag().toString("base64"), data: data.toString("base64") };
}

/** Throws unless the key fits and everything is as it was written. */
export function decryptText(key: Uint8Array, { iv, tag, data }: EncryptedText): string {
  const decipher = createDecipheriv(ALGORITHM, key, Buffer.from(iv, "base64"), TAG);
  decipher.setAuthTag(Buffer.from(tag, "base64"));
  return Buffer.concat([decipher.update(data, "base64"), decipher.final()]).toString();
}
