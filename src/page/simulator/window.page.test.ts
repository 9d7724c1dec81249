/*
 * Drives the simulator window in a real browser page, through clicks, keys and pointer events, and
 * reads the outcome from the page. The program is started once and shared by the tests, so before
 * each one the document is replaced by the same family and the window is opened. Tests that open a
 * dialog or a floating window close it again, because it would otherwise lie over the page of the
 * next test.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { closeAllDialogs, isDialogOpen } from "../base/dialogs";
import { byId } from "../base/elements";
import { hideSuccessionFloatWindow, showSuccessionFloatWindow } from "../canvas/person-list/succession-windows";
import { selection } from "../document/selection";
import { currentDocument, replaceDocument } from "../document/store";
import { familyDocument } from "../persons/testing/family";
import { startPage } from "../testing/start-page";
import { simulatorNames } from "./public-names";

const { inheritanceSimulator } = simulatorNames;
/**
 * Parsed as markup, this name would end an option and create an image; handled as text, it appears
 * unchanged in the lists.
 */
const NAME = "</option><img src=x onerror=alert(1)>";

beforeAll(startPage);
beforeEach(() => {
  // The dates decide the later results: the wife dies a year after the decedent, so her share
  // passes on in a further succession, while the daughter dies before him and is represented by
  // her child.
  replaceDocument(
    familyDocument({
      故: { decedent: true, death: "令和2年1月1日", spouse: "妻", children: ["娘", "子"] },
      妻: { death: "令和3年1月1日" },
      娘: { name: NAME, death: "平成27年1月1日", children: ["孫"] },
    }),
  );
  byId("sim-base-calc").click();
  inheritanceSimulator.open();
});

/**
 * The row is looked up anew at each call, so a redrawn table does no harm. Despite the `!`, the
 * result is null for a row that is gone, and the test of deletion relies on that.
 */
const line = (id: string) => document.querySelector<HTMLTableRowElement>(`#sim-body [data-row-id="${id}"]`)!;
const control = (id: string, name: string) => line(id).querySelector<HTMLInputElement>(`.row-${name}`)!;
const choose = (id: string, name: string, value: string) => userEvent.selectOptions(control(id, name), value);
const textIn = (id: string) => document.getElementById(id)!.textContent;

test("a family is set, calculated and changed line by line; the control that was changed keeps the focus", async () => {
  byId("sim-toggle-columns").click();
  document.querySelectorAll<HTMLElement>("#sim-column-panel button")[1]!.click();
  // Four people give four rows, and 17 cells in each mean that the indexes 15 and 16, read below
  // for the result and the share, exist.
  expect([...document.querySelectorAll<HTMLTableRowElement>("#sim-body tr")].map((row) => row.cells.length)).toEqual(
    Array(4).fill(17),
  );

  for (const [id, relation] of [
    ["妻", "spouse"],
    ["娘", "child"],
    ["子", "child"],
    ["孫", "grandchild"],
  ] as const) {
    await choose(id, "relation", relation);
    // The daughter is given no right, as she died before the decedent; her line is expected to end
    // in × without a share.
    if (id !== "娘") await choose(id, "right", "legal-heir");
  }
  await choose("孫", "subject", "娘");
  // Both children can be represented, so both are offered beside the choice of none, and the
  // daughter's odd name must come out letter for letter.
  const offered = [...control("孫", "subject").querySelectorAll("option")].map((option) => option.text);
  expect(offered).toEqual(["代襲なし", `${NAME}（子）を代襲`, "子（子）を代襲"]);
  byId("sim-config-calc").click();
  const results = () =>
    ["妻", "娘", "子", "孫"].map((id) => `${line(id).cells[15]!.textContent}${line(id).cells[16]!.textContent}`);
  // The wife takes 1/2 and the two children's lines divide the other half: 1/2 ÷ 2 = 1/4 for the
  // son, and 1/4 for the grandchild in the daughter's place.
  expect(results()).toEqual(["〇1/2", "×", "〇1/4", "〇1/4"]);
  expect(textIn("sim-calc-state")).toBe("要確認（数次相続あり）");
  const view = document.querySelector(".sim-scroll")!.getBoundingClientRect();
  // Cell 2 holds the name and cell 16 the share; both must lie within the width of the scroll box
  // even with all 17 columns present.
  for (const cell of [line("子").cells[2]!, line("子").cells[16]!]) {
    const { left, right } = cell.getBoundingClientRect();
    expect(left >= view.left && right <= view.right).toBe(true);
  }

  const right = control("子", "right");
  right.focus();
  await choose("子", "right", "");
  // Taking one right away empties the results of all four lines, not just the changed one, since
  // the shares depend on each other.
  expect([document.activeElement, results().join("")]).toEqual([right, ""]);
  expect(document.querySelector("#inheritance-sim-root img")).toBeNull();
});

