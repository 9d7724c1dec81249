/*
 * Follows stored annotations from raw file data to what is drawn, and checks the rules for IDs,
 * palette flags and pictures on the way. Most cases send loose, partly damaged data through
 * `opened`, then compare either the result of `drawnAnnotations` or the records the project keeps.
 * The others begin with `startDocument` or an opened project and apply state changes, each to the
 * project that the one before returned. No canvas is involved, so text boxes have their default
 * sizes.
 */
import { expect, test } from "vitest";
import { checkAppState } from "../document/project-file";
import { startDocument } from "../document/start";
import type { ProjectDocument } from "../document/types";
import { drawnAnnotations } from "./drawn";
import { addImage } from "./images/image-item";
import { addItems, annotationsOf, updateItems, withAnnotations } from "./state";

/** The project of a file with these objects. */
function opened(annotations: unknown, more: object = {}): ProjectDocument {
  const checked = checkAppState({ cards: [], annotations, ...more });
  // The throw narrows the result, so that `document` can be read below, and shows the reader's own
  // message when a file is refused.
  if (!checked.ok) throw new Error(checked.message);
  return checked.document;
}

const ids = (project: ProjectDocument) => annotationsOf(project).items.map(({ id }) => id);
/**
 * No size is known for any ID, so `drawnAnnotations` falls back to `defaultSize`: the sticky note
 * below comes out as 150 by 92.
 */
const drawn = (project: ProjectDocument) => drawnAnnotations(project, () => undefined);

test("lines come first, then masks, texts and images, each in the order of the list; hidden ones are left out", () => {
  const project = opened(
    {
      items: [
        { id: "ann-1", type: "sticky", x: 5, y: 6, text: "要確認" },
        { id: "ann-2", type: "mask", points: [{ x: 1, y: 2 }] },
        { id: "ann-3", type: "line", lineType: "spouse", w: 18, h: 110 },
        { id: "ann-4", type: "title", text: "題", hidden: true },
        { id: "ann-5", type: "text", text: 12, stampType: "x", x: "7" },
      ],
    },
    { rasterizedImages: { items: [{ src: "data:image/png;base64,AA", w: 10, h: 20 }] } },
  );
  // `toMatchObject` also compares the length of the list, so a hidden title that came back would
  // fail here. Loose values are converted on the way: x "7" becomes left 7, the number 12 the text
  // "12", and the picture without an ID gets zk-image-1.
  expect(drawn(project)).toMatchObject([
    { kind: "line", id: "ann-3", lineType: "spouse" },
    { kind: "mask", id: "ann-2", points: [{ x: 1, y: 2 }] },
    { kind: "sticky", id: "ann-1", box: { left: 5, top: 6, width: 150, height: 92 }, stamp: "" },
    { kind: "text", id: "ann-5", box: { left: 7 }, text: "12", stamp: "×", fontSizePt: 12 },
    { kind: "image", id: "zk-image-1", box: { width: 10, height: 20 } },
  ]);
});

test("a text that follows the paper takes its font size, within 8 to 26 pt", () => {
  const items = [
    { id: "ann-1", type: "title", fontSize: 18, usePaperFontSize: true },
    { id: "ann-2", type: "title", fontSize: 18 },
    { id: "ann-3", type: "title" },
    { id: "ann-4", type: "okugaki" },
  ];
  // Only text kinds have a `fontSizePt`; the `in` check narrows the union and would give false for
  // a line, mask or image.
  const sizes = (pt: number) =>
    drawn(opened({ items }, { display: { personCardFontSizePt: pt } })).map(
      (each) => "fontSizePt" in each && each.fontSizePt,
    );
  // With 14 pt on the paper, the first title gives up its own 18, the second keeps it, and the
  // last two fall back to the usual size of their kind, 18 and 12.
  expect(sizes(14)).toEqual([14, 18, 18, 12]);
  expect(sizes(40)[0]).toBe(26);
});

test("damaged objects are kept, and the others drawn all the same", () => {
  const project = opened({
    items: [
      null,
      { id: "ann-1", type: "line", lineType: "a b" },
      { id: "ann-2", type: "mask", points: [{ x: "a" }, null, { x: 1, y: 1 }] },
      { id: "ann-3", type: "unknown", field: 1 },
      { id: "ann-4", type: "title", x: {}, text: null },
    ],
  });
  // The unusable line type becomes parent-child, the mask keeps its one readable point, and an x
  // that is no number counts as 0. The null entry and the unknown type draw nothing.
  expect(drawn(project)).toMatchObject([
    { id: "ann-1", lineType: "parent-child" },
    { id: "ann-2", points: [{ x: 1, y: 1 }] },
    { id: "ann-4", box: { left: 0 }, text: "" },
  ]);
  // An object of unknown type keeps its own fields, so opening a file does not lose them.
  expect(annotationsOf(project).items).toContainEqual({ id: "ann-3", type: "unknown", field: 1, stampType: "none" });
});

