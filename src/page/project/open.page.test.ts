/*
 * Opens, replaces and restores projects on a real page and checks what becomes of the chart that
 * was open. The page starts once for all tests, so the setup before each one brings it to the same
 * state: project A open, renamed to 甲の続き, with one undo step and unsaved changes. The tests put
 * files and recovery points into `backEnd`, call the opening functions or press buttons, then
 * compare the chart, the path on both sides, the dialogs and the autosaves.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { closeAllDialogs, isDialogOpen, openDialog } from "../base/dialogs";
import { byId, element } from "../base/elements";
import { beginHeavyOperation, endHeavyOperation } from "../base/heavy-operations";
import { showConfirm } from "../base/messages";
import { painted } from "../base/painted";
import { updateCards } from "../document/cards";
import { startDocument } from "../document/start";
import { changeDocument, currentDocument, undoStepCount } from "../document/store";
import { startPage } from "../testing/start-page";
import { encryptAppState } from "./encryption";
import { loadProjectFromAssociatedPath, restoreProtectedRecoveryPoint } from "./open";
import { currentProjectPath, hasUnsavedChanges, lastLoadStatus } from "./session";
import { installBackEnd } from "./testing/back-end";

const A = "C:\\案件\\甲.zelkora";
const B = "C:\\案件\\乙.zelkora";

const backEnd = installBackEnd();
const projectOf = (name: string) => ({ cards: [{ dataset: { ledgerId: "L0001", name } }] });
let encrypted: string;
beforeAll(async () => {
  encrypted = JSON.stringify(await encryptAppState(projectOf("丙"), "秘密"));
  await startPage();
});

beforeEach(async () => {
  // First, because it empties the open path. With A still open and changed from the last test,
  // opening A below would return early and its file would not be read.
  await startNew();
  backEnd.files.set(A, JSON.stringify(projectOf("甲"))).set(B, JSON.stringify(projectOf("乙")));
  await loadProjectFromAssociatedPath(A);
  // Gives the one undo step and the unsaved changes that the tests build on.
  rename("甲の続き");
  // After the steps above, so that charts kept during the setup do not count.
  backEnd.autosaves.length = 0;
  backEnd.autosaveError = "";
});

afterEach(async () => {
  closeAllDialogs();
  // Escape goes to whatever is still open; a dialog that ignored it would keep this loop going.
  while (isDialogOpen()) await userEvent.keyboard("{Escape}");
});

/**
 * Works on whichever project from `projectOf` is open, as they share the id L0001.
 */
const rename = (name: string) =>
  changeDocument((document) => updateCards(document, [{ personId: "L0001", dataset: { name } }]));
const name = () => currentDocument().cards[0]?.dataset.name;
const alertText = () => byId("zkAppModalAlertText").textContent;
/**
 * A window that is not in the page counts as closed.
 */
const isOpen = (id: string) => document.getElementById(id)?.classList.contains("open") ?? false;
const opened = (id: string) => eventually(() => expect(isOpen(id)).toBe(true));
const press = (id: string) => userEvent.click(byId(id));

/**
 * Needs a free queue: while something else is on its way the button does nothing, and no question
 * would come to be answered. The last line waits because the click returns before the chart is
 * replaced.
 */
async function startNew(): Promise<void> {
  await press("newFileBtn");
  await press("zkAppModalConfirmYes");
  await eventually(() => expect([currentDocument(), currentProjectPath()]).toEqual([startDocument, ""]));
}

// The word "encrypted" stands for the real text, which does not exist yet when this table is
// built. Empty keys mean that no password is asked. A single space passes the prompt's own check,
// which refuses just "", and fails at the trim after it.
test.each([
  ["an empty file", " \n", "", "読込ファイルが空、または読み取れませんでした。"],
  ["a text that is no JSON", "{", "", "ファイルの内容が正しいJSON形式ではありません。"],
  ["no project", "null", "", "読込データの内容が正しくありません。"],
  ["a project without cards", "{}", "", "読込データの形式が正しくありません。"],
  ["a damaged card", '{"cards":[{"dataset":{}},5]}', "", "読込データの形式が正しくありません。"],
  ["no password", "encrypted", "{Escape}", "読込を中止しました。"],
  ["a blank password", "encrypted", " {Enter}", "パスワードが入力されていません。"],
  ["a wrong password", "encrypted", "秘{Enter}", "パスワードが違うか、ファイルが壊れています。"],
])("%s changes nothing", async (_, text, keys, message) => {
  backEnd.files.set(B, text === "encrypted" ? encrypted : text);
  // A dialog of someone else, to show that a failed opening closes nothing. It ignores Escape, so
  // the key that cancels the password prompt cannot close it.
  const dialog = element("div", { class: "modal-backdrop" });
  document.body.append(dialog);
  openDialog(dialog, { escape: false });
  const before = currentDocument();

  // Not awaited yet: an encrypted file holds it at the prompt until the keys are typed.
  const opening = loadProjectFromAssociatedPath(B);
  if (keys !== "") {
    await opened("textInputDialogBackdrop");
    await userEvent.keyboard(keys);
  }
  expect(await opening).toBe(false);
  expect(alertText()).toBe(`ファイルを開けませんでした。\n${message}`);
  // The very same object, not an equal one, and the rename still the one undo step.
  expect([currentDocument() === before, undoStepCount(), dialog.className]).toEqual([true, 1, "modal-backdrop open"]);
  expect([currentProjectPath(), backEnd.currentProject, isOpen("zelkoraLoadProcessingBackdrop")]).toEqual([
    A,
    A,
    false,
  ]);
  dialog.remove();
});