test("an added person is named in place, while the lists of others follow", async () => {
  byId("sim-add-row").click();
  await userEvent.click(byId("sim-confirm-add"));
  // The confirming button had the focus and vanishes with its box, so the focus is expected on the
  // window itself.
  expect(document.activeElement).toBe(byId("sim-window"));
  await choose("孫", "relation", "grandchild");
  const name = control("A1", "name");
  await userEvent.type(name, "三郎");
  // Had the row been rebuilt during typing, the field would have lost the focus and with it the
  // remaining characters.
  expect([control("A1", "name"), document.activeElement]).toEqual([name, name]);
  expect(control("孫", "subject").textContent).toContain("三郎を代襲");
  await userEvent.click(control("A1", "move-up"));
  expect(document.activeElement).toBe(control("A1", "move-up"));
  control("A1", "delete").click();
  expect(line("A1")).toBeNull();

  byId("sim-add-row").click();
  byId("sim-confirm-add").click();
  inheritanceSimulator.loadZelkora([{ id: "A1", name: "甲" }]);
  // The text of a cell leaves out the value of an input, so finding 甲 here means that the row
  // shows the loaded person's fixed name, not the name field of an added person.
  expect(line("A1").cells[2]!.textContent).toBe("甲");
});

test("the shortcut works once a press from anywhere; other keys stay in the window, and the chart hears none", async () => {
  const isOpen = () => inheritanceSimulator.isOpen();
  // The event starts at the body, outside the window, and carries Ctrl+Alt+S unless `fields`
  // replaces a part of it.
  const press = (fields: KeyboardEventInit) =>
    document.body.dispatchEvent(
      new KeyboardEvent("keydown", { bubbles: true, ctrlKey: true, altKey: true, code: "KeyS", key: "s", ...fields }),
    );
  press({});
  // The first press closed the window; if the repeat of a held key counted, it would be open
  // again.
  press({ repeat: true });
  expect(isOpen()).toBe(false);
  // Neither an additional Shift nor a key pressed during text composition may count as the
  // shortcut.
  press({ shiftKey: true });
  press({ isComposing: true });
  expect(isOpen()).toBe(false);
  press({});
  await eventually(() => expect(document.activeElement).toBe(byId("sim-window")));

  const before = currentDocument();
  byId("sim-search").focus();
  // Delete and Ctrl+Z are the keys to watch: the document and the selected person are compared
  // afterwards, and Escape must leave the window open.
  await userEvent.keyboard("孫{Escape}{Delete}{Control>}z{/Control}");
  byId("sim-usage").focus();
  await userEvent.keyboard("{Escape}");
  expect([currentDocument(), selection().focus, isOpen()]).toEqual([before, "故", true]);
});

test("a line whose person becomes その他 stays until the focus leaves it", async () => {
  // Opening moves the focus to the window with a delay, which could otherwise take it from the
  // list chosen next.
  await eventually(() => expect(document.activeElement).toBe(byId("sim-window")));
  const relation = control("子", "relation");
  relation.focus();
  await userEvent.keyboard("{ArrowUp}");
  expect([relation.value, line("子").hidden]).toEqual(["common-law-spouse", false]);
  // Going to another control of the same row does not count as leaving it, so the row must still
  // be there to be clicked.
  await userEvent.click(control("子", "move-up"));
  expect(document.activeElement).toBe(control("子", "move-up"));
  byId("sim-search").focus();
  expect(line("子").hidden).toBe(true);
});

