/*
 * Checks rangeIntersectsCard against one fixed card, with outlines that meet it in different ways.
 */
import { expect, test } from "vitest";
import { rangeIntersectsCard } from "./range";

/**
 * Covers x 100 to 310 and y 100 to 182, with its middle at (205, 141). The crossing outline runs
 * between y 110 and 115, so it holds neither middle nor corner, and its own points lie outside the
 * card.
 */
const card = { left: 100, top: 100, width: 210, height: 82 };

test.each([
  [
    "around it",
    [
      [90, 90],
      [320, 90],
      [320, 190],
      [90, 190],
    ],
    true,
  ],
  [
    "around a corner",
    [
      [90, 90],
      [120, 90],
      [90, 120],
    ],
    true,
  ],
  [
    "around its middle",
    [
      [150, 50],
      [260, 50],
      [260, 250],
      [150, 250],
    ],
    true,
  ],
  [
    "with a point on its edge",
    [
      [100, 150],
      [50, 150],
      [50, 160],
    ],
    true,
  ],
  [
    "only crossing it",
    [
      [50, 110],
      [400, 110],
      [400, 115],
      [50, 115],
    ],
    false,
  ],
  [
    "beside it",
    [
      [320, 90],
      [400, 90],
      [400, 190],
    ],
    false,
  ],
] as const)("a card belongs to a range %s: %s", (_, outline, expected) => {
  expect(
    rangeIntersectsCard(
      card,
      outline.map(([x, y]) => ({ x, y })),
    ),
  ).toBe(expected);
});
