/*
 * Pins down how a segment becomes a Word shape in both line modes, and how a wave is thinned out.
 * The helper shape reduces the markup to a short string of tag, box, ends and dash, so that one
 * line of text shows the whole result.
 */
import { expect, test } from "vitest";
import { wavePoints } from "../../annotations/line-shapes";
import { annotationSegments, type LineMode, lineShape } from "./lines";

type Ends = readonly [fromX: number, fromY: number, toX: number, toY: number];

/** What Word is told of a line of 1.15 pt: the shape and its box, and for a line its ends within that. */
function shape([fromX, fromY, toX, toY]: Ends, mode: LineMode, dashed = false): string {
  const segment = { from: { x: fromX, y: fromY }, to: { x: toX, y: toY }, weight: 1.15, level: 8, dashed };
  const { markup } = lineShape(segment, 7, mode);
  expect(markup).toContain('id="wordLine7"');
  const numbers = /left:(.+?)pt;top:(.+?)pt;width:(.+?)pt;height:(.+?)pt/.exec(markup)!.slice(1);
  const ends = /from="(.+?)" to="(.+?)"/.exec(markup)?.slice(1) ?? [];
  // Both v:rect and v:line have six letters, so this slice is the name of the tag.
  return [markup.slice(1, 7), ...numbers, ...ends, ...(markup.includes('dashstyle="dash"') ? ["dashed"] : [])].join(
    " ",
  );
}

// A bar is centred on its line: 20 - 1.15 / 2 gives a top of 19.43. The almost level line rises 1
// in 100, exactly the limit of 0.01 * width, so it moves to the middle height of 20.50. The very
// short one has a box of 0.75, the least allowed, but its end stays at 0.50.
test.each<[string, Ends, string, string]>([
  [
    "level",
    [10, 20, 60, 20],
    "v:rect 10.00 19.43 50.00 1.15",
    "v:line 10.00 20.00 50.00 0.75 0.00pt,0.00pt 50.00pt,0.00pt",
  ],
  [
    "upright, drawn upwards",
    [10, 70, 10, 20],
    "v:rect 9.43 20.00 1.15 50.00",
    "v:line 10.00 20.00 0.75 50.00 0.00pt,50.00pt 0.00pt,0.00pt",
  ],
  [
    "almost level",
    [10, 20, 110, 21],
    "v:rect 10.00 19.93 100.00 1.15",
    "v:line 10.00 20.50 100.00 0.75 0.00pt,0.00pt 100.00pt,0.00pt",
  ],
  [
    "slanted",
    [10, 20, 13, 24],
    "v:line 10.00 20.00 3.00 4.00 0.00pt,0.00pt 3.00pt,4.00pt",
    "v:line 10.00 20.00 3.00 4.00 0.00pt,0.00pt 3.00pt,4.00pt",
  ],
  [
    "very short",
    [10, 20, 10.5, 20],
    "v:rect 10.00 19.43 0.75 1.15",
    "v:line 10.00 20.00 0.75 0.75 0.00pt,0.00pt 0.50pt,0.00pt",
  ],
])("a line that is %s", (_, ends, stable, editable) => {
  expect([shape(ends, "stable-shape"), shape(ends, "editable-line")]).toEqual([stable, editable]);
});

test("a dashed line is a line in both ways", () => {
  const line = "v:line 10.00 20.00 50.00 0.75 0.00pt,0.00pt 50.00pt,0.00pt dashed";
  expect([shape([10, 20, 60, 20], "stable-shape", true), shape([10, 20, 60, 20], "editable-line", true)]).toEqual([
    line,
    line,
  ]);
});

test.each([
  [140, 35, 136],
  [141, 36, 140],
])("a wave %i px wide", (width, count, lastBegins) => {
  const wave = { kind: "line", id: "", lineType: "wave", rotation: 0, whiteBackground: false } as const;
  const strokes = [{ points: wavePoints(width, 28), dashed: false }];
  const segments = annotationSegments({ ...wave, box: { left: 0, top: 0, width, height: 28 }, strokes });
  // Every second point is kept, which makes pieces of 4 px: 140 / 4 = 35. At 141 px the last point
  // is not one of these, but it is kept too, so a piece from 140 to 141 closes the wave.
  expect([segments.length, segments.at(-1)!.from.x, segments.at(-1)!.to.x]).toEqual([count, lastBegins, width]);
});
