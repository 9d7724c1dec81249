/*
 * Checks how a drag is read: in which direction the pressed part moves, and what the layout stores
 * afterwards. `hit` builds a press on a line from 0 to 100 whose shift starts at 5 and may run
 * from -20 to 40. The expected numbers follow from adding the pointer's way to that start.
 */
import { expect, test } from "vitest";
import { startDocument } from "../document/start";
import { dragDirection, draggedLayout } from "./drag";
import type { LineHit } from "./hit-test";
import { horizontal, type LineShift, linePart } from "./line";
import { withGapExtra } from "./shifts";

const { relationshipLayout } = startDocument;

function hit(field: LineShift["field"] | undefined, more: Omit<LineHit, "line"> = {}): LineHit {
  // The shift has another key than the line, as for a line that moves its whole group.
  const shift = field && { key: "shifted", field, value: 5, min: -20, max: 40 };
  const gaps = { start: 4, end: 4 };
  return { line: linePart({ key: "line", classes: [], ...horizontal(0, 0, 100), gaps, shift }), ...more };
}

// The pointer goes 7 to the right and 30 down: 5 + 7 gives 12 and 5 + 30 gives 35. At the child,
// moving right narrows the gap; 7 would be more than the 4 there is, so the extra stops at -4.
test.each([
  ["a marriage", hit("dx"), "sideways", { dx: 12 }],
  ["a leaf", hit("dy"), "up-and-down", { dy: 35 }],
  ["the upright part of a bent line", hit("elbowDx", { axis: "vertical" }), "sideways", { elbowDx: 12 }],
  ["another part of it", hit("elbowDx", { axis: "horizontal" }), undefined, undefined],
  ["a line that stays where it is", hit(undefined), undefined, undefined],
  ["the gap at the parent", hit("dy", { end: "start" }), "sideways", { gapStart: 7 }],
  ["the gap at the child", hit("dy", { end: "end" }), "sideways", { gapEnd: -4 }],
])("%s", (_, taken, direction, stored) => {
  expect(dragDirection(taken)).toBe(direction);
  const layout = draggedLayout(relationshipLayout, taken, { dx: 7, dy: 30 });
  if (stored === undefined) {
    // The very same object must come back, not an equal copy.
    expect(layout).toBe(relationshipLayout);
  } else {
    expect(Object.values(layout.relationshipLineOffsets)).toEqual([expect.objectContaining(stored)]);
  }
});

test("a gap for which there is no room moves on from where the line ends", () => {
  const { line } = hit("dy");
  const stored = withGapExtra(relationshipLayout, line.key, "end", 40);
  // Stored is an extra of 40, but the line ends 12 from the card. The drag counts from there: 12
  // less the usual 4, less 5, gives 3.
  const layout = draggedLayout(stored, { line: { ...line, gaps: { end: 12 } }, end: "end" }, { dx: 5, dy: 0 });
  expect(layout).toEqual(withGapExtra(relationshipLayout, line.key, "end", 3));
});

test("a trunk goes sideways, as far as it may", () => {
  // 5 - 70 would be -65; the lower bound holds it at -20.
  const layout = draggedLayout(relationshipLayout, hit("trunk", { axis: "vertical" }), { dx: -70, dy: 0 });
  expect(layout.bundleHorizontalOffsets).toEqual({ shifted: -20 });
});
