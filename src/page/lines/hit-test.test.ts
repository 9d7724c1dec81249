/*
 * Pins down which line, or which end of a line, a press takes. Most cases use bare lines built by
 * hand, so that each distance can be read from the coordinates; one lays out a real family to get
 * overlapping bands. The numbers sit right at the limits in findLineNear and findLineEnd, so
 * changing a reach, a lead or the tolerance there breaks cases here.
 */
import { expect, test } from "vitest";
import type { Point } from "../base/paper-geometry";
import { relationshipLines } from "./chart-lines";
import { findLineEnd, findLineNear } from "./hit-test";
import { horizontal, linePart, type RelationshipLine, vertical } from "./line";
import { openFamily } from "./testing/lines";

const part = (key: string, shape: Pick<RelationshipLine, "points" | "axis">, more: Partial<RelationshipLine> = {}) =>
  linePart({ key, classes: [], ...shape, ...more });
const bent = (...points: readonly (readonly [number, number])[]) => ({ points: points.map(([x, y]) => ({ x, y })) });

const across = part("across", horizontal(0, 0, 1000));
const upright = part("upright", vertical(0, 0, 1000));
/**
 * Same shape as the upright line; only the "marriage:" at the start of the key widens its reach to
 * 76.
 */
const marriage = part("marriage:A↔B:primary", vertical(0, 0, 1000));
const hidden = { ...across, hidden: true };
const corner = part("corner", bent([0, 0], [100, 0], [100, 200]));
/**
 * Its only segment has no length and is skipped; measuring it would divide zero by zero.
 */
const point = part("point", bent([500, 56], [500, 56]));

// The number after the point is the zoom. At zoom 2, 30 canvas px are 60 window px, beyond 56; at
// 0.15 the factor stays 0.25, so 224 still gives 56. At [12, 20] the horizontal line scores 20 -
// 10 = 10 against 12 and wins; at [12, 23] it scores 13 and loses. At 10.1 the second upright
// scores 9.9, which is not better by more than 0.25, so the first stays.
test.each<readonly [string, readonly RelationshipLine[], readonly [number, number], number, string | undefined]>([
  ["a horizontal line reaches 56 px", [across], [500, 56], 1, "across horizontal"],
  ["and no farther", [across], [500, 57], 1, undefined],
  ["a vertical line reaches 34 px", [upright], [34, 500], 1, "upright vertical"],
  ["and no farther", [upright], [35, 500], 1, undefined],
  ["a marriage reaches 76 px", [marriage], [76, 500], 1, "marriage:A↔B:primary vertical"],
  ["and no farther", [marriage], [77, 500], 1, undefined],
  ["these are px of the window", [across], [500, 30], 2, undefined],
  ["but on a very small chart the reach stops growing", [across], [500, 224], 0.15, "across horizontal"],
  ["there too", [across], [500, 225], 0.15, undefined],
  ["a hidden line can be taken", [hidden], [500, 5], 1, "across horizontal"],
  ["a horizontal line is ahead of a vertical one", [upright, across], [12, 20], 1, "across horizontal"],
  ["by 10 px", [upright, across], [12, 23], 1, "upright vertical"],
  ["of equal ones the first wins", [upright, part("next", vertical(20, 0, 1000))], [10.1, 500], 1, "upright vertical"],
  ["unless only the other is horizontal", [upright, across], [10, 20.2], 1, "across horizontal"],
  ["a bent line tells which way it runs there", [corner], [104, 100], 1, "corner vertical"],
  ["a line without length is nowhere", [point], [500, 56], 1, undefined],
])("%s", (_, lines, [x, y], zoom, expected) => {
  const hit = findLineNear(lines, { point: { x, y }, zoom });
  // Without a hit the value stays undefined, which the cases that miss expect.
  expect(hit && `${hit.line.key} ${hit.axis}`).toBe(expected);
});

test("the selected line is a little ahead, and so is the one in whose band the press is, which is taken from afar too", () => {
  const next = part("next", vertical(20, 0, 1000));
  const lineAt = (x: number, more: object) =>
    findLineNear([upright, next], { point: { x, y: 500 }, zoom: 1, ...more })?.line.key;
  // A selected line leads by 3: at 9 the scores are 9 and 11 - 3 = 8, at 8 they are 8 and 12 - 3 =
  // 9.
  expect([lineAt(9, { selected: next }), lineAt(8, { selected: next })]).toEqual(["next", "upright"]);
  // The band gives a lead of 2: at 9.5 it is 9.5 against 8.5, at 8.5 it is 8.5 against 9.5.
  expect([lineAt(9.5, { under: next }), lineAt(8.5, { under: next })]).toEqual(["next", "upright"]);
  // At 60 both lines are out of reach, 60 and 40 against 34, so only the band's line is left to
  // fall back on.
  expect([lineAt(60, {}), lineAt(60, { under: next })]).toEqual([undefined, "next"]);
});

test("a press on the trunk takes the trunk, although the last leaf's band lies over it", () => {
  openFamily(
    { A: { spouse: "B", children: ["C", "D"] }, B: { children: ["C", "D"] } },
    { A: [100, 100], B: [100, 300], C: [500, 150], D: [500, 300] },
  );
  const lines = relationshipLines();
  // Being in this leaf's band only lowers its score by 2; it does not decide the press while
  // another line in reach scores better.
  const under = lines.find(({ key }) => key === "bundle:A+B:child:D");
  expect(findLineNear(lines, { point: { x: 480, y: 260 }, zoom: 1, under })).toMatchObject({
    line: { key: "bundle:A+B:trunk" },
    axis: "vertical",
  });
});

test("within 14 canvas px the nearest end of a line is taken, at equal distance that of the selected line", () => {
  // Only ends listed here can be taken. The leaf has no start gap, so a press exactly on its start
  // finds nothing.
  const gaps = { start: 4, end: 4 };
  const lines = [
    part("first", horizontal(0, 0, 100), { gaps }),
    part("second", bent([0, 0], [50, 0], [50, 80], [100, 80]), { gaps }),
    part("leaf", horizontal(50, 90, 100), { gaps: { end: 4 } }),
  ];
  const endAt = (x: number, y: number, selected?: RelationshipLine) => {
    // The zoom of 4 must make no difference, since ends are measured in canvas px.
    const hit = findLineEnd(lines, { point: { x, y } satisfies Point, zoom: 4, selected });
    return hit && `${hit.line.key} ${hit.end}`;
  };
  expect(endAt(114, 0)).toBe("first end");
  expect(endAt(114.1, 0)).toBeUndefined();
  // The ends lie at 80 and 90: 84 is 4 and 6 away from them, 86 is 6 and 4.
  expect([endAt(100, 84), endAt(100, 86)]).toEqual(["second end", "leaf end"]);
  expect(endAt(50, 90)).toBeUndefined();
  // Both lines start at the same point, 4 px away. The earlier one keeps a tie unless the later
  // one is selected.
  expect([endAt(-4, 0), endAt(-4, 0, lines[1])]).toEqual(["first start", "second start"]);
});
