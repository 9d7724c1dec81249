/*
 * Pins down the geometry of annotations in plain numbers: estimated text boxes, default sizes,
 * strokes of lines, and the limits that keep objects on the paper. Records pass through `readItem`
 * where a function needs a whole item; the other functions get bare boxes or points. Expected
 * values are canvas px, measured against one page.
 */
import { expect, test } from "vitest";
import { clampItemToCanvas, clampPointsOffset, commonLimit, defaultSize } from "./bounds";
import { type AnnotationItem, type LineItem, readItem, type TextItem } from "./item";
import { lineStrokes, strokesOnChart, wavePath, wavePoints } from "./line-shapes";
import { estimateAnnotationBox } from "./text-box";

/**
 * A4 at 96 px per inch, rounded.
 */
const PAGE = { width: 794, height: 1123 };
/**
 * The cast hides that `readItem` may return undefined, so records given here need a type it knows.
 */
const item = <Item extends AnnotationItem>(record: object) => readItem({ id: "ann-1", ...record }) as Item;

const OKUGAKI = "作成日：\t令和〇年〇月〇日\n作成者：\t住所\t\t〇県○市○町○番地\n\t\t\t氏名\t\t〇〇　〇〇";
const LONG_TEXT = "(申出人)      以下余白       (２/２) ①へ続く";

// At 12 pt one line is 44 high and each further one adds 20, so three lines make 84; "\r\n" counts
// as one break and adds no width. A stamp widens the long text from 528 to 596. The width stops at
// the page's 794, and the text then wraps and grows in height.
test.each([
  ["title", "被相続人　〇〇〇〇　法定相続情報", 10.5, "none", 244, 42],
  ["title", "被相続人　〇〇〇〇　法定相続情報", 18, "none", 404, 45],
  ["text", LONG_TEXT, 12, "none", 528, 44],
  ["text", LONG_TEXT, 12, "x", 596, 44],
  ["text", LONG_TEXT, 18, "x", 794, 84],
  ["text", "あ".repeat(60), 10, "none", 794, 52],
  ["okugaki", OKUGAKI, 12, "none", 377, 104],
  ["text", "要確認", 12, "none", 64, 44],
  ["text", "亡", 12, "none", 32, 44],
  ["text", "亡\r\n亡\r\n亡", 12, "none", 32, 84],
] as const)("the box of a %s is estimated: %s", (kind, text, fontSize, stampType, width, height) => {
  expect(estimateAnnotationBox({ kind, text, fontSize, stampType }, PAGE.width)).toEqual({ width, height });
});

test("without a stored size an object has that of its kind, and never less than the smallest one; no line is longer than paper", () => {
  // The sticky note ignores its stored size. The okugaki is raised to 220 in width but keeps its
  // height of 200, since each side is limited by itself.
  const sizes = [
    { type: "title" },
    { type: "text", w: 10, h: 10, stampType: "circle" },
    { type: "okugaki", w: 100, h: 200 },
    { type: "sticky", w: 999, h: 999 },
    { type: "line", w: 3, h: 28 },
    { type: "line", lineType: "wave", w: 1e8, h: 28 },
  ].map((record) => defaultSize(item<TextItem>(record)));
  expect(sizes.map(({ width, height }) => [width, height])).toEqual([
    [180, 42],
    [72, 44],
    [220, 200],
    [150, 92],
    [12, 28],
    [11446, 28],
  ]);
});

test("a wave is one sine line with a point at its end", () => {
  expect(wavePath(wavePoints(16, 28))).toBe(
    "M0.0,14.0 L2.0,18.2 L4.0,20.0 L6.0,18.2 L8.0,14.0 L10.0,9.8 L12.0,8.0 L14.0,9.8 L16.0,14.0",
  );
  // Points stand 2 px apart, and the last one sits exactly on the end even when the width is odd:
  // 0, 2, 4, 5.
  expect(wavePath(wavePoints(5, 10))).toBe("M0.0,5.0 L2.0,7.1 L4.0,8.0 L5.0,7.8");
  expect(wavePoints(140, 28)).toHaveLength(71);
  // Sizes that are not usable numbers count as 1, which puts the middle at 0.5.
  expect(wavePoints("", undefined)).toEqual([{ x: 0, y: 0.5 }, expect.objectContaining({ x: 1 })]);
  expect(wavePath([])).toBe("");
});