test.each([
  [
    "ids that are repeated or missing",
    { items: [{ id: "ann-1" }, { id: "ann-1" }, {}] },
    ["ann-1", "ann-2", "ann-3"],
    4,
  ],
  ["a number below the ids", { items: [{ id: "ann-3" }, { id: 7 }], nextId: 2 }, ["ann-3", "7"], 8],
  ["a number above them", { items: [{ id: "ann-3" }], nextId: 20 }, ["ann-3"], 20],
  ["no number", { items: [], nextId: 0 }, [], 1],
  [
    "a number beyond counting",
    { items: [{ id: `ann-${"9".repeat(40)}` }], nextId: 1e300 },
    [`ann-${"9".repeat(40)}`],
    1e15,
  ],
])("every object gets an ID of its own: %s", (_, stored, expected, nextId) => {
  // The next number ends up above every number in use: with ann-3, the numeric ID 7 and a stored 2
  // it is 8. A higher stored number such as 20 stands, 0 is raised to 1, and huge ones stop at
  // 1e15, where adding one still gives a different number.
  const project = opened(stored);
  expect([ids(project), annotationsOf(project).nextId]).toEqual([expected, nextId]);
});

// Both flags are true only where the file mentions neither. Once one is given, a missing one
// counts as false, and docked holds only together with folded.
test.each([
  ["nothing about the palette", { items: [] }, true, true],
  ["folded", { items: [], paletteMin: true }, true, false],
  ["docked, which an open one never is", { items: [], paletteMin: false, paletteDocked: true }, false, false],
  ["only the dock", { items: [], paletteDocked: true }, false, false],
  ["no annotations", null, true, true],
])("the palette comes back folded and docked as the file says: %s", (_, stored, paletteMin, paletteDocked) => {
  expect(annotationsOf(opened(stored))).toMatchObject({ paletteMin, paletteDocked });
});

test("the first object writes everything that belongs to the palette; a change that changes nothing keeps the project", () => {
  const project = addItems(startDocument, [{ type: "title" }, { type: "text" }]);
  expect(project.annotations).toEqual({
    items: [
      { id: "ann-1", type: "title", x: 0, y: 0 },
      { id: "ann-2", type: "text", x: 0, y: 0 },
    ],
    nextId: 3,
    paletteMin: true,
    paletteDocked: true,
    paletteLeft: "",
    paletteTop: "",
  });
  // `toBe` asks for the very same object, because callers such as `startEditDrag` compare
  // references to learn whether anything changed.
  expect(updateItems(project, ["ann-1"], (item) => item)).toBe(project);
  // A missing section already counts as folded, so setting `paletteMin` to true must not create
  // one.
  expect(withAnnotations(startDocument, () => ({ paletteMin: true }))).toBe(startDocument);
});

test("only PNG pictures are read, two at most, also in their older form", () => {
  const src = "data:image/png;base64,AA";
  const { rasterizedImages } = opened(null, {
    rasterizedImages: {
      items: [
        { id: "zk-image-9", src: "https://example.com/a.png" },
        { id: "zk-image-7", pngData: src, width: 5000, height: 30, x: 700, y: -5, createdAt: "2020" },
        { id: "zk-image-3", src, w: 100, h: 50, x: 1, y: 2, other: 1 },
        { id: "zk-image-4", src },
      ],
      nextId: 2,
    },
  });
  // The web address is dropped and does not use up one of the two places; zk-image-4 comes too
  // late. The width 5000 is cut to 794, which leaves x only 0, while the height stays 30. The next
  // number follows the highest ID kept, 7, and not the dropped 9.
  expect(rasterizedImages).toEqual({
    items: [
      { id: "zk-image-7", src, x: 0, y: 0, w: 794, h: 30, createdAt: "2020" },
      { id: "zk-image-3", src, x: 1, y: 2, w: 100, h: 50, createdAt: "" },
    ],
    nextId: 8,
  });
});

test("a number of pictures beyond counting begins anew, so that each gets an ID of its own", () => {
  const picture = { src: "data:image/png;base64,AA", box: { left: 0, top: 0, width: 10, height: 10 } };
  // At 1e16 a double can no longer hold the next integer, so adding one would give the same
  // number, and both pictures the same ID.
  const project = opened(null, { rasterizedImages: { items: [], nextId: 1e16 } });
  // The array only sets the number of rounds; each round adds the picture to the project returned
  // by the one before.
  const both = [1, 2].reduce((now) => addImage(now, picture, new Date(0)), project);
  expect(both.rasterizedImages.items.map(({ id }) => id)).toEqual(["zk-image-1", "zk-image-2"]);
});
