/*
 * Tests when autosaves and backups are written, which of them survive crashes, closes and failed
 * writes, and how they are listed and read again. The first table checks the decision of
 * `planAutosave` alone; the other tests run the program on a test platform whose clock they move.
 * `start` opens a run and wraps its window in a few helpers, and calling it again with the same
 * platform continues with the files of the earlier runs. Texts are compared in the order of the
 * list, newest first, unless a test sorts them.
 */
import { readdirSync, renameSync, utimesSync, writeFileSync } from "node:fs";
import { rename } from "node:fs/promises";
import { join } from "node:path";
import { expect, onTestFinished, test, vi } from "vitest";
import { createTestPlatform, type TestPlatform } from "../testing/platform";
import { pretendPlatform } from "../testing/process-platform";
import { startTestProgram } from "../testing/start";
import { planAutosave } from "./autosave";
import { getBackupDirectory, getProtectionRoot } from "./folders";

// The real functions stay in place, but single tests can make `rename` fail.
vi.mock("node:fs/promises", { spy: true });

const MINUTE = 60_000;
const now = Date.parse("2024-03-05T00:15:00.000Z");
/**
 * A negative number gives a time in the future: -1440 is a day ahead.
 */
const ago = (minutes: number) => new Date(now - minutes * MINUTE).toISOString();

// The hash of the new text is "a" in each row, so `lastHash: "a"` stands for an unchanged text.
// The limit between two backups is ten minutes: 9.99 is too early, 10 is enough. A last backup in
// the future or without a readable date does not hold back a new one.
test.each([
  ["the first text", {}, {}, "autosave, backup"],
  ["the same text", { lastHash: "a", lastBackupAt: ago(60) }, {}, ""],
  ["the same text, forced", { lastHash: "a", lastBackupAt: ago(1) }, { forceSnapshot: true }, "autosave, backup"],
  ["the same text, its file gone", { lastHash: "a", lastBackupAt: ago(60) }, { isMissing: true }, "autosave"],
  ["a new text soon after a backup", { lastHash: "b", lastBackupAt: ago(9.99) }, {}, "autosave"],
  ["a new text ten minutes later", { lastHash: "b", lastBackupAt: ago(10) }, {}, "autosave, backup"],
  ["a new text, the backup of tomorrow", { lastHash: "b", lastBackupAt: ago(-1440) }, {}, "autosave, backup"],
  ["a new text, the backup of no date", { lastHash: "b", lastBackupAt: "?" }, {}, "autosave, backup"],
])("%s", (_, manifest, request, expected) => {
  const plan = planAutosave(manifest, { hash: "a", forceSnapshot: false, isMissing: false, ...request }, now);
  const written = [plan.writesAutosave && "autosave", plan.writesBackup && "backup"];
  expect(written.filter(Boolean).join(", ")).toBe(expected);
  // Forcing or a missing file leads to writing, but does not make the text count as changed.
  expect(plan.changed).toBe(!("lastHash" in manifest) || manifest.lastHash !== "a");
});

test("a crash costs nothing: the first autosave after it keeps the crashed work", async () => {
  const platform = createTestPlatform();
  const crashed = await start(platform);
  await crashed.autosave("一");
  await platform.clock.turn(MINUTE);
  // Only a minute after the first text, so this one gets no backup and exists in the autosave
  // alone. The next autosave would overwrite the only copy.
  await crashed.autosave("二");
  await crashed.crash();

  await platform.clock.turn(MINUTE);
  const next = await start(platform);
  expect(await next.ask("protectionBridge.getStatus")).toMatchObject({ previousSessionUnclean: true });
  // The write fails at its renaming; the crashed text must still be there afterwards.
  vi.mocked(rename).mockRejectedValue(new Error("no space left"));
  const refused = await next.autosave("三");
  // Brings back the real `rename`, so the same text can be saved next.
  vi.mocked(rename).mockReset();
  expect(refused).toEqual({ ok: false, error: "no space left" });
  expect(await next.texts()).toEqual(["二", "一"]);
  // No backup of the new text is reported, yet "二" is still listed below: the work of the crashed
  // run was kept separately.
  expect(await next.autosave("三")).toMatchObject({ ok: true, changed: true, backupCreated: false });
  expect(await next.texts()).toEqual(["三", "二", "一"]);
  await next.close();

  const last = await start(platform);
  expect(await last.ask("protectionBridge.getStatus")).toMatchObject({ previousSessionUnclean: false });
});