test.each([
  ["spouse", 18, 110, ["6,0 6,110", "12,0 12,110"]],
  ["sibling", 140, 70, ["10,25 130,25", "31,25 31,62", "70,25 70,62", "109,25 109,62"]],
  ["parent-child", 140, 28, ["0,14 140,14"]],
  [undefined, 3, 3, ["0,6 12,6"]],
] as const)("the strokes of a line: %s", (lineType, width, height, expected) => {
  // The two spouse strokes run 3 px either side of the middle, 9. A box of 3 by 3 is first raised
  // to 12 by 12, hence the stroke at height 6.
  const strokes = lineStrokes(lineType, { width, height });
  expect(strokes.map(({ points }) => points.map(({ x, y }) => `${x},${y}`).join(" "))).toEqual(expected);
});

test("a turned line runs about the middle of its box; only the adoption line is dashed", () => {
  const line = item<LineItem>({ type: "line", lineType: "adoption", x: 100, y: 100, w: 140, h: 28, rotation: 90 });
  const [{ points, dashed } = { points: [], dashed: false }] = strokesOnChart(line);
  // The middle of the box is (170, 114); a quarter turn puts the ends 70 above and below it.
  // Rounding removes the small errors of sine and cosine.
  expect(points.map(({ x, y }) => [Math.round(x), Math.round(y)])).toEqual([
    [170, 44],
    [170, 184],
  ]);
  expect(dashed).toBe(true);
});

test.each([
  ["a turned line, top left", { left: -500, top: -500, width: 140, height: 28 }, 90, { left: -56, top: 56 }],
  ["a turned line, bottom right", { left: 5000, top: 5000, width: 140, height: 28 }, 90, { left: 710, top: 1039 }],
  ["within", { left: 10, top: 20, width: 140, height: 28 }, 0, { left: 10, top: 20 }],
  ["wider than the paper", { left: 50, top: 20, width: 900, height: 28 }, 0, { left: 0, top: 20 }],
])("an object stays on the paper as it is seen: %s", (_, box, rotation, expected) => {
  // Turned by 90 degrees, the box of 140 by 28 is seen 28 wide and 140 high about the same middle.
  // Its visible left edge lies 56 right of `left`, so -56 touches the paper's edge, and on the far
  // side 710 + 84 = 794.
  expect(clampItemToCanvas(box, rotation, PAGE)).toEqual(expected);
});

test("an outline stays on the paper with its shape; one too wide keeps its left edge there", () => {
  const outline = (width: number) => [
    { x: 10, y: 10 },
    { x: 10 + width, y: 60 },
  ];
  // The outline's lowest point is at 60, so it can go down by 1123 - 60 = 1063.
  expect(clampPointsOffset(outline(100), { dx: -30, dy: 5000 }, PAGE)).toEqual({ dx: -10, dy: 1063 });
  expect(clampPointsOffset(outline(900), { dx: 300, dy: 0 }, PAGE)).toEqual({ dx: -10, dy: 0 });
});

test("boxes that move together have one limit, or none when they cannot all stand on the paper", () => {
  const small = { left: 10, top: 0, width: 20, height: 20 };
  const beyond = { left: 700, top: 0, width: 100, height: 20 };
  // The second box ends at 800, 6 px beyond the paper, so the group must move left by at least 6;
  // the first allows 10 at most.
  expect(commonLimit([small, beyond], PAGE)).toMatchObject({ minDx: -10, maxDx: -6 });
  // With the first box at the left edge already, no shift satisfies both.
  expect(commonLimit([{ ...small, left: 0 }, beyond], PAGE)).toBeUndefined();
});
