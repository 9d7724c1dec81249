/*
 * Checks that protected text stays readable from one run to the next while its key file is lost,
 * damaged or cannot be written. Each call of start stands for a new run: it shares the platform
 * and its folders with earlier ones, but has to get its key from disk again. Failures of the disk
 * come from mocked functions of node:fs.
 */
import { readdirSync, readFileSync, renameSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { afterEach, expect, test, vi } from "vitest";
import { createTestPlatform, type TestPlatform } from "../testing/platform";
import { createProtectedFiles } from "./envelope";
import { ensureProtectionDirectoriesSync, getProtectionRoot } from "./folders";
import { createProtectionKeys, fallbackProtectionKey } from "./key";

// With spy the real functions keep working until a test replaces one.
vi.mock("node:fs", { spy: true });
vi.spyOn(console, "warn").mockImplementation(() => {});

// Without this, a refusal set up in one test would reach the next one.
afterEach(() => {
  vi.mocked(writeFileSync).mockReset();
  vi.mocked(renameSync).mockReset();
});

/** A run of the program, with its own memory of the key. */
function start(platform: TestPlatform) {
  const keys = createProtectionKeys(platform);
  const files = createProtectedFiles(keys, platform.clock);
  const index = join(getProtectionRoot(platform), "index.zkidx");
  return {
    keys,
    save: (text: string) => files.writeProtectedRecoveryFile(index, text, { reason: "test" }),
    read: async () => (await files.readProtectedRecoveryFile(index)).text,
  };
}

/**
 * Finds the current key file and the ones moved aside, since their names begin alike.
 */
const keyFiles = (platform: TestPlatform) =>
  readdirSync(getProtectionRoot(platform))
    .filter((name) => name.startsWith("protection.key"))
    .map((name) => join(getProtectionRoot(platform), name));

test("the protected storage goes away and comes back: what was saved before can be read again", async () => {
  const platform = createTestPlatform();
  await start(platform).save("山田太郎");
  expect(await start(platform).read()).toBe("山田太郎");

  // The stored key cannot be decrypted now, so its file is moved aside and the fallback key takes
  // its place. That key does not fit the saved text, hence the message with the path of the moved
  // file.
  platform.storageAvailable = false;
  const without = start(platform);
  const failure = await without.read().catch((error: Error) => error.message);
  const moved = keyFiles(platform).find((path) => path.includes(".unreadable-"));
  expect(failure).toBe(
    `このデータは以前の保護鍵で暗号化されているため復号できません。\n以前の保護鍵は次の場所に残してあります。\n${moved}`,
  );
  expect([without.keys.isLost(), without.keys.quarantinedPath()]).toEqual([true, moved]);

  // This run finds the fallback record and takes that key first. It fails on the old text, and
  // earlierKeys then supplies the one from the moved file, which can be decrypted again.
  platform.storageAvailable = true;
  const again = start(platform);
  expect(await again.read()).toBe("山田太郎");
  // Encrypted with the fallback key, still the current one; that is why the last read below works
  // without protected storage.
  await again.save("山田次郎");
  expect(again.keys.isLost()).toBe(false);

  platform.storageAvailable = false;
  expect(await start(platform).read()).toBe("山田次郎");
});

// No mode, no JSON, and a record whose data gives no key: all three end in the same way.
test.each(["{}", "half a fi", '{"mode":"protectedStorage","data":"QUJD"}'])(
  "a key file that holds %s is moved aside, not replaced",
  async (content) => {
    const platform = createTestPlatform();
    ensureProtectionDirectoriesSync(platform);
    const keyPath = join(getProtectionRoot(platform), "protection.key");
    writeFileSync(keyPath, content);
    const run = start(platform);
    await run.save("山田太郎");
    expect(readFileSync(run.keys.quarantinedPath(), "utf8")).toBe(content);
    expect(await start(platform).read()).toBe("山田太郎");
  },
);

// The failed move throws before a new key is created, so the old file is not overwritten.
test("an unusable key file that cannot be moved stays, and nothing is encrypted", async () => {
  const platform = createTestPlatform();
  ensureProtectionDirectoriesSync(platform);
  writeFileSync(join(getProtectionRoot(platform), "protection.key"), "{}");
  vi.mocked(renameSync).mockImplementation(() => {
    throw new Error("refused");
  });
  await expect(start(platform).save("山田太郎")).rejects.toThrow("保存データの保護鍵を書き込めませんでした。\nrefused");
  expect(keyFiles(platform).map((path) => readFileSync(path, "utf8"))).toEqual(["{}"]);
});

// The key is remembered only after its file was written, so a failed attempt leaves nothing in
// memory either.
test("a new key whose writing breaks off leaves no half key, and the next use tries again", async () => {
  const platform = createTestPlatform();
  const run = start(platform);
  vi.mocked(writeFileSync).mockImplementationOnce(() => {
    throw new Error("no space left");
  });
  await expect(run.save("山田太郎")).rejects.toThrow("保存データの保護鍵を書き込めませんでした。\nno space left");
  expect(keyFiles(platform)).toEqual([]);
  await run.save("山田太郎");
  expect(await start(platform).read()).toBe("山田太郎");
});

// Pins the derived key to fixed input. If the derivation changed, files already encrypted with
// such a key could no longer be read.
test("without protected storage, a computer always gives the same key", () => {
  const key = Buffer.from(fallbackProtectionKey("PC-01", "山田", "C:\\Users\\山田\\AppData\\Roaming\\q4"));
  expect(key.toString("hex")).toBe("84c92a93baec116425bef6f0cc224e8f00363c8e9b3a252f73a04f36308018b9");
});

// The empty name stands for the whole DataProtection folder.
test.each(["protection.key", ""])(
  "what is written after DataProtection/%s was removed can be read at the next start",
  async (name) => {
    const platform = createTestPlatform();
    const run = start(platform);
    await run.save("山田太郎");
    rmSync(join(getProtectionRoot(platform), name), { recursive: true });
    // The run still has its key in memory and writes the record back before it encrypts.
    await run.save("山田次郎");
    expect(await start(platform).read()).toBe("山田次郎");

    // When the record cannot be put back, saving has to fail: the next start could not read the
    // new file.
    rmSync(join(getProtectionRoot(platform), "protection.key"));
    vi.mocked(writeFileSync).mockImplementationOnce(() => {
      throw new Error("no space left");
    });
    await expect(run.save("山田三郎")).rejects.toThrow("保存データの保護鍵を書き込めませんでした。");
  },
);
