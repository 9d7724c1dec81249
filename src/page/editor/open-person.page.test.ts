/*
 * Opens persons by ID in a real page and checks that the editor ends up on top with the right
 * person edited and selected, or that the user is told when there is no card. The page is started
 * once for all tests, so the dialogs are closed after each of them.
 */
import { afterEach, beforeAll, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { createWindow } from "../base/dialog-parts";
import { closeAllDialogs, isDialogOpen, openDialog } from "../base/dialogs";
import { byId } from "../base/elements";
import { selection } from "../document/selection";
import { openChart, startPage } from "../testing/start-page";
import { openCardEditorFromLedgerId } from "./open-person";
import { editedPerson, openEditor } from "./session";

beforeAll(startPage);
afterEach(closeAllDialogs);

test("the editor opens above every dialog, also when it was open beneath", async () => {
  openChart({ L0001: [0, 0], L0002: [300, 0] });
  openEditor("L0001");
  const ledger = createWindow("ledger", "台帳", { body: [] });
  // Opened after the editor, the ledger lies above it, which is the situation that needs the
  // editor to be raised.
  openDialog(ledger.backdrop, { level: 80 });
  // The spaces around the ID are trimmed before the card is looked up.
  expect(openCardEditorFromLedgerId(" L0002 ")).toBe(true);
  expect([editedPerson()?.id, selection().focus]).toEqual(["L0002", "L0002"]);
  expect(byId("editorModal").contains(document.elementFromPoint(700, 450))).toBe(true);
});

test("who has no card is not opened, and the user is told", async () => {
  openChart({ L0001: [0, 0] });
  // A blank ID is refused silently, without an alert.
  expect([openCardEditorFromLedgerId(" "), isDialogOpen()]).toEqual([false, false]);
  expect(openCardEditorFromLedgerId("L0009")).toBe(false);
  // The function returns without waiting for its alert, so the text has to be awaited.
  await eventually(() =>
    expect(byId("zkAppModalAlertText").textContent).toBe("対応する人物カードが見つかりませんでした。"),
  );
  await userEvent.keyboard("{Escape}");
  expect(editedPerson()).toBeUndefined();
});
