/*
 * Checks the way of a project file into the store and out again. `restoreAppState` reads an object
 * and puts it in place of the open document, `currentDocument` shows what became of it, and
 * `collectAppState` writes it out. Single values that make no sense are mended, while a wrong
 * shape of the cards refuses the whole file and leaves the open document alone. The store is
 * shared, so it is set back before each test. The last test registers steps for reading and
 * writing and does not take them back, so a test placed after it would run with them.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { findCard, updateCards } from "./cards";
import { checkAppState, collectAppState, registerReadStep, registerSection, restoreAppState } from "./project-file";
import { startDocument } from "./start";
import { changeDocument, clearUndo, currentDocument, replaceDocument, undoStepCount } from "./store";
import type { ProjectDocument } from "./types";

/**
 * A fixed time, handed to `collectAppState` in the first test, so that this key compares equal
 * too.
 */
const savedAt = "2024-05-01T03:04:05.678Z";

/**
 * Each value is one that reading leaves as it is: gapStart -4 and gapEnd 60, for example, stand
 * right at their limits. The keys are in the order in which they are written, which the first test
 * relies on. Unknown names stand both at the top and in the card's data, because both have to
 * survive.
 */
const file = {
  version: "download-enabled-v2-state-store",
  savedAt,
  paper: { cols: 2, rows: 3, margins: { top: 12.5, bottom: 150, right: 0, left: 5 }, autoFitToMargins: false },
  display: {
    zoomScale: 0.8,
    personCardWidth: "300px",
    personCardHeight: "",
    personCardFontFamily: '"MS Mincho","ＭＳ 明朝","MS PMincho","ＭＳ Ｐ明朝","ZelkoraEUDC",serif',
    personCardFontSize: "11pt",
    personCardFontSizePt: 11,
    personCardFontSizeUnit: "pt",
    personCardLetterWidth: 14.4,
    inlineRelationName: "1",
  },
  counters: { newCardCounter: 9 },
  annotations: { items: [{ id: "ann-1", type: "text", points: [{ x: 1 }] }], nextId: 2, paletteMin: true },
  rasterizedImages: { items: [{ id: "zk-image-1" }], nextId: 2 },
  relationshipLayout: {
    bundleHorizontalOffsets: { "bundle:L0001+L0002": 12.5 },
    relationshipLineOffsets: { "marriage:L0001↔L0002": { dx: 3, dy: 0, elbowDx: 0, gapStart: -4, gapEnd: 60 } },
  },
  hiddenRelationshipKeys: ["parent-child:L0002→L0001", "marriage:L0001↔L0002"],
  kosekiInfoMemos: { 札幌市: "除籍", 空: "" },
  kosekiRequestRows: [{ id: "r1", ledgerId: "L0001", obtained: true }],
  cards: [
    {
      stateId: "cardstate-0007",
      index: 0,
      className: "person zk-card-pinned open-editor",
      style: { left: "12px", top: "-3.5px", width: "", height: "" },
      dataset: { ledgerId: "L0001", name: "太郎", fromALaterVersion: "1", cardStateId: "cardstate-0007" },
    },
  ],
  fromALaterVersion: { list: [1, null, { a: "b" }] },
};

// The undo steps are cleared last, so that counting starts at 0 whatever the replacing left
// behind.
beforeEach(() => {
  replaceDocument(startDocument);
  clearUndo();
});

test("a file comes back equal, its keys in order and unknown ones last", () => {
  expect(restoreAppState(JSON.parse(JSON.stringify(file)))).toMatchObject({ ok: true });
  // The texts are compared because `toEqual` would not notice a different order of keys.
  expect(JSON.stringify(collectAppState(new Date(savedAt)))).toBe(JSON.stringify(file));
});

test("what was collected or read is a copy", () => {
  const state = collectAppState() as { cards: { dataset: Record<string, string> }[] };
  // If the collected state shared its objects with the store, this name would show up in the start
  // document, which is the open one here.
  state.cards[0]!.dataset.name = "太郎";
  const items = [{ id: "ann-1" }];
  restoreAppState({ ...state, annotations: { items } });
  // The other direction: whoever handed in an object may go on changing it after it was read.
  items[0]!.id = "ann-2";
  expect(startDocument.cards[0]?.dataset.name).toBeUndefined();
  expect(currentDocument().annotations?.items).toEqual([{ id: "ann-1" }]);
});

