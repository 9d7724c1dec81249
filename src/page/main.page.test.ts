/*
 * Runs the whole page in a real browser and checks what shows only when its parts work together:
 * keys, selection, undo, published names, the look of cards and the top bar. The page is started
 * once and shared, so each test gets its own clean state by loading the start document, emptying
 * the undo history and adding a second person. The tests act through real key presses and clicks
 * or change the document directly. They then read the result from the document, the selection or
 * the computed styles.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { page, userEvent } from "vitest/browser";
import { closeAllDialogs, openDialog } from "./base/dialogs";
import { byId, element } from "./base/elements";
import { addCards, findCard, updateCards } from "./document/cards";
import { selection } from "./document/selection";
import { startDocument } from "./document/start";
import { changeDocument, clearUndo, currentDocument, replaceDocument } from "./document/store";
import { tables } from "./public-names";
import { startPage } from "./testing/start-page";

/**
 * A bare backdrop of the test's own, so the test of the keys does not depend on what a real dialog
 * does with them.
 */
const dialog = element("div", { class: "modal-backdrop" }, element("div", { class: "modal" }));

beforeAll(async () => {
  await startPage();
  document.body.append(dialog);
});

beforeEach(() => {
  // The history is emptied after the document is replaced, and the second person is added without
  // an undo step. Otherwise the undo button would not start disabled, as a test below expects.
  replaceDocument(startDocument);
  clearUndo();
  const [blank] = startDocument.cards;
  const second = { ...blank!, stateId: "cardstate-0002", dataset: { ledgerId: "L0002", name: "花子" } };
  changeDocument((document) => addCards(document, [second]), { undo: false });
  // A field that still has the focus from the test before would receive the keys that are meant
  // for the page.
  (document.activeElement as HTMLElement).blur();
});

/**
 * With this option an element that is hidden by `visibility` counts as not shown, which the plain
 * call would overlook.
 */
const guidesShown = () => byId("pageCenterGuideLayer").checkVisibility({ visibilityProperty: true });
const nameOf = (personId: string) => findCard(currentDocument(), personId)?.dataset.name;
/**
 * Changes with the same `joins` text can merge into one undo step. Without it, a rename is a step
 * of its own.
 */
const rename = (name: string, joins?: string) =>
  changeDocument((document) => updateCards(document, [{ personId: "L0002", dataset: { name } }]), { joins });

test("B and N show the centre guide while held, Q and W select every person, Escape none", async () => {
  await userEvent.keyboard("{b>}{n>}");
  expect(guidesShown()).toBe(true);
  await userEvent.keyboard("{/n}{/b}");
  expect(guidesShown()).toBe(false);

  await userEvent.keyboard("{q>}{w>}{/w}{/q}");
  expect(selection()).toMatchObject({ focus: "L0001", cards: ["L0001", "L0002"] });
  // In a focused field Escape must leave the selection alone. The same key clears it once the
  // field has lost the focus.
  await userEvent.click(byId("cardSearchInput"));
  await userEvent.keyboard("{Escape}");
  expect(selection().cards).toHaveLength(2);
  byId("cardSearchInput").blur();
  await userEvent.keyboard("{Escape}");
  expect(selection()).toMatchObject({ focus: "", cards: [] });
});

test("beneath an open dialog the keys change nothing", async () => {
  // Gives Ctrl+Z something to undo, so that a key which got past the dialog would show in the
  // name.
  rename("変更後");
  openDialog(dialog);
  await userEvent.keyboard("{Control>}z{/Control}{Delete}{q>}{w>}{/w}{/q}{b>}{n>}");
  expect([nameOf("L0002"), selection().cards, guidesShown()]).toEqual(["変更後", [], false]);
  expect(document.querySelectorAll(".modal-backdrop.open")).toHaveLength(1);
  // B and N are released while the dialog is still open, so no held key is left over when it
  // closes.
  await userEvent.keyboard("{/n}{/b}");
  closeAllDialogs();
  // The same shortcut works as soon as the dialog is gone, which shows that it was the dialog that
  // held it back.
  await userEvent.keyboard("{Control>}z{/Control}");
  expect(nameOf("L0002")).toBe("花子");
});

test("the undo button is enabled while there is something to undo; typing is one step until the focus moves", async () => {
  const button = byId("undoBtn", HTMLButtonElement);
  expect(button.disabled).toBe(true);
  byId("cardSearchInput").focus();
  rename("花", "name");
  rename("花江", "name");
  byId("showGridInput").focus();
  // Lets the event loop turn once after the focus has moved, before the next change with the same
  // `joins` text.
  await new Promise((resolve) => setTimeout(resolve));
  rename("花代", "name");
  // The first undo leads from 花代 to 花江, the second straight to 花子. 花 never comes back, because it
  // was joined with 花江.
  await userEvent.click(button);
  expect(nameOf("L0002")).toBe("花江");
  await userEvent.click(button);
  expect([nameOf("L0002"), button.disabled]).toEqual(["花子", true]);
});

test("no public name stands in two tables", () => {
  const names = tables.flatMap((table) => Object.keys(table));
  // Only a repeated name has an earlier first place: in a, b, a the last one stands at 2 but is
  // first found at 0.
  expect(names.filter((name, place) => names.indexOf(name) < place)).toEqual([]);
  expect(names.filter((name) => !(name in window))).toEqual([]);
});

test("card size and font follow the project", () => {
  const card = () => getComputedStyle(byId("mainCanvas").querySelector("[data-ledger-id=L0002]")!);
  // The cards lose their own width, so the width that is measured has to come from elsewhere. 12
  // pt are 16 px.
  changeDocument((document) => ({
    ...document,
    cards: document.cards.map((each) => ({ ...each, style: { ...each.style, width: "" } })),
    display: { ...document.display, personCardWidth: "300px", personCardHeight: "99px", personCardFontSizePt: 12 },
  }));
  expect([card().width, card().minHeight, card().fontSize]).toEqual(["300px", "99px", "16px"]);
  // Only the display settings go back. The cards still have no width of their own, so 210px is not
  // read from them.
  replaceDocument({ ...currentDocument(), display: startDocument.display });
  expect([card().width, card().minHeight, card().fontSize]).toEqual(["210px", "82px", "14px"]);
});

test("the whole top bar is visible in the smallest window", async () => {
  // The bar has to fit even with this control, which takes up room in it.
  byId("projectFolderControl").hidden = false;
  await page.viewport(900, 600);
  const isOutside = ({ left, right, bottom }: DOMRect) => left < 0 || right > 900 || bottom > 120;
  // An element that is not displayed has a rectangle of zeros and so counts as inside.
  const outside = [...document.querySelectorAll(".topbar *")].filter((each) => isOutside(each.getBoundingClientRect()));
  expect(outside).toEqual([]);
  await page.viewport(1400, 900);
});
