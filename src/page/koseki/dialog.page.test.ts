/*
 * Drives 戸籍情報 in a real browser page, from its buttons down to the stored document. The page is
 * started once; each test then opens its own project, so no request lines pass from one test to
 * the next. Most checks compare what the table shows with what `stored` or the saved state holds,
 * because input in an open editor may be seen in the first without being in the second.
 */
import { afterEach, beforeAll, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { closeAllDialogs, isDialogOpen } from "../base/dialogs";
import { byId } from "../base/elements";
import { updateCards } from "../document/cards";
import { collectAppState, restoreAppState } from "../document/project-file";
import { changeDocument, currentDocument, endUndoStep, performUndo } from "../document/store";
import type { OpenRecord } from "../document/types";
import { changeDraft, editedPerson, hideEditorModal, openEditor } from "../editor/session";
import { openChart, startPage } from "../testing/start-page";
import { requestRowsOf } from "./request-rows";

beforeAll(startPage);
afterEach(() => {
  // Done here and not in the test that fakes the timers, so that they are real again even when
  // that test fails halfway.
  vi.useRealTimers();
  closeAllDialogs();
  hideEditorModal();
});

/** A file with these request lines is open. 山田一郎 has one register, 山田太郎 (L0001) has two, one of them with a blank in his name. */
function openProject(kosekiRequestRows: readonly OpenRecord[] = []): void {
  openChart({ L0001: [0, 0], L0002: [300, 0] });
  const entry = (headName: string, honseki: string) => ({ headName, honseki });
  const entries = [entry("山田一郎", "1番"), entry("山田太郎", "2番"), entry("山田　太郎", "3番")];
  const dataset = { name: "山田太郎", kosekiEntries: JSON.stringify(entries) };
  changeDocument((document) => updateCards(document, [{ personId: "L0001", dataset }]), { undo: false });
  // The state just collected goes back in with other request lines, so the cards prepared above
  // stay and the lines pass through the reader of their section, as from a file.
  restoreAppState({ ...collectAppState(), kosekiRequestRows });
}

const press = (target: string | Element) => userEvent.click(typeof target === "string" ? byId(target) : target);
const isOpen = () => byId("kosekiInfoBackdrop").classList.contains("open");
const stored = () => requestRowsOf(currentDocument());
const openRequests = async () => {
  await press("exportListBtn");
  await press("btnKosekiInfoTab2");
};
/** A control in the line at this place of the table. */
function control(line: number, selector: string): HTMLElement {
  // Each line of the table is a `tbody` of its own, counted from 0.
  const lines = document.querySelectorAll("#kosekiRequestTable > tbody");
  return lines[line]!.querySelector<HTMLElement>(selector)!;
}
async function choose(line: number, field: string, text: string): Promise<void> {
  // A list holds just its current value until the pointer or the focus reaches it; without the
  // hover the wanted option may not exist yet.
  const list = control(line, `[data-f="${field}"] select`);
  await userEvent.hover(list);
  await userEvent.selectOptions(list, text);
}
const shownText = (selector: string) => document.querySelector(selector)!.textContent;
/**
 * Changes the draft in the open editor; the card keeps its name until the draft is saved.
 */
const typeName = (name: string) => changeDraft((draft) => ({ ...draft, fields: { ...draft.fields, name } }));

test("the list opens with the cursor in no memo", async () => {
  openProject();
  await press("exportListBtn");
  await eventually(() => expect(document.activeElement).toBe(byId("btnKosekiInfoTab1")));
  // If a memo had the focus, this key would be stored in it.
  await userEvent.keyboard("x");
  expect(currentDocument().kosekiInfoMemos).toEqual({});
});

test("a memo is stored as it is typed, in one step, under the spelling that it was typed for", async () => {
  openProject();
  await press("exportListBtn");
  const memo = [...document.querySelectorAll<HTMLInputElement>(".koseki-info-memo-input")].at(-1);
  await press(memo!);
  // Ends the step before the typing begins, so that the single undo below has to take back all of
  // the typed text and nothing earlier.
  endUndoStep();
  await userEvent.keyboard("済 み ");
  expect(currentDocument().kosekiInfoMemos).toEqual({ 山田太郎__2番: "済 み " });
  // The field is still the same element, so storing at each key has not redrawn the table under
  // the cursor.
  expect(memo!.isConnected).toBe(true);
  await press("btnKosekiInfoClose");
  performUndo();
  expect(currentDocument().kosekiInfoMemos).toEqual({});
});

test("集約 says that it is done until a while after the last press, and not over an empty list", async () => {
  openProject();
  await press("exportListBtn");
  vi.useFakeTimers();
  const status = byId("kosekiInfoAggregateStatus");
  const aggregate = byId("kosekiInfoAggregateBtn");
  // The presses come at 0 and 1000 ms, the looks at 0, 1000, 2000, 2399 and 2400. The message is
  // still there 1399 ms after the second press and gone at 1400; counted from the first press it
  // would be missing at 2000 already.
  const seen = [0, 1000, 1000, 399, 1].map((wait, index) => {
    vi.advanceTimersByTime(wait);
    if (index < 2) aggregate.click();
    return !status.hidden;
  });
  expect(seen).toEqual([true, true, true, true, false]);
  openChart({ L0001: [0, 0] });
  aggregate.click();
  expect([status.hidden, shownText("#kosekiInfoContentHost")]).toEqual([
    true,
    expect.stringContaining("戸籍情報はまだありません。"),
  ]);
});

test("the way from the editor begins one line with what is typed there, and leaves the card alone", async () => {
  openProject();
  openEditor("L0001");
  typeName("山田次郎");
  // Kept to compare by identity at the end: even a copy with equal content would fail.
  const { cards } = currentDocument();
  await press("btnOpenKreqFromEditor");
  expect(shownText(".kreq-row-top")).toMatch(/^L0001山田次郎/);
  // The topmost element at a point in the page belongs to 戸籍情報, so it lies over the editor that is
  // still open.
  expect(byId("kosekiInfoBackdrop").contains(document.elementFromPoint(700, 450))).toBe(true);
  // The table shows the typed 山田次郎, while the saved state takes the name from the card.
  expect(collectAppState().kosekiRequestRows).toMatchObject([{ ledgerId: "L0001", name: "山田太郎" }]);
  expect(currentDocument().cards).toBe(cards);
  await press("btnKosekiInfoClose");
  // The person has a line by now, so opening the table again begins no second one.
  await press("btnOpenKreqFromEditor");
  expect(stored()).toHaveLength(1);
  await press("btnKosekiInfoClose");
  // With the editor gone its draft no longer counts, and the table below is back to the name on
  // the card.
  hideEditorModal();

  await press("exportListBtn");
  expect(byId("kosekiInfoContentHost").checkVisibility()).toBe(true);
  await press("btnKosekiInfoTab2");
  expect(shownText(".kreq-row-top")).toMatch(/^L0001山田太郎/);
});

test("the list has what is typed in the editor as long as the editor is open", async () => {
  openProject();
  openEditor("L0002");
  const { cards } = currentDocument();
  await userEvent.fill(document.querySelector('#editorModal input[aria-label="戸主・筆頭者"]')!, "鈴木");
  await press("btnOpenKreqFromEditor");
  await press("btnKosekiInfoTab1");
  expect(shownText("#kosekiInfoTable")).toContain("鈴木");
  await press("btnKosekiInfoClose");
  // Closing the editor without saving drops the typed head, so the list must not keep it from the
  // earlier opening.
  hideEditorModal();
  await press("exportListBtn");
  expect(shownText("#kosekiInfoTable")).not.toContain("鈴木");
  expect(currentDocument().cards).toBe(cards);
});

test("an older line shows its person again when it is opened from the editor", async () => {
  openProject([{ ledgerId: "L0001", topHidden: true }, { ledgerId: "L0002", topHidden: true }, { topHidden: true }]);
  await openRequests();
  await userEvent.selectOptions(byId("kreqIdFilterSelect"), "全員");
  // Two of the three lines obey `topHidden`. The one without a person shows its top all the same,
  // since that is where ID未設定 stands.
  expect(document.querySelectorAll(".kreq-row-only .kreq-delete")).toHaveLength(2);
  expect(shownText(".kreq-row-top")).toContain("ID未設定");
  await press("btnKosekiInfoClose");
  openEditor("L0001");
  await press("btnOpenKreqFromEditor");
  // Only the line of the person in the editor gets its top back; the others keep what the file
  // said.
  expect(stored().map((row) => row.topHidden)).toEqual([false, true, true]);
  expect(byId("kreqIdFilterSelect", HTMLSelectElement).value).toBe("L0001");
});

test("a chosen head brings his 本籍 when there is only one", async () => {
  openProject([{ ledgerId: "L0001", honseki: "9番" }]);
  await openRequests();
  const pair = () => stored().map((row) => `${row.headName} ${row.honseki}`)[0];
  await choose(0, "headName", "山田一郎");
  // 山田一郎 has the single register 1番, which replaces the 9番 from the file.
  expect(pair()).toBe("山田一郎 1番");
  await choose(0, "headName", "山田太郎");
  // 山田太郎 has 2番 and 3番, so none can be picked for him, and the 1番 left from the other head is
  // emptied.
  expect(pair()).toBe("山田太郎 ");
  await choose(0, "honseki", "3番");
  await choose(0, "headName", "---");
  await choose(0, "headName", "山田太郎");
  // 3番 is recorded under the spelling with a blank, yet it counts as his and survives the choice
  // of the head.
  expect(pair()).toBe("山田太郎 3番");
  await choose(0, "honseki", "1番");
  // A 本籍 chosen afterwards stays even though it belongs to another head; the rule works from head
  // to 本籍, not back.
  expect(pair()).toBe("山田太郎 1番");
  await choose(0, "headName", "手入力...");
  await userEvent.keyboard("山田");
  expect(pair()).toBe("山田 1番");
  await press(control(0, '[data-f="headName"] .small-btn'));
  // Going back to the list empties the typed head and leaves the 本籍 alone.
  expect(pair()).toBe(" 1番");
  await choose(0, "honseki", "手入力...");
  await userEvent.keyboard("２番");
  await choose(0, "headName", "山田太郎");
  // The typed 本籍 keeps its full-width digit when a head is chosen.
  expect(pair()).toBe("山田太郎 ２番");
});

test("a tick changes its own line and the counts, nothing else", async () => {
  openProject([{ ledgerId: "L0001", requesting: true }, { ledgerId: "L0001" }]);
  await openRequests();
  const memo = control(1, '[data-f="memo"]') as HTMLInputElement;
  await userEvent.type(memo, "半分");
  memo.setSelectionRange(1, 1);
  // A plain `click()` moves no focus, unlike `press`, so the check below can tell whether the memo
  // lost its cursor.
  control(0, '[data-f="obtained"]').click();
  // 取得済 takes the place of 請求中: the tick sets one and clears the other.
  expect(stored()).toMatchObject([{ requesting: false, obtained: true }, { memo: "半分" }]);
  expect(shownText(".kreq-status")).toBe("取得状況請求中：0件取得済：1件未設定：1件合計：2件");
  expect([document.activeElement, memo.selectionStart]).toEqual([memo, 1]);
});

test("a line with input goes only after a yes, and no other line with it", async () => {
  openProject([{ ledgerId: "L0001", memo: "一" }, { ledgerId: "L0001", obtained: true }, { ledgerId: "L0001" }]);
  await openRequests();
  const [first, second] = stored();
  // This line holds nothing but its person, so it goes without a question.
  await press(control(2, "[data-kreq-del]"));
  expect(stored()).toEqual([first, second]);
  await press(control(1, "[data-kreq-del]"));
  await press("zkAppModalConfirmNo");
  expect(stored()).toEqual([first, second]);
  await press(control(1, "[data-kreq-del]"));
  // The two lines change places while the question is open. A deletion by place would now hit the
  // wrong one; `first` has to remain.
  changeDocument((document) => ({ ...document, kosekiRequestRows: [second!, first!] }));
  await press("zkAppModalConfirmYes");
  await eventually(() => expect(stored()).toEqual([first]));
});

test("a new line is added for the person who is shown, and can be filled in at once", async () => {
  // Enough lines to make the table scroll, so that the new one begins outside the visible part.
  openProject(Array.from({ length: 30 }, () => ({ ledgerId: "L0002" })));
  await openRequests();
  await userEvent.selectOptions(byId("kreqIdFilterSelect"), "全員");
  // With 全員 there is no one person to whom a new line could belong.
  expect(byId("kreqAddBtn", HTMLButtonElement).disabled).toBe(true);
  await userEvent.selectOptions(byId("kreqIdFilterSelect"), "L0002");
  await press("kreqAddBtn");
  const from = control(30, '[data-f="from"] select');
  expect(document.activeElement).toBe(from);
  const { bottom } = from.getBoundingClientRect();
  // The new line, at place 30 after the 30 others, has been scrolled into view.
  expect(bottom).toBeLessThan(byId("kosekiRequestTableHost").getBoundingClientRect().bottom);

  const scroller = byId("kosekiRequestTable").parentElement!;
  const { scrollTop } = scroller;
  await press(control(28, "[data-kreq-del]"));
  // Deleting one of the 31 lines leaves 30, and the table must not jump back to its top.
  expect([stored().length, scroller.scrollTop > scrollTop - 200]).toEqual([30, true]);
});

test("an older line without a person is linked to one after a question", async () => {
  openProject([{ name: "古い人" }]);
  await openRequests();
  const pressWord = (text: string) =>
    press([...document.querySelectorAll(".kreq-attach button")].find((each) => each.textContent === text)!);
  await pressWord("人物IDを設定");
  // Pressed with no person selected, which leads to the notice and not to the question.
  await pressWord("設定");
  expect(shownText(".kreq-attach-notice")).toBe("関連付ける人物IDを選択してください。");
  await userEvent.selectOptions(control(0, ".kreq-attach select"), "L0001\u3000山田太郎");
  await pressWord("設定");
  expect(byId("parentConfirmText").textContent).toBe(
    "この整理表を「L0001\u3000山田太郎」に関連付けます。よろしいですか？",
  );
  await press("parentConfirmYes");
  await eventually(() => expect(byId("kreqIdFilterSelect", HTMLSelectElement).value).toBe("L0001"));
  expect(shownText(".kreq-row-top")).toMatch(/^L0001山田太郎/);
});

test("an ID opens its person, but throws no input away unasked", async () => {
  // L0009 has a line but no card.
  openProject([{ ledgerId: "L0001" }, { ledgerId: "L0002" }, { ledgerId: "L0009" }]);
  const idOf = (person: string) => document.querySelector(`[data-kreq-card-id="${person}"]`)!;
  const openAll = async () => {
    await press("btnOpenKreqFromEditor");
    await userEvent.selectOptions(byId("kreqIdFilterSelect"), "全員");
  };
  openEditor("L0001");
  typeName("山田次郎");
  await openAll();
  await press(idOf("L0001"));
  // The person is already in the editor, so the dialog just closes and the draft with 山田次郎 is
  // still there.
  expect([isOpen(), editedPerson()?.card.dataset.name]).toEqual([false, "山田次郎"]);

  await openAll();
  await press(idOf("L0002"));
  await press("zkAppModalConfirmNo");
  expect([isOpen(), editedPerson()?.card.dataset.name]).toEqual([true, "山田次郎"]);
  await press(idOf("L0009"));
  await press("zkAppModalAlertOk");
  // Without a card there is nothing to open: after the message the dialog and the edited person
  // are as before.
  expect([isOpen(), editedPerson()?.id]).toEqual([true, "L0001"]);
  await press(idOf("L0002"));
  await press("zkAppModalConfirmYes");
  await eventually(() => expect([isOpen(), editedPerson()?.id]).toEqual([false, "L0002"]));
  expect(isDialogOpen()).toBe(true);
});