describe("older and damaged files", () => {
  // Each row has a title, the keys to change, the part of the document to look at and what is
  // expected there. Numbers are read from the front of a text and cut or rounded, then held within
  // limits: "3abc" columns give 3, 2.9 rows give 2 and 12 rows give 10. Offsets are rounded with
  // halves going up, so 2.5 becomes 3 and -2.5 becomes -2, and a gapEnd of 75 becomes 60.
  test.each<[string, object, (document: ProjectDocument) => unknown, unknown]>([
    ["any version", { version: "x" }, ({ cards }) => cards.length, 1],
    [
      "sheets",
      { paper: { cols: "abc", rows: 12 } },
      ({ paper }) => paper,
      { cols: 1, rows: 10, margins: { top: 0, bottom: 0, right: 0, left: 0 }, autoFitToMargins: true },
    ],
    [
      "margins",
      { paper: { cols: "3abc", rows: 2.9, margins: { top: "7.5", bottom: "広い", left: null } } },
      ({ paper: { cols, rows, margins } }) => [cols, rows, margins],
      [3, 2, { top: 7.5, bottom: 0, right: 0, left: 0 }],
    ],
    ["size in px", { display: { personCardFontSize: "12px" } }, ({ display }) => display.personCardFontSizePt, 12],
    ["zoom", { display: { zoomScale: 9 } }, ({ display }) => display.zoomScale, 4],
    ["switch", { display: { inlineRelationName: true } }, ({ display }) => display.inlineRelationName, true],
    [
      "texts that would reach a style",
      { display: { personCardWidth: "1px;}", personCardHeight: "9em", personCardFontFamily: "x}</style>" } },
      ({ display }) => [display.personCardWidth, display.personCardHeight, display.personCardFontFamily],
      ["", "", startDocument.display.personCardFontFamily],
    ],
    [
      "memos under their older name",
      { kosekiInfoMemos: undefined, kosekiInfoMemoMap: { " 札幌市 ": 5, " ": "x", 小樽市: null } },
      ({ kosekiInfoMemos, otherKeys }) => [kosekiInfoMemos, otherKeys],
      [{ 札幌市: "5", 小樽市: "" }, { fromALaterVersion: file.fromALaterVersion }],
    ],
    [
      "line offsets",
      {
        relationshipLayout: {
          bundleHorizontalOffsets: { a: "12", b: "x" },
          relationshipLineOffsets: { a: { dx: 2.5, dy: -2.5, elbowDx: -0.2, gapStart: -9, gapEnd: 75 }, b: null },
        },
      },
      ({ relationshipLayout }) => relationshipLayout,
      {
        bundleHorizontalOffsets: { a: 12, b: 0 },
        relationshipLineOffsets: {
          a: { dx: 3, dy: -2, elbowDx: 0, gapStart: -4, gapEnd: 60 },
          b: { dx: 0, dy: 0, elbowDx: 0, gapStart: 0, gapEnd: 0 },
        },
      },
    ],
    [
      "hidden lines",
      { hiddenRelationshipKeys: ["b", "", "a", null, "b"] },
      ({ hiddenRelationshipKeys }) => hiddenRelationshipKeys,
      ["b", "a"],
    ],
    [
      "no objects and images",
      { annotations: null, rasterizedImages: undefined },
      ({ annotations, rasterizedImages }) => [annotations, rasterizedImages],
      [null, { items: [], nextId: 1 }],
    ],
    [
      "attributes that are no texts",
      { cards: [{ dataset: { a: null, b: 5, c: [{ name: "花子" }], d: false } }] },
      ({ cards }) => cards[0],
      {
        stateId: "cardstate-0001",
        className: "person open-editor",
        style: { left: "", top: "", width: "", height: "" },
        dataset: { a: "", b: "5", c: '[{"name":"花子"}]', d: "false", cardStateId: "cardstate-0001" },
      },
    ],
    [
      "marks of the moment",
      { cards: [{ className: "person selected inheritance-decedent-highlight zk-card-pinned open-editor" }] },
      ({ cards }) => cards[0]?.className,
      "person zk-card-pinned open-editor",
    ],
    [
      "state IDs that are missing, repeated or differ from the attribute",
      {
        cards: [
          { dataset: { name: "一郎" } },
          { stateId: "cardstate-0001", dataset: { name: "二郎", cardStateId: "cardstate-0005" } },
          { dataset: { name: "三郎", cardStateId: " cardstate-0002 " } },
          { stateId: "cardstate-0001", dataset: { name: "四郎" } },
        ],
      },
      ({ cards }) => cards.map(({ stateId, dataset }) => [dataset.name, stateId, dataset.cardStateId === stateId]),
      [
        ["一郎", "cardstate-0003", true],
        ["二郎", "cardstate-0001", true],
        ["三郎", "cardstate-0002", true],
        ["四郎", "cardstate-0004", true],
      ],
    ],
  ])("%s", (_, change, part, expected) => {
    // A changed key replaces the whole key of `file`, so a paper with just columns and rows has no
    // margins left, and undefined stands for a missing key. State IDs, traced: 一郎 has none, 二郎
    // keeps 0001 over the 0005 of his attribute, 三郎 takes 0002 from his, without the spaces, and
    // 四郎 repeats 0001. The highest number in use is 2, so 一郎 gets 0003 and 四郎 gets 0004.
    restoreAppState({ ...file, ...change });
    expect(part(currentDocument())).toEqual(expected);
  });

  // 1e-9 and 1e9 are positive numbers, so a check for the sign alone would let them pass. The
  // width is then missing, and the 14.4 of `file` is not used.
  test.each([undefined, "広い", 0, -14, 1e-9, 1e9])("no width of letters: %s", (personCardLetterWidth) => {
    restoreAppState({ ...file, display: { ...file.display, personCardLetterWidth } });
    expect(currentDocument().display.personCardLetterWidth).toBeUndefined();
  });

  // The cards must be a list of records, and data that are given must be a record. "[object
  // Object]" is what remains of an object that was turned into a text, so nothing could be read
  // from it. An entry without any data is accepted, as the row on marks of the moment shows.
  test.each([
    ["no record", "text"],
    ["nothing", null],
    ["no cards", { ...file, cards: undefined }],
    ["cards that are no list", { ...file, cards: {} }],
    ["an entry that is no record", { ...file, cards: [...file.cards, null] }],
    ["a person whose data are no record", { ...file, cards: [{ dataset: "[object Object]" }] }],
  ])("refused, with nothing changed: %s", (_, state) => {
    // Leaves exactly one undo step, so that the count below shows both a step too many and a lost
    // one.
    changeDocument((document) => ({ ...document, kosekiInfoMemos: { a: "b" } }));
    const before = currentDocument();
    expect(restoreAppState(state)).toEqual({ ok: false, message: "読込データの形式が正しくありません。" });
    expect(currentDocument()).toBe(before);
    expect(undoStepCount()).toBe(1);
  });
});

