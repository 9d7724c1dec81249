/*
 * Checks the message after a child is taken out of one spouse's card and remains with the other:
 * it appears if the other row rests on an answer given there, and not if she entered the child
 * herself.
 */
import { expect, test } from "vitest";
import type { Family } from "../../persons/testing/family";
import { release, row, save } from "../testing/save";

const couple: Family = { 夫: { sex: "男", spouse: "妻" }, 妻: { sex: "女" }, 子: {} };

test("who is taken out of a father's children may be left with the mother, which the user is told", () => {
  const chosen = save(couple, "夫", row("children", "子", { status: "嫡出子", otherParentId: "妻" }));
  const corrected = save(chosen.document, "夫", release("children", "子"));
  expect(corrected.person("妻").children).toMatchObject([{ personId: "子" }]);
  // The first line is the general notice; the names follow it.
  expect(corrected.message.split("\n").slice(1)).toEqual(["・子さん（妻さんの子）"]);
  // Nobody is taken out in this second save, so the notice is not repeated.
  expect(save(corrected.document, "夫").message).toBe("");
});

test("nothing is told of a child whom she has on her own card", () => {
  const entered = save(couple, "妻", row("children", "子", { status: "嫡出子", noSpouseCoParent: "1" }));
  const both = save(entered.document, "夫", row("children", "子", { status: "嫡出子" }));
  expect(both.person("子").parents).toHaveLength(2);
  expect(save(both.document, "夫", release("children", "子")).message).toBe("");
});
