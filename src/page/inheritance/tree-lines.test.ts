import { expect, test } from "vitest";
import { familyDocument } from "../persons/testing/family";
import { type Calculation, stageKey } from "./calculation";
import { treeLines } from "./tree-lines";

const people = familyDocument({
  A: { data: { disinheritanceScoped: '{"D|auto":"1"}' } },
  あ: {},
  い: {},
  D: { name: "" },
});

/** "あ 2-1 ← A": the inheritance of あ follows from that of A, as the first of several second ones. */
function calculation(...stages: readonly string[]): Calculation {
  const [root, ...others] = stages.map((text) => {
    const [, ledgerId = "", order, subOrder, parent] = /^(\S+) (\d)(?:-(\d))?(?: ← (\S+))?$/.exec(text) ?? [];
    const parentKey = parent ? stageKey({ ledgerId: parent, estateBasis: "auto" }) : "";
    return { ledgerId, estateBasis: "auto", order: Number(order), subOrder: Number(subOrder ?? 0), parentKey } as const;
  });
  return { shown: root!, stages: [{ ...root!, inheritedShareFromRoot: "1" }], waiting: others, document: people };
}

test.each([
  [
    ["A 1", "い 2-2 ← A", "あ 2-1 ← A", "D 3 ← あ"],
    ["A", "├ あ", "│ └ （氏名未入力）", "└ い"],
  ],
  [
    ["A 1", "い 2-2 ← A", "あ 2-1 ← A", "D 3 ← い"],
    ["A", "├ あ", "└ い", "　　└ （氏名未入力）"],
  ],
  // By name where order and number are the same; who follows from nobody known stands alone.
  [
    ["A 1", "い 2 ← A", "あ 2 ← A", "D 3 ← X"],
    ["A", "├ あ", "└ い", "（氏名未入力）"],
  ],
])("%s", (stages, lines) => {
  const shown = treeLines(people, calculation(...stages));
  expect(shown.map(({ indent, name }) => indent + name)).toEqual(lines);
  expect(shown.filter((line) => line.current).map(({ label }) => label)).toEqual(["1次相続"]);
  expect(shown.filter((line) => line.configured).map(({ key }) => key)).toEqual(["D|auto"]);
});
