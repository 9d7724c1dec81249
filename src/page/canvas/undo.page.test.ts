/*
 * Tests the undo key with real key presses on a small page of its own, where the focus decides who
 * gets the key. Each test starts with a document that is exactly one step away from startDocument,
 * so getting that object back means that the undo happened.
 */
import { afterEach, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { openDialog } from "../base/dialogs";
import { startDocument } from "../document/start";
import { changeDocument, clearUndo, currentDocument, performUndo, replaceDocument } from "../document/store";
import { handleUndoKey } from "./undo";

beforeEach(() => {
  // mainCanvas has to be there because undo first reads its mode.
  document.body.innerHTML = `
    <input id="text"><textarea id="long"></textarea><p id="editable" contenteditable="true">a</p>
    <select id="list"><option>a</option></select><button id="button">b</button>
    <div id="dialog"><button>c</button></div><div id="mainCanvas"></div>`;
  document.addEventListener("keydown", handleUndoKey);
  replaceDocument(startDocument);
  clearUndo();
  changeDocument((project) => ({ ...project, kosekiInfoMemos: { a: "b" } }));
});

afterEach(() => {
  // The listener sits on the document and survives the new body. Left in place, it could act in
  // the next test.
  document.removeEventListener("keydown", handleUndoKey);
  document.body.replaceChildren();
});

test.each([
  ["button", "{Control>}z{/Control}", true],
  ["button", "{Meta>}z{/Meta}", true],
  ["list", "{Control>}z{/Control}", true],
  ["text", "{Control>}z{/Control}", false],
  ["long", "{Control>}z{/Control}", false],
  ["editable", "{Control>}z{/Control}", false],
  ["button", "{Control>}{Shift>}Z{/Shift}{/Control}", false],
  ["button", "z", false],
])("focus in %s, %s: undone %s", async (id, keys, isUndone) => {
  document.getElementById(id)?.focus();
  await userEvent.keyboard(keys);
  // Compared by identity: an undo brings back the former object itself, not a copy.
  expect(currentDocument() === startDocument).toBe(isUndone);
});

// The same call does nothing while the dialog is open and works once it is closed.
test("nothing is undone beneath an open dialog", () => {
  const dialog = openDialog(document.getElementById("dialog")!);
  performUndo();
  expect(currentDocument()).not.toBe(startDocument);
  dialog.close();
  performUndo();
  expect(currentDocument()).toBe(startDocument);
});
