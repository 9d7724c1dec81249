import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { isDialogOpen, openDialog } from "../base/dialogs";
import { byId, element } from "../base/elements";
import { beginHeavyOperation, endHeavyOperation } from "../base/heavy-operations";
import { showAppModalConfirm } from "../base/messages";
import { updateCards } from "../document/cards";
import { startDocument } from "../document/start";
import { changeDocument, currentDocument, undoStepCount } from "../document/store";
import { startPage } from "../testing/start-page";
import { encryptAppState } from "./encryption";
import { loadProjectFromAssociatedPath, restoreProtectedRecoveryPoint } from "./open";
import { currentProjectPath, lastLoadStatus } from "./session";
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
  await startNew();
  backEnd.files.set(A, JSON.stringify(projectOf("甲"))).set(B, JSON.stringify(projectOf("乙")));
  await loadProjectFromAssociatedPath(A);
  rename("甲の続き");
  backEnd.autosaves.length = 0;
  backEnd.autosaveError = "";
});

afterEach(async () => {
  while (isDialogOpen()) await userEvent.keyboard("{Escape}");
});

const rename = (name: string) =>
  changeDocument((document) => updateCards(document, [{ personId: "L0001", dataset: { name } }]));
const name = () => currentDocument().cards[0]?.dataset.name;
const alertText = () => byId("zkAppModalAlertText").textContent;
const isOpen = (id: string) => document.getElementById(id)?.classList.contains("open") ?? false;
const opened = (id: string) => vi.waitFor(() => expect(isOpen(id)).toBe(true));
const press = (id: string) => userEvent.click(byId(id));

async function startNew(): Promise<void> {
  await press("newFileBtn");
  await press("zkAppModalConfirmYes");
  await vi.waitFor(() => expect([currentDocument(), currentProjectPath()]).toEqual([startDocument, ""]));
}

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
  const dialog = element("div", { class: "modal-backdrop" });
  document.body.append(dialog);
  openDialog(dialog, { escape: false });
  const before = currentDocument();

  const opening = loadProjectFromAssociatedPath(B);
  if (keys !== "") {
    await opened("textInputDialogBackdrop");
    await userEvent.keyboard(keys);
  }
  expect(await opening).toBe(false);
  expect(alertText()).toBe(`ファイルを開けませんでした。\n${message}`);
  expect([currentDocument() === before, undoStepCount(), dialog.className]).toEqual([true, 1, "modal-backdrop open"]);
  expect([currentProjectPath(), backEnd.currentProject, isOpen("zelkoraLoadProcessingBackdrop")]).toEqual([
    A,
    A,
    false,
  ]);
  await userEvent.keyboard("{Escape}");
  dialog.remove();
});
