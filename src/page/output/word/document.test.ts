/*
 * Checks the HTML for Word as text: small pictures go through wordImages and wordDocument, and
 * patterns then pick out places, card lines and page divisions. The pictures are partly filled,
 * and textOf supplies empty lists and a single page for the rest. Offsets for covered text and
 * line starts are counted in the stored text, while the expected strings show what is left after
 * trimming, blanking and breaking.
 */
import { expect, test } from "vitest";
import type { CoveredTexts } from "../../canvas/masks/covered-text";
import { startDocument } from "../../document/start";
import { horizontal, linePart } from "../../lines/line";
import type { ChartPicture, PicturedCard, PicturedObject } from "../chart-picture";
import { wordDocument, wordImages } from "./document";

const { display } = startDocument;

function card(
  dataset: Readonly<Record<string, string>>,
  left = 0,
  covered: CoveredTexts = [],
  lineStarts: PicturedCard["lineStarts"] = [],
): PicturedCard {
  const style = { left: "", top: "", width: "", height: "" } as const;
  return {
    card: { stateId: "", className: "person", style, dataset },
    box: { left, top: 200, width: 210, height: 100 },
    covered,
    lineStarts,
  };
}

function textOf(picture: Partial<ChartPicture>): string {
  const whole = { pages: { cols: 1, rows: 1 }, cards: [], lines: [], objects: [], ...picture };
  return wordDocument(whole, wordImages(whole), display, "stable-shape");
}

/**
 * The head of the file falls away with slice(1). A piece begins just after the class attribute of
 * its division, so the page numbers are the first thing in it.
 */
const pagesOf = (picture: Partial<ChartPicture>) => textOf(picture).split('<div class="WordSection1"').slice(1);

/** The texts of a card's divisions. What is not only text stands as it is written. */
const linesOf = (each: PicturedCard) =>
  [...textOf({ cards: [each] }).matchAll(/<div class="word-card-line([^"]*)"[^>]*>(.*?)<\/div>/g)].map(
    ([, , content]) => content!.replace(/<\/?span[^>]*>/g, ""),
  );

test("a card stands where the canvas has it, and its lines are as wide as its box leaves them", () => {
  const text = textOf({ cards: [card({ name: "山田太郎" }, 100)] });
  // On this sheet 1 px is about 0.7497 pt, so 100 px across become 74.97 pt and a width of 210 px
  // becomes 157.44 pt.
  expect(text).toContain("left:74.97pt;top:149.94pt;width:157.44pt;height:74.97pt;z-index:20;");
  // The lines get 12.25 pt less than the box: 157.44 - 12.25 = 145.19.
  expect(text).toContain('<div class="word-person-card" style="width:145.19pt;max-width:145.19pt;">');
  expect(text).toContain('font-family:"MS Gothic"');
});

// Some results are easy to break. An empty relation still gives its brackets, while a missing name
// gives no line. The two asterisks of a memo turn into one wide blank, and an empty memo line
// keeps a no-break space. Of three blanks in a row the first stays an ordinary one, but blanks
// that begin a line are all no-break.
test.each([
  ["an heir", { relation: "子", name: "一郎", birth: "昭和10年" }, ["出生\u3000昭和10年", "（子）", "一郎"]],
  [
    "the decedent",
    { relation: "被相続人", name: "太郎", lastAddress: "東京都" },
    ["最後の住所", "東京都", "（被相続人）", "太郎"],
  ],
  [
    "an address on two lines",
    { address: "東京都丸の内", addressBreakAt: "3" },
    ["住所\u3000東京都", "\u00a0丸の内", "（）"],
  ],
  ["a memo", { memo: "**甲\n\n乙", memoSoleShow: "1" }, ["\u3000甲", "\u00a0", "乙"]],
  ["blanks in a memo", { memo: "甲   乙\n  丙", memoSoleShow: "1" }, ["甲 \u00a0\u00a0乙", "\u00a0\u00a0丙"]],
  ["markup", { memo: `<b>&"太郎"</b>`, memoSoleShow: "1" }, ["&lt;b&gt;&amp;&quot;太郎&quot;&lt;/b&gt;"]],
])("the lines of %s", (_, dataset, lines) => {
  expect(linesOf(card(dataset))).toEqual(lines);
});

