/*
 * Puts one check through a series of files at the same path: missing, too small, too large, wrong
 * and right. The steps build on each other, because the check remembers the file it accepted last.
 */
import { createHash } from "node:crypto";
import { mkdtempSync, rmSync, truncateSync, utimesSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { createExecutableCheck } from "./executable";

const MIB = 1024 * 1024;
/**
 * One MiB of zero bytes, exactly the smallest size that passes.
 */
const released = createHash("sha256").update(Buffer.alloc(MIB)).digest("hex");

test("only the released file is accepted, and read again only when it has changed", async () => {
  const folder = mkdtempSync(join(tmpdir(), "zelkora-test-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const filePath = join(folder, "companion.exe");
  const check = createExecutableCheck(released);
  // Turns a rejection into its message, so undefined means that the file was accepted.
  const failure = (of = check) => of(filePath).catch((error: Error) => error.message);
  const OTHER_FILE = "外字アプリの実行ファイルが確認済みの内容と一致しません。";
  const NO_SUCH_PROGRAM = "外字アプリの実行ファイルを確認できません。";

  expect(await failure()).toBe(NO_SUCH_PROGRAM);
  writeFileSync(filePath, Buffer.alloc(MIB - 1));
  expect(await failure()).toBe(NO_SUCH_PROGRAM);
  // Truncating to a greater length extends the file, here to 524,288,001 bytes, one too many.
  truncateSync(filePath, 500 * MIB + 1);
  expect(await failure()).toBe(NO_SUCH_PROGRAM);

  writeFileSync(filePath, Buffer.alloc(MIB, "x"));
  utimesSync(filePath, 1, 1);
  expect(await failure()).toBe(OTHER_FILE);
  writeFileSync(filePath, Buffer.alloc(MIB));
  utimesSync(filePath, 1, 1);
  expect(await failure()).toBeUndefined();
  expect(await failure(createExecutableCheck(""))).toBe(OTHER_FILE);

  // Other content with the same size and time passes, which shows that the file was not read
  // again.
  writeFileSync(filePath, Buffer.alloc(MIB, "x"));
  utimesSync(filePath, 1, 1);
  expect(await failure()).toBeUndefined();
  // The modification time goes from 1000 to 2000 ms, so the remembered identity no longer fits and
  // the content is hashed.
  utimesSync(filePath, 1, 2);
  expect(await failure()).toBe(OTHER_FILE);
});
