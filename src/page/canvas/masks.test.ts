/*
 * Checks which card a mask follows when cards move. Every card is shifted right by a distance of
 * its own, so how far the mask has gone tells which card carried it. Expected 0 stands for an item
 * that has to stay where it is.
 */
import { expect, test } from "vitest";
import { placeStyle, updateCards } from "../document/cards";
import { startDocument } from "../document/start";
import type { Card, OpenRecord } from "../document/types";
import { pointsOf } from "../document/values";
import { withMasksOnCards } from "./masks";

/**
 * With 80 px of height A fills 0 to 80 and B 100 to 180, so a mask from 60 to 125 lies on 20 px of
 * A and 25 of B, and goes with B.
 */
const SIZE = { width: 200, height: 80 };

/** One below the other, 20 px apart. D and E are hidden, and D lies on C. */
const cards = [
  ["A", 0, "person"],
  ["B", 100, "person"],
  ["C", 200, "person"],
  ["D", 200, "person card-hidden"],
  ["E", 400, "person card-hidden"],
].map(
  ([ledgerId, top, className], index): Card => ({
    stateId: `cardstate-${index}`,
    className: String(className),
    style: { left: "0px", top: `${top}px`, width: "", height: "" },
    dataset: { ledgerId: String(ledgerId) },
  }),
);

/** So far each card is moved to the right. */
const STEPS: Readonly<Record<string, number>> = { A: 1000, B: 2000, C: 3000, D: 4000, E: 5000 };

const mask = (...points: readonly (readonly [number, number])[]) => ({
  id: "ann-1",
  type: "mask",
  points: points.map(([x, y]) => ({ x, y })),
});
const box = (left: number, top: number, right: number, bottom: number) =>
  mask([left, top], [right, top], [right, bottom], [left, bottom]);

// Where a mask covers C and D alike, the shown card goes before the hidden one on it, hence 3000.
test.each<[string, OpenRecord, number]>([
  ["a name", box(10, 30, 80, 44), 1000],
  ["more of B than of A", box(10, 60, 80, 125), 2000],
  ["more of A than of B", box(10, 40, 80, 110), 1000],
  ["a name, drawn crosswise", mask([10, 110], [80, 110], [10, 170], [80, 170]), 2000],
  ["only a corner of a card", mask([190, 70], [400, 90], [400, 400]), 1000],
  ["nothing of the card that it runs around", mask([300, 0], [300, 90], [-50, 90], [-50, 85], [250, 85]), 0],
  ["a card that is seen, and the hidden one on it", box(10, 210, 80, 230), 3000],
  ["a hidden card alone", box(10, 410, 80, 430), 5000],
  ["no card", box(10, 82, 80, 98), 0],
  ["a text over a card", { id: "ann-1", type: "text", x: 10, y: 30, w: 50, h: 20 }, 0],
])("a mask goes with the card of which it covers most: %s", (_, item, expected) => {
  // Both projects have to hold the same item object: a mask that the change itself replaced would
  // be left alone.
  const before = { ...startDocument, cards, annotations: { items: [item] } };
  // Only left is passed on, so the cards keep their tops and no shift downwards is expected.
  const moved = updateCards(
    before,
    Object.entries(STEPS).map(([personId, left]) => ({ personId, style: { left: placeStyle({ left, top: 0 }).left } })),
  );
  const [after] = withMasksOnCards(moved, before, () => SIZE).annotations?.items ?? [];
  const shifts = pointsOf(after?.points).map(({ x, y }, index) => {
    const from = pointsOf(item.points)[index]!;
    return [x - from.x, y - from.y];
  });
  expect(shifts).toEqual(pointsOf(item.points).map(() => [expected, 0]));
  // What stays has to be the very same object, not a copy with equal points.
  if (expected === 0) expect(after).toBe(item);
});
