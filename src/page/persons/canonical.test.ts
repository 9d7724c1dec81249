/*
 * Checks that sameRelationValue ignores how a relation list was written down but still sees what
 * it says. Each table row holds a case name, two values and the expected answer; the pairs
 * expected to differ keep the canonical form from dropping too much.
 */
import { expect, test } from "vitest";
import { sameRelationValue } from "./canonical";

const base = { ledgerId: "L0002", name: "花子", status: "current", memo: "a" };

// The value dateSyncEnabled works the other way round from the other flags: an absent or true one
// is dropped, while false, "0" and "" all stay as false. So `x: false` equals no x, but sharing
// that is off must make a difference.
test.each<[string, unknown, unknown, boolean]>([
  [
    "order of rows and fields",
    [base, { name: "x" }],
    [{ name: "x" }, { memo: "a", name: "花子", status: "current", ledgerId: "L0002" }],
    true,
  ],
  ["the name beside an ID", [base], [{ ...base, name: "別名" }], true],
  ["the field that holds the ID", [base], [{ spouseId: "L0002", status: "current", memo: "a" }], true],
  [
    "blanks, false flags and marks",
    [base],
    [{ ...base, x: " ", y: false, z: "false", reciprocalLink: "1", autoLinkedFromSpouse: "1" }],
    true,
  ],
  ["true and its text", [{ ...base, x: true }], [{ ...base, x: "true" }], true],
  ["damaged text and an empty list", "[{", "[]", true],
  ["the name without an ID", [{ name: "花子" }], [{ name: "別名" }], false],
  ["the answer about the spouse", [base], [{ ...base, noSpouseCoParent: "1" }], false],
  ["a number and its text", [{ ...base, x: 1 }], [{ ...base, x: "1" }], false],
  ["sharing that is off", [base], [{ ...base, dateSyncEnabled: false }], false],
  ["sharing that is off by an empty text", [base], [{ ...base, dateSyncEnabled: "" }], false],
  ["two unknown records", [{ ...base, x: { a: 1 } }], [{ ...base, x: { a: 2 } }], false],
])("%s ", (_, a, b, expected) => {
  expect(sameRelationValue(a, b)).toBe(expected);
});