test("a search shows everybody whom it finds and says how many", async () => {
  const shown = () =>
    [...document.querySelectorAll<HTMLElement>("#sim-body tr:not([hidden])")].map((row) => row.dataset.rowId);
  await choose("妻", "relation", "other");
  expect(shown()).toEqual(["娘", "子", "孫"]);
  await userEvent.fill(byId("sim-search"), "妻");
  // The wife's line was hidden by her relation, yet the search brings it back, and the total of 4
  // includes her.
  expect([shown(), textIn("sim-search-count")]).toEqual([["妻"], "該当 1 / 全 4 件（計算は全員が対象）"]);
  expect(control("妻", "move-up").disabled).toBe(true);
  byId("sim-search-clear").click();
  expect(shown()).toHaveLength(3);
});

test("another program can ask for the chart", () => {
  const ask = () => {
    // Listeners run before `dispatchEvent` returns and receive this very object, so the answer can
    // be read from it at once.
    const detail = { handled: false, error: "", result: null as { loaded: number } | null };
    const type = "zelkora:inheritance-simulator-request-load";
    byId("inheritance-sim-root").dispatchEvent(new CustomEvent(type, { bubbles: true, detail }));
    return detail;
  };
  expect(ask()).toMatchObject({ handled: true, error: "", result: { loaded: 4 } });
  // This family has no decedent: the request still counts as handled, but it brings an error text
  // instead of a result.
  replaceDocument(familyDocument({ 子: {} }));
  expect(ask()).toMatchObject({ handled: true, error: expect.stringContaining("被相続人を設定"), result: null });
});

test("the window changes its height by its lower bar and folds to its title", async () => {
  const box = byId("sim-window");
  const drag = (dy: number) => {
    // The edge is measured at each drag, so the second one starts from where the first left the
    // bar.
    const { left, bottom } = box.getBoundingClientRect();
    const point = (type: string, y: number, buttons = 1) =>
      byId("sim-height-resize").dispatchEvent(
        new PointerEvent(type, { bubbles: true, pointerId: 1, buttons, clientX: left + 50, clientY: y }),
      );
    point("pointerdown", bottom - 20);
    point("pointermove", bottom - 20 + dy);
    point("pointerup", bottom - 20 + dy, 0);
    return box.getBoundingClientRect();
  };
  const { top } = box.getBoundingClientRect();
  // Dragging far beyond both limits shows where they lie: 72 pixels of height at the least, and a
  // lower edge 8 pixels above that of the viewport at the most.
  expect(drag(-2000)).toMatchObject({ top, height: 72 });
  await eventually(() => expect(byId("sim-config-calc").checkVisibility()).toBe(false));
  expect(drag(2000).bottom).toBe(innerHeight - 8);
  await eventually(() => expect(byId("sim-config-calc").checkVisibility()).toBe(true));
});

test.each([
  "#saveFileBtn",
  "#exportWordBtn",
  "#openCardWidthModal",
  "#openPaperSettings",
  '[data-action="add-sticky"]',
])("what %s asks is seen over the window", async (button) => {
  document.querySelector<HTMLElement>(button)!.click();
  await eventually(() => expect(isDialogOpen()).toBe(true));
  const { x, y, width, height } = byId("sim-window").getBoundingClientRect();
  // The topmost element at the middle of the window must belong to the open dialog's backdrop.
  expect(document.elementFromPoint(x + width / 2, y + height / 2)?.closest(".modal-backdrop.open")).not.toBeNull();
  closeAllDialogs();
});

test("what an earlier calculation told lies beneath the window", () => {
  showSuccessionFloatWindow("候補を表示しています。".repeat(20));
  const { x, bottom } = document.querySelector(".succession-float-win")!.getBoundingClientRect();
  // The point lies inside the lower left corner of the floating window, so meeting the simulator
  // there shows that the two overlap and which one is in front.
  expect(document.elementFromPoint(x + 20, bottom - 20)?.closest("#sim-window")).not.toBeNull();
  hideSuccessionFloatWindow();
});
