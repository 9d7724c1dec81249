/*
 * Drives the palette and its dialogs in a browser page and checks what lands in the document, the
 * selection and the undo steps. The page is started once; before each test the start document is
 * put back and the undo steps are cleared. Objects come from `add`, and their arrival is awaited
 * with `eventually`, since they are created only after the dialog's promise has resolved. A test
 * that would leave a dialog open closes it with Escape, because the next one uses the same page.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../testing/eventually";
import { byId, textsIn } from "../base/elements";
import { PITCH_X } from "../base/paper-geometry";
import { withDisplay } from "../canvas/card-style";
import { selection } from "../document/selection";
import { startDocument } from "../document/start";
import {
  changeDocument,
  clearUndo,
  currentDocument,
  performUndo,
  replaceDocument,
  undoStepCount,
} from "../document/store";
import { startPage } from "../testing/start-page";
import { paletteButton } from "./palette/markup";

beforeAll(startPage);

beforeEach(() => {
  replaceDocument(startDocument);
  clearUndo();
});

const items = () => currentDocument().annotations?.items ?? [];
const isOpen = (id: string) => byId(id).classList.contains("open");
const setFont = (personCardFontSizePt: number) =>
  changeDocument((project) => withDisplay(project, { personCardFontSizePt }), { undo: false });

/** Presses a button of the palette and answers its dialog with these keys. */
async function add(action: string, keys: string): Promise<void> {
  // The dialog must be open and its first field focused when the click returns, as the keys go to
  // whatever has the focus.
  paletteButton(action).click();
  await userEvent.keyboard(keys);
}

const line = { type: "line", x: 220, rotation: 0, whiteBackground: false };

// What is typed replaces the first field, whose content is selected. So 3 is raised to the least
// length, 8; Delete empties the field and gives the usual 140; 5000 is kept, and as that line is
// wider than the page, it goes to the left edge, x 0 instead of 220. A line takes Enter with any
// modifier, a text of several lines needs Ctrl.
test.each([
  ["add-title", "{Enter}", { type: "title", x: 220, y: 24, w: 244, h: 42, fontSize: 10.5, usePaperFontSize: true }],
  ["add-text", "{Control>}{Enter}{/Control}", { type: "text", x: 220, y: 84, stampType: "none" }],
  ["add-okugaki", "{Control>}{Enter}{/Control}", { type: "okugaki", x: 220, y: 124 }],
  ["add-sticky", "{Control>}{Enter}{/Control}", { type: "sticky", x: 220, y: 144, text: "要確認", fontSize: 12 }],
  ["add-spouse", "{Enter}", { ...line, lineType: "spouse", y: 220, w: 18, h: 110 }],
  ["add-parent-child", "3{Enter}", { ...line, lineType: "parent-child", y: 350, w: 8, h: 28 }],
  ["add-adoption", "5000{Shift>}{Enter}{/Shift}", { ...line, lineType: "adoption", x: 0, y: 500, w: 5000, h: 28 }],
  ["add-wave", "{Delete}{Enter}", { ...line, lineType: "wave", y: 640, w: 140, h: 28 }],
])("%s adds an object, selected alone, as one undo step", async (action, keys, expected) => {
  await add(action, keys);
  await eventually(() => expect(items()).toHaveLength(1));
  expect(items()[0]).toMatchObject(expected);
  expect([selection().focus, selection().annotations, undoStepCount()]).toEqual(["", ["ann-1"], 1]);
});

