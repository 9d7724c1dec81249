/*
 * Runs the store on real files and checks what it keeps, refuses and puts aside when reading,
 * writing or the key fails. Each call of start stands for one run of the program: two calls with
 * the same platform share its folders and clock, but not what the store holds in memory. So a test
 * saves in one run, disturbs the files or the platform, and compares what that run and a later one
 * see.
 */
import { readdirSync, readFileSync, renameSync, utimesSync, writeFileSync } from "node:fs";
import { stat } from "node:fs/promises";
import { dirname, join } from "node:path";
import { expect, test, vi } from "vitest";
import { createProtectedFiles } from "../protection/envelope";
import { getPersonIndexBackupDirectory } from "../protection/folders";
import { createProtectionKeys } from "../protection/key";
import { createTestPlatform, type TestPlatform } from "../testing/platform";
import { registerCase } from "./operations";
import { createPersonIndexStore } from "./store";
import { registrationOf } from "./testing/index-of";

// The spy leaves the real functions at work, so one test can make a single stat fail while other
// calls still reach the disk.
vi.mock("node:fs/promises", { spy: true });

/** A run of the program. */
function start(platform: TestPlatform, mayBeginAnew?: () => Promise<boolean>) {
  const files = createProtectedFiles(createProtectionKeys(platform), platform.clock);
  const store = createPersonIndexStore(platform, files, mayBeginAnew);
  return {
    ...store,
    files,
    register: (caseId: string) =>
      store.changePersonIndex("register", (index, save) => registerCase(index, registrationOf({ caseId }), save)),
    caseIds: async () => [...(await store.loadPersonIndex()).records.values()].map(({ caseId }) => caseId),
  };
}

// The store remembers the promise of its reading, not just the result, so requests that come
// before it ends wait for the same one. After the save it answers from the index it has just
// written.
test("the first requests of a run share one reading of the file", async () => {
  const platform = createTestPlatform();
  await start(platform).register("1");
  const { files, register, caseIds } = start(platform);
  const read = vi.spyOn(files, "readProtectedRecoveryFile");
  await Promise.all([caseIds(), register("2"), caseIds()]);
  expect(await caseIds()).toEqual(["1", "2"]);
  expect(read).toHaveBeenCalledOnce();
});

// Only ENOENT means a missing file. If EBUSY did too, the run would begin with an empty index and
// its next save would replace the case.
test("a file that cannot be reached for a moment is not taken for a missing one", async () => {
  const platform = createTestPlatform();
  await start(platform).register("1");
  vi.mocked(stat).mockRejectedValueOnce(Object.assign(new Error("busy"), { code: "EBUSY" }));
  expect(await start(platform).caseIds()).toEqual(["1"]);
});

const DAMAGED = "案件情報ファイルを読み込めませんでした。ファイルが壊れている可能性があります。";

// The third content is an index in plain text, which counts as damaged without its protection.
// Undefined stands for a file that is properly protected but holds another format.
test.each([
  ["", DAMAGED],
  ["\0\0\0\0", DAMAGED],
  ['{"format":"zelkora-person-index-v1","records":{}}', DAMAGED],
  ['{"format":"zelkora-protected-v1"}', DAMAGED],
  [undefined, "案件情報ファイルの形式が正しくありません。"],
])("a file that holds %j is never written over", async (content, reason) => {
  const platform = createTestPlatform();
  const { filePath, files, register, caseIds } = start(platform);
  await register("1");
  const whole = readFileSync(filePath, "utf8");
  // Here the decryption succeeds and only the check of the content fails, so the message comes
  // without the path and the backup folder.
  if (content === undefined) await files.writeProtectedRecoveryFile(filePath, '{"format":"other"}', { reason: "" });
  else writeFileSync(filePath, content);
  const damaged = readFileSync(filePath, "utf8");

  const next = start(platform);
  const backups = ["バックアップは次のフォルダーにあります。", getPersonIndexBackupDirectory(platform)];
  const message = reason === DAMAGED ? [reason, filePath, ...backups].join("\n") : reason;
  await expect(next.caseIds()).rejects.toThrow(message);
  // A change loads the index first, so it fails before anything is backed up or written.
  await expect(next.register("2")).rejects.toThrow(message);
  expect(readFileSync(filePath, "utf8")).toBe(damaged);

  // A failed reading is forgotten, so the same run recovers once the file is whole again. The
  // first run still answers from memory.
  writeFileSync(filePath, whole);
  expect(await next.caseIds()).toEqual(["1"]);
  expect(await caseIds()).toEqual(["1"]);
});

test("a file that another program holds counts as whole", async () => {
  const platform = createTestPlatform();
  await start(platform).register("1");
  const { files, caseIds } = start(platform);
  const busy = Object.assign(new Error("busy"), { code: "EBUSY" });
  vi.spyOn(files, "readProtectedRecoveryFile").mockRejectedValueOnce(busy);
  await expect(caseIds()).rejects.toBe(busy);
  expect(await caseIds()).toEqual(["1"]);
});

// The store takes over the new index only after the write has succeeded.
test("a change that cannot be written is no change", async () => {
  const { files, register, caseIds } = start(createTestPlatform());
  await register("1");
  vi.spyOn(files, "writeProtectedRecoveryFile").mockRejectedValueOnce(new Error("no space left"));
  await expect(register("2")).rejects.toThrow("no space left");
  expect(await caseIds()).toEqual(["1"]);
});

test("the ten files before the current one are kept", async () => {
  const platform = createTestPlatform();
  const folder = getPersonIndexBackupDirectory(platform);
  const { filePath, register } = start(platform);
  await register("0");
  const first = readFileSync(filePath, "utf8");
  writeFileSync(join(folder, "別のファイル.txt"), "");
  for (let count = 1; count <= 11; count += 1) {
    await platform.clock.turn(1000);
    await register(`${count}`);
    const [newest = ""] = readdirSync(folder)
      .filter((name) => name.startsWith("person-index-"))
      .reverse();
    if (count === 1) expect(readFileSync(join(folder, newest), "utf8")).toBe(first);
    // Dates of 1 to 11 seconds after the start of 1970 give the backups a clear order of age,
    // though the loop makes them almost at once.
    utimesSync(join(folder, newest), count, count);
  }
  const names = readdirSync(folder);
  // Case 0 finds no file to back up; the eleven later saves make eleven backups, of which the
  // oldest goes. Ten and the foreign file are left.
  expect(names).toHaveLength(11);
  expect(names).toContain("別のファイル.txt");
  expect(names.map((name) => readFileSync(join(folder, name), "utf8"))).not.toContain(first);
});

test("an index whose key is gone is put aside once the user says so, and can still be opened with that key", async () => {
  const platform = createTestPlatform();
  const { register, filePath } = start(platform);
  await register("1");
  platform.storageAvailable = false;
  const refuse = vi.fn(async () => false);
  const refused = start(platform, refuse);
  await expect(refused.caseIds()).rejects.toThrow("以前の保護鍵");
  await expect(refused.caseIds()).rejects.toThrow("以前の保護鍵");
  // The second attempt fails without asking again.
  expect(refuse).toHaveBeenCalledOnce();

  const accepted = start(platform, async () => true);
  await accepted.register("2");
  // This run would refuse if it were asked, so the answer shows that the new file opens without a
  // question.
  expect(await start(platform, refuse).caseIds()).toEqual(["2"]);

  platform.storageAvailable = true;
  const old = readdirSync(dirname(filePath)).find((name) => name.includes(".unreadable-"))!;
  renameSync(join(dirname(filePath), old), filePath);
  expect(await start(platform).caseIds()).toEqual(["1"]);
});
