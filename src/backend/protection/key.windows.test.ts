/*
 * Tries the keys against the real protected storage of Windows. A second process reads the key
 * that the first one created, and then a damaged key file has to be replaced and moved aside.
 */
import { spawnSync } from "node:child_process";
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { windows } from "../platform/windows";
import { createProtectionKeys } from "./key";

const start = (userData: string) =>
  createProtectionKeys({
    folders: { userData, documents: "", home: "" },
    protectedStorage: windows.protectedStorage,
    clock: { now: Date.now, after: () => () => {} },
  });

// The second process of the test below.
const { KEY_FOLDER } = process.env;
// The second process leaves here, before it would register the test and start a process of its
// own.
if (KEY_FOLDER) {
  writeFileSync(join(KEY_FOLDER, "read"), start(KEY_FOLDER).getProtectionKey());
  process.exit();
}

test("the key of one run is there in the next one; a damaged one is moved aside", () => {
  const userData = mkdtempSync(join(tmpdir(), "保護-"));
  onTestFinished(() => rmSync(userData, { recursive: true }));
  const key = start(userData).getProtectionKey();
  // Runs the same script with KEY_FOLDER set and waits for its end, so the file it writes is there
  // for the next line.
  spawnSync(process.execPath, [process.argv[1]!], { env: { ...process.env, KEY_FOLDER: userData } });
  expect(readFileSync(join(userData, "read"))).toEqual(key);

  const folder = join(userData, "DataProtection");
  const keyFile = join(folder, "protection.key");
  const record = JSON.parse(readFileSync(keyFile, "utf8"));
  const data = Buffer.from(record.data, "base64");
  // One bit in the middle changes; JSON and Base64 stay valid, so only the decryption can fail.
  data[data.length >> 1]! ^= 1;
  writeFileSync(keyFile, JSON.stringify({ ...record, data: data.toString("base64") }));
  const later = start(userData);
  expect(later.getProtectionKey()).not.toEqual(key);
  expect(later.isLost()).toBe(true);
  expect(readdirSync(folder).filter((name) => name.startsWith("protection.key.unreadable-"))).toHaveLength(1);
});
