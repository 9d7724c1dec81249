/*
 * Drives the editing dialog in a real page and checks what ends up in the document, not just what
 * is on the screen. The page is started once; before each test the dialogs are closed and the same
 * chart of 父 and 子 is put back. Saving ends asynchronously, so tests wait with saved() or
 * eventually() before they read a card, except where a save must already have happened at once.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { eventually } from "../../../testing/eventually";
import { closeAllDialogs } from "../../base/dialogs";
import { byId } from "../../base/elements";
import { findCard } from "../../document/cards";
import { clearUndo, currentDocument, performUndo, replaceDocument, undoStepCount } from "../../document/store";
import { familyDocument } from "../../persons/testing/family";
import { saveBeforeClose } from "../../project/before-close";
import { startPage } from "../../testing/start-page";
import { openEditor } from "../session";

const address = { lastAddress: "東京都千代田区", lastAddressBreakAt: "3" };
const chart = familyDocument({
  父: { sex: "男", birth: "昭和50年", decedent: true, data: address },
  子: { sex: "女", parents: ["父"], data: { displayRelation: "長女", memo: "古い" } },
});

beforeAll(startPage);
beforeEach(() => {
  closeAllDialogs();
  replaceDocument(chart);
  // Comes last, so that undoStepCount() counts what the test itself does.
  clearUndo();
});

/**
 * Looks the card up anew at each call, so a later call sees what a save has stored in between.
 */
const data = (id: string) => findCard(currentDocument(), id)!.dataset;
const input = (id: string) => byId(id, HTMLInputElement);
const isOpen = () => byId("editorModal").checkVisibility();
const isShown = (id: string) => byId(id).checkVisibility();
/**
 * A save is over when no element in the dialog carries the saving class any more.
 */
const saved = () => eventually(() => expect(document.querySelector("#editorModal .zk-person-saving")).toBe(null));

/** The text of the alert that opens. */
async function alerted() {
  const isAlerted = () => document.getElementById("zkAppModalAlertBackdrop")?.classList.contains("open");
  await eventually(() => expect(isAlerted()).toBe(true));
  // The text is read before OK is pressed, while the alert is certainly open.
  const text = byId("zkAppModalAlertText").textContent;
  byId("zkAppModalAlertOk").click();
  return text;
}

async function save(button = "saveModalTop") {
  await userEvent.click(byId(button));
  await saved();
}

test("a double click opens the person with the caret behind his name; both 保存 store and leave the dialog open", async () => {
  const card = byId("mainCanvas").querySelector("[data-ledger-id=子]")!;
  await userEvent.dblClick(card, { position: { x: 5, y: 5 } });
  expect(byId("modalTitle").textContent).toBe("人物情報の編集／ 子ID: 子");
  await eventually(() => expect(document.activeElement).toBe(input("nameInput")));
  await userEvent.keyboard("供");
  // Typing reaches the draft alone: the card keeps its name, and so does the heading, which is not
  // refreshed on input.
  expect([data("子").name, byId("modalEditingName").textContent]).toEqual(["子", "／ 子"]);
  await save();
  // type() appends to what is there, so 古い becomes 古いい事.
  await userEvent.type(byId("memoInput"), "い事");
  await save("savePersonBtn");
  expect([data("子").name, data("子").memo, byId("modalEditingName").textContent, isOpen()]).toEqual([
    "子供",
    "古いい事",
    "／ 子供",
    true,
  ]);
});

test("a 保存 pressed right before 閉じる, the end of the program or another 保存 is not lost", async () => {
  openEditor("子");
  // The second press comes without waiting for the first save, while the buttons may still look
  // busy. It has to be carried out afterwards, with the second text.
  for (const memo of ["一", "二"]) {
    await userEvent.fill(byId("memoInput"), memo);
    byId("saveModalTop").click();
  }
  await eventually(() => expect(data("子").memo).toBe("二"));
  await saved();
  await userEvent.fill(byId("memoInput"), "最後");
  byId("saveModalTop").click();
  // There is no wait before the next check: the pending save has to run within this call, since
  // the program may end right after it.
  void saveBeforeClose();
  expect(data("子").memo).toBe("最後");
  await saved();
  await userEvent.fill(byId("memoInput"), "三");
  byId("saveModalTop").click();
  // Closing straight after the press must store the memo first and then shut the dialog.
  byId("closeModal").click();
  expect([data("子").memo, isOpen()]).toEqual(["三", false]);
});

