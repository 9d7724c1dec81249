/*
 * Checks what readChart makes of lines and cards when it gets only points and boxes, no keys, so
 * that each relation has to follow from where the lines run. `read` builds this input from short
 * strings and returns marriages and parent links in one list, with "?" where no parent is found.
 */
import { expect, test } from "vitest";
import { cardBox } from "../card-box";
import { readChart } from "./reader";

const size = { width: 210, height: 82 };
const couple = { 夫: [0, 0], 妻: [0, 130] } as const;

/** Lines as "x y → x y". */
function read(places: Readonly<Record<string, readonly [number, number]>>, courses: readonly string[]) {
  const boxes = new Map(Object.entries(places).map(([id, [left, top]]) => [id, cardBox({ left, top }, size)]));
  const lines = courses.map((course) => ({
    points: course.split(" → ").map((point) => {
      const [x, y] = point.split(" ").map(Number);
      return { x: x!, y: y! };
    }),
  }));
  const { marriages, parentLinks } = readChart(lines, boxes);
  return [...marriages, ...parentLinks];
}

/**
 * Two uprights 5 px apart, from the lower edge of 夫 to the upper edge of 妻. A stem that starts at
 * (110, 106) touches the second one halfway.
 */
const doubleLine = ["105 82 → 105 130", "110 82 → 110 130"];

// Uprights at 250 and 257 are read as one, which gives each parent both children; those at 250 and
// 235 stay two lines. Between the cards at 500 and 860 an upright at 760 is still on a sheet,
// while at 800 or 830 it is lost, and 子 is left without a parent.
test.each<readonly [string, Readonly<Record<string, readonly [number, number]>>, readonly string[], readonly string[]]>(
  [
    [
      "a couple with its children",
      { ...couple, 兄: [300, 0], 弟: [300, 130] },
      [...doubleLine, "110 106 → 280 106", "280 41 → 280 171", "280 41 → 296 41", "280 171 → 296 171"],
      ["夫 = 妻", "夫 → 兄", "夫 → 弟", "妻 → 兄", "妻 → 弟"],
    ],
    [
      "a line that crosses another says nothing",
      { 父: [0, 0], 母: [0, 130], 兄: [300, 130], 弟: [300, 0] },
      ["214 41 → 250 41 → 250 171 → 296 171", "214 171 → 235 171 → 235 21 → 296 21"],
      ["母 → 弟", "父 → 兄"],
    ],
    [
      "a marriage behind a card is one with that card",
      { ...couple, 先妻: [0, 260] },
      ["105 82 → 105 260", "110 82 → 110 260"],
      ["先妻 = 妻", "夫 = 妻"],
    ],
    [
      "a line behind a card ends there, and begins anew",
      { 祖父: [0, 0], 父: [300, 0], 子: [600, 0] },
      ["214 41 → 596 41"],
      ["父 → 子", "祖父 → 父"],
    ],
    [
      "uprights side by side are one",
      { 父: [0, 0], 母: [0, 130], 兄: [300, 0], 弟: [300, 130] },
      ["214 41 → 250 41 → 250 191 → 296 191", "214 171 → 257 171 → 257 21 → 296 21"],
      ["母 → 兄", "母 → 弟", "父 → 兄", "父 → 弟"],
    ],
    ["a child whose line comes from nobody", { 子: [300, 0] }, ["250 41 → 296 41"], ["? → 子"]],
    [
      "a line that leaves a sheet goes on at the same height of the next",
      { 父: [500, 0], 子: [860, 100] },
      ["714 41 → 760 41 → 760 141 → 856 141"],
      ["父 → 子"],
    ],
    [
      "a line between two sheets is on neither",
      { 父: [500, 0], 子: [860, 100] },
      ["714 41 → 800 41 → 800 141 → 856 141"],
      ["? → 子"],
    ],
    [
      "no printer shows a line at the very edge of a sheet",
      { 父: [500, 0], 子: [860, 100] },
      ["714 41 → 830 41 → 830 141 → 856 141"],
      ["? → 子"],
    ],
  ],
)("%s", (_, places, courses, expected) => {
  // Sorting makes the order of the relations irrelevant, but a relation found twice still fails,
  // and so do swapped names within a pair.
  expect(read(places, courses).toSorted()).toEqual(expected.toSorted());
});
