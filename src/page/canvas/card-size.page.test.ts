/*
 * Checks in a real browser how cards get their size and font: from the size dialog, from the fit
 * to their text, from the grip at their corner and from the paper settings. The tests share one
 * started page and act on it through its controls, then compare the laid out cards, the document
 * and the number of undo steps. Expected sizes rest on the standard of 210 by 82 px and on the
 * limits in card-size.ts.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { closeAllDialogs } from "../base/dialogs";
import { byId } from "../base/elements";
import { findCard, updateCards } from "../document/cards";
import { selectCard, selection, setGroupedCards } from "../document/selection";
import { startDocument } from "../document/start";
import { changeDocument, clearUndo, currentDocument, performUndo, undoStepCount } from "../document/store";
import { openChart, startPage } from "../testing/start-page";
import { cardSize } from "./card-elements";
import { onCardDrag } from "./drag";

beforeAll(startPage);
// The page is started once, so an open dialog or a changed chart would leak into the next test.
// The tests also count undo steps from the 0 that a newly opened chart has.
beforeEach(() => {
  closeAllDialogs();
  openChart({ L0001: [0, 0], L0002: [300, 0], L0003: [0, 300] });
});

const field = (id: string) => byId(id, HTMLInputElement);
const cardOf = (personId: string) => byId("mainCanvas").querySelector<HTMLElement>(`[data-ledger-id=${personId}]`)!;
const widths = () => ["L0001", "L0002", "L0003"].map((personId) => cardSize(personId).width);
const heights = () => ["L0001", "L0002", "L0003"].map((personId) => cardSize(personId).height);

async function enter(id: string, text: string) {
  await userEvent.clear(field(id));
  await userEvent.type(field(id), `${text}{Enter}`);
}

test("a number acts when its entry is finished, within the limits, and is one undo step", async () => {
  setGroupedCards(["L0002", "L0003"]);
  await userEvent.click(byId("openCardWidthModal"));
  expect(byId("cardWidthModal").textContent).toContain("（選択中 2 枚）");
  await userEvent.clear(field("personCardWidthNumber"));
  await userEvent.type(field("personCardWidthNumber"), "250");
  expect(widths()).toEqual([210, 210, 210]);
  await userEvent.keyboard("{Enter}");
  expect([widths(), field("personCardWidthRange").value, undoStepCount()]).toEqual([[210, 250, 250], "250", 1]);

  const shown: string[] = [];
  // 1000 is cut to the limits 600 and 720. For 0 the width falls back to 210 but the height to its
  // minimum of 40. An empty height gives 82 instead, so it must not be handled as a 0.
  for (const text of ["1000", "0", ""]) {
    await enter("personCardWidthNumber", text);
    await enter("personCardHeightNumber", text);
    shown.push(field("personCardWidthNumber").value, field("personCardHeightNumber").value);
  }
  expect(shown).toEqual(["600", "720", "210", "40", "210", "82"]);
  // The 9 goes into a field that holds 210 and is not finished with Enter, so closing the dialog
  // has to drop it.
  await userEvent.type(field("personCardWidthNumber"), "9{Escape}");
  expect([byId("cardWidthModal").checkVisibility(), widths()]).toEqual([false, [210, 210, 210]]);
});

test("without a selection the size becomes everybody's; one pull of a slider is one undo step", async () => {
  changeDocument((project) => updateCards(project, [{ personId: "L0002", style: { width: "400px" } }]));
  // Clears the step of the preparation, so that the counts below hold just what the dialog does.
  clearUndo();
  selectCard("");
  await userEvent.click(byId("openCardWidthModal"));
  field("personCardWidthRange").focus();
  // An arrow key moves the slider by 2: two presses lead from 210 to 214 and still make one undo
  // step. The 400px of L0002 gives way, because with nobody selected no card keeps its own width.
  await userEvent.keyboard("{ArrowRight}{ArrowRight}");
  field("personCardHeightRange").focus();
  await userEvent.keyboard("{ArrowRight}");
  expect([widths(), heights(), undoStepCount()]).toEqual([[214, 214, 214], [84, 84, 84], 2]);

  // Neither button may add an undo step here: the two undos below must reach the start, with 400px
  // back on L0002 and no step left.
  await userEvent.click(byId("autoAdjustCardSizeBtn"));
  await userEvent.keyboard("{Enter}");
  await userEvent.click(byId("applyCardWidthBtn"));
  performUndo();
  performUndo();
  expect([widths(), heights(), undoStepCount()]).toEqual([[210, 400, 210], [82, 82, 82], 0]);
});

test("自動調整 fits cards to their text, also those that were made smaller with the chart; 標準に戻す takes it back", async () => {
  // The address has 26 letters, and four times that is 104 letters in one line. 600px would leave
  // less than 6px for a letter, so L0003 is the one card that the message counts.
  const longAddress = "東京都千代田区霞が関一丁目".repeat(2);
  const fitted = { cardFitScale: "0.4", cardMinHeight: "300" };
  changeDocument((project) =>
    updateCards(project, [
      { personId: "L0001", dataset: { name: "" }, style: { width: "300px" } },
      { personId: "L0002", dataset: { address: longAddress, ...fitted }, style: { width: "80px" } },
      { personId: "L0003", dataset: { address: longAddress.repeat(4) } },
    ]),
  );
  // The scale of 0.4 shrinks the full padding of 10px and 12px to 4px and 4.8px, shown as 5px.
  expect(getComputedStyle(cardOf("L0002")).padding).toBe("4px 5px");
  clearUndo();
  setGroupedCards(["L0001", "L0002", "L0003"]);
  await userEvent.click(byId("openCardWidthModal"));
  await userEvent.click(byId("autoAdjustCardSizeBtn"));
  expect(byId("zkAppModalAlertText").textContent).toContain("1枚は非常に長い1行があるため、最大幅600px");
  await userEvent.keyboard("{Enter}");

  // These elements are read again after the reset and the undo, so the canvas has to update a card
  // in place and not replace it.
  const [empty, long, longest] = ["L0001", "L0002", "L0003"].map(cardOf);
  expect([empty!.offsetWidth, empty!.offsetHeight, longest!.offsetWidth]).toEqual([140, 40, 600]);
  // Equal scroll and client widths mean that no text sticks out. The full padding is back because
  // the fit clears cardFitScale.
  expect([long!.scrollWidth, getComputedStyle(long!).padding]).toEqual([long!.clientWidth, "10px 12px"]);
  expect(long!.offsetWidth).toBeLessThan(600);
  expect(long!.dataset).toMatchObject({ cardMinHeight: "40" });

  await userEvent.click(byId("resetCardWidthBtn"));
  expect([widths(), heights()[0], long!.dataset.cardMinHeight]).toEqual([[210, 210, 210], 82, undefined]);
  await userEvent.click(byId("closeCardWidthModal"));
  // Takes back the reset and then the fit. Each was one step, although the fit changed three
  // cards.
  performUndo();
  performUndo();
  expect([widths(), long!.dataset.cardFitScale, undoStepCount()]).toEqual([[300, 80, 210], "0.4", 0]);
});

test("自動調整 leaves room for the wider letters of another screen, which no message counts", async () => {
  const [birth, memo] = ["昭和16年12月12日", "一".repeat(40)];
  changeDocument((project) =>
    updateCards(project, [
      { personId: "L0001", dataset: { birth } },
      { personId: "L0002", dataset: { memo, memoShow: "1" } },
    ]),
  );
  setGroupedCards(["L0001", "L0002"]);
  await userEvent.click(byId("openCardWidthModal"));
  await userEvent.click(byId("autoAdjustCardSizeBtn"));
  const before = [widths(), heights()];
  // The memo card ends at 600 without a message. Through the factor 1.06 a natural width above
  // about 566 already reaches that limit.
  expect([byId("zkAppModalAlertBackdrop").checkVisibility(), widths()[1]]).toEqual([false, 600]);
  // A second fit must change nothing. It measures copies that have no width of their own, so the
  // extra room does not add up.
  await userEvent.click(byId("autoAdjustCardSizeBtn"));
  expect([widths(), heights()]).toEqual(before);

  const card = cardOf("L0001");
  // Stands in for wider letters. An unchanged height shows that the text still does not wrap,
  // since 3% is less than the room of 6%.
  card.style.letterSpacing = "0.03em";
  expect(card.offsetHeight).toBe(before[1]![0]);
  card.style.letterSpacing = "";
});

async function pullGrip(personId: string, dx: number, dy: number) {
  // A canvas still in motion would give a corner that has moved on by the time of the press.
  await Promise.all(
    byId("mainCanvas")
      .getAnimations()
      .map(({ finished }) => finished),
  );
  // The press lands 4 screen px inside the corner. At a zoom of 0.5 these are 8 canvas px, still
  // within the 14 of the grip.
  const { right, bottom } = cardOf(personId).getBoundingClientRect();
  const point = (type: string, x: number, y: number) =>
    cardOf(personId).dispatchEvent(
      new PointerEvent(type, {
        bubbles: true,
        pointerId: 1,
        buttons: 1,
        clientX: right - 4 + x,
        clientY: bottom - 4 + y,
      }),
    );
  point("pointerdown", 0, 0);
  point("pointermove", dx, dy);
  await new Promise(requestAnimationFrame);
  // The release is left to the caller, who can look at the card in the middle of a pull or cancel
  // it.
  return () => point("pointerup", dx, dy);
}

test("the grip makes a card larger at every zoom; its width is kept, its height until the card's data change", async () => {
  const drags: string[] = [];
  // Collects news of cards being dragged. It must stay empty to the end, as a press on the grip
  // may not move the card too.
  const stopListening = onCardDrag((news) => drags.push(news));
  openChart(
    { L0001: [0, 0], L0002: [300, 0], L0003: [0, 300] },
    { display: { ...startDocument.display, zoomScale: 0.5 } },
  );
  // Screen px are divided by the zoom: 20 / 0.5 = 40 and 30 / 0.5 = 60, so 210 by 82 becomes 250
  // by 142.
  (await pullGrip("L0002", 20, 30))();
  expect([cardSize("L0002"), undoStepCount()]).toEqual([{ width: 250, height: 142 }, 1]);
  expect([selection().focus, findCard(currentDocument(), "L0002")?.style]).toMatchObject([
    "L0002",
    { left: "300px", top: "0px", width: "250px" },
  ]);
  changeDocument((project) => updateCards(project, [{ personId: "L0002", style: { left: "310px" } }]));
  expect(cardSize("L0002").height).toBe(142);
  changeDocument((project) => updateCards(project, [{ personId: "L0002", dataset: { sex: "女" } }]));
  expect(cardSize("L0002")).toEqual({ width: 250, height: 82 });

  // Without a change of width the pull leaves the document alone and adds no undo step. The undo
  // therefore takes back a change to L0002, and the pulled height of L0001 must go all the same.
  (await pullGrip("L0001", 0, 30))();
  performUndo();
  expect(cardSize("L0001")).toEqual({ width: 210, height: 82 });

  // Not released: 210 + 50 / 0.5 = 310 is the width during the pull, and Escape has to bring back
  // both sizes.
  await pullGrip("L0003", 50, 50);
  expect(widths()[2]).toBe(310);
  await userEvent.keyboard("{Escape}");
  expect([widths()[2], heights()[2]]).toEqual([210, 82]);
  stopListening();
  expect(drags).toEqual([]);
});

test("font, size and one-line display act at once, one undo step each", async () => {
  changeDocument((project) => updateCards(project, [{ personId: "L0002", dataset: { displayRelation: "妻" } }]));
  clearUndo();
  const card = cardOf("L0002");
  await userEvent.click(byId("openPaperSettings"));
  await userEvent.selectOptions(byId("paperFontFamily"), "MS明朝");
  await userEvent.selectOptions(byId("paperFontSize"), "12");
  await userEvent.click(byId("inlineRelationNameToggle"));
  // 12pt are 12 × 96 / 72 = 16px. In one line, a spacer stands between the relation and the name;
  // undoing the last of the three steps removes it.
  const { fontFamily, fontSize } = getComputedStyle(card);
  expect([fontFamily, fontSize, card.textContent]).toEqual([
    expect.stringContaining("MS Mincho"),
    "16px",
    "（妻） L0002",
  ]);
  closeAllDialogs();
  performUndo();
  expect([card.textContent, undoStepCount()]).toEqual(["（妻）L0002", 2]);

  // A size that is not among the usual choices gets an option of its own, in order between 10.5
  // and 11.
  openChart({ L0001: [0, 0] }, { display: { ...startDocument.display, personCardFontSizePt: 10.75 } });
  const sizes = byId("paperFontSize", HTMLSelectElement);
  expect([sizes.value, [...sizes.options].map(({ text }) => text)]).toEqual([
    "10.75pt",
    ["9", "10", "10.5", "10.75", "11", "12", "13", "14"],
  ]);
});
