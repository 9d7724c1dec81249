/*
 * Tests the replacing of a file on a real disk, with wrapped file system calls that record their
 * order or fail on demand. Each test gets a fresh folder with one file that holds "old", and the
 * table of failures is run under pretended platforms, because Windows has a second way to replace
 * a file and keeps the new content when that fails too.
 */
import { chmodSync, mkdtempSync, readdirSync, readFileSync, rmSync, statSync, writeFileSync } from "node:fs";
import { type FileHandle, open, rename } from "node:fs/promises";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { beforeEach, expect, onTestFinished, test, vi } from "vitest";
import { pretendPlatform } from "../testing/process-platform";
import { atomicWriteFile } from "./atomic";

// Spying leaves the real functions at work until a test replaces one.
vi.mock("node:fs/promises", { spy: true });

/**
 * The class of file handles is not exported as a value, so its prototype is taken from an opened
 * one. A spy on it reaches the handles that atomicWriteFile opens itself.
 */
const handles: FileHandle = await open(".").then(async (file) => {
  await file.close();
  return Object.getPrototypeOf(file);
});
/**
 * The mock below must call this one; the imported rename would lead back to the mock.
 */
const { rename: realRename } = await vi.importActual<typeof import("node:fs/promises")>("node:fs/promises");

let folder: string;
let target: string;

beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), "atomic-"));
  target = join(folder, "山田.zelkora");
  writeFileSync(target, "old");
  onTestFinished(() => {
    vi.resetAllMocks();
    vi.restoreAllMocks();
    rmSync(folder, { recursive: true });
  });
});

test("the new content is on the disk before it takes the old file's place", async () => {
  const steps = [vi.spyOn(handles, "writeFile"), vi.spyOn(handles, "sync"), rename];
  await atomicWriteFile(target, "new");
  // The call numbers run across all mocks, so those of writeFile, sync and rename can be compared.
  const order = steps.map((step) => vi.mocked(step).mock.invocationCallOrder.at(-1));
  expect(order).toEqual(order.toSorted((a = 0, b = 0) => a - b));
  expect(readFileSync(target, "utf8")).toBe("new");
});

test.skipIf(process.platform === "win32")("a file that is closed to others stays so", async () => {
  // The temporary file takes over this mode. Otherwise the rename would put a more widely readable
  // file in its place.
  chmodSync(target, 0o600);
  await atomicWriteFile(target, "new");
  expect(statSync(target).mode & 0o777).toBe(0o600);
});

const failures = {
  "the disk is full": () =>
    vi.spyOn(handles, "writeFile").mockImplementation(async function (this: FileHandle) {
      // One character is written before the failure, so there is a partial file to clean up.
      await this.write("n");
      throw new Error("refused");
    }),
  "the content does not reach the disk": () => vi.spyOn(handles, "sync").mockRejectedValue(new Error("refused")),
  "the old file cannot be replaced": () =>
    vi.mocked(rename).mockImplementation(async (from, to) => {
      // Only the step from the temporary file to the target fails. Setting the old file aside and
      // bringing it back still work.
      if (to === target && String(from).endsWith(".tmp")) throw new Error("refused");
      await realRename(from, to);
    }),
  "the old file cannot be replaced at first": () => vi.mocked(rename).mockRejectedValueOnce(new Error("refused")),
};

// In the last row the first rename fails, the old file moves to a .bak name, the second rename
// succeeds and the .bak is removed.
test.each([
  ["linux", "the disk is full", "old", "removed"],
  ["linux", "the content does not reach the disk", "old", "removed"],
  ["linux", "the old file cannot be replaced", "old", "removed"],
  ["win32", "the disk is full", "old", "removed"],
  ["win32", "the old file cannot be replaced", "old", "kept and named"],
  ["win32", "the old file cannot be replaced at first", "new", "in place"],
] as const)("on %s, when %s: the %s file is whole, the temporary one is %s", async (platform, failure, left, rest) => {
  pretendPlatform(platform);
  failures[failure]();
  const error = await atomicWriteFile(target, "new").catch((reason: Error) => reason);
  expect(readFileSync(target, "utf8")).toBe(left);

  // Everything except the target counts, so a forgotten .bak would be noticed as well.
  const others = readdirSync(folder).filter((name) => join(folder, name) !== target);
  const kept = others.map((name) => join(folder, name));
  if (rest === "kept and named") {
    expect(kept.map((path) => readFileSync(path, "utf8"))).toEqual(["new"]);
    expect(error).toEqual(new Error(`refused\n書き込み途中のデータを次の場所に残しました。\n${kept[0]}`));
  } else {
    expect(kept).toEqual([]);
    expect(error).toEqual(rest === "removed" ? new Error("refused") : undefined);
  }
});

test("content that is written again soon leaves nothing behind", async () => {
  pretendPlatform("win32");
  failures["the old file cannot be replaced"]();
  // The anchors allow no path after the reason, as no copy is kept that it could name.
  await expect(atomicWriteFile(target, "new", { isRepeated: true })).rejects.toThrow(/^refused$/);
  expect(readdirSync(folder)).toEqual(["山田.zelkora"]);
});
