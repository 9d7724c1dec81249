/*
 * Drives the special relation dialog in a real browser page, from the person editor through the
 * dialog to the stored document and back to the panel's summary. The tests share one page, so the
 * dialogs, the document and the undo history are set back before each of them. Results are checked
 * in three places: the visible controls, the records collected from the document, and the number
 * of undo steps.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../../testing/eventually";
import { closeAllDialogs } from "../../base/dialogs";
import { byId } from "../../base/elements";
import { clearUndo, currentDocument, replaceDocument, undoStepCount } from "../../document/store";
import { collectRelations } from "../../heirs/descent/special-relations";
import { relationsOf } from "../../persons/relations";
import { familyDocument } from "../../persons/testing/family";
import { startPage } from "../../testing/start-page";
import { openEditor } from "../session";

beforeAll(startPage);
// The family has three generations, 子, 孫 and 曾孫, so that both kinds of descendant question can
// come up. 叔父 and 後妻 are no parents of 子, and differ in sex, which decides who is offered as 嫡母.
beforeEach(() => {
  closeAllDialogs();
  replaceDocument(
    familyDocument({
      父: { sex: "男", children: ["子"] },
      叔父: { sex: "男" },
      後妻: { sex: "女" },
      子: { children: ["孫"] },
      孫: { children: ["曾孫"] },
    }),
  );
  // Replacing the document comes first, so that the counts in the tests start from zero.
  clearUndo();
});

const select = (id: string, value: string) => userEvent.selectOptions(byId(id), value);
const chosenIn = (id: string) => byId(id, HTMLSelectElement).value;
const isOpen = () => byId("oldLawSpecialRelationModal").checkVisibility();
const summary = () => byId("oldLawSpecialRelationSummary");
const stored = () => collectRelations(relationsOf(currentDocument()));
/**
 * Queried again at each use, because an answer about a grandchild replaces all selects in the box.
 */
const answers = () => [...byId("olsrGrandchildren").querySelectorAll("select")];

/**
 * A confirmation appears some time after the click that causes it, so its button is awaited before
 * it is pressed.
 */
async function answer(id: "zkAppModalConfirmYes" | "zkAppModalConfirmNo") {
  await eventually(() => expect(document.getElementById(id)?.checkVisibility()).toBe(true));
  await userEvent.click(byId(id));
}

test("a relation is entered, changed from the special parent's editor and deleted, each as one undo step", async () => {
  openEditor("子");
  await userEvent.click(byId("addOldLawSpecialRelationBtn"));
  await userEvent.keyboard("{Escape}");
  expect(isOpen()).toBe(true);
  await select("olsrType", "step");
  await select("olsrSpecialParentId", "後妻");
  await select("olsrConnectingParentId", "父");
  await userEvent.click(byId("olsrSave"));
  // The row's text content runs the summary and its two button labels together, hence 変更削除 at the
  // end.
  expect([isOpen(), undoStepCount(), summary().textContent]).toEqual([
    false,
    1,
    "継親子／親：後妻／成立日未入力変更削除",
  ]);

  openEditor("後妻");
  expect(summary().textContent).toContain("子：子");
  await userEvent.click(summary().querySelector("[data-olsr-edit]")!);
  // A cause without an end date raises a question on saving. Answering no leaves the dialog open
  // and the document untouched, so the count stays at 1.
  await select("olsrTerminationCause", "divorce");
  await userEvent.click(byId("olsrSave"));
  await answer("zkAppModalConfirmNo");
  expect([isOpen(), undoStepCount()]).toEqual([true, 1]);
  await userEvent.click(byId("olsrSave"));
  await answer("zkAppModalConfirmYes");
  await eventually(() => expect(summary().textContent).toContain("／要確認"));
  // The record stays on the card of 子 although it was changed from the editor of 後妻.
  expect(stored()).toMatchObject([{ ownerId: "子", termination: { cause: "divorce", confirmed: false } }]);

  await userEvent.click(summary().querySelector("[data-olsr-delete]")!);
  await answer("zkAppModalConfirmYes");
  await eventually(() => expect(summary().textContent).toContain("登録はありません。"));
  // Entering, changing and deleting make three steps; the declined save added none.
  expect([stored(), undoStepCount()]).toEqual([[], 3]);
});

test("the child's own mother is not offered as 嫡母", async () => {
  replaceDocument(
    familyDocument({ 父: { sex: "男" }, 母: { sex: "女" }, 妻: { sex: "女" }, 子: { parents: ["父", "母"] } }),
  );
  openEditor("子");
  await userEvent.click(byId("addOldLawSpecialRelationBtn"));
  await select("olsrType", "legitimate_mother");
  const offered = byId("olsrSpecialParentId", HTMLSelectElement).options;
  // 子 is left out as the child itself, 父 by sex and 母 as a natural parent. 妻 remains after the
  // empty choice.
  expect([...offered].map(({ value }) => value)).toEqual(["", "妻"]);
});

test("another type drops what it does not offer; answers about descendants come back, but only shown ones are saved", async () => {
  openEditor("子");
  await userEvent.click(byId("addOldLawSpecialRelationBtn"));
  await select("olsrType", "step");
  await select("olsrSpecialParentId", "叔父");
  await select("olsrTerminationCause", "adoption_dissolution");
  // Choosing "apply" for 孫 brings up the question about 曾孫, which is the second select on the next
  // line.
  await userEvent.selectOptions(answers()[0]!, "apply");
  await userEvent.selectOptions(answers()[1]!, "exclude");
  await select("olsrType", "legitimate_mother");
  // 叔父 is not female and the dissolution cause belongs to step relations, so both lists fall back
  // to their empty choice. With no special parent chosen, the questions go as well.
  expect([chosenIn("olsrSpecialParentId"), chosenIn("olsrTerminationCause"), answers().length]).toEqual(["", "", 0]);
  expect(byId("olsrIezukiFields").checkVisibility()).toBe(false);

  await select("olsrType", "step");
  await select("olsrSpecialParentId", "後妻");
  await select("olsrConnectingParentId", "父");
  expect(answers().map(({ value }) => value)).toEqual(["apply", "exclude"]);
  // With 孫 back on "pending", 曾孫 is no longer asked about. Its "exclude" stays in the box's map
  // but is not among the saved designations.
  await userEvent.selectOptions(answers()[0]!, "pending");
  await userEvent.click(byId("olsrSave"));
  expect(stored()[0]?.grandchildren).toEqual([{ childId: "孫", parentId: "子", state: "pending" }]);
});
