/*
 * Checks findFreeSpot against a plain exhaustive search with the same step, distance and
 * tolerance. Both get the same area and obstacles, and each card found becomes an obstacle for the
 * next round, so the comparison covers an almost empty paper as well as a full one.
 */
import { expect, test } from "vitest";
import { canvasSize, type Place, snapCanvasCardToGrid } from "../base/paper-geometry";
import { type Area, findFreeSpot } from "./placement";

const card = { width: 210, height: 82 };
const areaAt = ({ left, top }: Place): Area => ({ left, top, right: left + card.width, bottom: top + card.height });
const wholeOf = ({ width, height }: { width: number; height: number }): Area => ({
  left: 0,
  top: 0,
  right: width,
  bottom: height,
});

/** The rule without any shortcut: every candidate is tried. */
function tryAll(area: Area, others: readonly Area[], canvas: { width: number; height: number }): Place | undefined {
  for (let y = area.top; y + card.height <= area.bottom + 0.5; y += 10) {
    for (let x = area.left; x + card.width <= area.right + 0.5; x += 10) {
      const place = snapCanvasCardToGrid({ left: x, top: y }, card, canvas);
      const { left, top, right, bottom } = areaAt(place);
      // Snapping can pull a candidate out of the area, as with a start of 33.3, so the edges are
      // checked after it.
      const isOutside =
        left < area.left - 0.5 || top < area.top - 0.5 || right > area.right + 0.5 || bottom > area.bottom + 0.5;
      const isFree = others.every(
        (other) =>
          right + 12 <= other.left || other.right + 12 <= left || bottom + 12 <= other.top || other.bottom + 12 <= top,
      );
      if (!isOutside && isFree) return place;
    }
  }
  return undefined;
}

test.each([
  ["one page", { cols: 1, rows: 1 }, 0],
  ["one page, seen from a place off the grid", { cols: 1, rows: 1 }, 33.3],
  ["over the gap beside a page", { cols: 2, rows: 1 }, 0],
  ["over the gap below a page", { cols: 1, rows: 2 }, 0],
])("until the paper is full, each card stands where a search without shortcuts puts it: %s", (_, paper, start) => {
  const canvas = canvasSize(paper);
  const area = { ...wholeOf(canvas), left: start, top: start };
  // Somebody was moved by hand.
  const others: Area[] = [{ left: 301.5, top: 97, right: 511.5, bottom: 240.25 }];
  // This ends because each card found takes room from a finite paper. The last round also compares
  // the answer for a full paper, undefined.
  for (;;) {
    const place = findFreeSpot(area, others, card, canvas);
    expect(place).toEqual(tryAll(area, others, canvas));
    if (place === undefined) break;
    others.push(areaAt(place));
  }
  // Without this, two searches that both found nothing at once would pass.
  expect(others.length).toBeGreaterThan(25 * paper.cols * paper.rows);
});
