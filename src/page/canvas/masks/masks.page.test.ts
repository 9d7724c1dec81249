/*
 * Checks that a mask stays with the texts it was put on while cards are moved, resized, edited,
 * deleted, arranged, saved and restored. The tests on the page share one current document: each
 * opens its own chart, adds masks once the cards stand, and compares what hiddenTexts reads before
 * and after a change. Changes through move take masks along with their cards, while dragCard marks
 * its changes as made by the pointer, so that a card can leave a mask or come under one. The last
 * table calls withMasksOnCards directly, on cards that are not drawn.
 */
import { afterEach, beforeAll, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { moveCardText, resetCardText } from "../../annotations/card-tools";
import { duplicateSelection } from "../../annotations/selection-commands";
import { drag } from "../../annotations/testing/pointer";
import { closeAllDialogs } from "../../base/dialogs";
import { byId, textsIn } from "../../base/elements";
import type { Point } from "../../base/paper-geometry";
import { type CardPatch, findCard, personIdOf, placeOf, placeStyle, updateCards } from "../../document/cards";
import { projectRecord, restoreAppState } from "../../document/project-file";
import { selectCard } from "../../document/selection";
import { startDocument } from "../../document/start";
import { changeDocument, currentDocument, performUndo } from "../../document/store";
import type { Card, OpenRecord } from "../../document/types";
import { pointsOf } from "../../document/values";
import { changeDraft, openEditor, saveEditor } from "../../editor/session";
import { autoLayoutFamilyTree } from "../../layout/arrange";
import { openFamily } from "../../lines/testing/lines";
import { withPrintedDates } from "../../persons/printed-dates";
import { openChart, startPage } from "../../testing/start-page";
import { cardElement, cardSize } from "../card-elements";
import { deletePersonCardsFromCanvas } from "../delete-cards";
import { textsOn } from "../face-texts";
import { coveredTexts } from "./covered-text";
import { withMasksOnCards } from "./masks";

beforeAll(startPage);
afterEach(closeAllDialogs);

/** What the masks leave no reader, card by card. */
function hiddenTexts(): readonly string[] {
  // One string for each card in the order of the document, so after a deletion the list is shorter
  // and later cards move up by one. The characters are measured in the page, and the box comes
  // from the document, which puts both into the coordinates of the masks.
  const masks = (currentDocument().annotations?.items ?? []).map(({ points }) => pointsOf(points));
  return currentDocument().cards.map((card) => {
    const drawn = cardElement(personIdOf(card))!;
    const covered = coveredTexts(drawn, { ...placeOf(card), ...cardSize(personIdOf(card)) }, masks);
    return textsIn(drawn)
      .flatMap(({ data }, index) => covered[index]!.map(({ from, to }) => data.slice(from, to)))
      .join("");
  });
}

/**
 * Takes the right and bottom edges, not a width and a height.
 */
function box(left: number, top: number, right: number, bottom: number): readonly Point[] {
  return [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ];
}

/** Three cards beside each other. The first has a long address above its name. */
function openMasked(...outlines: readonly (readonly Point[])[]): void {
  openChart({ L0001: [0, 0], L0002: [220, 0], L0003: [440, 0] });
  const lastAddress = "東京都世田谷区桜新町二丁目三十四番五十六号";
  const dataset = { relation: "被相続人", isDecedent: "1", lastAddress, name: "山田太郎" };
  changeDocument((project) => updateCards(project, [{ personId: "L0001", dataset }]));
  const items = outlines.map((points, index) => ({ id: `ann-${index + 1}`, type: "mask", points }));
  // The masks come in a change of their own after the texts, so an outline refers to the finished
  // first card and is not moved by the writing of its address.
  changeDocument((project) => ({ ...project, annotations: { items, nextId: items.length + 1 } }));
}

/**
 * All patches go into one change, so the masks see the cards move together and not one after the
 * other.
 */
const move = (...patches: readonly CardPatch[]) => changeDocument((project) => updateCards(project, patches));

// The pattern makes sure that each outline hides what its name says. Without it a mask that covers
// nothing would pass, as nothing would stay equal to nothing.
test.each([
  ["a part of an address", box(40, 45, 205, 62), /^.+番五十六号$/],
  ["a name below it", box(5, 85, 205, 101), /^山田太郎$/],
  ["a name below its relation", box(225, 30, 425, 46), /^L0002$/],
])(
  "text that 文字下, 設定 or カード幅 moves within its card stays hidden, and nothing else is: %s",
  async (_, outline, part) => {
    openMasked(outline);
    const hidden = hiddenTexts();
    expect(hidden.join("")).toMatch(part);
    // Beyond the upper edge of the card too, and back.
    for (const dy of [30, -150, 150]) {
      // The shifts add up: the text stands 30 lower, then 120 higher than at first, then 30 lower
      // again.
      moveCardText(0, dy);
      expect(hiddenTexts()).toEqual(hidden);
    }
    await userEvent.click(byId("openPaperSettings"));
    await userEvent.selectOptions(byId("paperFontSize"), "14");
    expect(hiddenTexts()).toEqual(hidden);
    await userEvent.click(byId("inlineRelationNameToggle"));
    expect(hiddenTexts()).toEqual(hidden);
    closeAllDialogs();
    await userEvent.click(byId("openCardWidthModal"));
    await userEvent.fill(byId("personCardWidthNumber"), "150");
    await userEvent.click(byId("applyCardWidthBtn"));
    // Shows that the dialog really made the card narrower; otherwise the next check would compare
    // an unchanged card.
    expect(cardSize("L0001").width).toBe(150);
    expect(hiddenTexts()).toEqual(hidden);
    // The mask has moved and changed its shape, but has not been split or doubled.
    expect(currentDocument().annotations?.items).toHaveLength(1);
  },
);

test("the end of a name stays hidden when the corner of its card is pulled to the left of it", async () => {
  openMasked(box(374, 30, 402, 46));
  // The long name is written after the mask was set, and just its last two characters come to lie
  // under it.
  move({ personId: "L0002", dataset: { name: "山田太郎左衛門尉忠興之助" } });
  expect(hiddenTexts()).toEqual(["", "之助", ""]);
  // The corner goes 70 px to the left, which makes the card 140 px wide. Its right edge is then at
  // 220 + 140 = 360, left of 374, where the mask began, so a mask that stayed in place would miss
  // the card.
  await drag([426, 78], [356, 78]);
  expect([cardSize("L0002").width, hiddenTexts()]).toEqual([140, ["", "之助", ""]]);
});

test.each([
  ["a name", "name", 2, /太郎$/],
  ["an address", "住所", 4, /町1番地/],
])(
  "the hidden end of %s is hidden again when it comes back from beyond the edge of its card",
  (_, kind, first, end) => {
    openMasked();
    move({ personId: "L0002", dataset: { name: "山田　太郎", address: "松本市本町1番地" } });
    const texts = textsOn(findCard(currentDocument(), "L0002")!, currentDocument());
    const { characters } = texts.find((text) => text.kind === kind)!;
    const [{ left, top, height }, last] = [characters[first]!, characters.at(-1)!];
    // Top and height come from the first masked character alone, so the outline fits only while
    // the end of the text stands on the same line.
    const points = box(left, top, last.left + last.width, top + height);
    const annotations = { items: [{ id: "ann-1", type: "mask", points }], nextId: 2 };
    changeDocument((project) => ({ ...project, annotations }));
    selectCard("L0002");
    // Tries the way back from every distance. After press 3 the text has been moved by 8; the next
    // round goes on to 10, resets it, checks, and moves it out by 10 again. The last round comes
    // back from 240.
    for (let press = 0; press < 120; press += 1) {
      moveCardText(2, 0);
      resetCardText();
      // The press is part of the compared value, so a failure tells at which distance the end came
      // out.
      expect([press, hiddenTexts()[1]]).toEqual([press, expect.stringMatching(end)]);
      moveCardText(2 * (press + 1), 0);
    }
  },
);

test("a mask on an address that the card's edge cuts off becomes large and small with the card", () => {
  openMasked(box(490, 10, 650, 30));
  move({ personId: "L0003", dataset: { address: "東京都世田谷区桜新町二丁目三十四番五十六号" } });
  // Read anew after each change, since the outline is replaced and not altered in place.
  const right = () => Math.max(...pointsOf(currentDocument().annotations!.items[0]!.points).map(({ x }) => x));
  // In the narrowest one no character of it is seen.
  const rights = ["400px", "50px", "210px"].map((width) => {
    // The card begins at 440 and the mask at 490, so at 50px the card ends just where the mask
    // began. At 400px it reaches 840, and at 210px it ends at 650 again, which explains the limits
    // of 750 and 660 below.
    move({ personId: "L0003", style: { width } });
    // The whole address is expected at each width, because coveredTexts also counts the part that
    // the card's edge cuts off.
    expect(hiddenTexts()[2]).toMatch(/^東京都.+六号$/);
    return right();
  });
  expect(rights[0]).toBeGreaterThan(750);
  expect(rights[2]).toBeLessThan(660);
});

test("on cards that lie on each other, masks do not become more with every change", () => {
  openMasked(box(5, 10, 205, 101));
  move({ personId: "L0002", style: { left: "40px", top: "20px" } });
  const hidden = hiddenTexts();
  // Ten steps there and ten back leave the text where it was, so the same characters must be
  // hidden. If every change added a mask, there would be more than twenty.
  for (let press = 0; press < 10; press += 1) moveCardText(-2, 2);
  for (let press = 0; press < 10; press += 1) moveCardText(2, -2);
  expect(hiddenTexts()).toEqual(hidden);
  expect(currentDocument().annotations?.items.length).toBeLessThan(5);
});

test("what one mask hides on several cards stays hidden when they part, and nothing else is hidden", () => {
  openMasked(box(230, 10, 640, 60));
  const hidden = hiddenTexts();
  // The empty brackets are the line above the name on a card without a relation; this mask covers
  // them too.
  expect(hidden).toEqual(["", "（）L0002", "（）L0003"]);
  // As wide as it was, the mask would lie on the first card now.
  move({ personId: "L0002", style: { top: "500px" } }, { personId: "L0003", style: { left: "220px" } });
  expect(hiddenTexts()).toEqual(hidden);
  // The cards go different ways, so one outline cannot serve both. The second mask takes its id
  // from nextId, which openMasked set to 2.
  expect(currentDocument().annotations?.items.map(({ id }) => id)).toEqual(["ann-1", "ann-2"]);
  move({ personId: "L0002", style: { top: "600px" } }, { personId: "L0003", style: { top: "300px" } });
  expect(hiddenTexts()).toEqual(hidden);
  // Once each card has a mask of its own, moving them further apart splits nothing more.
  expect(currentDocument().annotations?.items).toHaveLength(2);
});

test("where cards lie on each other for a moment, a mask is for its own card alone", async () => {
  openMasked(box(225, 30, 425, 46));
  const hidden = hiddenTexts();
  expect(hidden).toEqual(["", "L0002", ""]);
  // The first card now reaches from 200 to beyond the masked name, so some of its own letters lie
  // under the mask for a while.
  move({ personId: "L0001", style: { left: "200px", top: "-20px" } });
  expect(hiddenTexts()[0]).not.toBe("");
  // A change to a third card, made while the two overlap, must not make the mask remember the
  // letters of the first card.
  move({ personId: "L0003", dataset: { memo: "要確認" } });
  move({ personId: "L0001", style: { left: "0px", top: "300px" } });
  expect(hiddenTexts()).toEqual(hidden);
  // Nor does one stay for who only lies under it.
  move({ personId: "L0001", style: { left: "200px", top: "-20px" } });
  // The first card still lies under the mask here, but the mask is not for it and goes with the
  // deleted card.
  await deletePersonCardsFromCanvas(["L0002"], { skipConfirm: true });
  expect(currentDocument().annotations!.items).toEqual([]);
});

test("a masked text is hidden again when it comes back to its card, and meanwhile nothing else is", () => {
  openMasked();
  // Address and register have the same wording, so only the kind of the text can tell which one
  // the mask is for.
  const dataset = { address: HOME, honseki: HOME, birth: "昭和40年1月1日" };
  move({ personId: "L0002", dataset });
  maskText("L0002", "本籍");
  const shapes = () => document.querySelectorAll(".mask-shape").length;
  expect([hiddenTexts()[1], shapes()]).toEqual([HOME, 1]);
  move({ personId: "L0002", dataset: { hideHonseki: "1" } });
  // The mask is not drawn while its text is away; it must not fall on the address, which reads the
  // same.
  expect([hiddenTexts()[1], shapes()]).toEqual(["", 0]);
  // A round trip through JSON, as through a saved file: what a waiting mask remembers has to be
  // part of the project.
  restoreAppState(JSON.parse(JSON.stringify(projectRecord())));
  // The card also moves while the mask waits, so the mask cannot simply return to its old place.
  move({ personId: "L0002", style: { top: "200px" } });
  expect([hiddenTexts()[1], shapes()]).toEqual(["", 0]);
  move({ personId: "L0002", dataset: { hideHonseki: "" } });
  expect([hiddenTexts()[1], shapes()]).toEqual([HOME, 1]);
});

test("a text from which the user dragged the mask away is not hidden when it goes and comes back", () => {
  openMasked();
  move({ personId: "L0002", dataset: { address: HOME, honseki: "松本市1番地" } });
  maskText("L0002", "住所");
  // The card goes up by 18 while the mask stays, which brings the register line under it in place
  // of the address.
  dragCard("L0002", [0, -18]);
  move({ personId: "L0002", style: { top: "300px" } });
  // The first round takes the address off the card and the second brings it back. If the mask
  // still remembered the address, it would hide it in the second round.
  for (const hideLastAddress of ["1", ""]) {
    move({ personId: "L0002", dataset: { hideLastAddress } });
    expect(hiddenTexts()[1]).toBe("松本市1番地");
  }
});

/**
 * In the order of the cards, as each name is looked for only in the hidden text of the card with
 * the same index.
 */
const NAMES = ["山田太郎", "L0002", "L0003"];

test.each<[string, () => unknown, readonly string[]]>([
  ["a card is dragged away and back", () => dragCard("L0002", [0, 300], [0, 0]), ["L0002"]],
  ["a card is dragged wholly under the mask of another one", () => dragCard("L0003", [-220, 0]), ["L0002", "L0003"]],
  ["the mask is dragged to another card", () => drag([300, 38], [520, 38]), ["L0003"]],
  [
    "its card is dragged away, and another one under it",
    () => dragCard("L0002", [0, 300]) ?? dragCard("L0003", [-220, 0]),
    ["L0003"],
  ],
])("a mask is for what the user hides with it: %s", async (_, dragged, expected) => {
  // The outline surrounds the whole second card, with a little room on each side. In the third
  // case the mask itself is dragged by 220, the distance from one card to the next. In the fourth,
  // dragCard returns undefined, so `??` goes on to the second drag.
  openMasked(box(218, 0, 432, 84));
  await dragged();
  // Puts the cards 300 px apart in one ordinary change. Whatever is still hidden then is what the
  // mask had taken for its own.
  move(
    ...["L0001", "L0002", "L0003"].map((personId, index) => ({
      personId,
      style: { left: "0px", top: `${300 * index}px` },
    })),
  );
  expect(NAMES.filter((name, index) => hiddenTexts()[index]!.includes(name))).toEqual(expected);
});

test.each([
  ["a line joins above", { death: "令和5年6月1日" }, "山田太郎"],
  ["another name stands below it", { death: "令和5年6月1日", name: "田中花子" }, "田中花子"],
  ["his name begins with the one before", { name: "山田太郎左衛門" }, "山田太郎左衛門"],
  ["his name stands in a line above", { regAddress: "山田太郎方" }, "山田太郎"],
  ["the line above goes", { lastAddress: "" }, "山田太郎"],
  ["what is not shown changes", { kana: "ヤマダ" }, "山田太郎"],
])("a hidden name stays hidden when its person is edited and %s", (_, typed, name) => {
  openMasked(box(5, 85, 205, 101));
  const before = currentDocument().annotations;
  openEditor("L0001");
  changeDraft((draft) => ({ ...draft, fields: { ...draft.fields, ...typed } }));
  saveEditor();
  expect(hiddenTexts()).toEqual([name, "", ""]);
  // The same object is expected, not just an equal one: an edit that changes nothing on the card
  // must leave the annotations untouched.
  if ("kana" in typed) expect(currentDocument().annotations).toBe(before);
  closeAllDialogs();
  // One undo has to take back the edit and what it did to the mask together.
  performUndo();
  expect([hiddenTexts(), currentDocument().annotations]).toEqual([["山田太郎", "", ""], before]);
});

test("deleting a husband uncovers nothing on his wife's card, and takes the mask on his own along", async () => {
  openMasked();
  const marriage = { ledgerId: "L0001", status: "現", marriageDate: "昭和40年1月1日", marriageDateEnabled: "1" };
  const card = findCard(currentDocument(), "L0002")!;
  const dataset = { ...card.dataset, name: "花子", spouseEntries: JSON.stringify([marriage]) };
  changeDocument((project) => updateCards(project, [withPrintedDates({ ...card, dataset })]));
  // Makes sure that the marriage line is drawn at first; its disappearance is what moves the texts
  // of the card.
  expect(cardElement("L0002")!.textContent).toContain("婚姻");
  maskText("L0001", "name");
  maskText("L0002", "name");
  expect(hiddenTexts()).toEqual(["山田太郎", "花子", ""]);
  await deletePersonCardsFromCanvas(["L0001"], { skipConfirm: true });
  expect(cardElement("L0002")!.textContent).not.toContain("婚姻");
  // Only two cards are left, so the wife's text is now the first.
  expect(hiddenTexts()).toEqual(["花子", ""]);
  // maskText names a mask after its person, so the id shows whose mask is left.
  expect(currentDocument().annotations!.items.map(({ id }) => id)).toEqual(["ann-L0002"]);
  performUndo();
  expect(hiddenTexts()).toEqual(["山田太郎", "花子", ""]);
});

test("with a deleted card go the masks that hid letters of it alone", async () => {
  // The second outline lies to the right of the name and covers no letter. The third reaches from
  // the first card over the gap to the name on the second.
  const [name, nothing] = [box(5, 85, 205, 101), box(100, 85, 205, 101)];
  const [nameAndNeighbour, neighbour] = [box(100, 30, 300, 46), box(225, 30, 425, 46)];
  openMasked(name, nothing, nameAndNeighbour, neighbour);
  const before = currentDocument();
  const shared = { ...before.annotations!.items[2], hides: ["L0002 name"] };
  await deletePersonCardsFromCanvas(["L0001"], { skipConfirm: true });
  // Only the first mask goes. The one without letters stays as it was, since it hid none of the
  // deleted card, and the shared one keeps its outline but is now for the neighbour's name alone.
  expect(currentDocument().annotations!.items).toEqual(before.annotations!.items.slice(1).with(1, shared));
  performUndo();
  // Undo returns the very project from before, so masks and cards come back in one step.
  expect(currentDocument()).toBe(before);
});

test("複製 makes no mask: it would lie on the card itself until the copy is moved", () => {
  openMasked(box(225, 30, 425, 46));
  const before = currentDocument().annotations;
  selectCard("L0002");
  duplicateSelection();
  expect(currentDocument().cards).toHaveLength(4);
  expect(currentDocument().annotations).toBe(before);
});

const HOME = "上田市国分123番地";
/**
 * Builds the date lines in the order given, one marriage for each date.
 */
const married = (...dates: readonly string[]) => ({
  extraDateLines: JSON.stringify(dates.map((value) => ({ label: "婚姻", value }))),
});

test.each<[string, string, Readonly<Record<string, string>>, string]>([
  ["an address, when the register is at the old one", "住所", { address: "松本市1番地" }, "松本市1番地"],
  ["a register, when the same address above it goes", "本籍", { hideLastAddress: "1" }, HOME],
  ["a memo that moves up", "memo", { memoMoveUp: "2" }, "要確認"],
  ["one of two marriages", "婚姻", married("昭和41年1月1日", "昭和50年1月1日"), "昭和41年1月1日"],
  [
    "one of two marriages, when the dates of both change",
    "婚姻",
    married("昭和41年1月1日", "昭和51年1月1日"),
    "昭和41年1月1日",
  ],
  [
    "one of two marriages, be it the first or the second of three",
    "婚姻",
    married("昭和30年1月1日", "昭和41年1月1日", "昭和50年1月1日"),
    "昭和30年1月1日昭和41年1月1日",
  ],
])("the line that was hidden stays hidden, and no other: %s", (_, kind, dataset, text) => {
  openMasked();
  const dates = married("昭和40年1月1日", "昭和50年1月1日");
  move({ personId: "L0002", dataset: { address: HOME, honseki: HOME, memo: "要確認", memoShow: "1", ...dates } });
  // The mask goes on the first line of its kind, which for the marriages is 昭和40年. With three
  // dates afterwards, 昭和50年 is the old second one, but the old first one may have become either of
  // the others, so both have to be hidden.
  maskText("L0002", kind);
  move({ personId: "L0002", dataset });
  expect(hiddenTexts()[1]).toBe(text);
});

test("what is written on a card that is wholly hidden is hidden too", () => {
  openMasked(box(215, 0, 435, 90));
  move({ personId: "L0002", dataset: { address: HOME, death: "令和5年6月1日", memo: "要確認", memoShow: "1" } });
  // Wide spaces are taken out of the drawn text before the comparison, so only written characters
  // have to match.
  expect(hiddenTexts()).toEqual(["", cardElement("L0002")!.textContent!.replaceAll("\u3000", ""), ""]);
});

test("a mask on a whole card that lost lines stays as it is until another card comes to stand below, then ends with its own", () => {
  openMasked(box(0, 0, 214, 115));
  const outline = () => pointsOf(currentDocument().annotations!.items[0]!.points);
  const before = outline();
  // The card loses its address, gets it back and loses it again. The outline must not follow, or
  // it would change with every switch.
  for (const hideLastAddress of ["1", "", "1"]) {
    move({ personId: "L0001", dataset: { hideLastAddress } });
    expect(outline()).toEqual(before);
  }
  // The second card comes to stand at 88, inside the 115 px that the old outline was high, so the
  // mask has to end with its own card: it becomes 210 px wide and as high as the card is now.
  move({ personId: "L0001", style: { left: "700px" } }, { personId: "L0002", style: { left: "700px", top: "88px" } });
  expect(hiddenTexts()).toEqual(["（被相続人）山田太郎", "", ""]);
  expect(outline()).toEqual(box(700, 0, 910, cardSize("L0001").height));
});

test("整列 puts nobody under a mask on two cards once one of them is deleted", async () => {
  const children = ["一郎", "二郎", "三郎", "四郎"];
  const births = children.map((name, index) => [name, { birth: `昭和${40 + index}年1月1日` }]);
  const paper = { ...currentDocument().paper, cols: 2, rows: 1 };
  openFamily({ 太郎: { decedent: true, children }, ...Object.fromEntries(births) }, {}, { paper });
  await autoLayoutFamilyTree();
  const [second, third] = ["二郎", "三郎"].map((personId) => placeOf(findCard(currentDocument(), personId)!));
  const { width, height } = cardSize("三郎");
  // Reaches from the second brother to the third with 3 px to spare on each side, so the space
  // between them is covered as well.
  const points = box(second!.left - 3, second!.top - 3, third!.left + width + 3, third!.top + height + 3);
  const items = [{ id: "ann-1", type: "mask", points }];
  changeDocument((project) => ({ ...project, annotations: { items } }));
  const hidden = hiddenTexts();
  // The father comes first, then the four children, so only the two in the middle may be hidden
  // before the deletion.
  expect(hidden.map((text) => text !== "")).toEqual([false, false, true, true, false]);
  await deletePersonCardsFromCanvas(["二郎"], { skipConfirm: true });
  await autoLayoutFamilyTree();
  // Arranging closes the gap, and another card could come to stand where the deleted one was. The
  // old list without its third entry says that nobody did so under the mask.
  expect(hiddenTexts()).toEqual(hidden.toSpliced(2, 1));
});

test("whoever was dragged out from under a mask and comes back is hidden again, also below another one of its cards", () => {
  openMasked();
  move({ personId: "L0002", style: { left: "0px", top: "120px" } });
  const items = [{ id: "ann-1", type: "mask", points: box(0, 0, 190, 202) }];
  // One outline from the top of the first card down over the second, which stands at 120 below it.
  changeDocument((project) => ({ ...project, annotations: { items } }));
  const hidden = hiddenTexts();
  expect(hidden[1]).toBe("（）L0002");
  // The pointer takes the card out of the mask, and the ordinary change after it puts it back at
  // exactly the old place. The mask has to cover it again although the first card kept the mask in
  // use meanwhile.
  dragCard("L0002", [300, 300]);
  move({ personId: "L0002", style: { left: "0px", top: "120px" } });
  expect(hiddenTexts()).toEqual(hidden);
});

test("a mask that reaches into the blank part of the card beside its own hides nothing that is written there later", () => {
  openMasked();
  move({ personId: "L0001", dataset: { hideLastAddress: "1" } });
  // Begins at 190, inside the first card, where nothing is written as long as its address is not
  // shown.
  const items = [{ id: "ann-1", type: "mask", points: box(190, 30, 425, 80) }];
  changeDocument((project) => ({ ...project, annotations: { items } }));
  // The first round changes nothing; the second writes the long address, which reaches into that
  // part of the card.
  for (const hideLastAddress of ["1", ""]) {
    move({ personId: "L0001", dataset: { hideLastAddress } });
    expect(hiddenTexts()).toEqual(["", "L0002", ""]);
  }
});

test("whose card overlaps a masked one stays legible when lines join above his name", () => {
  openMasked(box(215, 195, 435, 287));
  // The third card overlaps the masked one from above. Its own name is still clear of the mask,
  // and the check below makes sure of that first.
  move({ personId: "L0002", style: { top: "200px" } }, { personId: "L0003", style: { left: "220px", top: "125px" } });
  const hidden = hiddenTexts();
  expect(hidden).toEqual(["", "（）L0002", ""]);
  // Two new lines push the name down towards the mask, which has to give way to it and still hide
  // the other card.
  move({ personId: "L0003", dataset: { address: HOME, honseki: HOME } });
  expect(hiddenTexts()).toEqual(hidden);
});

test("what comes between the texts under one mask stays free", () => {
  openMasked();
  move({ personId: "L0002", dataset: { memo: "要確認", memoShow: "1" } });
  maskText("L0002", "name", "memo");
  expect(hiddenTexts()[1]).toBe("L0002要確認");
  // The memo moves above the brackets, which then stand between the two hidden texts. One outline
  // around both would cover them, so the mask has to become two.
  move({ personId: "L0002", dataset: { memoMoveUp: "2" } });
  expect(hiddenTexts()[1]).toBe("要確認L0002");
  expect(currentDocument().annotations?.items).toHaveLength(2);
});

/** As the pointer moves it: to each place, counted from where it was. */
function dragCard(personId: string, ...shifts: readonly (readonly [dx: number, dy: number])[]): void {
  // Read once before the loop, so every shift counts from the start: [0, 300] and then [0, 0]
  // bring the card back to where it was.
  const { left, top } = placeOf(findCard(currentDocument(), personId)!);
  for (const [dx, dy] of shifts) {
    const style = placeStyle({ left: left + dx, top: top + dy });
    changeDocument((project) => updateCards(project, [{ personId, style }]), { byPointer: true });
  }
}

/** Puts one mask on texts of a card that follow each other, each the first of its kind. */
function maskText(personId: string, ...kinds: readonly string[]): void {
  const texts = textsOn(findCard(currentDocument(), personId)!, currentDocument());
  const characters = kinds.flatMap((kind) => texts.find((text) => text.kind === kind)!.characters);
  // The widest line sets the right edge, while left and top come from the first character and the
  // bottom from the last. The kinds therefore have to be given in the order in which they stand on
  // the card.
  const right = Math.max(...characters.map(({ left, width }) => left + width));
  const [{ left, top }, last] = [characters[0]!, characters.at(-1)!];
  const item = { id: `ann-${personId}`, type: "mask", points: box(left, top, right, last.top + last.height) };
  // Needs a chart whose annotations already hold a list, which openMasked leaves even without
  // outlines. A second call for the same person would give the same id again.
  changeDocument((project) => ({ ...project, annotations: { items: [...project.annotations!.items, item] } }));
}

/**
 * With this height, A covers 0 to 80 and B 100 to 180, and a mask from 60 to 125 therefore covers
 * 20 px of A and 25 of B.
 */
const SIZE = { width: 200, height: 80 };

/** One below the other, 20 px apart. D and E are hidden, and D lies on C. */
const cards = [
  ["A", 0, "person"],
  ["B", 100, "person"],
  ["C", 200, "person"],
  ["D", 200, "person card-hidden"],
  ["E", 400, "person card-hidden"],
].map(
  ([ledgerId, top, className], index): Card => ({
    stateId: `cardstate-${index}`,
    className: String(className),
    style: { left: "0px", top: `${top}px`, width: "", height: "" },
    dataset: { ledgerId: String(ledgerId) },
  }),
);

/** So far each card is moved to the right. */
const STEPS: Readonly<Record<string, number>> = { A: 1000, B: 2000, C: 3000, D: 4000, E: 5000 };

const mask = (points: readonly Point[]) => ({ id: "ann-1", type: "mask", points });
/**
 * For outlines that are no upright boxes, such as one whose sides cross.
 */
const through = (...points: readonly (readonly [number, number])[]) => points.map(([x, y]) => ({ x, y }));

// The number is the step of the card that the mask should follow, and 0 means that it stays. The
// outline that runs around a card has a bounding box that contains the card, so that box alone
// cannot decide. Where C and D coincide, the visible C wins.
test.each<[string, OpenRecord, number]>([
  ["a name", mask(box(10, 30, 80, 44)), 1000],
  ["more of B than of A", mask(box(10, 60, 80, 125)), 2000],
  ["more of A than of B", mask(box(10, 40, 80, 110)), 1000],
  ["a name, drawn crosswise", mask(through([10, 110], [80, 110], [10, 170], [80, 170])), 2000],
  ["only a corner of a card", mask(through([190, 70], [400, 90], [400, 400])), 1000],
  ["nothing of the card that it runs around", mask(through([300, 0], [300, 90], [-50, 90], [-50, 85], [250, 85])), 0],
  ["a card that is seen, and the hidden one on it", mask(box(10, 210, 80, 230)), 3000],
  ["a hidden card alone", mask(box(10, 410, 80, 430)), 5000],
  ["no card", mask(box(10, 82, 80, 98)), 0],
  ["a text over a card", { id: "ann-1", type: "text", x: 10, y: 30, w: 50, h: 20 }, 0],
])("a mask goes with the card of which it covers most: %s", (_, item, expected) => {
  const before = { ...startDocument, cards, annotations: { items: [item] } };
  // All cards move in the same change, each by its own distance, so the shift of the mask names
  // the card it went with. Only `left` is patched; the tops stay.
  const moved = updateCards(
    before,
    Object.entries(STEPS).map(([personId, left]) => ({ personId, style: { left: placeStyle({ left, top: 0 }).left } })),
  );
  const [after] = withMasksOnCards(moved, before, () => SIZE).annotations?.items ?? [];
  const shifts = pointsOf(after?.points).map(({ x, y }, index) => {
    const from = pointsOf(item.points)[index]!;
    return [x - from.x, y - from.y];
  });
  // Each corner must have moved by the same distance, straight to the right, so the shape is kept.
  // For the text there are no points, and the check below does the work.
  expect(shifts).toEqual(pointsOf(item.points).map(() => [expected, 0]));
  // What goes with no card has to be the same object, not a copy of it.
  if (expected === 0) expect(after).toBe(item);
});
