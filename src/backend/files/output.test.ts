/*
 * Runs the saving and reading of output files through the bridge of a started test program, with
 * real files in its documents folder. A request is sent together with the answers that the user
 * would give to its dialogs. The tests then compare the reply, the bytes on disk and the order of
 * the calls recorded in `platform.asked`. A fresh platform and program are made before each test,
 * because files and recorded calls would otherwise carry over.
 */
import { closeSync, openSync, readFileSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, test } from "vitest";
import { ask } from "../testing/ask";
import { createTestPlatform, type TestPlatform } from "../testing/platform";
import { startTestProgram } from "../testing/start";

let platform: TestPlatform;
const at = (name: string) => join(platform.folders.documents, name);

beforeEach(async () => {
  platform = createTestPlatform();
  await startTestProgram(platform);
});

test("a document gets its extension and its mark, and opens when the user can go on typing", async () => {
  const save = (...answers: (string | boolean)[]) =>
    ask(
      platform,
      "fileBridge.saveTextFile",
      { defaultFileName: "関係図.doc", text: "<html>", openAfterSave: true },
      ...answers,
    );
  expect(await save(at("山田"))).toEqual({ ok: true, canceled: false, filePath: at("山田.doc"), openError: "" });
  expect(readFileSync(at("山田.doc"), "utf8")).toBe("\ufeff<html>");
  const calls = () => platform.asked.map(([name]) => name);
  expect(calls().slice(-3)).toEqual(["chooseSaveFile", "focusPage", "openPath"]);

  writeFileSync(at("山田.doc"), "old");
  // The typed name has no extension, so the save dialog could not ask about 山田.doc, which now
  // exists. A second question follows, and its answer, false, must leave the old text alone.
  expect(await save(at("山田"), false)).toEqual({ ok: false, canceled: true });
  expect(calls().slice(-4)).toEqual(["chooseSaveFile", "focusPage", "confirm", "focusPage"]);
  expect(readFileSync(at("山田.doc"), "utf8")).toBe("old");
});

test("bytes reach the disk as they are", async () => {
  // These bytes are not valid UTF-8, so a detour through text would change them. The .csv name
  // must not bring a byte-order mark either.
  const bytes = Buffer.from([0xff, 0xfe, 0x71, 0x5c, 0x00]);
  const request = { defaultFileName: "", base64: bytes.toString("base64") };
  expect(await ask(platform, "fileBridge.saveBinaryFile", request, at("一覧"))).toMatchObject({ openError: "" });
  expect(readFileSync(at("一覧.csv"))).toEqual(bytes);
  expect(platform.asked).not.toContainEqual(expect.arrayContaining(["openPath"]));
});

test("a file that is saved over stays whole until the new one is there", async () => {
  writeFileSync(at("一覧.csv"), "old");
  // The descriptor stays with the file that was there before the save. Writing into that file in
  // place would make it read "new".
  const old = openSync(at("一覧.csv"), "r");
  const request = { defaultFileName: "", base64: Buffer.from("new").toString("base64") };
  expect(await ask(platform, "fileBridge.saveBinaryFile", request, at("一覧.csv"))).toMatchObject({ ok: true });
  expect([readFileSync(old, "utf8"), readFileSync(at("一覧.csv"), "utf8")]).toEqual(["old", "new"]);
  closeSync(old);
});

test("a project that is read for its persons does not become the open one", async () => {
  writeFileSync(at("佐藤.zelkora"), "\ufeff{}");
  const reply = await ask(platform, "fileBridge.openJsonFile", {}, at("佐藤.zelkora"));
  expect(reply).toEqual({ ok: true, canceled: false, filePath: at("佐藤.zelkora"), text: "{}" });
  const named = await ask(platform, "fileBridge.setCurrentProject", { filePath: at("佐藤.zelkora") });
  expect(named).toMatchObject({ ok: false });
});