test("the last work of an earlier run is kept once, however many runs ago that was and however it ended", async () => {
  const platform = createTestPlatform();
  // Combines work with and without a forced backup with both ways to end a run.
  for (const [text, forceSnapshot, ending] of [
    ["一", true, "close"],
    ["二", false, "crash"],
    ["三", false, "close"],
    ["四", true, "crash"],
    ["五", false, "close"],
  ] as const) {
    await platform.clock.turn(MINUTE);
    const run = await start(platform);
    await run.autosave(text, { forceSnapshot });
    await run[ending]();
    // A run without any autosave lies in between, so the work to be kept is never from the run
    // just before.
    await (await start(platform)).close();
  }
  expect(await (await start(platform)).texts()).toEqual(["五", "四", "三", "二", "一"]);
});

// Each row gives the autosaves of the first run, as a text with an optional reason that also
// forces a backup, and then the part to be cut from the names of the backups.
test.each([
  ["at a close", [["甲"], ["甲", "close"]], ""],
  ["at a close of an older version, which named all backups alike", [["甲", "close"]], "-left"],
  ["for another chart", [["甲", "autosave"], ["丙"]], ""],
  ["in a crash, with a backup", [["甲"]], ""],
  ["in a crash, without a backup", [["丙"], ["甲"]], ""],
] as const)("work left %s is listed once, however often 保存 is pressed later", async (_, autosaves, oldEnding) => {
  const platform = createTestPlatform();
  const first = await start(platform);
  for (const [text, forced] of autosaves) {
    await platform.clock.turn(MINUTE);
    await first.autosave(text, { reason: forced, forceSnapshot: forced !== undefined });
  }
  await first.crash();
  await platform.clock.turn(10 * MINUTE);
  const second = await start(platform);
  await second.autosave("乙");
  await second.crash();
  const folder = getBackupDirectory(platform);
  // Gives the backups the names of the older version. With an empty ending the names stay as they
  // are.
  for (const name of readdirSync(folder)) renameSync(join(folder, name), join(folder, name.replace(oldEnding, "")));

  const last = await start(platform);
  // These are 31 forced backups, one more than the thirty that are kept. The text "0" has to go,
  // while the work left by the two earlier runs stays, once each.
  for (let time = 0; time <= 30; time++) {
    await platform.clock.turn(MINUTE);
    await last.autosave(`${time}`, { reason: "manual-save", forceSnapshot: true });
  }
  const texts = await last.texts();
  expect(texts.filter((text) => ["0", "甲", "乙"].includes(text))).toEqual(["乙", "甲"]);
});

test("an autosave says when the text was really written, and refuses blank texts", async () => {
  const platform = createTestPlatform();
  const { autosave } = await start(platform);
  const first = await autosave("山田");
  await platform.clock.turn(20 * MINUTE);
  // Twenty minutes later the reply still carries the values of the first one, because nothing was
  // written again.
  expect(await autosave("山田")).toEqual({ ...first, changed: false, backupCreated: false });
  expect(await autosave(" \n\u3000")).toEqual({ ok: false, error: "自動保存するデータが空です。" });
});

test("failed autosaves fill no disk", async () => {
  const platform = createTestPlatform();
  const { autosave } = await start(platform);
  pretendPlatform("win32");
  vi.mocked(rename).mockRejectedValue(new Error("refused"));
  onTestFinished(() => void vi.mocked(rename).mockReset());
  for (let time = 0; time < 10; time++) expect(await autosave(`${time}`)).toEqual({ ok: false, error: "refused" });
  const left = readdirSync(getProtectionRoot(platform), { recursive: true, withFileTypes: true });
  // Ten failed attempts leave only the key and the session file behind, with no half-written
  // files.
  expect(left.filter((entry) => entry.isFile()).map(({ name }) => name)).toEqual(["protection.key", "session.json"]);
});

