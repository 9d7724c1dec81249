/*
 * Drives the deletion of persons on the started page, by key presses as well as by direct calls,
 * and compares the document, the undo history and the clean-up status afterwards. The page starts
 * once and is shared, so a question that one test opens has to be answered before the next begins.
 * Each test finds the same four persons and an empty undo history.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { byId } from "../base/elements";
import { findCard, personIdOf } from "../document/cards";
import { restoreAppState } from "../document/project-file";
import { selectCard, selection, setGroupedCards } from "../document/selection";
import { clearUndo, currentDocument, performUndo, replaceDocument, undoStepCount } from "../document/store";
import { familyDocument } from "../persons/testing/family";
import { startPage } from "../testing/start-page";
import { cleanUpReferences, deletedReferenceCleanupStatus, deletePersonCardsFromCanvas } from "./delete-cards";

beforeAll(startPage);
beforeEach(() => {
  replaceDocument(
    familyDocument({
      L0001: { name: "太郎", decedent: true, children: ["L0002"] },
      L0002: { name: "一郎", children: ["L0003"], data: { relation: "子" } },
      L0003: { name: "小太郎", data: { relation: "孫", displayRelation: "孫", displayRelationMode: "auto" } },
      L0004: { name: "隣人" },
    }),
  );
  // The tests count undo steps from zero, so nothing from the setup or an earlier test may remain.
  clearUndo();
});

const persons = () => currentDocument().cards.map(personIdOf);
/**
 * Looks the card up anew at each call, because a change puts a new document in place of the old
 * one.
 */
const grandson = () => findCard(currentDocument(), "L0003")!.dataset;
const question = () => document.getElementById("zkAppModalConfirmText")!.textContent;
const isAsked = () => document.getElementById("zkAppModalConfirmBackdrop")?.checkVisibility() ?? false;

test("Delete asks and takes away the selected person with all that names him; one undo brings it back", async () => {
  const before = currentDocument();
  selectCard("L0002");
  await userEvent.keyboard("{Delete}");
  await eventually(() => expect(isAsked()).toBe(true));
  expect(question()).toBe("選択されている人物カードを削除します。");
  await userEvent.keyboard("{Enter}");
  await eventually(() => expect(persons()).toEqual(["L0001", "L0003", "L0004"]));
  // L0003 was 孫 only through L0002. Without that link his relation falls back to 人物, and so does
  // the displayed one, whose mode is "auto".
  expect([grandson().relation, grandson().displayRelation, grandson().parents]).toEqual(["人物", "人物", "[]"]);
  // The same object, not an equal one: a card that names nobody deleted is passed on untouched.
  expect(findCard(currentDocument(), "L0004")).toBe(findCard(before, "L0004"));
  expect([selection().focus, undoStepCount()]).toEqual(["", 1]);
  // The two references are L0002 among the children of L0001 and among the parents of L0003. What
  // the card of L0002 itself says is not counted, since it names only persons who stay.
  expect(deletedReferenceCleanupStatus()).toMatchObject({
    mode: "card-delete-cleanup",
    deletedPersonIds: ["L0002"],
    removedReferenceCount: 2,
    removedByField: { children: 1, parents: 1 },
  });
  performUndo();
  expect(currentDocument()).toBe(before);
});

test("a group, even of one card, cannot be brought back, and the question says so", async () => {
  // The added person, L0005, gives the undo button something to undo. Only then does the disabled
  // button at the end show that the history was emptied.
  await userEvent.click(byId("addCardFromList"));
  await userEvent.click(byId("closeModal"));
  expect(byId("undoBtn", HTMLButtonElement).disabled).toBe(false);
  setGroupedCards(["L0003"]);
  await userEvent.keyboard("{Delete}");
  await eventually(() => expect(isAsked()).toBe(true));
  expect(question()).toBe("範囲選択した人物カードを削除します。\nこの操作は元に戻せません\nよろしいですか？");
  await userEvent.keyboard("{Enter}");
  await eventually(() => expect(persons()).toEqual(["L0001", "L0002", "L0004", "L0005"]));
  expect(byId("undoBtn", HTMLButtonElement).disabled).toBe(true);
});

test("a refused question changes nothing; while it is open there is no second one", async () => {
  const before = currentDocument();
  // Not awaited: the call runs up to its open question before the next line starts. L0099 has no
  // card and is left out, but the two others still make a group.
  const first = deletePersonCardsFromCanvas(["L0002", "L0003", "L0099"]);
  expect(await deletePersonCardsFromCanvas(["L0001"])).toBe(false);
  await eventually(() => expect(isAsked()).toBe(true));
  await userEvent.keyboard("{Delete}{Escape}");
  expect([await first, isAsked(), currentDocument() === before]).toEqual([false, false, true]);
  expect(await deletePersonCardsFromCanvas(["L0099"], { skipConfirm: true })).toBe(false);
  expect(await deletePersonCardsFromCanvas(["L0002", "L0001"], { skipConfirm: true })).toBe(true);
  // Two persons count as a group even without `rangeDelete`, so no undo step is left.
  expect([persons(), undoStepCount()]).toEqual([["L0003", "L0004"], 0]);
});

test("Delete does nothing in a field, or when nobody is selected", async () => {
  await userEvent.click(byId("cardSearchInput"));
  await userEvent.keyboard("{Delete}");
  // Otherwise the field would keep the focus and stop the second key press too, and the empty
  // selection would not be tested.
  byId("cardSearchInput").blur();
  selectCard("");
  await userEvent.keyboard("{Delete}");
  expect([isAsked(), persons().length]).toEqual([false, 4]);
});

test("a project that is read names nobody who is not in it", () => {
  // L0099 has no card in the project below, so reading it must drop that entry and keep the one
  // for L0002.
  const children = '[{"ledgerId":"L0002","name":"一郎"},{"ledgerId":"L0099","name":"消えた人"}]';
  restoreAppState({
    cards: [{ dataset: { ledgerId: "L0001", children } }, { dataset: { ledgerId: "L0002", name: "一郎" } }],
  });
  expect(findCard(currentDocument(), "L0001")!.dataset.children).toBe('[{"ledgerId":"L0002","name":"一郎"}]');
  expect(deletedReferenceCleanupStatus()).toMatchObject({
    mode: "load-orphan-cleanup",
    removedByField: { children: 1 },
  });
});

test("a clean-up from outside takes no undo step", () => {
  // L0002 keeps his card here. The two updated cards are those of L0001 and L0003, which named
  // him.
  expect(cleanUpReferences({ deletedIds: ["L0002"] })).toMatchObject({ updatedCardCount: 2, writeBack: true });
  expect([grandson().parents, undoStepCount()]).toEqual(["[]", 0]);
});
