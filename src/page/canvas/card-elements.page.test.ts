/*
 * Draws a small document into a bare canvas and checks that the elements follow it with no more
 * changes than needed. The drawing is started once for all tests; after that they change only the
 * document or the selection and read the elements at once, as these follow within the same call.
 * Only news of a changed size comes later, from the browser. Each test starts again with two cards
 * and no selection.
 */
import { beforeEach, expect, test } from "vitest";
import { eventually } from "../../testing/eventually";
import "../base/look.css";
import { element } from "../base/elements";
import { addCards, removeCards, updateCards } from "../document/cards";
import { changeSelection, selectCard, setGroupedCards } from "../document/selection";
import { startDocument } from "../document/start";
import { changeDocument, replaceDocument } from "../document/store";
import type { Card } from "../document/types";
import { cardSize, onCardSizeChange, showCards } from "./card-elements";

const guides = element("div", { id: "guides" });
const canvas = element("div", {}, guides);
document.body.append(canvas);
// Called once, because it subscribes to document and selection for good; a second call would draw
// everything twice.
showCards(canvas, guides);

const card = (number: number, name: string): Card => ({
  stateId: `cardstate-000${number}`,
  className: "person open-editor",
  style: { left: `${number * 10}px`, top: "0px", width: "210px", height: "" },
  dataset: { ledgerId: `L000${number}`, name },
});
/**
 * The guides have no name and show up as the empty string, which tells where they stand among the
 * cards.
 */
const names = () => [...canvas.children].map((child) => (child as HTMLElement).dataset.name ?? "");
const elementOf = (name: string) => canvas.querySelector<HTMLElement>(`[data-name=${name}]`)!;

beforeEach(() => {
  replaceDocument({ ...startDocument, cards: [card(1, "太郎"), card(2, "花子")] });
  selectCard("");
});

test("cards stand in the order of the document, in front of the guides, and go with their person", () => {
  expect(names()).toEqual(["太郎", "花子", ""]);
  changeDocument((document) => addCards(document, [card(3, "一郎"), card(4, "二郎")]));
  changeDocument((document) => removeCards(document, new Set(["L0002"])));
  expect(names()).toEqual(["太郎", "一郎", "二郎", ""]);
  // The card objects stay the same, so none is written again; their elements are only put into
  // another order.
  changeDocument((document) => ({ ...document, cards: document.cards.toReversed() }));
  expect(names()).toEqual(["二郎", "一郎", "太郎", ""]);
  expect(canvas.lastElementChild).toBe(guides);
});

test("a moved card keeps its element and its face; no other card is touched", async () => {
  const [taro, hanako] = [elementOf("太郎"), elementOf("花子")];
  // The face is rebuilt only when the data object is another one, and a move leaves that object as
  // it is.
  const face = taro.firstElementChild;
  const touched = new MutationObserver(() => {});
  touched.observe(canvas, { subtree: true, childList: true, attributes: true });
  changeDocument((document) => updateCards(document, [{ personId: "L0001", style: { left: "55px" } }]));
  expect([taro.style.left, taro.firstElementChild]).toEqual(["55px", face]);
  // takeRecords hands over the changes at once, without waiting for the callback. The canvas is
  // not among the targets either, so no element was taken out or put in again.
  expect(new Set(touched.takeRecords().map(({ target }) => target))).toEqual(new Set([taro]));
  expect(elementOf("花子")).toBe(hanako);
});

test("data stands on the element as attributes, also beside a name that cannot be one", () => {
  const patch = (dataset: Record<string, string | undefined>) =>
    changeDocument((document) => updateCards(document, [{ personId: "L0001", dataset }]));
  // The browser refuses an attribute name with blanks. That must not keep the data after it from
  // being written.
  patch({ "not a name": "x", memo: "<b>", cardMinHeight: "119.6" });
  const taro = elementOf("太郎");
  expect([taro.dataset.memo, taro.dataset.ledgerId, taro.style.minHeight]).toEqual(["<b>", "L0001", "120px"]);
  // Written as an attribute, undefined would become the word "undefined", so the attribute has to
  // go instead.
  patch({ memo: undefined, cardMinHeight: "" });
  expect([taro.dataset.memo, taro.style.minHeight]).toEqual([undefined, ""]);
});

test("selected cards carry their classes, also after a change of their data", () => {
  const classes = () => [elementOf("太郎").className, elementOf("花子").className];
  // L0001 also becomes the focus here and so carries both classes.
  setGroupedCards(["L0001", "L0002"]);
  expect(classes()).toEqual(["person open-editor selected group-selected", "person open-editor group-selected"]);
  changeDocument((document) => updateCards(document, [{ personId: "L0001", dataset: { sex: "男" } }]));
  // Emptying the group leaves the focus alone, so 太郎 stays selected.
  changeSelection((now) => ({ ...now, cards: [] }));
  expect(classes()).toEqual(["person open-editor selected", "person open-editor"]);
});

test("the size of a card is always the present one, and whoever asked hears that a card has grown", async () => {
  // The first measurement of an element is only remembered, and news needs an earlier size to
  // compare with. Two frames give the browser time for it.
  for (let frame = 0; frame < 2; frame += 1) await new Promise(requestAnimationFrame);
  const heard: string[] = [];
  const stop = onCardSizeChange((personIds) => heard.push(...personIds));
  const { height } = cardSize("L0001");
  changeDocument((document) =>
    updateCards(document, [{ personId: "L0001", dataset: { name: "長い名前".repeat(30) } }]),
  );
  // The change of data has dropped the remembered size, so this measures at once and does not wait
  // for the browser's report.
  expect(cardSize("L0001").height).toBeGreaterThan(height);
  changeDocument((document) => updateCards(document, [{ personId: "L0002", style: { width: "300px", left: "0px" } }]));
  expect(cardSize("L0002").width).toBe(300);
  // The report comes after the layout, hence the wait. Each person is named once, though the
  // second card was moved and widened together.
  await eventually(() => expect(heard).toEqual(["L0001", "L0002"]));
  stop();
  // A person without a card gets the size of a new card.
  expect(cardSize("L0099")).toEqual({ width: 210, height: 82 });
});
