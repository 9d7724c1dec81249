/*
 * Checks the summary text for a card that already includes what was typed in the dialog.
 */
import { expect, test } from "vitest";
import { familyDocument } from "../../persons/testing/family";
import { draftCard } from "../draft";
import { fields, row, typed } from "../testing/save";
import { relationSummary } from "./relation-summary";

const chart = familyDocument({
  父: { sex: "男", decedent: true },
  母: { sex: "女", spouse: "父" },
  子: { sex: "男", parents: ["父", "母"] },
  友人: { sex: "男" },
});

// In the last case 友人 gets 子 as his father, whose own father is the decedent 父: hence 孫.
test.each([
  ["the decedent alone", "父", [], "被相続人"],
  ["nobody's relative", "友人", [], ""],
  ["with what is typed", "友人", [row("parents", "子", { relation: "父" }), fields({ sex: "女" })], "孫 / 子"],
])("%s", (_, id, inputs, expected) => {
  const draft = typed(chart, id, ...inputs);
  expect(relationSummary(chart, id, draftCard(chart, draft))).toBe(expected);
});
