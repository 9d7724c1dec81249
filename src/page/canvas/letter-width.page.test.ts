import { afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import { painted } from "../base/painted";
import { updateCards } from "../document/cards";
import { collectAppState, restoreAppState } from "../document/project-file";
import { changeDocument, currentDocument, performUndo, undoStepCount } from "../document/store";
import type { OpenRecord } from "../document/types";
import { pointsOf } from "../document/values";
import { openChart, startPage } from "../testing/start-page";
import { cardElement } from "./card-elements";
import { futureCardSizes } from "./card-size";
import { withDisplay } from "./card-style";
import { deletePersonCardsFromCanvas } from "./delete-cards";

beforeAll(startPage);

/** Makes each letter wider by so many px, as a screen of another scaling does. */
async function showOnScreen(wider: number): Promise<void> {
  document.body.style.letterSpacing = `${wider}px`;
  await painted();
}

afterEach(() => showOnScreen(0));

/** Just one line on a card of standard width, if its letters are no wider than their font is high. */
const ADDRESS = "長野県上田市大手一丁目一番";

beforeEach(() => {
  openChart({ L0001: [0, 0], L0002: [220, 0] });
  const dataset = { relation: "被相続人", isDecedent: "1", lastAddress: ADDRESS, name: "山田太郎" };
  changeDocument((project) => updateCards(project, [{ personId: "L0001", dataset }]));
});

/** On empty paper below the cards, or on the card of L0002. */
const mask = (id: string, [left, top] = [0, 400], [width, height] = [180, 60]) => {
  const [right, bottom] = [left + width, top + height];
  const points = [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ];
  return { id, type: "mask", points };
};

const setItems = (...items: readonly OpenRecord[]) =>
  changeDocument((project) => ({ ...project, annotations: { items, nextId: 9 } }));
const setFontSize = (personCardFontSizePt: number) =>
  changeDocument((project) => withDisplay(project, { personCardFontSizePt }));

/** On how many lines the address stands: what is below it moves with them. */
function linesOfAddress(): number {
  const line = cardElement("L0001")!.querySelector(".legal-value")!;
  return Math.round(line.getBoundingClientRect().height / (14 * 1.3));
}

test.each([
  ["wider", 0, 0.4, 1, 2],
  ["narrower", 0.4, 0, 2, 1],
])(
  "with masks, lines begin where they did when the first one came, though letters are %s on another screen",
  async (_, made, opened, lines, otherwise) => {
    await showOnScreen(made);
    const withoutMask = collectAppState();
    setItems(mask("ann-1"));
    expect(linesOfAddress()).toBe(lines);
    const file = collectAppState();
    // An older file has masks and no width.
    const older = { ...withoutMask, annotations: file.annotations };

    // While the program is open, as when its window is pulled to the other screen.
    await showOnScreen(opened);
    expect(linesOfAddress()).toBe(lines);
    for (const [state, expected] of [
      [withoutMask, otherwise],
      [file, lines],
      [older, otherwise],
    ] as const) {
      restoreAppState(state);
      expect(linesOfAddress()).toBe(expected);
      // What is laid out beside the canvas agrees with it.
      const { cards } = currentDocument();
      expect(futureCardSizes(currentDocument(), cards)[0]!.height).toBe(cardElement("L0001")!.offsetHeight);
    }
  },
);

test("the first mask notes the width of letters, so does another font, and the last mask takes it away, within one undo step", async () => {
  const noted = () => currentDocument().display.personCardLetterWidth;
  const steps = undoStepCount();
  setItems({ id: "ann-1", type: "title", text: "題", x: 0, y: 500, w: 100, h: 40 });
  expect(noted()).toBeUndefined();
  setItems(mask("ann-1"));
  const first = noted();
  expect(first).toBeCloseTo(14, 1);
  await showOnScreen(2);
  setItems(mask("ann-1"), mask("ann-2", [222, 2]));
  expect(noted()).toBe(first);
  setFontSize(12);
  expect(noted()).toBeGreaterThan(17);
  setItems(mask("ann-2", [222, 2]));
  expect(noted()).toBeGreaterThan(17);
  // The mask goes with the card that it hides.
  await deletePersonCardsFromCanvas(["L0002"], { skipConfirm: true });
  expect([currentDocument().annotations?.items, noted()]).toEqual([[], undefined]);

  expect(undoStepCount()).toBe(steps + 6);
  performUndo();
  expect(noted()).toBeGreaterThan(17);
  for (let step = 0; step < 3; step += 1) performUndo();
  expect(noted()).toBe(first);
  performUndo();
  expect(noted()).toBeUndefined();
});

test("another font on another screen leaves the mask on the name", async () => {
  // At 9 pt the last letter takes a line of its own, but not with the room that 10.5 pt had.
  changeDocument((project) =>
    updateCards(project, [{ personId: "L0001", dataset: { lastAddress: `${ADDRESS}地五` } }]),
  );
  const nameBox = () => {
    const card = cardElement("L0001")!;
    const { offsetLeft, offsetTop, offsetWidth, offsetHeight } =
      card.querySelector<HTMLElement>("[data-face-part=name]")!;
    return { left: offsetLeft, top: offsetTop, width: offsetWidth, height: offsetHeight };
  };
  const { left, top } = nameBox();
  setItems(mask("ann-1", [left, top], [70, 18]));
  await showOnScreen(0.4);
  setFontSize(9);
  const { y } = pointsOf(currentDocument().annotations!.items[0]!.points)[0]!;
  expect(Math.abs(y - nameBox().top)).toBeLessThan(4);
});

test("a full line stays full on every screen, whatever the width of its card", async () => {
  const widths = Array.from({ length: 60 }, (_, index) => 150 + index);
  openChart(Object.fromEntries(widths.map((width) => [`L${width}`, [0, 0]])));
  changeDocument((project) =>
    updateCards(
      project,
      widths.map((width) => ({
        personId: `L${width}`,
        style: { width: `${width}px` },
        dataset: { relation: "被相続人", isDecedent: "1", lastAddress: ADDRESS.repeat(3), name: "山田太郎" },
      })),
    ),
  );
  const heights = () => widths.map((width) => cardElement(`L${width}`)!.offsetHeight);
  setItems(mask("ann-1"));
  const before = heights();
  for (const wider of [0.4, 0.57, -0.5, 0]) {
    await showOnScreen(wider);
    expect(heights()).toEqual(before);
  }
});
