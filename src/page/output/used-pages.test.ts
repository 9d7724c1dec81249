/*
 * Checks how boxes map to pages: how many pages they need, on which ones a box is seen and which
 * single one owns it. The cases lie mostly around page edges and gaps.
 */
import { expect, test } from "vitest";
import { owningPage, pagesUnder, usedPages } from "./used-pages";

const box = (left: number, top: number, width: number, height: number) => ({ left, top, width, height });

// A right edge at 608 + 210 = 818 still fits one column; 609 + 210 = 819 needs a second.
test.each([
  ["nothing", [], [1, 1]],
  ["up to the end of the gap behind a page", [box(608, 0, 210, 1147)], [1, 1]],
  ["a pixel more", [box(609, 1, 210, 1147)], [2, 2]],
  ["only at the lower right", [box(900, 1300, 10, 10)], [2, 2]],
  ["beyond the paper", [box(9000, 9000, 10, 10)], [3, 2]],
])("pages for %s", (_, boxes, [cols, rows]) => {
  expect(usedPages(boxes, { cols: 3, rows: 2 })).toEqual({ cols, rows });
});

// The middle decides the owner: 740 + 105 = 845 lies on page 1, while 700 + 100 = 800 lies in the
// gap and counts for page 0.
test.each([
  ["within a page", box(10, 10, 100, 100), [0], 0],
  ["across two pages", box(700, 10, 210, 100), [0, 1], 0],
  ["mostly on the second", box(740, 10, 210, 100), [0, 1], 1],
  ["with its middle in the gap behind a page", box(700, 10, 200, 100), [0, 1], 0],
  ["touching a page from outside", box(794, 10, 24, 100), [], undefined],
  ["across four pages", box(700, 1000, 300, 400), [0, 1, 2, 3], 3],
  ["left of the paper, but reaching into it", box(-150, 10, 200, 100), [0], 0],
  ["outside the paper", box(5000, 10, 200, 100), [], undefined],
])("a box %s", (_, place, seenOn, owner) => {
  const pages = { cols: 2, rows: 2 };
  expect([pagesUnder(place, pages), owningPage(place, pages)]).toEqual([seenOn, owner]);
});
