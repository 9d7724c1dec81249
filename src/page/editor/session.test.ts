/*
 * Drives the editor session against the real document store: inputs go into the draft, a save
 * moves them into the document, and undo, selection and listeners are watched from outside.
 * Session and store are shared by all tests, so each starts by putting the chart back, clearing
 * undo and opening 夫 again.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { removeCards } from "../document/cards";
import { selectCard, selection } from "../document/selection";
import {
  changeDocument,
  clearUndo,
  currentDocument,
  endUndoStep,
  performUndo,
  replaceDocument,
  undoStepCount,
} from "../document/store";
import { familyDocument } from "../persons/testing/family";
import { addRow } from "./draft-changes";
import { personIn } from "./save/linked-cards";
import {
  changeDraft,
  currentDraft,
  editedPerson,
  followEditedPerson,
  hasUnsavedInput,
  hideEditorModal,
  onEditorChange,
  openEditor,
  saveEditor,
  typeDisplayRelation,
} from "./session";
import { fields, type Input, row } from "./testing/save";

const chart = familyDocument({ 夫: { sex: "男" }, 妻: { sex: "女" }, 友人: {} });

followEditedPerson();

beforeEach(() => {
  replaceDocument(chart);
  clearUndo();
  openEditor("夫");
});

/**
 * Applies the inputs one after another, each to the draft that the last one left and to the
 * document as it then is.
 */
const type = (...inputs: readonly Input[]) => {
  for (const input of inputs) changeDraft((draft) => input(draft, currentDocument()));
};
const data = (id: string) => personIn(currentDocument(), id).data;

test("the editor keeps its person, whoever is selected, until another one is opened", () => {
  // Opening a person also selects him; selecting another one afterwards does not move the editor.
  expect(selection().focus).toBe("夫");
  type(fields({ memo: "新" }));
  selectCard("妻");
  expect(editedPerson()).toMatchObject({ id: "夫", card: { dataset: { memo: "新" } } });
  saveEditor();
  expect([data("夫").memo, data("妻").memo]).toEqual(["新", undefined]);
  openEditor("妻");
  expect(editedPerson()?.id).toBe("妻");
});

test("a save is one undo step for all cards; one that changes nothing or is refused is none", () => {
  saveEditor();
  // Counted after a first save, so that whatever that one stores for an untouched person is not
  // taken for a step of the second.
  const steps = undoStepCount();
  saveEditor();
  // Nobody can be his own spouse, so this save is refused.
  type(row("spouseEntries", "夫"));
  expect(saveEditor()).toMatchObject({ ok: false });
  expect(undoStepCount()).toBe(steps);
  // Opening again drops the refused row, which would otherwise block the next save as well.
  openEditor("夫");
  type(row("spouseEntries", "妻"), row("children", "友人", { status: "嫡出子" }));
  saveEditor();
  expect(undoStepCount()).toBe(steps + 1);
  performUndo();
  expect(["夫", "妻", "友人"].map((id) => personIn(currentDocument(), id).spouseEntries.length)).toEqual([0, 0, 0]);
});

test("only 続柄表記 is stored without a save, as one undo step for as long as it is typed", () => {
  type(fields({ memo: "捨てる" }));
  for (const text of ["長", "長兄"]) typeDisplayRelation(text);
  // Closes the step that the typing kept open; both texts together must count as one.
  endUndoStep();
  expect(undoStepCount()).toBe(1);
  hideEditorModal();
  expect(data("夫")).toMatchObject({ displayRelation: "長兄", displayRelationMode: "manual" });
  // The memo was typed but not saved, so closing the editor loses it while 続柄表記 stays.
  expect(data("夫").memo).toBeUndefined();
  openEditor("夫");
  saveEditor();
  expect(data("夫")).toMatchObject({ relation: "人物", displayRelation: "長兄" });
  typeDisplayRelation("");
  saveEditor();
  // Emptied and saved, the field falls back to the relation word, here 人物.
  expect(currentDraft()?.fields.displayRelation).toBe("人物");
});

test("input is unsaved until it is saved or taken back; a blank row and 続柄表記 are none", () => {
  // Inputs add up from call to call, because the draft is not opened anew in between.
  const isUnsavedAfter = (...inputs: readonly Input[]) => {
    type(...inputs);
    return hasUnsavedInput();
  };
  typeDisplayRelation("長男");
  expect(isUnsavedAfter((draft) => addRow(draft, "children"))).toBe(false);
  expect(isUnsavedAfter(fields({ memo: "新" }))).toBe(true);
  // The card had no memo, so an empty one equals what was opened.
  expect(isUnsavedAfter(fields({ memo: "" }))).toBe(false);
  expect(isUnsavedAfter(fields({ death: "昭和50年2月30日" }), row("spouseEntries", "妻"))).toBe(true);
  saveEditor();
  // Holds although the death date typed above is a day that does not exist.
  expect(hasUnsavedInput()).toBe(false);
  type(row("spouseEntries", "夫"));
  saveEditor();
  // A refused save leaves the input unsaved; closing the editor then gives it up.
  expect(hasUnsavedInput()).toBe(true);
  hideEditorModal();
  expect(hasUnsavedInput()).toBe(false);
});

test("others hear when it opens, takes input, saves and closes; it closes when its person or the chart goes", () => {
  const hear = vi.fn();
  const stop = onEditorChange(hear);
  // 夫 is still open from the setup, yet going over to 妻 is heard as "open" alone, without a
  // "close" before it.
  openEditor("妻");
  type(fields({ memo: "x" }));
  saveEditor();
  changeDocument((document) => removeCards(document, new Set(["妻"])));
  openEditor("夫");
  // The chart put in holds 夫 too, but replacing the document closes the editor all the same.
  replaceDocument(chart);
  stop();
  expect(hear.mock.calls.flat()).toEqual(["open", "input", "save", "close", "open", "close"]);
  expect(editedPerson()).toBeUndefined();
});
