/*
 * Checks which relation the key of a line leads to, or that it leads to none. One family holds a
 * marriage, a former one, couples' children and children of a single parent, and each case looks
 * up one key in it.
 */
import { expect, test } from "vitest";
import { family } from "../../persons/testing/family";
import { relationOfLine } from "./relation-of-line";

/**
 * A and B share C and D, A and E share F alone, and G has only B. So there is a bundle with
 * several children and one with a single child.
 */
const relations = family({
  A: { spouse: "B", children: ["C", "D"], spouses: [["E", { status: "former" }]] },
  B: { children: ["C", "D", "G"] },
  E: { children: ["F"] },
  F: { parents: ["A"], children: [["H", { status: "養子（普通）" }]] },
});

// For a single child even the stem and the trunk name it, hence A–F and E–F; with two children
// only the branch does.
test.each([
  ["marriage:A↔B:secondary", "marriage", [["A", "B"]]],
  ["parent-child:B→G", "parentage", [["B", "G"]]],
  ["adoption:F→H", "parentage", [["F", "H"]]],
  ["bundle:A+B:child:D", "parentage", ["A-D", "B-D"].map((pair) => pair.split("-"))],
  ["bundle:A+E:single-stem", "parentage", ["A-F", "E-F"].map((pair) => pair.split("-"))],
  ["bundle:A+E:single-trunk", "parentage", ["A-F", "E-F"].map((pair) => pair.split("-"))],
])("%s", (key, kind, pairs) => {
  expect(relationOfLine(relations, key)).toEqual({ kind, pairs });
});

test.each(["bundle:A+B:stem", "bundle:A+B:trunk", "bundle:A+B:child:Z", "single-parent-bracket:B"])(
  "%s stands for no single relation",
  (key) => {
    expect(relationOfLine(relations, key)).toBeUndefined();
  },
);