test("the thirty newest backups stay, the autosave before its own copy; files of another kind are left alone", async () => {
  const platform = createTestPlatform();
  const { ask, autosave } = await start(platform);
  let time = now;
  // Each look at the clock gives a millisecond more, so no two entries share a time.
  vi.spyOn(platform.clock, "now").mockImplementation(() => time++);
  // The reason has 4000 characters; the list below compares just the first eleven.
  await autosave("山田", { reason: "長い理由".repeat(1000) });
  const folder = getBackupDirectory(platform);
  for (let age = 1; age <= 30; age++) {
    // Has the ending of a backup but other content: it counts towards the thirty, yet is not
    // listed as a recovery point.
    writeFileSync(join(folder, `${age}.zkbackup`), '{"format":"other"}');
    utimesSync(join(folder, `${age}.zkbackup`), new Date(), new Date(Date.now() - age * MINUTE));
  }
  writeFileSync(join(folder, "backup.tmp"), "");
  await autosave("山田", { forceSnapshot: true, reason: "manual-save" });
  const names = readdirSync(folder);
  // Thirty backups and "backup.tmp". The two real backups leave room for 28 of the others, so the
  // one that is 29 minutes old is gone.
  expect(names).toHaveLength(31);
  expect(names).toContain("backup.tmp");
  expect(names).not.toContain("29.zkbackup");

  const { points } = await ask("protectionBridge.listRecoveryPoints");
  expect(points.map(({ type, reason }) => [type, reason.slice(0, 11)])).toEqual([
    ["autosave", "manual-save"],
    ["backup", "manual-save"],
    ["backup", "長い理由長い理由長い理"],
  ]);
});

test("a clock that went back costs no new backup", async () => {
  const platform = createTestPlatform();
  const { autosave, texts } = await start(platform);
  await autosave("零");
  const folder = getBackupDirectory(platform);
  for (let ahead = 1; ahead <= 30; ahead++) {
    writeFileSync(join(folder, `${ahead}-left.zkbackup`), '{"format":"other"}');
    // All thirty files are dated in the future, as if written before the clock went back. By date
    // alone they would be newer than every backup made now.
    utimesSync(join(folder, `${ahead}-left.zkbackup`), new Date(), new Date(Date.now() + ahead * MINUTE));
  }
  for (const text of ["一", "二", "三"]) await autosave(text, { forceSnapshot: true, reason: "close" });
  // "三" is there twice, as autosave and as backup. Sorting goes by character code, which puts 三
  // before 二.
  expect((await texts()).sort()).toEqual(["一", "三", "三", "二", "零"]);
});

test("a recovery point is read from its own folder only, also when it got another name since it was listed", async () => {
  const platform = createTestPlatform();
  const crashed = await start(platform);
  await crashed.autosave("山田");
  await crashed.crash();
  // The name as it was before the next run; the autosave of that run renames the file.
  const [name] = readdirSync(getBackupDirectory(platform));
  await platform.clock.turn(MINUTE);
  const { ask, autosave } = await start(platform);
  await autosave("佐藤");
  expect(readdirSync(getBackupDirectory(platform))).not.toContain(name);
  const read = (id: string) => ask("protectionBridge.readRecoveryPoint", { id });
  // The old name still leads to the backup, and the folder in front of it is not followed: the
  // autosave holds "佐藤" by now.
  expect(await read(`..\\Autosave/${name}`)).toMatchObject({ ok: true, text: "山田", reason: "autosave" });
  expect(await read("../session.json")).toEqual({ ok: false, error: "復元データが指定されていません。" });
});

async function start(platform: TestPlatform) {
  const program = await startTestProgram(platform);
  const window = platform.window();
  // Agrees to closing at once; `close` waits for the end of the program, which asks its window
  // first.
  window.listen("lifecycleBridge.onPrepareClose", () => void window.ask("lifecycleBridge.closeReady"));
  return {
    ask: window.ask,
    autosave: (text: string, more = {}) => window.ask("protectionBridge.autosave", { text, ...more }),
    async texts() {
      const list = await window.ask("protectionBridge.listRecoveryPoints");
      const read = list.points.map(({ id }) => window.ask("protectionBridge.readRecoveryPoint", { id }));
      // A point that cannot be read shows up as its error text, so a comparison of the texts fails
      // visibly.
      return (await Promise.all(read)).map((reply) => (reply.ok ? reply.text : reply.error));
    },
    async close() {
      program?.requestClose();
      await program?.ended;
    },
    /** Ends as if the process were gone. */
    crash: () => platform.end(),
  };
}
