/*
 * Adds persons on the running page by the button, by the keys Z and X, and from an index record,
 * then reads the newest card, the selection and the number of undo steps. Unless a test opens its
 * own chart, it starts with L0001 and L0007 and an empty undo history. The clock is replaced by a
 * number that the tests move themselves, because the place of a card added by keys depends on the
 * time since the one before.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { userEvent } from "vitest/browser";
import { byId } from "../base/elements";
import { findCard, placeOf, updateCards } from "../document/cards";
import { selection } from "../document/selection";
import { startDocument } from "../document/start";
import { changeDocument, currentDocument, performUndo, undoStepCount } from "../document/store";
import { openChart, startPage } from "../testing/start-page";
import { importPersonFromIndexRecord } from "./add-card";
import { cardSize } from "./card-elements";
import { canvasPoint } from "./surface";

let now = 0;

beforeAll(startPage);
beforeEach(() => {
  // The time of the last added card outlives a test. Ten seconds are more than the 1400 ms of a
  // quick repeat, so each test starts its count anew.
  now += 10_000;
  // The clock stands still within a test, so repeats count as quick however slowly the browser
  // works.
  vi.spyOn(performance, "now").mockImplementation(() => now);
  // The numbers have a gap: the next ID is L0008, after the highest one, and not L0002 or L0003.
  openChart({ L0001: [0, 0], L0007: [300, 0] });
  byId("canvasViewport").scrollTo(0, 0);
});
afterEach(() => void vi.restoreAllMocks());

const newest = () => currentDocument().cards.at(-1)!;
/**
 * X is pressed and released while Z is held down.
 */
const pressChord = () => userEvent.keyboard("{z>}{x>}{/x}{/z}");
const movePointer = (clientX: number, clientY: number) =>
  document.body.dispatchEvent(new PointerEvent("pointermove", { clientX, clientY, bubbles: true }));
/** The place of a card whose middle is so far from a point, in whole px. */
const around = ({ x, y }: { x: number; y: number }, right: number, down: number) => ({
  left: Math.round(x + right - 105),
  top: Math.round(y + down - 41),
});

test("the button adds a blank person with the next ID at a free place, selected and in view, as one undo step", async () => {
  await userEvent.fill(byId("cardSearchInput"), "太郎");
  await userEvent.click(byId("addCardFromList"));
  expect(byId("cardSearchInput", HTMLInputElement).value).toBe("");
  // L0007 reaches from 300 to 510 px, so the first free place in this row is to the right of it,
  // with a gap of about 20 px.
  expect(newest()).toEqual({
    stateId: "cardstate-0003",
    className: "person open-editor",
    style: { left: expect.stringMatching(/^530.6/), top: "0px", width: "", height: "" },
    dataset: {
      cardStateId: "cardstate-0003",
      ledgerId: "L0008",
      name: "",
      sex: "不明",
      ...Object.fromEntries(
        ["relation", "displayRelation", "kana", "birth", "death", "address", "lastAddress", "honseki", "regAddress"]
          .concat(["nyufuMarriageEnabled", "nyufuMarriage", "retirementEnabled", "retirement"])
          .concat(["nyufuMarriageKeepHouseHead", "nyufuDivorceEnabled", "nyufuDivorce"])
          .map((field) => [field, ""]),
      ),
      spouseEntries: "[]",
      children: "[]",
      parents: "[]",
    },
  });
  expect([selection().focus, currentDocument().counters.newCardCounter]).toEqual(["L0008", 2]);
  await userEvent.click(byId("closeModal"));
  performUndo();
  // The card and the counter are written in one change, so a single undo takes back both.
  expect([currentDocument().cards.length, undoStepCount()]).toEqual([2, 0]);
});

test("a free place is looked for where the user looks, and hidden cards do not take any", async () => {
  // The hidden card stays at 0, 0, and the new one may stand right on it.
  changeDocument((project) => updateCards(project, [{ personId: "L0001", className: "person card-hidden" }]));
  await userEvent.click(byId("addCardFromList"));
  expect(placeOf(newest())).toEqual({ left: 0, top: 0 });

  // More rows make the paper long enough to scroll down to 1500.
  openChart({ L0001: [0, 0] }, { paper: { ...startDocument.paper, rows: 3 } });
  // Without an animation the view is already there when the button is clicked.
  byId("canvasViewport").scrollTo({ top: 1500, behavior: "instant" });
  await userEvent.click(byId("addCardFromList"));
  expect(placeOf(newest()).top).toBeGreaterThan(1450);
  expect(placeOf(newest()).top).toBeLessThan(1500);
});

test("on full paper a card stands where its number puts it", async () => {
  // Cards 82 px high stand 92 px apart, which leaves gaps of 10 px, too low for another card. Four
  // columns of twelve make 48 cards, L1001 to L1048.
  const column = (left: number) => Array.from({ length: 12 }, (_, row): [number, number] => [left, row * 92]);
  const places = [...column(0), ...column(222), ...column(444), ...column(584)];
  openChart(Object.fromEntries(places.map((place, index) => [`L${1001 + index}`, place])));
  await userEvent.click(byId("addCardFromList"));
  const { left, top } = placeOf(newest());
  expect([Math.round(left), Math.round(top)]).toEqual([79, 1438]);
});