test("閉じる throws the input away, but 続柄表記 is stored while it is typed, as one undo step", async () => {
  openEditor("子");
  await userEvent.fill(byId("memoInput"), "新しい");
  // The triple click selects the whole text, so that 次女 replaces 長女 instead of following it.
  await userEvent.tripleClick(byId("relationInput"));
  await userEvent.keyboard("次女");
  expect(data("子")).toMatchObject({ displayRelation: "次女", displayRelationMode: "manual" });
  await userEvent.click(byId("closeModal2"));
  // Two characters were typed, yet there is one undo step. The memo was never saved, so the card
  // still has the old one.
  expect([isOpen(), data("子").memo, undoStepCount()]).toEqual([false, "古い", 1]);
  performUndo();
  expect(data("子").displayRelation).toBe("長女");
});

test("no key closes the dialog, nor does a press that began inside; one beside it does once nothing is unsaved", async () => {
  openEditor("子");
  await userEvent.keyboard("{Escape}");
  const backdrop = byId("editorModal");
  // Imitates a press that starts in the memo and is released beside the dialog, as when text is
  // selected with the mouse. The click then lands on the backdrop but must not close.
  byId("memoInput").dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
  backdrop.click();
  expect([isOpen(), document.body.classList.contains("editor-modal-open")]).toEqual([true, true]);
  const pressBeside = () => {
    backdrop.dispatchEvent(new PointerEvent("pointerdown", { bubbles: true }));
    backdrop.click();
  };
  await userEvent.fill(byId("memoInput"), "新しい");
  // The memo is unsaved here, so the press is refused and the text stays in the field.
  pressBeside();
  expect([isOpen(), byId("memoInput", HTMLTextAreaElement).value]).toEqual([true, "新しい"]);
  byId("saveModalTop").click();
  // With a save pending, the same press first stores the memo. Nothing is unsaved after that, so
  // the dialog may close.
  pressBeside();
  await eventually(() => expect([isOpen(), data("子").memo]).toEqual([false, "新しい"]));
  expect(document.body.classList.contains("editor-modal-open")).toBe(false);
});

test("what the user does not touch is stored as it was, a date that cannot be is named", async () => {
  openEditor("父");
  await userEvent.fill(byId("memoInput"), "新しい");
  // Fills year, month and day with 50, 2 and 30, a day that no February has.
  for (const [index, number] of ["50", "2", "30"].entries()) {
    await userEvent.fill(byId("deathDateRow").querySelectorAll("input")[index]!, number);
  }
  await userEvent.click(byId("saveModalTop"));
  expect(await alerted()).toContain("・死亡年月日");
  // The refused date leaves death empty but does not hold up the memo. The birth, which has a year
  // and no more, and the address with its break come through unchanged.
  expect(data("父")).toMatchObject({ birth: "昭和50年", death: "", memo: "新しい", ...address });
});

test("an address has two lines", async () => {
  openEditor("父");
  const lines = () => [input("lastAddressInput").value, input("lastAddressSecondInput").value];
  // The break at 3 cuts 東京都千代田区 after its third character, giving 東京都 and 千代田区. The label depends
  // on the person: 父 is the 被相続人, 子 is not.
  expect([lines(), byId("lastAddressLabel").textContent]).toEqual([["東京都", "千代田区"], "最後の住所"]);
  await userEvent.clear(input("lastAddressInput"));
  await userEvent.type(input("lastAddressSecondInput"), " ");
  // The blank stays visible while the user types; it is dropped when the address is saved.
  expect(lines()).toEqual(["", "千代田区 "]);
  await save();
  // With the first line empty there is nothing left to break, so the position is stored as empty
  // text.
  expect(data("父")).toMatchObject({ lastAddress: "千代田区", lastAddressBreakAt: "" });
  openEditor("子");
  expect([lines(), byId("lastAddressLabel").textContent]).toEqual([["", ""], "住所"]);
  openEditor("父");
  // Without a break the whole address comes back in the first line, although it was typed into the
  // second.
  expect(lines()).toEqual(["千代田区", ""]);
});

test("a second 被相続人 is refused at the tick", async () => {
  openEditor("子");
  // 父 already has the mark, so the tick is undone, and 続柄 and the label of 本籍 stay as they were.
  await userEvent.click(byId("isDecedentInput"));
  expect(await alerted()).toBe("既に設定中の人物が存在します。");
  expect([input("isDecedentInput").checked, input("relationInput").value, byId("honsekiLabel").textContent]).toEqual([
    false,
    "長女",
    "本籍",
  ]);
});