test("a file that lacks keys keeps paper, counter and look of the open project, and nothing of its client", () => {
  restoreAppState(file);
  // Has to be kept before the next reading replaces the document.
  const open = currentDocument();
  restoreAppState({ cards: [] });
  // Paper, counters and most of the look come from the open project. The relation names and the
  // width of letters fall back, and annotations, memos, hidden lines and unknown keys are those of
  // the start document.
  expect(currentDocument()).toEqual({
    ...startDocument,
    paper: open.paper,
    counters: open.counters,
    display: { ...open.display, inlineRelationName: false, personCardLetterWidth: undefined },
    cards: [],
  });
  // An empty text is a value and not a missing key: the width goes from "300px" to "", while the
  // font size, which is not named, stays at 11.
  restoreAppState({ cards: [], display: { personCardWidth: "", personCardHeight: "" } });
  expect(currentDocument().display).toMatchObject({ personCardWidth: "", personCardFontSizePt: 11 });
  // Files of charts without masks stay as they were.
  expect(collectAppState().display).not.toHaveProperty("personCardLetterWidth");
});

test("features refine their keys, then put the document in order; one that fails refuses the file", () => {
  // `read` works on the rows of the file, `write` on those that go out. The latter is given the
  // document too, so it can add a name that is not kept in the rows.
  registerSection("kosekiRequestRows", {
    read: (rows) => rows.filter((row) => row.ledgerId !== ""),
    write: (rows, document) =>
      rows.map((row) => ({ ...row, name: findCard(document, String(row.ledgerId))?.dataset.name })),
  });
  // Runs on the finished document, after the sections have been read, and may return a changed
  // one. Throwing is its way to refuse the file.
  registerReadStep((document) => {
    if (document.kosekiRequestRows.length > 1) throw new Error("broken");
    return updateCards(document, [{ personId: "L0001", dataset: { kana: "たろう" } }]);
  });
  const [card] = file.cards;
  const cards = [{ ...card, dataset: { ledgerId: "L0001", name: "太郎" } }];
  // Two rows go in, but `read` drops the one with the empty ledgerId. The step then counts one row
  // and does not throw, which shows the order of the two.
  restoreAppState({ ...file, cards, kosekiRequestRows: [{ ledgerId: "" }, { ledgerId: "L0001" }] });
  expect(findCard(currentDocument(), "L0001")?.dataset).toEqual({
    ledgerId: "L0001",
    name: "太郎",
    kana: "たろう",
    cardStateId: "cardstate-0007",
  });
  // The name comes from the card at the moment of writing.
  expect(collectAppState().kosekiRequestRows).toEqual([{ ledgerId: "L0001", name: "太郎" }]);

  // The failure is expected, so it is counted and kept out of the output.
  const log = vi.spyOn(console, "error").mockImplementation(() => {});
  // These rows have no ledgerId at all. As undefined is not "", both pass `read`, and the step
  // throws at a count of 2.
  expect(checkAppState({ ...file, kosekiRequestRows: [{}, {}] }).ok).toBe(false);
  expect(log).toHaveBeenCalledOnce();
  log.mockRestore();
});
