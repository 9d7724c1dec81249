/*
 * Runs the project requests through a started test program and checks replies, files on disk and
 * the dialogs that were shown. Three things are kept apart throughout: a file that was merely
 * read, the open project that the page names, and the folder that is offered next time. What is
 * offered shows only in the path handed to the save dialog, so several tests save again just to
 * look at it. Ending the platform and starting it again on the same folders shows what outlives
 * the program.
 */
import { mkdirSync, readFileSync, rmSync, writeFileSync } from "node:fs";
import { join, resolve } from "node:path";
import { beforeEach, expect, test } from "vitest";
import { ask } from "../testing/ask";
import { createTestPlatform, type TestPlatform } from "../testing/platform";
import { startTestProgram } from "../testing/start";

let platform: TestPlatform;
let documents: string;

beforeEach(async () => {
  // On Windows the system's folder for temporary files is one that is never remembered.
  platform = createTestPlatform(resolve("node_modules"));
  documents = platform.folders.documents;
  await start();
});

const start = () => startTestProgram(platform);
const at = (...names: string[]) => join(documents, ...names);
const save = (text: string, ...answers: (string | boolean)[]) =>
  ask(platform, "fileBridge.saveProjectFile", { defaultFileName: "関係図.zelkora", text }, ...answers);
/**
 * Leaves out calls such as "focusPage", which would upset the counts and the look at the last
 * dialog.
 */
const dialogs = () => platform.asked.filter(([name]) => /^choose|^confirm/.test(String(name)));
/**
 * Gives the save dialog no path as an answer, since only the path that it was offered matters
 * here.
 */
const expectOffer = async (...names: string[]) => {
  await save("{}");
  expect(dialogs().at(-1)).toEqual(["chooseSaveFile", expect.objectContaining({ path: at(...names) })]);
};
const settings = () => JSON.parse(readFileSync(at("zelkora-q4-user-settings.json"), "utf8"));

// The second text holds an ideographic space, which `trim` removes like any other white space. The
// path given as an answer goes unused, because the refusal comes first.
test.each(["", " \n\u3000"])("a project is never emptied: the text %j is refused before the dialog", async (text) => {
  writeFileSync(at("山田.zelkora"), "old");
  expect(await save(text, at("山田.zelkora"))).toEqual({
    ok: false,
    canceled: false,
    error: "保存するデータが空です。",
  });
  expect(dialogs()).toEqual([]);
});

// A second question comes only when the completed path differs from the typed one and exists:
// 山田.json becomes 山田.zelkora, which is there. 山田.ZELKORA already counts as a project name and
// stays as typed, so the save dialog's own question is enough.
test.each([
  { typed: "新規", answers: [], saved: "新規.zelkora" },
  { typed: "新規.doc", answers: [], saved: "新規.doc.zelkora" },
  { typed: "山田.ZELKORA", answers: [], saved: "山田.ZELKORA" },
  { typed: "山田.json", answers: [true], saved: "山田.zelkora", convertedFromLegacy: true },
  { typed: "山田.json", answers: [false], saved: undefined },
  { typed: "", answers: [], saved: undefined },
])(
  "typed $typed, answered $answers: saved as $saved",
  async ({ typed, answers, saved, convertedFromLegacy = false }) => {
    // Where the file system tells capitals apart these are two files, and both must exist for
    // their rows to mean the same everywhere.
    for (const name of ["山田.zelkora", "山田.ZELKORA"]) writeFileSync(at(name), "old");
    const reply = await save("new", typed && at(typed), ...answers);
    expect(reply).toEqual(
      saved === undefined
        ? { ok: false, canceled: true }
        : { ok: true, canceled: false, filePath: at(saved), folderPath: documents, convertedFromLegacy },
    );
    // One save dialog, and one confirmation for each further answer.
    expect(dialogs()).toHaveLength(1 + answers.length);
    if (saved === undefined) expect(readFileSync(at("山田.zelkora"), "utf8")).toBe("old");
    else expect(readFileSync(at(saved), "utf8")).toBe("new");
  },
);

