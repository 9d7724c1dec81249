/*
 * Encrypts and decrypts bytes with the data protection of Windows. Both directions share
 * `convert`, which differs only in the function it calls; texts pass through it as UTF-8.
 */
import type { ProtectedStorage } from "./platform";
import { systemLibrary } from "./windows-library";

const crypt32 = systemLibrary("crypt32.dll");
const kernel32 = systemLibrary("kernel32.dll");

/** Encrypts with a key that Windows keeps for the user who is logged in. */
export const protectedStorage: ProtectedStorage = {
  isAvailable() {
    // A full round trip, also for characters outside ASCII.
    const probe = "保護";
    try {
      return protectedStorage.decrypt(protectedStorage.encrypt(probe)) === probe;
    } catch {
      return false;
    }
  },
  encrypt: (text) => convert("CryptProtectData", Buffer.from(text)),
  decrypt: (data) => convert("CryptUnprotectData", data).toString(),
};

function convert(name: "CryptProtectData" | "CryptUnprotectData", data: Uint8Array): Buffer {
  const ASK_NOTHING = 1;
  const result = { size: 0, data: 0n };
  // Both functions take the same parameters, so one declaration serves for either name.
  const run = crypt32(`int ${name}(DataBlob *, void *, void *, void *, void *, uint32, _Out_ DataBlob *)`);
  if (!run({ size: data.length, data }, null, null, null, null, ASK_NOTHING, result)) {
    throw new Error("Windows の保護機能を使用できません。");
  }
  // Windows allocated the result, so it is copied into a buffer of our own before `LocalFree`
  // releases it.
  const copy = Buffer.alloc(result.size);
  kernel32("void RtlMoveMemory(_Out_ uint8 *, void *, size_t)")(copy, result.data, result.size);
  kernel32("void *LocalFree(void *)")(result.data);
  return copy;
}