test("an opened project takes the place of everything that belonged to the last one", async () => {
  byId("cardSearchInput", HTMLInputElement).value = "甲";
  openDialog(byId("paperSettingsModal"));
  // Left unanswered on purpose. Replacing the project has to settle it as a no, or its caller
  // would wait for ever.
  const isSure = showConfirm("本当に？");
  const folderInForce = { ok: true, folderPath: "C:\\保存先" } as const;
  // Answers one call, so this folder can appear below just if opening asks for it again.
  vi.spyOn(window.fileBridge!, "getProjectFolder").mockResolvedValueOnce(folderInForce);
  await loadProjectFromAssociatedPath(B);
  expect([name(), currentProjectPath(), backEnd.currentProject, undoStepCount()]).toEqual(["乙", B, B, 0]);
  expect([isDialogOpen(), await isSure]).toEqual([false, false]);
  expect(byId("cardSearchInput", HTMLInputElement).value).toBe("");
  expect(byId("zkLoadCompletedNotice").textContent).toBe("読込が完了しました。");
  expect(byId("projectFolderPath").textContent).toBe("C:\\保存先");
  expect(lastLoadStatus()).toMatchObject({ personCount: 1, writeBack: false });
});

test("a chart with unsaved changes is kept first, or stays when that fails", async () => {
  backEnd.autosaveError = "ディスクがいっぱいです。";
  // The autosave runs before the exchange, so its error stops the opening while the old chart is
  // still whole.
  expect(await loadProjectFromAssociatedPath(B)).toBe(false);
  expect([name(), currentProjectPath()]).toEqual(["甲の続き", A]);
  expect(alertText()).toBe("ファイルを開けませんでした。\nディスクがいっぱいです。");
  await userEvent.keyboard("{Escape}");

  backEnd.autosaveError = "";
  await loadProjectFromAssociatedPath(B);
  expect(backEnd.autosaves).toEqual([
    { reason: "autosave", forceSnapshot: true, text: expect.stringContaining("甲の続き") },
  ]);
  // B was not changed, so leaving it keeps nothing and the count stays at one.
  await loadProjectFromAssociatedPath(A);
  expect(backEnd.autosaves).toHaveLength(1);
});

test("新規 goes on even then; the blank chart has no file, and its card is in view", async () => {
  backEnd.autosaveError = "ディスクがいっぱいです。";
  // Instant, so that the view is away from the top before 新規 is pressed.
  byId("canvasViewport").scrollTo({ top: 300, behavior: "instant" });
  await startNew();
  expect([backEnd.currentProject, undoStepCount()]).toEqual(["", 0]);
  await eventually(() => expect(byId("canvasViewport").scrollTop).toBe(0));
});

test("the open project started again: unsaved changes and an open dialog stay, without any the file is read", async () => {
  // Differs from the open chart, so the name tells whether the file was read.
  backEnd.files.set(A, JSON.stringify(projectOf("外での変更")));
  // Lower case still means the same file, as the path has backslashes.
  await loadProjectFromAssociatedPath(A.toLowerCase());
  expect(name()).toBe("甲の続き");
  // Takes the unsaved change away; from here the open dialog alone keeps the file from being read.
  await userEvent.click(byId("undoBtn"));
  await userEvent.dblClick(document.querySelector("#mainCanvas > .person")!);
  await userEvent.fill(byId("memoInput"), "入力中");
  await loadProjectFromAssociatedPath(A);
  expect([isOpen("editorModal"), byId("memoInput", HTMLTextAreaElement).value]).toEqual([true, "入力中"]);
  await press("closeModal");
  await loadProjectFromAssociatedPath(A);
  expect(name()).toBe("外での変更");
});