test("a person from the index gets a place that is free for all that is known of him", () => {
  // The row leaves 100 px free above it, enough for a card of 82 px but not for one that long data
  // has made higher than 100 px.
  const row = { L0001: [0, 100], L0002: [222, 100], L0003: [444, 100], L0004: [584, 100] } as const;
  openChart(row);
  importPersonFromIndexRecord({ name: "山田花子" });
  expect(placeOf(newest()).top).toBe(0);

  openChart(row);
  const address = "東京都千代田区霞が関一丁目1番1号";
  importPersonFromIndexRecord({ name: "山田花子", birth: "昭和40年3月1日", address, honseki: address });
  expect(cardSize("L0005").height).toBeGreaterThan(100);
  // The higher card no longer fits above the row and has to go below it, so the place is chosen by
  // the size the data will need.
  expect(placeOf(newest()).top).toBeGreaterThan(100 + cardSize("L0001").height);
  // Opening the chart again has emptied the undo history, so only the second import counts.
  expect(undoStepCount()).toBe(1);
});

test("Z and X put the middle of a card under the pointer, whoever stands there; quick repeats stand beside each other", async () => {
  const pointer = canvasPoint(800, 400);
  // Window and canvas coordinates differ by more than 300 px here, so mixing them up could not go
  // unnoticed.
  expect(pointer.x).toBeLessThan(800 - 300);
  movePointer(800, 400);
  await pressChord();
  // The expected place is the pointer less 105 and 41, half of a card of 210 by 82 px.
  expect([placeOf(newest()), selection().focus]).toEqual([around(pointer, 0, 0), "L0008"]);
  // Z stays down while X is pressed twice, which adds two cards. The second of them is repeat 2
  // and is shifted by 2 × 18 = 36 px.
  await userEvent.keyboard("{z>}{x>}{/x}{x>}{/x}{/z}");
  expect(placeOf(newest())).toEqual(around(pointer, 36, 36));
  // Repeats 3 to 9 follow. The shift stops growing at 8 × 18 = 144 px, so the tenth card stands
  // exactly on the ninth.
  for (let repeat = 3; repeat < 10; repeat += 1) await pressChord();
  expect([placeOf(newest()), undoStepCount()]).toEqual([around(pointer, 144, 144), 10]);

  // X before Z is not the chord, and in a text field both keys are only typing. Neither adds a
  // card, so the count stays at 10.
  await userEvent.keyboard("{x>}{z>}{/z}{/x}");
  await userEvent.click(byId("cardSearchInput"));
  await pressChord();
  byId("cardSearchInput").blur();
  expect(undoStepCount()).toBe(10);

  // The click into the search field has moved the pointer away, so it is put back first.
  movePointer(800, 400);
  // One ms more than the 1400 that still count as quick: the shift starts again at 0.
  now += 1401;
  await pressChord();
  expect(placeOf(newest())).toEqual(around(pointer, 0, 0));
});

test.each([
  ["beside the canvas", () => movePointer(100, 400)],
  ["where it was before another program had the focus", () => window.dispatchEvent(new Event("blur"))],
])("with the pointer %s, the card stands below the middle of the view", async (_, leave) => {
  // The pointer is over the canvas first, so each case proves that this earlier place is no longer
  // used.
  movePointer(800, 400);
  leave();
  await pressChord();
  const { left, top } = byId("canvasViewport").getBoundingClientRect();
  const { clientWidth, clientHeight } = byId("canvasViewport");
  // The client size leaves out the scroll bars, so this is the middle of what can be seen.
  const middle = canvasPoint(left + clientWidth / 2, top + clientHeight / 2);
  expect(placeOf(newest())).toEqual(around(middle, 0, 80));
});

test("a person from the index gets an ID of this project and says where it comes from, all as one undo step", () => {
  const record = {
    caseId: " 2001 ",
    personId: "L0003",
    caseName: "山田家",
    decedent: true,
    displayRelation: "長女",
    name: " 山田花子 ",
    kana: "ヤマダハナコ",
    sex: "女",
    birth: "昭和40年3月1日",
    kosekiObtained: true,
    memo: "除票なし",
  };
  // L0003 is free in this project, yet the foreign ID is kept only in the memo. The relation is
  // not taken over either, and the blanks around name and case ID are cut off.
  expect(importPersonFromIndexRecord(record)).toBe("L0008");
  expect(findCard(currentDocument(), "L0008")!.dataset).toMatchObject({
    name: "山田花子",
    kana: "ヤマダハナコ",
    sex: "女",
    relation: "",
    displayRelation: "",
    birth: "昭和40年3月1日",
    death: "",
    kosekiObtained: "1",
    memo: "除票なし\n【人物索引から取込】元案件ID：2001 ／ 元人物ID：L0003 ／ 元案件名：山田家",
  });
  // The list is evaluated in order: the counts are read after the undo, then null is refused with
  // undefined.
  performUndo();
  expect([currentDocument().cards.length, undoStepCount(), importPersonFromIndexRecord(null)]).toEqual([
    2,
    0,
    undefined,
  ]);
  // Without a case name the memo ends after the person ID, without a memo of its own it has no
  // line before the origin, and a missing sex becomes 不明.
  importPersonFromIndexRecord({ caseId: "2001", personId: "L0003" });
  expect(newest().dataset).toMatchObject({
    sex: "不明",
    kosekiObtained: "",
    memo: "【人物索引から取込】元案件ID：2001 ／ 元人物ID：L0003",
  });
});
