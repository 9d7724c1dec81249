/*
 * Runs the capture of a picture end to end in a browser page: the palette button, the pointer and
 * keys drive it, and the document and the page are read back. Two kinds of tests share the file.
 * Some go through the button and wait for the picture to reach the document; the others call
 * createRasterizedPng directly and count the inked pixels in parts of its result. Each test starts
 * from the same couple, opened afresh, so the coordinates in the tests refer to that layout.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { userEvent } from "vitest/browser";
import { eventually } from "../../../testing/eventually";
import { painted } from "../../base/painted";
import type { Box } from "../../base/paper-geometry";
import { findCard, updateCards } from "../../document/cards";
import { selection } from "../../document/selection";
import { changeDocument, currentDocument, performUndo, undoStepCount } from "../../document/store";
import type { OpenRecord } from "../../document/types";
import { openFamily } from "../../lines/testing/lines";
import { startPage } from "../../testing/start-page";
import { paletteButton } from "../palette/markup";
import { drag } from "../testing/pointer";
import { createRasterizedPng } from "./picture";

beforeAll(startPage);

// Opening afresh leaves no pictures, on which both the limit of two and the ID zk-image-1 depend.
beforeEach(() => open([]));

/** A couple below each other, with two lines from y 182 to 300, and objects. */
function open(items: readonly OpenRecord[]): void {
  openFamily(
    { A: { spouse: "B", name: "山田" }, B: { name: "■■" } },
    { A: [100, 100], B: [100, 300] },
    { annotations: { items } },
  );
}

const images = () => currentDocument().rasterizedImages.items;
const button = () => paletteButton("imageize");
/**
 * Undefined while no dialog is open.
 */
const message = () => document.querySelector(".modal-backdrop.open .zk-app-alert-text")?.textContent;

async function takePicture(): Promise<void> {
  // The first click shows the frame and the second takes the picture. The busy state is set before
  // the first await, so it can be read right after the clicks; the picture itself comes only after
  // a paint, hence the wait.
  const before = images().length;
  button().click();
  button().click();
  expect([button().disabled, button().textContent]).toEqual([true, "画像化中…"]);
  await eventually(() => expect(images()).toHaveLength(before + 1));
}

/** How many pixels of a picture are not empty, within a part of its frame. */
async function inkIn(frame: Box, part: Box): Promise<number> {
  const picture = new Image();
  picture.src = createRasterizedPng(frame);
  await picture.decode();
  // Empty and black pixels both have 0 for red, green and blue, so only the alpha value, each
  // fourth byte, tells ink from nothing.
  const surface = document.createElement("canvas").getContext("2d")!;
  Object.assign(surface.canvas, { width: picture.width, height: picture.height });
  surface.drawImage(picture, 0, 0);
  const { left, top, width, height } = part;
  // Canvas px become picture pixels: subtract the frame's corner, then double. For a part at left
  // 180 in a frame at left 90, reading starts at pixel 180, and a width of 60 is 120 pixels.
  const { data } = surface.getImageData((left - frame.left) * 2, (top - frame.top) * 2, width * 2, height * 2);
  return data.filter((value, index) => index % 4 === 3 && value > 0).length;
}

test("画像化 shows a frame, 撮影 takes the picture: selected, beside its frame, twice as fine", async () => {
  await takePicture();
  const [image] = images();
  // The frame begins at (794 - 420) / 2 = 187 and, rounded, 402; the picture stands 24 px further
  // right and down, at 211 and 426.
  expect(image).toMatchObject({ id: "zk-image-1", x: 211, y: 426, w: 420, h: 320 });
  const shown = document.querySelector<HTMLImageElement>(".rasterized-image-object.selected img")!;
  await shown.decode();
  expect([shown.naturalWidth, shown.naturalHeight]).toEqual([840, 640]);
  expect([selection().image, selection().focus, button().textContent, undoStepCount()]).toEqual([
    "zk-image-1",
    "",
    "画像化",
    1,
  ]);

  // One px each way is too short to begin a drag, so even the record is the same object.
  await drag([300, 500], [301, 501]);
  expect(images()[0]).toBe(image);
  // 211 + 600 would leave the paper, so x stops at 794 - 420 = 374, while y takes the full 2 px.
  await drag([300, 500], [900, 502]);
  expect(images()[0]).toMatchObject({ x: 374, y: 428 });
  await userEvent.keyboard("{Delete}");
  expect(images()).toEqual([]);
  performUndo();
  expect(images()).toHaveLength(1);
});

test("there are two pictures at most, and none without lines", async () => {
  await takePicture();
  await takePicture();
  // With two pictures there, this click brings the message instead of a frame.
  button().click();
  await eventually(() => expect(message()).toContain("画像は2枚まで作成できます。"));
  await userEvent.keyboard("{Enter}");
  expect(document.querySelector(".imageize-capture-frame")?.checkVisibility()).toBe(false);
});