test.each([0.3, 1, 4])("at the foot of the last sheet a new object is seen: zoom %s", async (zoomScale) => {
  replaceDocument({ ...startDocument, paper: { ...startDocument.paper, cols: 2, rows: 2 } });
  changeDocument((project) => withDisplay(project, { zoomScale }), { undo: false });
  const viewport = byId("canvasViewport");
  // Far beyond the end, so the browser stops at the last sheet. Instant, because the place of a
  // new object depends on what is seen at that moment.
  viewport.scrollTo({ left: 1e5, top: 1e5, behavior: "instant" });
  const view = viewport.getBoundingClientRect();
  for (const action of ["title", "text", "okugaki", "sticky", "spouse", "parent-child", "adoption", "wave"]) {
    // Ctrl+Enter is an OK in each of these dialogs: a title refuses only Shift, a line refuses
    // nothing.
    await add(`add-${action}`, "{Control>}{Enter}{/Control}");
    await eventually(() => {
      const shown = document.querySelector(".annotation-item.selected")!.getBoundingClientRect();
      expect([action, shown.top >= view.top, shown.left < view.right]).toEqual([action, true, true]);
      expect([action, shown.top < view.bottom]).toEqual([action, true]);
    });
  }
  // Where little is seen, several kinds end at the foot. `inView` then moves a new one up in steps
  // of 18 px while its place is taken.
  expect(new Set(items().map(({ x, y }) => `${x}, ${y}`)).size).toBe(8);
});

test("a new title stands on the page that is seen, not across the gap before it", async () => {
  replaceDocument({ ...startDocument, paper: { ...startDocument.paper, cols: 2 } });
  byId("canvasViewport").scrollTo({ left: 1e5, behavior: "instant" });
  await add("add-title", "{Enter}");
  await eventually(() => expect(items()).toMatchObject([{ x: PITCH_X + 220 }]));
});

test("in a new 奥書き the name stands below the address, on three lines", async () => {
  await add("add-okugaki", "{Control>}{Enter}{/Control}");
  await eventually(() => expect(items()).toHaveLength(1));
  const text = textsIn(document.querySelector(".annotation-okugaki")!)[0]!;
  const range = document.createRange();
  range.selectNodeContents(text);
  // One rounded top for each line; a fourth would mean that a line was wrapped.
  expect(new Set([...range.getClientRects()].map(({ top }) => Math.round(top))).size).toBe(3);
  const leftOf = (part: string) => {
    // Only the start moves. The end stays behind the last character, so the first rectangle begins
    // at the part that is looked for.
    range.setStart(text, text.data.indexOf(part));
    return range.getClientRects()[0]!.left;
  };
  expect(leftOf("氏名")).toBeCloseTo(leftOf("住所"));
  expect(leftOf("〇〇　")).toBeCloseTo(leftOf("〇県"));
});

test("a title at the size of the paper follows it; any other size is fixed, and gets its place in the list", async () => {
  setFont(13);
  // A wide blank is typed over the proposed text; trimmed it is empty, and the usual text comes
  // back.
  await add("add-title", "　{Enter}");
  await eventually(() => expect(items()).toHaveLength(1));
  paletteButton("add-title").click();
  const sizes = byId("titleDialogSize", HTMLSelectElement);
  // 13 is the size of the paper and none of the fixed sizes, so it was put between 12 and 14.
  expect([...sizes.options].map(({ value }) => value).slice(4, 8)).toEqual(["11", "12", "13", "14"]);
  sizes.value = "18";
  byId("titleDialog").querySelector<HTMLElement>("[data-role=ok]")!.click();
  await eventually(() => expect(items()).toHaveLength(2));
  expect(items().map(({ text }) => text)).toEqual(Array(2).fill("被相続人　〇〇〇〇　法定相続情報"));
  setFont(14);
  const shown = [...document.querySelectorAll(".annotation-title")].map((each) => getComputedStyle(each).fontSize);
  // In px, 96 to the inch: the first title follows the paper, 14 pt × 96 / 72 = 18.67, and the
  // second keeps its 18 pt, which are 24.
  expect(shown.map(Number.parseFloat)).toEqual([expect.closeTo(18.67), 24]);
});

test("Enter writes a new line in a text, and a click beside it keeps what was typed; Escape cancels", async () => {
  await add("add-text", "一行目{Enter}二行目");
  byId("textDialog").dispatchEvent(new PointerEvent("pointerdown"));
  byId("textDialog").click();
  expect([byId("textDialogText", HTMLTextAreaElement).value, isOpen("textDialog")]).toEqual(["一行目\n二行目", true]);
  await userEvent.keyboard("{Escape}");
  expect([isOpen("textDialog"), items(), selection().focus, undoStepCount()]).toEqual([false, [], "L0001", 0]);

  // Opened anew, nothing counts as typed yet, so the same click now closes it.
  paletteButton("add-text").click();
  byId("textDialog").dispatchEvent(new PointerEvent("pointerdown"));
  byId("textDialog").click();
  expect(isOpen("textDialog")).toBe(false);
});

