/*
 * Checks how a wanted shift or gap becomes a whole number within its bounds, and that the chart
 * then draws the line where this number says. The cases with drawn lines open a family first,
 * because relationshipLines works on the open document, and hand a line's own shift back to
 * withShift.
 */
import { expect, test } from "vitest";
import { startDocument } from "../document/start";
import { relationshipLines } from "./chart-lines";
import { gapExtraOf, pixelAlignCoordinate, withGapExtra, withShift } from "./shifts";
import { openFamily } from "./testing/lines";

const { relationshipLayout, display } = startDocument;
const family = { A: { spouse: "B", children: ["C", "D"] }, B: { children: ["C", "D"] } };

test.each([
  [2.5, 3],
  [-2.5, -2],
  [7.49, 7],
  [-0.5, 0],
  [Number.NaN, 0],
  [Infinity, 0],
])("%d is drawn at %d", (value, expected) => {
  // toBe tells -0 from 0, so the case of -0.5 also checks that no negative zero comes out.
  expect(pixelAlignCoordinate(value)).toBe(expected);
});

test("a leaf moves half the card's height, and is drawn on the card even when that is no whole number", () => {
  const places = { A: [0, 0], B: [0, 200], C: [400, 100], D: [400, 300] } as const;
  const leaf = () => relationshipLines().find(({ key }) => key === "bundle:A+B:child:C")!;
  const odd = { display: { ...display, personCardHeight: "81px" } };
  openFamily(family, places, odd);
  expect(leaf().shift).toMatchObject({ value: 0, min: -41, max: 41 });
  openFamily(family, places, { ...odd, relationshipLayout: withShift(relationshipLayout, leaf().shift!, -100) });
  // Half of 81 is 40.5, and the bounds take 41. The wanted -100 is stored as -41 and drawn at 101,
  // on the card that begins at 100.
  expect([leaf().shift!.value, leaf().points[0]!.y]).toEqual([-41, 101]);
});

test.each([
  ["marriage:A↔B:primary", "x"],
  ["bundle:A+B:stem", "y"],
  ["bundle:A+B:trunk", "x"],
  ["bundle:A+B:child:C", "y"],
] as const)("%s, which made way for a gap between two sheets, moves on from where it stands", (key, axis) => {
  openFamily(family, { A: [695, 1000], B: [695, 1190], C: [1650, 1094], D: [1650, 1300] });
  const lineIn = (layout = relationshipLayout) => relationshipLines(layout).find((line) => line.key === key)!;
  const { points, shift } = lineIn();
  // Nothing is stored yet, but the shift already tells how far the line made way. If it were 0,
  // the first step by the user would count from the usual place and the line would jump.
  expect(shift!.value).not.toBe(0);
  expect(lineIn(withShift(relationshipLayout, shift!, shift!.value + 1)).points[0]![axis]).toBe(points[0]![axis] + 1);
});

test("a shift is stored whole and within its bounds, and only when it changes something", () => {
  const trunk = { key: "bundle:A+B", field: "trunk", value: -12, min: -62, max: 102 } as const;
  const stored = (value: number) => withShift(relationshipLayout, trunk, value).bundleHorizontalOffsets[trunk.key];
  expect([stored(12.5), stored(-70), stored(500)]).toEqual([13, -62, 102]);
  // -12.4 rounds to the -12 that the shift already has, so the very same object comes back.
  expect(withShift(relationshipLayout, trunk, -12.4)).toBe(relationshipLayout);
});

test.each([
  [12.5, 13],
  [-9, -4],
  [75, 60],
])("a gap that is %d wider is stored as %d", (extra, expected) => {
  const layout = withGapExtra(relationshipLayout, "parent-child:A→C", "end", extra);
  expect(gapExtraOf(layout, "parent-child:A→C", "end")).toBe(expected);
  expect(withGapExtra(layout, "parent-child:A→C", "end", extra)).toBe(layout);
});