test("Escape ends a capture, also while the picture is made, and only that", async () => {
  button().click();
  button().click();
  // The capture is waiting for a paint here. Once Escape has cleared it, takePicture finds that
  // its capture is no longer the current one and returns without adding anything.
  changeDocument((project) => updateCards(project, [{ personId: "A", dataset: { name: "変更" } }]));
  document.dispatchEvent(new KeyboardEvent("keydown", { key: "Escape" }));
  // By then the picture would be there.
  await painted();
  await painted();
  expect([images().length, button().textContent, button().disabled]).toEqual([0, "画像化", false]);
});

test("the frame is moved and resized with the pointer", async () => {
  const frame = () => document.querySelector<HTMLElement>(".imageize-capture-frame")!.style;
  button().click();
  // From 187 and 402 the frame goes 100 px left and up.
  await drag([300, 500], [200, 400]);
  expect([frame().left, frame().top]).toEqual(["87px", "302px"]);
  // This presses the bottom right corner, 87 + 420 = 507 and 302 + 320 = 622, so the handle there
  // resizes the frame and its top left corner stays.
  await drag([507, 622], [407, 522]);
  expect([frame().width, frame().height]).toEqual(["320px", "220px"]);
  await userEvent.keyboard("{Escape}");
});

test("a picture has lines and the letters of cards, where they stand", async () => {
  const frame = { left: 90, top: 90, width: 300, height: 320 };
  const lines = { left: 180, top: 200, width: 60, height: 60 };
  const name = { left: 110, top: 305, width: 100, height: 60 };
  // Two lines, each 1.2 px wide and so 2.4 pixels in the picture, over 120 rows of pixels give
  // about 576.
  expect(await inkIn(frame, lines)).toBeGreaterThan(400);
  expect(await inkIn(frame, name)).toBeGreaterThan(400);
  expect(await inkIn(frame, { left: 320, top: 90, width: 60, height: 320 })).toBe(0);

  const mask = { id: "ann-1", type: "mask", points: corners(name) };
  // The mask over the name erases it, while the hidden one over the lines must leave them.
  open([mask, { ...mask, id: "ann-2", points: corners(lines), hidden: true }]);
  expect(await inkIn(frame, name)).toBe(0);
  expect(await inkIn(frame, lines)).toBeGreaterThan(400);

  const className = `${findCard(currentDocument(), "B")!.className} card-hidden`;
  // The masks go first, so that an empty name area can only come from the hidden card.
  open([]);
  changeDocument((project) => updateCards(project, [{ personId: "B", className }]));
  expect(await inkIn(frame, name)).toBe(0);
});

test("a letter is drawn with the marks that belong to it", () => {
  const frame = { left: 90, top: 290, width: 300, height: 90 };
  // The same letter once as a base with a combining mark and once as a single character. Drawn
  // apart, the mark would give other pixels and so another data URL.
  const [apart, whole] = ["か\u3099と", "がと"].map((name) => {
    changeDocument((project) => updateCards(project, [{ personId: "B", dataset: { name } }]));
    return createRasterizedPng(frame);
  });
  expect(apart).toBe(whole);
});

test("what is behind a visible card or a white background is not in the picture, nor text beyond a card", async () => {
  const frame = { left: 90, top: 90, width: 300, height: 320 };
  const level = { type: "line", lineType: "parent-child", x: 90, w: 300, h: 12 };
  // One runs behind the card above, where it has no text. The other one hides a piece of the couple's lines.
  open([
    { ...level, id: "ann-1", y: 160 },
    { ...level, id: "ann-2", y: 190, whiteBackground: true },
  ]);
  // Too long for the card, so that its text would run on past the right edge at x 310.
  const address = "東京都世田谷区桜新町二丁目三十四番五十六号";
  changeDocument((project) => updateCards(project, [{ personId: "B", dataset: { address } }]));
  const behindCard = { left: 100, top: 160, width: 210, height: 20 };
  expect(await inkIn(frame, behindCard)).toBe(0);
  // The same line beyond the card: 120 columns of pixels, 4 high for a stroke of 2 px, make 480.
  expect(await inkIn(frame, { ...behindCard, left: 320, width: 60 })).toBeGreaterThan(400);
  // Just above the white background, which begins at y 190, the couple's lines are still there;
  // the next check lies within it, above the annotation's own stroke.
  expect(await inkIn(frame, { left: 180, top: 184, width: 60, height: 5 })).toBeGreaterThan(10);
  expect(await inkIn(frame, { left: 180, top: 191, width: 60, height: 3 })).toBe(0);
  expect(await inkIn(frame, { left: 280, top: 305, width: 30, height: 25 })).toBeGreaterThan(100);
  expect(await inkIn(frame, { left: 310, top: 305, width: 80, height: 25 })).toBe(0);

  const className = `${findCard(currentDocument(), "A")!.className} card-hidden`;
  changeDocument((project) => updateCards(project, [{ personId: "A", className }]));
  // With the card hidden the line shows, so it was the card that cleared it before.
  expect(await inkIn(frame, behindCard)).toBeGreaterThan(400);
});

/**
 * The corners go round the box in order, since a mask is filled along its points and a crossed
 * order would leave parts uncovered.
 */
function corners({ left, top, width, height }: Box) {
  const [right, bottom] = [left + width, top + height];
  return [
    { x: left, y: top },
    { x: right, y: top },
    { x: right, y: bottom },
    { x: left, y: bottom },
  ];
}
