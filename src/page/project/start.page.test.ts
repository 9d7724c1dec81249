/*
 * Follows the life of one page from its start to the request to close it: opening files from
 * outside, autosaves, warnings and the answer to a close. The page is started once, so the tests
 * build on each other in their order. The first one settles the password prompt that the start
 * left open and brings in the chart 乙, which the later ones rename. Between tests only the back
 * end's records and the timers are reset.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { isDialogOpen } from "../base/dialogs";
import { byId } from "../base/elements";
import { beginHeavyOperation, endHeavyOperation } from "../base/heavy-operations";
import { painted } from "../base/painted";
import { updateCards } from "../document/cards";
import { changeDocument, currentDocument } from "../document/store";
import { startPage } from "../testing/start-page";
import { performProtectedAutoSave } from "./autosave";
import { encryptAppState } from "./encryption";
import { countAsSaved, currentProjectPath } from "./session";
import { installBackEnd } from "./testing/back-end";

const B = "C:\\案件\\乙.zelkora";
const backEnd = installBackEnd();

beforeAll(async () => {
  const [first, second] = ["甲", "乙"].map((name) => ({ cards: [{ dataset: { ledgerId: "L0001", name } }] }));
  backEnd.initialPath = "C:\\案件\\甲.zelkora";
  // Encrypted, so that the start halts at the password prompt and the first test can act during
  // the wait.
  backEnd.files.set(backEnd.initialPath, JSON.stringify(await encryptAppState(first, "秘密")));
  backEnd.files.set(B, JSON.stringify(second));
  backEnd.previousSessionUnclean = true;
  // Holds for all tests here: the state of the store stays unknown, and autosaves have to work all
  // the same.
  vi.spyOn(window.protectionBridge!, "getStatus").mockRejectedValue(new Error("保存先を作れません。"));
  await startPage();
});

beforeEach(() => {
  backEnd.autosaves.length = 0;
  backEnd.isCloseReady = false;
});
afterEach(() => {
  backEnd.autosaveError = "";
  vi.useRealTimers();
});

const name = () => currentDocument().cards[0]?.dataset.name;
const rename = (name: string) =>
  changeDocument((document) => updateCards(document, [{ personId: "L0001", dataset: { name } }]));

test("while the first file waits for its password, the program hears of the next file and of its end", async () => {
  await eventually(() => expect(byId("textInputDialogBackdrop").className).toContain("open"));
  // Nothing has been changed yet, so the answer needs no copy. It comes although the first file is
  // still waiting, because the listeners are set up before that wait.
  backEnd.prepareClose();
  await eventually(() => expect(backEnd.isCloseReady).toBe(true));
  backEnd.openFromOutside(B);
  // Cancels the first file; the second, which came in meanwhile, is then opened. The alert about
  // the first stays until the next Escape.
  await userEvent.keyboard("{Escape}");
  await eventually(() => expect([name(), currentProjectPath()]).toEqual(["乙", B]));
  await eventually(() => expect(byId("zkLoadCompletedNotice").className).toBe("open"));
  expect(byId("zkAppModalAlertText").textContent).toBe("ファイルを開けませんでした。\n読込を中止しました。");
  await userEvent.keyboard("{Escape}");
  // The user came for a file, so the lost work is not offered.
  expect([isDialogOpen(), document.getElementById("zkRecoveryBackdrop")]).toEqual([false, null]);
});

test("a close keeps what was worked on since the file was opened or saved, also if an autosave has it, and nothing else", async () => {
  const close = async () => {
    backEnd.isCloseReady = false;
    backEnd.prepareClose();
    await eventually(() => expect(backEnd.isCloseReady).toBe(true));
    // Empties the list while reading it, so each close reports only its own copies.
    return backEnd.autosaves.splice(0).map(({ reason }) => reason);
  };
  expect(await close()).toEqual([]);
  rename("閉じる前の変更");
  expect(await close()).toEqual(["close"]);
  // Nothing changed since the last close, and its copy exists; still, the chart differs from the
  // opened file, so it is kept again.
  expect(await close()).toEqual(["close"]);
  countAsSaved(currentDocument());
  expect(await close()).toEqual([]);
});

test("a store that does not tell its state still keeps every change", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout"] });
  rename("変更後");
  await vi.advanceTimersByTimeAsync(6000);
  expect(backEnd.autosaves).toMatchObject([{ reason: "autosave", text: expect.stringContaining("変更後") }]);
});

test("a failed autosave is told once, not amid typing, and again only after one has succeeded; a forced one tells nobody", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "Date"] });
  const isOpen = () => document.getElementById("zkAppModalAlertBackdrop")!.classList.contains("open");
  /** What the user reads after a change. */
  const told = async (newName: string, error: string, isTyping = false) => {
    backEnd.autosaveError = error;
    rename(newName);
    await vi.advanceTimersByTimeAsync(5000);
    // Comes five seconds after the change and one second before the check, so a failure that shows
    // up then falls amid typing.
    if (isTyping) window.dispatchEvent(new KeyboardEvent("keydown", { key: "a" }));
    await vi.advanceTimersByTimeAsync(1000);
    if (!isOpen()) return "";
    byId("zkAppModalAlertOk").click();
    return byId("zkAppModalAlertText").textContent;
  };
  const text = (reason: string) => `自動保存に失敗しました。「保存」で案件ファイルに保存してください。\n${reason}`;

  rename("1");
  backEnd.autosaveError = "満杯";
  await performProtectedAutoSave("close", true);
  // Array items are evaluated from left to right, so isOpen() looks right after the forced save
  // and before the next change. That also holds for the pairs below.
  expect([isOpen(), await told("2", "満杯", true)]).toEqual([false, ""]);
  expect([await told("3", "満杯"), await told("4", "満杯")]).toEqual([text("満杯"), ""]);
  // The empty error lets "5" be stored, which makes the failure of "6" news again.
  expect([await told("5", ""), await told("6", "禁止")]).toEqual(["", text("禁止")]);
});