test("an event of the old law has its date only while its box is ticked", async () => {
  openEditor("子");
  expect(isShown("retirementDateWrap")).toBe(false);
  await userEvent.click(byId("retirementEnabledInput"));
  const [year, month, day] = byId("retirementDateRow").querySelectorAll("input");
  // The same 5 goes into all three fields, which gives a valid date.
  for (const field of [year!, month!, day!]) await userEvent.fill(field, "5");
  await userEvent.click(byId("retirementEnabledInput"));
  expect(isShown("retirementDateWrap")).toBe(false);
  // Unticking drops the date and does not merely hide it, so the fields are empty when the box is
  // ticked again.
  await userEvent.click(byId("retirementEnabledInput"));
  expect(year!.value).toBe("");
});

test("家督相続 is taken back by a second click or by the blank key", async () => {
  openEditor("子");
  const details = byId("oldLawReceiveSettingsDetails", HTMLDetailsElement);
  await userEvent.click(details.querySelector("summary")!);
  const katoku = input("oldLawReceiveKatokuInput");
  await userEvent.click(katoku);
  expect([katoku.checked, isShown("oldLawFromSelectRow")]).toEqual([true, true]);
  await userEvent.click(katoku);
  expect([katoku.checked, details.open]).toEqual([false, false]);
  // Taking the choice back has folded the section, so it is opened again before the next click can
  // reach the input.
  details.open = true;
  await userEvent.click(katoku);
  await userEvent.keyboard(" ");
  expect([katoku.checked, details.open]).toEqual([false, false]);
});

test("the memo moves among the lines that the card has", async () => {
  openEditor("子");
  const [up, down] = [byId("memoMoveUpBtn", HTMLButtonElement), byId("memoMoveDownBtn", HTMLButtonElement)];
  const state = () => [byId("memoPositionStatus").textContent, up.disabled, down.disabled];
  // The memo starts at the bottom, where down is disabled. Two steps up bring it to the top, where
  // up is disabled instead.
  expect(state()).toEqual(["現在位置：最下部", false, true]);
  await userEvent.click(up);
  expect(state()).toEqual(["現在位置：最下部から上へ1段", false, false]);
  await userEvent.click(up);
  expect(state()).toEqual(["現在位置：最上部", true, false]);
  await userEvent.click(byId("memoShowInput"));
  await userEvent.click(byId("memoSoleShowInput"));
  expect([input("memoShowInput").checked, input("memoSoleShowInput").checked]).toEqual([false, true]);
  await save();
  // memoMoveUp holds the number of steps from the bottom, here the two clicks on up.
  expect(data("子")).toMatchObject({ memoMoveUp: "2", memoSoleShow: "1" });
});

test("in the smallest window nothing reaches beyond the dialog, whatever names there are", async () => {
  const name = "寿限無寿限無五劫の擦り切れ海砂利水魚の水行末雲来末風来末";
  const wives = Array.from({ length: 5 }, (_, index) => `妻${index}`);
  // Every person gets the same long name plus the own id. The entry for 夫 below replaces the one
  // made here.
  const named = Object.fromEntries(["夫", "養子", ...wives].map((id) => [id, { name: name + id }]));
  replaceDocument(
    familyDocument({
      ...named,
      夫: { name, spouses: wives, children: [["養子", { status: "養子（普通）" }]], data: { retirementEnabled: "1" } },
    }),
  );
  await page.viewport(900, 600);
  openEditor("夫");
  const { left, right } = byId("editorModal").querySelector(".form-grid")!.getBoundingClientRect();
  // Elements without width are not displayed and are passed over. One pixel of tolerance allows
  // for fractional positions.
  const outside = [...document.querySelectorAll("#editorModal .form-grid *")].filter((element) => {
    const box = element.getBoundingClientRect();
    return box.width > 0 && (box.left < left - 1 || box.right > right + 1);
  });
  // Comparing the elements themselves with an empty list makes a failure show which ones stick
  // out.
  expect([outside, byId("spouseList").childElementCount]).toEqual([[], 5]);

  // As narrow as it gets by zooming in.
  await page.viewport(700, 600);
  const dialog = byId("editorModal").querySelector(".modal")!.getBoundingClientRect();
  // Of 700 pixels the dialog takes 680, with a margin of 10 on either side.
  expect([dialog.left, dialog.right]).toEqual([10, 690]);
  await page.viewport(1400, 900);
});