test("the open project is offered under its own name, in the folder used last; one only read changes neither", async () => {
  mkdirSync(at("相続"));
  writeFileSync(at("相続", "佐藤.json"), "\ufeff{}");
  const opened = await ask(platform, "fileBridge.openProjectFile", {}, at("相続", "佐藤.json"));
  expect(opened).toMatchObject({ ok: true, text: "{}", folderPath: at("相続") });

  // Opening has read the file, but the page has not yet named it as the open project, so both name
  // and folder are still the old ones.
  await expectOffer("関係図.zelkora");
  await ask(platform, "fileBridge.setCurrentProject", { filePath: at("相続", "佐藤.json") });
  await expectOffer("相続", "佐藤.zelkora");
  await ask(platform, "fileBridge.clearCurrentProject");
  // Closing the project takes back its name but not its folder.
  await expectOffer("相続", "関係図.zelkora");
});

test("the folder where Windows unpacks a mail is offered only if the user chooses it", async () => {
  const hidden = at("YAMADA~1\\AppData\\Local\\Temp");
  mkdirSync(hidden, { recursive: true });
  const filePath = join(hidden, "山田.zelkora");
  writeFileSync(filePath, "{}");
  await ask(platform, "fileBridge.readProjectPath", { filePath });
  await ask(platform, "fileBridge.setCurrentProject", { filePath });
  await expectOffer("山田.zelkora");
  // The save itself succeeds, yet the reply names the folder that stays preferred, not the one
  // that holds the file.
  expect(await save("{}", join(hidden, "控.zelkora"))).toMatchObject({ ok: true, folderPath: documents });

  const chosen = await ask(platform, "fileBridge.chooseProjectFolder", {}, hidden);
  expect(chosen).toMatchObject({ ok: true, folderPath: hidden });
  await save("{}");
  // 控.zelkora was saved, but the page never made it the open project, so the name offered is still
  // 山田.zelkora.
  expect(dialogs().at(-1)?.[1]).toMatchObject({ path: filePath });
});

test("only project files are read by their path", async () => {
  writeFileSync(at("a.zelkora"), "{}");
  writeFileSync(at("a.txt"), "{}");
  const read = (filePath: string) => ask(platform, "fileBridge.readProjectPath", { filePath });
  expect(await read(at("a.zelkora"))).toEqual({
    ok: true,
    filePath: at("a.zelkora"),
    folderPath: documents,
    text: "{}",
  });
  for (const path of [at("a.txt"), ""]) {
    expect(await read(path)).toEqual({ ok: false, error: "対応していないファイル形式です。" });
  }
  expect(await read(at("ない.zelkora"))).toEqual({
    ok: false,
    error: "ファイルまたはフォルダーが見つかりません。(ENOENT)",
  });
});

test("the chosen folder is remembered beside the other settings, until it is gone", async () => {
  // `beforeEach` has already started a program. It has to end before the settings are replaced, so
  // that the next start finds them.
  await platform.end();
  writeFileSync(at("zelkora-q4-user-settings.json"), '{"other":1,"projectFolder":"/gone"}');
  await start();
  const current = () => ask(platform, "fileBridge.getProjectFolder");
  const choose = (path: string) => ask(platform, "fileBridge.chooseProjectFolder", {}, path);
  expect(await current()).toEqual({ ok: true, folderPath: documents });

  mkdirSync(at("相続"));
  expect(await choose(at("相続"))).toEqual({ ok: true, canceled: false, folderPath: at("相続") });
  expect(await choose("")).toEqual({ ok: false, canceled: true, folderPath: at("相続") });
  expect(await choose(at("ない"))).toEqual({
    ok: false,
    canceled: false,
    error: "指定したフォルダを確認できません。",
  });
  // The foreign entry keeps its value and its place. Only the first three entries are compared, so
  // the settings may hold more.
  expect(Object.entries(settings()).slice(0, 3)).toEqual([
    ["other", 1],
    ["projectFolder", at("相続")],
    ["version", 1],
  ]);

  await platform.end();
  await start();
  expect(await current()).toEqual({ ok: true, folderPath: at("相続") });
  rmSync(at("相続"), { recursive: true });
  // Asking for the folder is enough to notice that it is gone, and the fallback is written to the
  // settings as well.
  expect(await current()).toEqual({ ok: true, folderPath: documents });
  expect(settings().projectFolder).toBe(documents);
});
