/*
 * Checks when the notice about contradictory legitimacy appears and whom it names. The cases pin
 * the precedence: the status on the parent's card decides, the word on the child's card counts
 * only where that status is blank, and an adoptive parent takes neither side.
 */
import { expect, test } from "vitest";
import { family } from "../../persons/testing/family";
import { legitimacyNoticeFor } from "./legitimacy";

/** The statuses on the cards of father and mother, and the words for them on the child's card. */
test.each([
  ["嫡出子", "嫡出子", "父", "母", ""],
  ["非嫡出子（認知あり）", "嫡出子", "父（認知あり）", "母", "母＝嫡出子／父＝非嫡出子"],
  ["嫡出子", "非嫡出子", "父", "母（非嫡出）", "父＝嫡出子／母＝非嫡出子"],
  ["", "", "父（認知あり）", "母", "母＝嫡出子／父＝非嫡出子"],
  ["嫡出子", "嫡出子", "父（認知あり）", "母", ""],
  ["養子（普通）", "非嫡出子", "養父（普通）", "母（非嫡出）", ""],
])("father %j, mother %j, on the child's card %j and %j: %j", (father, mother, asFather, asMother, expected) => {
  const relations = family({
    父: { sex: "男", children: [["子", { status: father }]] },
    母: { sex: "女", children: [["子", { status: mother }]] },
    子: {
      parents: [
        ["父", { relation: asFather }],
        ["母", { relation: asMother }],
      ],
    },
  });
  // Without a notice the fallback gives "", which is what the cases without a conflict expect. The
  // pattern follows the wording of the notice, so the two must change together.
  const [, found = ""] = /食い違っています（(.*?)）。/.exec(legitimacyNoticeFor(relations, "子")) ?? [];
  expect(found).toBe(expected);
});