test("an Enter that is held after its OK opens nothing again; pressed anew it does", async () => {
  byId("paletteToggleBtn").click();
  paletteButton("add-title").focus();
  await userEvent.keyboard("{Enter}");
  // Four keydowns without a release. The first is the OK and gives the focus back to the palette
  // button, which the three repeats must not press.
  await userEvent.keyboard("{Enter>4}");
  await eventually(() => expect(items()).toHaveLength(1));
  expect([isOpen("titleDialog"), document.activeElement]).toEqual([false, paletteButton("add-title")]);
  await userEvent.keyboard("{/Enter}{Enter}");
  expect(isOpen("titleDialog")).toBe(true);
  await userEvent.keyboard("{Escape}");
});

test("an Enter that belongs to the input method closes nothing", async () => {
  paletteButton("add-title").click();
  const enter = { key: "Enter", bubbles: true, cancelable: true };
  // The `keys` handler in `ask` does not look at isComposing, so this holds `openDialog` to
  // keeping such an Enter from it.
  byId("titleDialogText").dispatchEvent(new KeyboardEvent("keydown", { ...enter, isComposing: true }));
  await Promise.resolve();
  expect([isOpen("titleDialog"), items()]).toEqual([true, []]);
  await userEvent.keyboard("{Escape}");
});

test("in the title's dialog Enter is an OK from everywhere, also from キャンセル", async () => {
  paletteButton("add-title").click();
  // Enter would click this button if the dialog did not take the key first and prevent its
  // default.
  byId("titleDialog").querySelector<HTMLElement>("[data-role=cancel]")!.focus();
  await userEvent.keyboard("{Enter}");
  await eventually(() => expect(items()).toHaveLength(1));
});

// Text and 奥書き use the same window one after the other, as do the two lines, so each opening must
// set the rows anew.
test.each([
  ["add-text", { textDialogBgRow: true, textDialogStampRow: true }],
  ["add-okugaki", { textDialogBgRow: false, textDialogStampRow: false }],
  ["add-spouse", { lineDialogWidthRow: true }],
  ["add-wave", { lineDialogWidthRow: false }],
])("%s shows only the fields that it has", async (action, rows) => {
  paletteButton(action).click();
  for (const [id, isShown] of Object.entries(rows)) expect([id, byId(id).checkVisibility()]).toEqual([id, isShown]);
  await userEvent.keyboard("{Escape}");
});

test("paper that loses a sheet leaves no object beside it, unless the cards stay there too", () => {
  const paper = { ...startDocument.paper, rows: 2 };
  const okugaki = { id: "ann-1", type: "okugaki", text: "作成者", x: 300, y: 2100, w: 360, h: 110 };
  const image = { id: "zk-image-1", src: "data:image/png;base64,", x: 100, y: 1900, w: 200, h: 100 };
  const tops = () => [items()[0]?.y, currentDocument().rasterizedImages.items[0]?.y];
  const rasterizedImages = { items: [image], nextId: 2 };
  replaceDocument({ ...startDocument, paper, annotations: { items: [okugaki] }, rasterizedImages });
  const resize = (autoFitToMargins: boolean) =>
    changeDocument((project) => ({ ...project, paper: { ...paper, rows: 1, autoFitToMargins } }));
  resize(false);
  expect(tops()).toEqual([2100, 1900]);
  performUndo();
  resize(true);
  // Moved up just so far that their lower edges meet the foot of the sheet that is left: 1013 and
  // 1023. One undo then brings back the sheet and both places together.
  expect(tops()).toEqual([1123 - 110, 1123 - 100]);
  performUndo();
  expect(tops()).toEqual([2100, 1900]);
});