test("a close during a save also keeps what was changed meanwhile", async () => {
  const { autosave } = window.protectionBridge!;
  // Only the first autosave is held up. While it is under way the chart changes and the close
  // arrives; then the request goes on with its older text. The copy for the close must therefore
  // be a second one with the newer name.
  vi.spyOn(window.protectionBridge!, "autosave").mockImplementationOnce(async (request) => {
    await painted();
    rename("最後の変更");
    backEnd.prepareClose();
    await painted();
    return autosave!(request);
  });
  rename("変更中");
  await performProtectedAutoSave("autosave");
  await eventually(() => expect(backEnd.isCloseReady).toBe(true));
  expect(backEnd.autosaves).toMatchObject([
    { reason: "autosave", text: expect.stringContaining("変更中") },
    { reason: "close", text: expect.stringContaining("最後の変更") },
  ]);
});

test("a chart that cannot be kept gets no answer to a close", async () => {
  rename("失われる変更");
  backEnd.autosaveError = "ディスクがいっぱいです。";
  const save = vi.spyOn(window.protectionBridge!, "autosave");
  backEnd.prepareClose();
  await eventually(() => expect(save).toHaveBeenCalled());
  // The call alone proves little: this leaves time for a wrong answer to arrive.
  await painted();
  expect(backEnd.isCloseReady).toBe(false);
});

test("long work at the close: the chart is kept at once, but the end counts as a crash", async () => {
  vi.useFakeTimers({ toFake: ["setTimeout", "performance"] });
  beginHeavyOperation("test");
  rename("計算前の変更");
  backEnd.prepareClose();
  // Longer than the 2500 ms for which a close waits on heavy work. The copy is written before that
  // wait; once it runs out, prepareClose returns without an answer, and the end of the work at
  // 2600 ms no longer brings one.
  await vi.advanceTimersByTimeAsync(2600);
  endHeavyOperation("test");
  await vi.advanceTimersByTimeAsync(200);
  expect(backEnd.autosaves).toMatchObject([{ reason: "close", text: expect.stringContaining("計算前の変更") }]);
  expect(backEnd.isCloseReady).toBe(false);
});
