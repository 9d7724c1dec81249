/*
 * Checks the replacing of a file against real Windows sharing rules, which a pretended platform
 * cannot show. One test holds the file open through Node, the other through CreateFileW with a
 * stricter sharing mode.
 */
import { closeSync, mkdtempSync, openSync, readdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { tmpdir } from "node:os";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { systemLibrary } from "../platform/windows-library";
import { atomicWriteFile } from "./atomic";

const kernel32 = systemLibrary("kernel32.dll");

function projectFile(): { folder: string; filePath: string } {
  const folder = mkdtempSync(join(tmpdir(), "保存-"));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  const filePath = join(folder, "山田.zelkora");
  writeFileSync(filePath, "old");
  return { folder, filePath };
}

test("a file that another program reads is replaced", async () => {
  const { folder, filePath } = projectFile();
  // Node opens files so that others may still rename or delete them, so this reader does not stand
  // in the way.
  const reader = openSync(filePath, "r");
  await atomicWriteFile(filePath, "new");
  closeSync(reader);
  expect(readFileSync(filePath, "utf8")).toBe("new");
  expect(readdirSync(folder)).toEqual(["山田.zelkora"]);
});

test("a file that another program locks stays whole, and the message says where the new content is", async () => {
  const { folder, filePath } = projectFile();
  const [READ, SHARE_READING, EXISTING] = [0x80000000, 1, 3];
  const open = kernel32("intptr CreateFileW(str16, uint32, uint32, void *, uint32, uint32, intptr)");
  // Only reading is shared, so the old file can be neither replaced nor renamed until the handle
  // is closed.
  const lock = open(filePath, READ, SHARE_READING, null, EXISTING, 0, 0);
  const message = await atomicWriteFile(filePath, "new").catch((error: Error) => error.message);
  // Released before the checks, because a locked file would also keep the folder from being
  // removed.
  kernel32("int CloseHandle(intptr)")(lock);

  expect(readFileSync(filePath, "utf8")).toBe("old");
  const [temporaryPath = ""] = readdirSync(folder).filter((name) => name.endsWith(".tmp"));
  expect(message).toContain(`\n${join(folder, temporaryPath)}`);
  expect(readFileSync(join(folder, temporaryPath), "utf8")).toBe("new");
  // The old file and the temporary one; no .bak appears, since setting the old file aside was
  // refused too.
  expect(readdirSync(folder)).toHaveLength(2);
});
