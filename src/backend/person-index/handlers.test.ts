/*
 * Drives the person index through bridge requests on a test platform: registration, search, group
 * files, CSV and the folders. `ask` sends a request together with the answers that the dialogs
 * will get, in order, and `platform.asked` shows what the program asked of the user and the
 * system. The steps within a test build on one another, but each test starts with a platform and a
 * program of its own.
 */
import { existsSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import { beforeEach, expect, test } from "vitest";
import type { ReplyTo, Request, RequestName } from "#shared/bridge";
import { ask as askPlatform } from "../testing/ask";
import { createTestPlatform, type TestPlatform } from "../testing/platform";
import { startTestProgram } from "../testing/start";
import { people, registrationOf } from "./testing/index-of";

let platform: TestPlatform;

beforeEach(async () => {
  platform = createTestPlatform();
  await startTestProgram(platform);
});

const at = (name: string) => join(platform.folders.documents, name);
/**
 * Calls such as `showInFolder` and `openPath` are left out, so the count tells how often the user
 * was asked something.
 */
const dialogs = () => platform.asked.filter(([name]) => /^choose|^confirm/.test(String(name)));
const ask = <Name extends RequestName>(
  name: Name,
  request?: Request<Name>,
  ...answers: (string | boolean)[]
): Promise<ReplyTo<Name>> => askPlatform(platform, name, request, ...answers);

test("a registered project is found, with the file that it came from", async () => {
  writeFileSync(at("2001_山田.zelkora"), "{}");
  await ask("fileBridge.readProjectPath", { filePath: at("2001_山田.zelkora") });
  await ask("fileBridge.setCurrentProject", { filePath: at("2001_山田.zelkora") });
  const status = await ask("personIndexBridge.getStatus");
  expect(status).toMatchObject({ ok: true, count: 0, updatedAt: "", currentProjectPath: at("2001_山田.zelkora") });

  // With an empty source path the handler takes the path of the current project and derives the
  // file name from it, which the search below shows.
  const registered = await ask("personIndexBridge.registerCase", registrationOf({ sourceFilePath: "" }));
  expect(registered).toMatchObject({ ok: true, added: 1 });
  // The name must not be readable in the stored file, although the search finds the person.
  expect(readFileSync(registered.ok ? registered.filePath : "", "utf8")).not.toContain("山田");
  expect(await ask("personIndexBridge.getStatus")).toMatchObject({ count: 1, caseCount: 1 });
  expect(await ask("personIndexBridge.search", { query: "太郎" })).toMatchObject({
    total: 1,
    results: [{ sourceFilePath: at("2001_山田.zelkora"), sourceFileName: "2001_山田.zelkora" }],
  });

  const reveal = () => ask("personIndexBridge.revealSource", { filePath: at("2001_山田.zelkora") });
  expect(await reveal()).toEqual({ ok: true, filePath: at("2001_山田.zelkora") });
  expect(platform.asked).toContainEqual(["showInFolder", at("2001_山田.zelkora")]);
  // The same request has to fail once the file is gone.
  rmSync(at("2001_山田.zelkora"));
  const error = [
    "元の案件ファイルが見つかりません。",
    "移動または削除された可能性があります。",
    "案件を開いて「案件情報登録」をやり直すと、保存場所が更新されます。",
  ].join("\n");
  expect(await reveal()).toEqual({ ok: false, error });
  // An empty path must count as a missing file too. Resolved, it would be the working folder,
  // which exists.
  expect(await ask("personIndexBridge.revealSource", { filePath: "" })).toEqual({ ok: false, error });
});

// The first three paths lead to another computer. The last two name a drive letter, one of them
// behind the `\\?\` prefix, and must be looked up without a question.
test.each([
  ["\\\\server\\share\\山田.zelkora", "server"],
  ["//server/share/山田.zelkora", "server"],
  ["\\\\?\\UNC\\server\\share\\山田.zelkora", "server"],
  ["\\\\?\\C:\\山田.zelkora", undefined],
  ["C:\\山田.zelkora", undefined],
])("%s is looked up only when the user wants to connect to %s", async (filePath, computer) => {
  // The answer `false` refuses the connection. It is left over for the paths with a drive letter,
  // where no question comes.
  const reply = await ask("personIndexBridge.revealSource", { filePath }, false);
  const questions = platform.asked.filter(([name]) => name === "confirm").map(([, question]) => question);
  const named = expect.objectContaining({ message: expect.stringContaining(`「${computer}」`) });
  expect(questions).toEqual(computer === undefined ? [] : [named]);
  // A refusal has an empty error, which tells it apart from a file that was not found.
  expect(reply).toMatchObject({
    ok: false,
    error: computer === undefined ? expect.stringContaining("見つかりません") : "",
  });
});

test("a group goes to another user behind a password", async () => {
  await ask("personIndexBridge.registerCase", registrationOf({ fiscalYear: "2024", groupName: "1/2班" }));
  const group = { fiscalYear: "2024", groupName: "1/2班" };
  // No case has the year 1999, so the request fails before a dialog opens, as the empty list below
  // proves.
  expect(await ask("personIndexBridge.exportGroup", { fiscalYear: "1999" })).toEqual({
    ok: false,
    error: "保存する案件がありません。",
  });
  expect(dialogs()).toEqual([]);
  expect(await ask("personIndexBridge.exportGroup", group, "")).toEqual({ ok: false, canceled: true });
  // The slash of "1/2班" cannot stand in a file name, so the proposed name has an underscore in its
  // place.
  expect(dialogs()).toMatchObject([
    [
      "chooseSaveFile",
      { title: "グループ情報の保存", path: expect.stringMatching(/案件情報_2024年度_1_2班_\d{8}_\d{6}_\d{3}\.json$/) },
    ],
  ]);

  // A request that names no group exports the cases all the same, and ".json" is added to the bare
  // name. It does not count as an export of the group, whose `exportedAt` stays empty.
  expect(await ask("personIndexBridge.exportGroup", {}, at("全件"))).toMatchObject({ filePath: at("全件.json") });
  expect(await ask("personIndexBridge.listGroups")).toMatchObject({ groups: [{ exportedAt: "" }] });

  // The user types "班", but the name with its ending is already taken. So a second answer is
  // needed, whether to overwrite: `false` must leave both the old content and `exportedAt` as they
  // were.
  writeFileSync(at("班.json"), "old");
  const exportWith = (password: string, ...answers: (string | boolean)[]) =>
    ask("personIndexBridge.exportGroup", { ...group, password }, ...answers);
  expect(await exportWith("秘密", at("班"), false)).toEqual({ ok: false, canceled: true });
  expect(readFileSync(at("班.json"), "utf8")).toBe("old");
  expect(await ask("personIndexBridge.listGroups")).toMatchObject({ groups: [{ exportedAt: "" }] });
  expect(await exportWith("秘密", at("班"), true)).toEqual({
    ok: true,
    filePath: at("班.json"),
    caseCount: 1,
    recordCount: 1,
    encrypted: true,
  });
  expect(readFileSync(at("班.json"), "utf8")).not.toContain("太郎");
  expect(await ask("personIndexBridge.listGroups")).toMatchObject({
    groups: [{ exportedAt: expect.stringMatching(/Z$/) }],
  });
  // An ending that the user chose is kept, and an empty password gives a file that is not
  // encrypted.
  expect(await exportWith("", at("班.txt"))).toMatchObject({ filePath: at("班.txt"), encrypted: false });

  // The group is deleted first, so that the import below has a record to add rather than to
  // update.
  await ask("personIndexBridge.deleteGroup", group);
  const filePath = at("班.json");
  const importWith = (password: string) => ask("personIndexBridge.importGroup", { filePath, password });
  // The reply carries the path, so the next request can send it with the password and needs no
  // second dialog.
  expect(await ask("personIndexBridge.importGroup", {}, filePath)).toEqual({
    ok: false,
    code: "PASSWORD_REQUIRED",
    filePath,
  });
  expect(await importWith("ひみつ")).toEqual({ ok: false, error: "パスワードが違うか、ファイルが壊れています。" });
  expect(await importWith("秘密")).toMatchObject({ ok: true, added: 1, total: 1 });
  // The person is back since the import before, so the plain file updates the record and adds
  // none.
  expect(await ask("personIndexBridge.importGroup", {}, at("班.txt"))).toMatchObject({ ok: true, updated: 1 });
  // A lone brace is not valid JSON. The user gets the general message about the format, not the
  // text of the parser.
  writeFileSync(at("班.txt"), "{");
  expect(await ask("personIndexBridge.importGroup", {}, at("班.txt"))).toEqual({
    ok: false,
    error: "この形式のファイルは読み込めません。",
  });
  expect(await ask("personIndexBridge.importGroup", {})).toEqual({ ok: false, canceled: true });
});

test("a file that would mix two families is taken only when the user says so, and chosen only once", async () => {
  const register = (caseName: string, name: string) =>
    ask("personIndexBridge.registerCase", registrationOf({ caseName, people: people(name) }));
  // Both families are registered under the case ID 2001, one after the other. Only the names of
  // the case and the persons tell them apart.
  await register("乙野家", "L2 乙野");
  await ask("personIndexBridge.exportGroup", { password: "秘密" }, at("乙野"));
  await ask("personIndexBridge.deleteCase", { caseId: "2001" });
  await register("甲野家", "L1 甲野");

  const filePath = at("乙野.json");
  const request = { filePath, password: "秘密" };
  // This request has no password and only chooses the file. The dialogs are counted after it, so
  // that the count must not grow any more.
  await ask("personIndexBridge.importGroup", {}, filePath);
  const asked = dialogs().length;
  expect(await ask("personIndexBridge.importGroup", request)).toEqual({
    ok: false,
    code: "WILL_REPLACE",
    filePath,
    cases: [{ caseId: "2001", existingCaseNames: ["甲野家"], newCaseNames: ["乙野家"] }],
    globalMemo: false,
  });
  // The question alone changes nothing: there is still only the person of 甲野家.
  expect(await ask("personIndexBridge.search", {})).toMatchObject({ total: 1 });
  const confirmed = await ask("personIndexBridge.importGroup", { ...request, confirmReplace: true });
  expect([confirmed.ok, dialogs().length]).toEqual([true, asked]);
  // L1 and L2 have different record keys, so after the consent both persons stand in the one case.
  expect(await ask("personIndexBridge.search", {})).toMatchObject({ total: 2 });
});

test("an open dialog holds up later changes, and no search", async () => {
  await ask("personIndexBridge.registerCase", registrationOf({}));
  const window = platform.window();
  // The dialog stays open until the test calls `choose`, which is set when the program opens it.
  let choose = (_path: string) => {};
  window.chooseOpenFile = () =>
    new Promise((resolve) => {
      choose = resolve;
    });
  const imported = ask("personIndexBridge.importGroup", {});
  // Neither request is awaited here, so the deletion has to wait behind the import that holds the
  // dialog.
  const deleted = ask("personIndexBridge.deleteCase", { caseId: "2001" });
  // The search answers while the dialog is open, and still finds the person whose deletion is
  // waiting.
  expect(await ask("personIndexBridge.search", {})).toMatchObject({ total: 1 });
  // An empty path cancels the import, and only then can the deletion run.
  choose("");
  expect(await imported).toMatchObject({ canceled: true });
  expect(await deleted).toMatchObject({ ok: true, deleted: 1 });
});

test("the results of a search go to a spreadsheet program, which calculates nothing in them", async () => {
  // A spreadsheet program would take this name for a formula. The row below has an apostrophe
  // before it, which makes it plain text.
  const [person] = people("L1 =1+1");
  const registration = registrationOf({
    caseName: '山田"家"',
    people: [{ ...person!, decedent: true, kosekiObtained: true, memo: "一\r\n二\n三" }, ...people("L2 花子")],
  });
  await ask("personIndexBridge.registerCase", registration);
  // The search is limited to the person ID, so L2 is left out and the count is 1.
  expect(await ask("personIndexBridge.exportCsv", { query: "L1", field: "personId" }, at("結果"))).toEqual({
    ok: true,
    canceled: false,
    filePath: at("結果.csv"),
    count: 1,
  });
  const [header, row, ...others] = readFileSync(at("結果.csv"), "utf8").split("\r\n");
  expect(header).toMatch(/^\ufeff"案件ID","案件名","人物ID","被相続人","氏名",/);
  expect(row).toMatch(
    /^"2001","山田""家""","L1","○","'=1\+1","","","","","","","","","済","一 二 三","","","2024-.+Z","2024-.+Z"$/,
  );
  // Neither the line breaks of the memo nor the end of the text may make a further row.
  expect(others).toEqual([]);
  expect(await ask("personIndexBridge.exportCsv", {}, "")).toEqual({ ok: false, canceled: true });
});

test("the folder of the index is opened", async () => {
  const reply = await ask("personIndexBridge.revealStorage");
  expect(reply).toMatchObject({ ok: true, error: "" });
  // The folder is there although nothing was registered in this test.
  expect(existsSync(reply.path ?? "")).toBe(true);
  expect(platform.asked).toContainEqual(["openPath", reply.path]);
});
