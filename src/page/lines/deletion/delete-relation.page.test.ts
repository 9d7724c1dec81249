/*
 * Runs the deletion of relations in a real page, from selecting a line through the dialogs to the
 * changed document. Before each test a family of five cards is opened and its lines are awaited.
 * The tests start a deletion by key, button or direct call, answer the dialogs in the order in
 * which they appear, and then compare line keys, undo steps and selection.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../../testing/eventually";
import { byId } from "../../base/elements";
import { cardElement } from "../../canvas/card-elements";
import { changeSelection, selection } from "../../document/selection";
import { clearUndo, currentDocument, performUndo, replaceDocument, undoStepCount } from "../../document/store";
import { startPage } from "../../testing/start-page";
import { relationshipLines } from "../chart-lines";
import { drawnLines } from "../layer";
import { openFamily } from "../testing/lines";
import { deleteSelectedRelationship } from "./delete-relation";

beforeAll(startPage);

beforeEach(async () => {
  open();
  // Lines are drawn some time after the document changes, so a test that began at once could meet
  // those of the test before.
  await eventually(() => expect(drawnLines()).toEqual(relationshipLines()));
});

// A dialog or bar left behind would take the keys and clicks of the next test.
afterEach(() => expect(document.querySelector(".modal-backdrop.open, .zk-rel-delete-picker")).toBeNull());

function open(): void {
  openFamily(
    { A: { spouse: "B", children: ["C", "D"] }, B: { children: ["C", "D"] }, E: {} },
    { A: [0, 100], B: [0, 300], C: [400, 100], D: [400, 300], E: [0, 500] },
  );
  // Opening must not count as a step, as the tests expect exact numbers of undo steps.
  clearUndo();
}

/**
 * Changes the line alone; the focused card stays as it was.
 */
const select = (line: string) => changeSelection((now) => ({ ...now, line }));
const button = () => document.querySelector<HTMLButtonElement>('[data-action="relationship-delete"]')!;
const keys = () => relationshipLines().map(({ key }) => key);
const dialogText = () => document.querySelector(".modal-backdrop.open")?.textContent ?? "";
const asks = (text: string) => eventually(() => expect(dialogText()).toContain(text));
const picker = () => document.querySelector<HTMLElement>(".zk-rel-delete-picker");

/**
 * Waiting for the text first makes sure that the key goes to this dialog and not to the one before
 * it.
 */
async function answer(text: string, key = "{Enter}"): Promise<void> {
  await asks(text);
  await userEvent.keyboard(key);
}

test("Delete ends the relation of the selected line, not the selected card, as one undo step", async () => {
  const before = currentDocument();
  select("marriage:A↔B:secondary");
  // With a card focused as well, Delete could mean either; five cards at the end show that it
  // meant the line.
  expect(selection().focus).toBe("A");
  await userEvent.keyboard("{Delete}");
  await asks("人物カード自体は削除されません。");
  // While the first call waits for an answer, the button is off and a second call gives false at
  // once.
  expect([button().disabled, button().ariaBusy, await deleteSelectedRelationship()]).toEqual([true, "true", false]);
  await answer("選択された線を削除していいですか？");
  await answer("関係設定を解除しました。");
  // Only the secondary line was selected, but the primary one goes too, since both stand for the
  // same marriage.
  expect(keys().filter((key) => key.startsWith("marriage:"))).toEqual([]);
  expect([currentDocument().cards.length, selection().line, undoStepCount()]).toEqual([5, "", 1]);
  expect([button().disabled, button().ariaBusy]).toEqual([false, "false"]);
  performUndo();
  // Undo brings back the very same object, not just an equal one.
  expect(currentDocument()).toBe(before);
});

test("for a trunk the user clicks a card, which can still be dragged meanwhile, and chooses", async () => {
  select("bundle:A+B:trunk");
  button().click();
  await answer("解除する関係を人物カードから指定しますか？");
  await eventually(() => expect(picker()).not.toBeNull());
  // The drag must neither be stopped by the wait nor be taken for the choice of card D.
  await userEvent.dragAndDrop(cardElement("D")!, cardElement("E")!);
  expect(picker()).not.toBeNull();
  await userEvent.click(cardElement("C")!);
  await asks("基準人物：C（C）");
  expect(picker()).toBeNull();
  // The second option is the relation to B: afterwards A→C is still there and B→C is not.
  await userEvent.click(document.querySelectorAll(".zk-rel-delete-option")[1]!);
  await userEvent.click(document.querySelector(".zk-rel-delete-actions .primary")!);
  await answer("選択された線を削除していいですか？");
  await answer("関係設定を解除しました。");
  expect(keys()).toContain("parent-child:A→C");
  expect(keys()).not.toContain("parent-child:B→C");
});

test.each<readonly [string, () => void | Promise<void>, string]>([
  ["a card without relations", () => userEvent.click(cardElement("E")!), "解除できる人物関係がありません。"],
  ["Escape", () => userEvent.keyboard("{Escape}"), ""],
  ["the button of the bar", () => userEvent.click(picker()!.querySelector("button")!), ""],
  ["another project", open, ""],
])("the wait for a card ends with %s, and nothing has changed", async (_, end, message) => {
  select("bundle:A+B:stem");
  // Not awaited yet, because the call settles only after the dialogs below are answered.
  const deleted = deleteSelectedRelationship();
  await answer("解除する関係を人物カードから指定しますか？");
  await eventually(() => expect(picker()).not.toBeNull());
  await end();
  expect(await deleted).toBe(false);
  if (message !== "") await answer(message);
  // All six lines are still there, and no undo step was made.
  expect([keys().length, undoStepCount()]).toEqual([6, 0]);
});

test("a refusal changes nothing; without a selected line there is only a hint, and in a field Delete is a key", async () => {
  select("bundle:A+B:child:C");
  await userEvent.keyboard("{Delete}");
  await answer("選択された線を削除していいですか？", "{Escape}");
  // The button comes back only after the refused call has run to its end.
  await eventually(() => expect(button().disabled).toBe(false));
  await userEvent.click(byId("cardSearchInput"));
  // Had this key started a deletion, the button would be disabled, and the click below would not
  // bring the hint.
  await userEvent.keyboard("{Delete}");
  byId("cardSearchInput").blur();
  select("");
  button().click();
  await answer("削除する関係線を1本選択してください。");
  expect(undoStepCount()).toBe(0);
});

test("when the relation cannot be ended, the user hears of it and the project stays as it is", async () => {
  vi.spyOn(console, "error").mockImplementation(() => {});
  const fail = () => {
    throw new Error("broken");
  };
  // The list's own `filter` hides that of arrays and throws, so that ending the relation fails
  // inside the change of the document.
  replaceDocument({ ...currentDocument(), hiddenRelationshipKeys: Object.assign([], { filter: fail }) });
  const before = currentDocument();
  select("marriage:A↔B:primary");
  const deleted = deleteSelectedRelationship();
  await answer("選択された線を削除していいですか？");
  await answer("線の削除処理を完了できませんでした。\n変更前の状態に戻しました。");
  // Compared by identity: the failed change has put no new document in place. The line stays
  // selected, so the user can try again.
  expect([await deleted, currentDocument() === before, selection().line]).toEqual([
    false,
    true,
    "marriage:A↔B:primary",
  ]);
  vi.restoreAllMocks();
});
