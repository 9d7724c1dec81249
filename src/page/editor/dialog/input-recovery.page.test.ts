/*
 * Checks in a real page that the recovery ends leftover operations, reports each with its code and
 * brings the focus back to the field. Each test starts with one person open and the caret in his
 * name. Most use the silent form, which returns the findings without showing the notice.
 */
import { beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../../testing/eventually";
import { startDrag } from "../../base/drag";
import { byId, element } from "../../base/elements";
import { setCanvasMode } from "../../canvas/surface";
import { replaceDocument } from "../../document/store";
import { familyDocument } from "../../persons/testing/family";
import { startPage } from "../../testing/start-page";
import { hideEditorModal, openEditor } from "../session";
import { inputRecoveryLog, recoverEditorInput } from "./input-recovery";

/**
 * Covers the whole window above the dialog, so a click aimed at a field would land on it.
 */
const foreign = element("button", { id: "foreign", style: "position: fixed; inset: 0; z-index: 999999" }, "別の窓");

beforeAll(startPage);
beforeEach(async () => {
  // The test that adds this element leaves it in the page, so it is taken out here.
  foreign.remove();
  replaceDocument(familyDocument({ 山田太郎: {} }));
  openEditor("山田太郎");
  await eventually(() => expect(document.activeElement).toBe(byId("nameInput")));
});

/**
 * The drag is started without a pointer release, so it stays running as after an interrupted one.
 */
const drag = (kind: string) => startDrag(new PointerEvent("pointerdown"), { kind, move() {} });
const codes = () => recoverEditorInput({ silent: true }).issues.map(({ code, detail }) => code + detail);

test("the button leaves the caret where it was and tells what it found", async () => {
  const name = byId("nameInput", HTMLInputElement);
  // With the caret behind the second character, の must land between 山田 and 太郎. This shows that the
  // press moved neither focus nor caret.
  name.setSelectionRange(2, 2);
  await userEvent.click(byId("zkInputRecoveryButton"));
  await eventually(() => expect(document.activeElement).toBe(name));
  await userEvent.keyboard("の");
  expect(name.value).toBe("山田の太郎");
  const notice = byId("zkInputRecoveryNotice");
  expect(notice.textContent).toContain("診断コード：ZK-INP-000\n分類：通常復旧\n原因候補：明確な異常は");
  await userEvent.click(notice.querySelector("button")!);
  expect([notice.checkVisibility(), document.activeElement]).toEqual([false, name]);

  recoverEditorInput();
  expect(notice.checkVisibility()).toBe(true);
  openEditor("山田太郎");
  expect(notice.checkVisibility()).toBe(false);
});

test("what a broken operation left behind is ended and reported once", () => {
  // Leaves four things behind at once: a drag of the view, the mask mode, a class on the body and
  // a read-only field. The fifth code follows from the drag.
  drag("view");
  setCanvasMode("mask");
  document.body.classList.add("masking-mode");
  byId("nameInput", HTMLInputElement).readOnly = true;
  expect(codes()).toEqual([
    "ZK-INP-USE-001キャンバス移動状態が残っていました。",
    "ZK-INP-USE-003",
    "ZK-INP-USE-004",
    "ZK-INP-BUG-001",
    "ZK-INP-BUG-005",
  ]);
  drag("line");
  // The earlier leftovers are gone, so the new drag is reported alone with its follow-up code. The
  // third run finds nothing.
  expect(codes()).toEqual(["ZK-INP-USE-002", "ZK-INP-BUG-005"]);
  expect(codes()).toEqual(["ZK-INP-000"]);
  hideEditorModal();
  drag("card");
  // With the dialog closed, that fact comes first, but a running drag is still ended and reported.
  expect(codes().slice(0, 2)).toEqual(["ZK-INP-000編集パネルは開いていません。", "ZK-INP-USE-001"]);
});

test("a foreign window over the field is reported and stays usable, and the focus goes to whatever the user presses", async () => {
  document.body.append(foreign);
  // The focus is repeated on timers. Faking them makes it possible to stop after the first repeat,
  // at 45 ms, and press the foreign window before the next.
  vi.useFakeTimers();
  expect(codes()).toEqual(["ZK-INP-BUG-002#foreign", "ZK-INP-BUG-005"]);
  await vi.advanceTimersByTimeAsync(50);
  expect(document.activeElement).toBe(byId("nameInput"));
  await userEvent.click(foreign);
  // Long enough for the remaining repeats, which must do nothing after the press.
  await vi.advanceTimersByTimeAsync(1000);
  vi.useRealTimers();
  expect(document.activeElement).toBe(foreign);
});

test("the log keeps the last 50 recoveries", () => {
  const { logItem } = recoverEditorInput({ silent: true });
  expect([inputRecoveryLog.at(-1), logItem.selectedLedgerId]).toEqual([logItem, "山田太郎"]);
  // Fifty further runs fill the log exactly and push the first entry out.
  for (let count = 0; count < 50; count++) recoverEditorInput({ silent: true });
  expect([inputRecoveryLog.length, inputRecoveryLog.includes(logItem)]).toEqual([50, false]);
});
