/*
 * Turns small families into relationship lines and compares their keys, and in the first table
 * also their classes. Each case opens its family as the current document, and
 * `relationshipLines()` then reads it without arguments. The first table pins the complete set of
 * lines, the second the order of those that end at one child.
 */
import { expect, test } from "vitest";
import type { Family } from "../persons/testing/family";
import { relationshipLines } from "./chart-lines";
import { openFamily } from "./testing/lines";

const adopted = { status: "養子（普通）" } as const;
const former = { status: "former" } as const;
const oneSided = { oneSided: true } as const;

// A bundle needs a marriage and agreement about the adoption. For the stepchild, A's link is
// adoptive and B's is not, so no bundle arises and each parent keeps a direct line. In the last
// case A's card is read before C's: its plain row claims the link, and C's adoptive row for the
// same pair is skipped.
test.each<readonly [string, Family, Readonly<Record<string, string>>]>([
  [
    "children of a couple hang on its marriage, and only the adopted one's line is dashed",
    { A: { spouse: "B", children: ["C", ["D", adopted]] }, B: { children: ["C", ["D", adopted]] } },
    {
      "marriage:A↔B:primary": "marriage-primary",
      "marriage:A↔B:secondary": "marriage-secondary",
      "bundle:A+B:stem": "parent-child",
      "bundle:A+B:trunk": "parent-child sibling-trunk",
      "bundle:A+B:child:C": "parent-child",
      "bundle:A+B:adoption:D": "adoption",
    },
  ],
  [
    "an only child who was adopted has three dashed lines, also after a divorce",
    { B: { spouse: ["A", former], children: [["C", adopted]] }, A: { children: [["C", adopted]] } },
    {
      "marriage:A↔B:primary": "former-marriage-primary",
      "marriage:A↔B:secondary": "former-marriage-secondary",
      "bundle:A+B:single-stem": "adoption single-child-stem",
      "bundle:A+B:single-trunk": "adoption single-child-fixed",
      "bundle:A+B:adoption:C": "adoption single-child-fixed",
    },
  ],
  [
    "a stepchild whom one spouse adopted has a line from each",
    { A: { spouse: "B", children: [["C", adopted]] }, B: { children: ["C"] } },
    {
      "marriage:A↔B:primary": "marriage-primary",
      "marriage:A↔B:secondary": "marriage-secondary",
      "adoption:A→C": "adoption",
      "parent-child:B→C": "parent-child",
    },
  ],
  [
    "a spouse is not taken for the other parent, and one card is enough for a link",
    { A: { spouse: ["B", oneSided], children: [["C", oneSided]] }, D: { parents: [["A", oneSided]] } },
    {
      "marriage:A↔B:primary": "marriage-primary",
      "marriage:A↔B:secondary": "marriage-secondary",
      "parent-child:A→C": "parent-child",
      "parent-child:A→D": "parent-child",
    },
  ],
  [
    "where two cards disagree, an adoption counts for a couple, and the earlier card for a single parent",
    { A: { children: ["C"] }, C: { parents: [["A", { relation: "養父（普通）" }]] } },
    { "parent-child:A→C": "parent-child" },
  ],
])("%s", (_, members, expected) => {
  openFamily(members, {});
  // The order of the lines does not matter here, but a line too many or too few fails the case.
  expect(Object.fromEntries(relationshipLines().map(({ key, classes }) => [key, classes.join(" ")]))).toEqual(expected);
});

// With three parents, A is paired with B first and both leave the list. C then finds nobody to
// pair with, although A is married to C too, and gets a direct line.
test.each<readonly [string, Family, readonly string[]]>([
  [
    "birth parents and adoptive parents",
    {
      A: { spouse: "B", children: ["E"] },
      B: { children: ["E"] },
      C: { spouse: "D", children: [["E", adopted]] },
      D: { children: [["E", adopted]] },
    },
    ["bundle:A+B:child:E", "bundle:C+D:adoption:E"],
  ],
  [
    "a parent married to both others shares the child with the first",
    { A: { spouses: ["B", "C"], children: ["E"] }, B: { children: ["E"] }, C: { children: ["E"] } },
    ["bundle:A+B:child:E", "parent-child:C→E"],
  ],
])("%s", (_, members, expected) => {
  openFamily(members, {});
  const keys = relationshipLines().map(({ key }) => key);
  // Marriage, stem and trunk keys do not end in the child's id, so only the lines that reach E
  // remain, in drawing order.
  expect(keys.filter((key) => key.endsWith("E"))).toEqual(expected);
});
