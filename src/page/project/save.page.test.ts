/*
 * Saves charts through the real dialogs and through saveTextFileSmart, and checks what reaches the
 * back end: file texts, proposed names and autosaves. Every test begins with a blank project whose
 * one card was renamed, so there is an unsaved change and no project path. Most dialogs are worked
 * by keyboard, which relies on where the focus lies when each one opens.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { closeAllDialogs, isDialogOpen } from "../base/dialogs";
import { byId } from "../base/elements";
import { updateCards } from "../document/cards";
import { collectAppState } from "../document/project-file";
import { startDocument } from "../document/start";
import { changeDocument } from "../document/store";
import { startPage } from "../testing/start-page";
import { decryptAppState } from "./encryption";
import { saveTextFileSmart } from "./files";
import { currentProjectPath, hasUnsavedChanges, replaceProject } from "./session";
import { installBackEnd } from "./testing/back-end";

const A = "C:\\案件\\甲.zelkora";
const backEnd = installBackEnd();
beforeAll(startPage);

beforeEach(async () => {
  // A blank project comes even if the chart left by the last test cannot be kept, so an
  // autosaveError still set from there does no harm. The replacement may itself write an autosave,
  // which is why the records are emptied only afterwards.
  await replaceProject(startDocument, { kind: "blank" });
  rename("甲");
  backEnd.files.clear();
  backEnd.autosaves.length = 0;
  backEnd.autosaveError = "";
  backEnd.proposedNames.length = 0;
  // Leaves exactly one choice in the list, whatever an earlier test did not use up.
  backEnd.choices.splice(0, Infinity, A);
});

afterEach(async () => {
  closeAllDialogs();
  while (isDialogOpen()) await userEvent.keyboard("{Escape}");
});

const rename = (name: string) =>
  changeDocument((document) => updateCards(document, [{ personId: "L0001", dataset: { name } }]));
const press = (id: string) => userEvent.click(byId(id));
const alertText = () => eventually(() => byId("zkAppModalAlertText").textContent);
/**
 * Until the file exists, JSON.parse gets undefined and throws, which counts as "not yet" like a
 * failed expectation.
 */
const written = () => eventually(() => JSON.parse(backEnd.files.get(A)!));
/** A slow computer may have made other copies by then. */
const copyOfSave = expect.objectContaining({ reason: "manual-save", forceSnapshot: true });
/**
 * The state is collected anew for the comparison, so its savedAt need not equal the one in the
 * file.
 */
const contentNow = () => ({ ...collectAppState(), savedAt: expect.any(String) });

test("a plain file is written without a further question, and becomes the file of the chart", async () => {
  await press("saveFileBtn");
  await press("cryptoChoicePlain");
  expect(await written()).toEqual(contentNow());
  expect(backEnd.files.get(A)).toContain('{\n  "version": "download-enabled-v2-state-store",');
  expect(backEnd.proposedNames).toEqual([expect.stringMatching(/^相続関係図_\d{8}_\d{6}\.zelkora$/)]);
  // The path is set and the chart counted as saved only after the write, hence the waiting.
  await eventually(() => expect(hasUnsavedChanges()).toBe(false));
  expect([currentProjectPath(), backEnd.currentProject]).toEqual([A, A]);
  expect(backEnd.autosaves).toContainEqual(copyOfSave);
  rename("乙");
  expect(hasUnsavedChanges()).toBe(true);
});

test("an encrypted file opens with the password that was typed twice, blanks included", async () => {
  await press("saveFileBtn");
  // The first Enter presses the focused button for encryption; each of the other two confirms a
  // password with its trailing blank.
  await userEvent.keyboard("{Enter}秘密 {Enter}秘密 {Enter}");
  const envelope = await written();
  expect(JSON.stringify(envelope)).not.toContain("甲");
  expect(await decryptAppState(envelope, "秘密 ")).toEqual(contentNow());
  expect(backEnd.proposedNames).toEqual([expect.stringMatching(/^相続関係図_\d{8}_\d{6}_encrypted\.zelkora$/)]);
});

// Enter on the choice means encryption, so each case goes one question further before it cancels.
// An empty proposedNames shows that no place for a file was asked for.
test.each([
  ["the choice", "{Escape}"],
  ["the password", "{Enter}{Escape}"],
  ["its repetition", "{Enter}秘{Enter}{Escape}"],
])("a cancel of %s saves nothing and says nothing", async (_, keys) => {
  await press("saveFileBtn");
  await userEvent.keyboard(keys);
  expect([isDialogOpen(), backEnd.proposedNames, currentProjectPath()]).toEqual([false, [], ""]);
});

test("passwords that differ in a blank are refused", async () => {
  await press("saveFileBtn");
  // The blank alone is refused and the first prompt stays open for 秘. The repetition ends in a
  // blank and the first password does not, so the two differ.
  await userEvent.keyboard("{Enter} {Enter}秘{Enter}秘 {Enter}");
  expect(await alertText()).toBe("パスワードが一致しません。");
  expect(backEnd.proposedNames).toEqual([]);
  await userEvent.keyboard("{Enter}");
  await eventually(() => expect(document.activeElement).toBe(byId("saveFileBtn")));
});

test("what is changed while the system asks for the place is not saved yet", async () => {
  const { saveProjectFile } = window.fileBridge!;
  // Changes the chart after its text was made but before the file is written. The file must hold
  // 甲, and 乙 must still count as unsaved.
  vi.spyOn(window.fileBridge!, "saveProjectFile").mockImplementationOnce((request) => {
    rename("乙");
    return saveProjectFile!(request);
  });
  await press("saveFileBtn");
  await press("cryptoChoicePlain");
  expect((await written()).cards[0].dataset.name).toBe("甲");
  await eventually(() => expect(backEnd.autosaves).toContainEqual(copyOfSave));
  expect(hasUnsavedChanges()).toBe(true);
});

test("a failure is told; a failure after the file is written is none", async () => {
  vi.spyOn(window.fileBridge!, "saveProjectFile").mockResolvedValueOnce({ ok: false, error: "書込禁止です。" });
  await press("saveFileBtn");
  await press("cryptoChoicePlain");
  expect(await alertText()).toBe("保存に失敗しました。\n書込禁止です。");
  expect(currentProjectPath()).toBe("");

  // Now the file is written and only the recovery copy after it fails: the result is still true
  // and the path is set.
  backEnd.autosaveError = "ディスクがいっぱいです。";
  expect(await saveTextFileSmart("{}", "甲.zelkora", undefined, { projectFile: true })).toBe(true);
  expect(currentProjectPath()).toBe(A);
});

test("a document that is saved but does not open says so", async () => {
  const reply = { ok: true, filePath: "C:\\図.doc", openError: "関連付けがありません。" } as const;
  vi.spyOn(window.fileBridge!, "saveTextFile").mockResolvedValueOnce(reply);
  // Not awaited yet, because the alert has to be read and closed first. Without projectFile
  // neither the project path nor the autosaves may change.
  const isSaved = saveTextFileSmart("図", "図.doc", "application/msword", { openAfterSave: true });
  await eventually(() => expect(isDialogOpen()).toBe(true));
  expect(byId("zkAppModalAlertText").textContent).toBe(
    "保存しましたが、自動で開けませんでした。\nC:\\図.doc\n\n関連付けがありません。",
  );
  await userEvent.keyboard("{Escape}");
  expect(await isSaved).toBe(true);
  expect([currentProjectPath(), backEnd.autosaves]).toEqual(["", []]);
});
