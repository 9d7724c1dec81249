/*
 * Writes a protected file, replaces one member of its envelope on disk and reads it again. A
 * changed reason or savedAt still gives the text back, while a change to data, iv, authTag or
 * format makes the read reject with a text for the user.
 */
import { readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { createTestPlatform } from "../testing/platform";
import { createProtectedFiles } from "./envelope";
import { createProtectionKeys } from "./key";

/**
 * Flips one bit in the first byte: the length and the Base64 stay valid, so only decryption can
 * notice.
 */
const flipped = (base64: string) => {
  const bytes = Buffer.from(base64, "base64");
  bytes[0]! ^= 1;
  return bytes.toString("base64");
};

// Sixteen Base64 letters of the tag are 12 bytes: a shortened tag must be refused even though its
// remaining bytes are right.
test.each([
  ["reason", () => "another", "山田太郎"],
  ["savedAt", () => "", "山田太郎"],
  ["data", flipped, /^保護されたデータを復号できませんでした。ファイルが壊れている可能性があります。\n./],
  ["iv", flipped, /^保護されたデータを復号できませんでした。/],
  ["authTag", flipped, /^保護されたデータを復号できませんでした。/],
  ["authTag", (tag: string) => tag.slice(0, 16), /^保護されたデータを復号できませんでした。/],
  ["format", () => "zelkora-protected-v2", "復元データの保護形式が正しくありません。"],
] as const)("a protected file with another %s", async (member, change, expected) => {
  const platform = createTestPlatform();
  const files = createProtectedFiles(createProtectionKeys(platform), platform.clock);
  const filePath = join(platform.folders.userData, "a.zkbackup");
  await files.writeProtectedRecoveryFile(filePath, "山田太郎", { reason: "autosave" });
  const envelope = JSON.parse(readFileSync(filePath, "utf8"));
  // Compares the order too, as data has to stand last.
  expect(Object.keys(envelope)).toEqual(["format", "algorithm", "savedAt", "reason", "iv", "authTag", "data"]);

  writeFileSync(filePath, JSON.stringify({ ...envelope, [member]: change(envelope[member]) }));
  const result = await files.readProtectedRecoveryFile(filePath).then(
    ({ text }) => text,
    (error: Error) => error.message,
  );
  if (typeof expected === "string") expect(result).toBe(expected);
  else expect(result).toMatch(expected);
});