test("what lies under a mask is blank, where it stood and as wide", () => {
  // The name has a blank at both ends that is not shown, yet offsets still count the first one: 一
  // is at 1, 郎 at 2 and the digit at 3. A covered range leaves one blank, wide or narrow by
  // isWide, so the two digits of 昭和10年 (2 to 4) leave a single narrow one.
  const dataset = { relation: "子", name: "\u3000一郎2 ", birth: "昭和10年" };
  const wide = { from: 1, to: 2, isWide: true };
  const covered = [
    [],
    [],
    [{ from: 2, to: 4, isWide: false }],
    [],
    [wide, { from: 2, to: 3, isWide: true }, { from: 3, to: 4, isWide: false }],
  ];
  expect(linesOf(card(dataset, 0, covered))).toEqual(["出生\u3000昭和\u00a0年", "（子）", "\u3000\u3000\u00a0"]);
});

test("a line of the canvas is a line here: below the first value, and with its blanks", () => {
  const dataset = {
    relation: "被相続人",
    lastAddress: "東京都丸の内",
    death: "令和5年6月1日頃",
    name: "\u3000山田太郎",
  };
  // The second, fifth and seventh lists belong to the address, the death and the name. A start of
  // 5 puts 月 at the head of a new line. In the name, 3 means 太, because the wide blank in front
  // counts although it is trimmed.
  const starts = [[], [3], [], [], [5], [], [3]];
  const covered = [[], [{ from: 3, to: 4, isWide: true }]];
  expect(linesOf(card(dataset, 0, covered, starts))).toEqual([
    ...["最後の住所", "東京都", "\u3000の内"],
    ...["死亡\u3000令和5年6", "\u00a0月1日頃"],
    ...["（被相続人）", "山田", "太郎"],
  ]);
});

test("a card is on the page of its middle, a line on each that it reaches, a mask on all; numbers run on", () => {
  const points = [
    { x: 0, y: 0 },
    { x: 60, y: 0 },
    { x: 0, y: 60 },
  ];
  const [first, second, third] = pagesOf({
    pages: { cols: 3, rows: 1 },
    cards: [card({ name: "甲" }, 700), card({ name: "乙" }, 750)],
    lines: [
      linePart({ key: "a", classes: [], ...horizontal(700, 10, 900) }),
      linePart({ key: "in the gap", classes: [], ...horizontal(796, 20, 816) }),
    ],
    objects: [{ kind: "mask", id: "", points }],
  });
  // Gives the marks found on a page in the order of this list, not in the order in which they
  // stand there.
  const namesOn = (page = "") =>
    ["甲", "乙", "wordLine0", "wordLine1", "m 0,0 l 21600,0 l 0,21600 x e"].filter((text) => page.includes(text));
  // The first card's middle is at 700 + 105 = 805 px. The long line reaches two pages and is
  // written twice, as wordLine0 here and as wordLine1 on the next page, so no ID occurs twice.
  expect(namesOn(first)).toEqual(["甲", "wordLine0", "m 0,0 l 21600,0 l 0,21600 x e"]);
  expect(namesOn(second)).toEqual(["乙", "wordLine1", "m 0,0 l 21600,0 l 0,21600 x e"]);
  // The second card's middle, 855 px, lies on the second page, but its left edge is 68 px before
  // that page. The place stays negative and is not moved to the edge.
  expect(second).toContain("left:-50.98pt;");
  expect(namesOn(third)).toEqual(["m 0,0 l 21600,0 l 0,21600 x e"]);
  expect(third).toMatch(/^ data-paper-page="3" data-paper-pages="3">/);
});

test("text boxes: a stamp beside its lines, a frame only around 奥書き, and room for every line", () => {
  const text = {
    id: "",
    box: { left: 0, top: 0, width: 100, height: 50 },
    fontSizePt: 12,
    fontFamily: "",
    bold: false,
    lineStarts: [1],
  };
  const objects: readonly PicturedObject[] = [
    { ...text, kind: "text", text: "甲乙\n<丙>", stamp: "○", whiteBackground: false },
    { ...text, kind: "okugaki", text: "丁  戊\n", stamp: "", whiteBackground: false },
  ];
  const [page = ""] = pagesOf({ objects });
  // Three lines of 12 pt, the first as high as the stamp of 27 pt: 1.5 * (27 + 2 * 12) = 76.5.
  // This is more than the box has, so the box grows.
  expect(page).toMatch(
    /height:76.50pt;.*filled="f" stroked="f".*>○<\/span><span class="word-annotation-stamp-text">甲<br>乙<br>&lt;丙&gt;<\/span>/,
  );
  // The last line is empty but counts: 1.7 * (12 + 2 * 12) = 61.2, and insets of 4 pt above and
  // below make 69.2.
  expect(page).toMatch(
    /height:69.20pt;.*strokeweight="1.20pt" filled="t" stroked="t".*>丁<\/div><div[^>]*>\u00a0\u00a0戊<\/div><div[^>]*>\u00a0<\/div>/,
  );
});