test("a file from outside waits while a password is asked; buttons do nothing then", async () => {
  backEnd.files.set(A, encrypted);
  // With unsaved changes A would count as already open, and no password would be asked.
  await userEvent.click(byId("undoBtn"));
  // Read as soon as the first opening ends, before the second one replaces the chart.
  const first = loadProjectFromAssociatedPath(A).then(() => [name(), currentProjectPath()]);
  await opened("textInputDialogBackdrop");
  const second = loadProjectFromAssociatedPath(B);
  // A direct click reaches the button under the prompt. If it were queued instead of dropped, the
  // encryption choice would be open at the end.
  byId("saveFileBtn").click();
  await userEvent.keyboard("秘密{Enter}");
  expect(await first).toEqual(["丙", A]);
  await second;
  expect([name(), currentProjectPath(), isOpen("cryptoChoiceBackdrop")]).toEqual(["乙", B, false]);
});

test("heavy work ends before the chart changes, and the load window covers none of its questions", async () => {
  beginHeavyOperation("test");
  const opening = loadProjectFromAssociatedPath(B);
  // Time enough for the opening to reach the point where it waits for the heavy work.
  for (let frame = 0; frame < 5; frame += 1) await painted();
  expect([name(), isOpen("zelkoraLoadProcessingBackdrop")]).toEqual(["甲の続き", false]);
  endHeavyOperation("test");
  await opening;
  expect(name()).toBe("乙");
});

// The ages are milliseconds from now: 1 lies after the opening of A, so the copy keeps that path;
// -60,000 is a minute earlier, so it gets none.
test.each([
  ["saved since the project was opened", 1, A],
  ["older than the open project", -60_000, ""],
])("a copy %s", async (_, age, path) => {
  const savedAt = new Date(Date.now() + age).toISOString();
  const text = JSON.stringify(projectOf("控え"));
  backEnd.points = [{ id: "backup-1.zkbackup", type: "backup", savedAt, reason: "close", size: 1, text }];
  const closeList = vi.fn();
  // No copy has this id. The list must stay open after the failure, for another choice.
  await restoreProtectedRecoveryPoint("backup-2.zkbackup", closeList);
  expect([alertText(), name()]).toEqual(["復元に失敗しました。\n復号できません。", "甲の続き"]);
  expect(closeList).not.toHaveBeenCalled();
  await restoreProtectedRecoveryPoint("backup-1.zkbackup", closeList);
  expect(closeList).toHaveBeenCalledOnce();
  expect([name(), currentProjectPath(), backEnd.currentProject, hasUnsavedChanges()]).toEqual([
    "控え",
    path,
    path,
    true,
  ]);
});

test("who looks through the copies pushes none of them out, and loses nothing", async () => {
  const now = Date.now();
  // The id is also the name on the card, so `name()` tells which copy is open.
  const copy = (id: string, type: "autosave" | "backup", age: number) => {
    const savedAt = new Date(now + age).toISOString();
    return { id, type, savedAt, reason: "", size: 1, text: JSON.stringify(projectOf(id)) };
  };
  backEnd.points = [copy("最新", "autosave", 3), copy("一", "backup", 2), copy("二", "backup", 1)];
  /** Brings a copy back, and gives the charts that were kept for that. */
  const kept = async (id: string) => {
    backEnd.autosaves.length = 0;
    await restoreProtectedRecoveryPoint(id, () => {});
    expect([name(), hasUnsavedChanges()]).toEqual([id, true]);
    // Leaves out autosaves without a forced snapshot, such as one scheduled after a restore.
    const forced = backEnd.autosaves.filter(({ forceSnapshot }) => forceSnapshot);
    return forced.map(({ text }) => JSON.parse(text).cards[0].dataset.name);
  };
  // The awaits run from left to right, each from the chart that the one before left. 甲の続き exists
  // nowhere else and is kept; 一 and 二 are still among the backups, so leaving them adds nothing.
  expect([await kept("一"), await kept("二"), await kept("一")]).toEqual([["甲の続き"], [], []]);
  rename("一の続き");
  expect(await kept("二")).toEqual(["一の続き"]);
  // Now the open chart 二 has no backup left, so leaving it must keep it.
  backEnd.points = backEnd.points.filter(({ id }) => id !== "二");
  // The next autosave would take the place of the last one.
  expect([await kept("最新"), await kept("一")]).toEqual([["二"], ["最新"]]);
  // 一 is newer than the opening of A and so still belongs to A; with unsaved changes, A is not
  // read again.
  expect([await loadProjectFromAssociatedPath(A), name()]).toEqual([false, "一"]);
  // It was perhaps the right one.
  await loadProjectFromAssociatedPath(B);
  // Unlike a restore, opening another file keeps the copy although its backup is still there.
  expect(backEnd.autosaves.at(-1)).toMatchObject({ forceSnapshot: true, text: expect.stringContaining('"一"') });
});
