/*
 * Checks which links between parent and child count on a given day. The tables describe a family
 * in one line, and linksOn reads the filtered links both ways, down from the decedent and up from
 * 子, so a dropped link must vanish from both. The last two tests build the cards themselves to put
 * a fact on one side only.
 */
import { expect, test } from "vitest";
import { family } from "../../persons/testing/family";
import { inheritance } from "../testing/family";
import { legalLinks } from "./legal-links";

/** The legal children of the decedent and the legal parents of 子. */
function linksOn(day: number, line: string): readonly string[] {
  const { relations, decedentId, id } = inheritance("2020-1-1", line);
  const links = legalLinks(relations, day);
  const names = (rows: readonly { readonly name: string }[]) => rows.map((row) => row.name).join();
  return [names(links.childrenOf(decedentId)), names(links.parentsOf(id("子")))];
}

test.each([
  ["a recognised child", "故・女 > 子", ["子", "故,女"]],
  ["a child whom the father did not recognise", "故・女 > 子(否), 妹", ["妹", "女"]],
  ["the father's sex is not known", "故[不明] > 子(否)", ["", ""]],
  ["a mother needs no recognition", "男・故 > 子(否)", ["子", "故"]],
])("%s", (_, line, expected) => expect(linksOn(20200101, line)).toEqual(expected));

// The adoption counts from its own day, so 20000331 still shows all four parents. The adopters
// appear even then, because legalLinks does not ask whether an adoption was in force. Infinity
// needs its own check in specialAdoptionsAt, since it is not smaller than an open end.
test.each([
  ["before the special adoption", 20000331, ["子", "故,母,養父,養母"]],
  ["from its day on", 20000401, ["", "養父,養母"]],
  ["on an unknown day", Infinity, ["", "養父,養母"]],
])("natural parents %s", (_, day, expected) => {
  expect(linksOn(day, "故×母 > 子; 養父+養母 > 子(特2000-4-1)")).toEqual(expected);
});

test("what only the parent's card says about recognition counts for a man", () => {
  const members = (sex: "男" | "不明") =>
    family({ 親: { sex, children: [["子", { status: "非嫡出子（認知なし）", oneSided: true }]] } });
  expect(legalLinks(members("男"), 20200101).childrenOf("親")).toEqual([]);
  // The same status leaves the link in place here, where the parent's sex is not known.
  expect(legalLinks(members("不明"), 20200101).childrenOf("親")).toHaveLength(1);
});

test("a link that only the other card records counts upwards and downwards", () => {
  const relations = family({ 母: { sex: "女", children: [["故人", { oneSided: true }]] } });
  const links = legalLinks(relations, 20200101);
  expect(links.parentsOf("故人")).toMatchObject([{ personId: "母" }]);
  expect(links.childrenOf("母")).toMatchObject([{ personId: "故人" }]);
});
