/*
 * Checks whole divisions from a start date and a line of people to the finished shares, so that
 * the choice of law, ranks, representation, second qualifications and renunciation are tested
 * together. Expected results are written as text, with names in the order of the people. Pairs of
 * neighbouring dates fix the day on which a rule changes.
 */
import { expect, test } from "vitest";
import { sharesOf } from "../testing/simulation";

// Before July 1962 a renouncer is counted first. For the wife with three children, two of whom
// renounced, the first division is 1/3 and 2/9 for each child. The wife and the remaining child
// hold 5/9 together, and dividing by that gives 3/5 and 2/5. If a whole rank renounced and no
// other heir stands beside it, that rank is dropped and the next one inherits, as the parents do
// with 1/2 each.
test.each([
  // Spouse and each rank, by law.
  ["2020-01-01", "妻 spouse, 子1 child, 子2 child", "妻 1/2, 子1 1/4, 子2 1/4"],
  ["1980-12-31", "妻 spouse, 子1 child, 子2 child", "妻 1/3, 子1 1/3, 子2 1/3"],
  ["2020-01-01", "妻 spouse, 父 parent, 母 parent, 養父 adoptive-parent", "妻 2/3, 父 1/9, 母 1/9, 養父 1/9"],
  ["2020-01-01", "父 parent -, 祖父 grandparent, 祖母 grandparent", "祖父 1/2, 祖母 1/2"],
  ["2020-01-01", "妻 spouse, 兄 sibling-full, 弟 sibling-half", "妻 3/4, 兄 1/6, 弟 1/12"],
  ["1947-12-31", "妻 spouse, 兄 sibling-full, 弟 sibling-half", "妻 2/3, 兄 1/6, 弟 1/6"],
  // Non-marital children.
  ["2013-09-04", "妻 spouse, 子 child, 外 nonmarital-child", "妻 1/2, 子 1/3, 外 1/6"],
  ["2013-09-05", "妻 spouse, 子 child, 外 nonmarital-child", "妻 1/2, 子 1/4, 外 1/4"],
  // Who represents whom.
  ["2020-01-01", "子 child †2010-01-01 -, 孫1 grandchild →子, 孫2 grandchild →子 †2011-01-01", "孫1 1"],
  ["2020-01-01", "子 child -, 孫 grandchild →子, 弟 child", "弟 1"],
  [
    "2020-01-01",
    "子 child †2010-01-01, 孫 grandchild →子 †2010-01-01, 曾孫 great-grandchild →孫 †2010-01-01, 玄孫 great-grandchild →曾孫",
    "玄孫 1",
  ],
  ["1947-12-31", "姉 sibling-full, 兄 sibling-full †1940-01-01, 甥 nephew-niece →兄", "姉 1"],
  [
    "1970-01-01",
    "姉 sibling-full, 兄 sibling-full †1940-01-01, 姪 nephew-niece →兄, 甥 nephew-niece →兄 †1950-01-01, 又1 collateral-descendant →甥, 又2 collateral-descendant →甥",
    "姉 1/2, 姪 1/4, 又1 1/8, 又2 1/8",
  ],
  [
    "1981-01-01",
    "姉 sibling-full, 兄 sibling-full †1940-01-01, 甥 nephew-niece →兄 †1950-01-01, 又 collateral-descendant →甥",
    "姉 1",
  ],
  // Two qualifications.
  ["2020-01-01", "子 child, 亡子 child †2010-01-01, 孫 adopted-child +substitute →亡子", "子 1/3, 孫 2/3"],
  [
    "2020-01-01",
    "子 child, 亡子 child †2010-01-01, 孫 adopted-child +substitute →亡子 !renounced-primary",
    "子 1/2, 孫 1/2",
  ],
  ["2020-01-01", "妻 spouse +sibling-full, 妹 sibling-full", "妻 3/4, 妹 1/4"],
  ["2020-01-01", "妻 spouse +sibling-full !renounced-primary, 妹 sibling-full", "妻 1/2, 妹 1/2"],
  ["2020-01-01", "妹 sibling-full, 兄 sibling-full †2010-01-01, 甥 nephew-niece →兄 +sibling-half", "妹 2/5, 甥 3/5"],
  // The former 939条2項.
  ["1962-06-30", "妻 spouse, 子1 child !renounced, 子2 child, 孫 grandchild →子1", "妻 1/2, 子2 1/2"],
  ["1962-07-01", "妻 spouse, 子1 child !renounced, 子2 child, 孫 grandchild →子1", "妻 1/3, 子2 2/3"],
  ["1955-01-01", "妻 spouse, 子1 child !renounced, 子2 child !renounced", "妻 1"],
  ["1955-01-01", "子 child !renounced, 父 parent, 母 parent", "父 1/2, 母 1/2"],
  // Whoever renounced counts, be he given the right or not; so he does in the next rank.
  ["1955-01-01", "妻 spouse, 子1 child, 子2 child !renounced -, 子3 child !renounced -", "妻 3/5, 子1 2/5"],
  [
    "1955-01-01",
    "子 child !renounced -, 姉 sibling-full, 兄 sibling-full †1950-01-01 -, 甥 nephew-niece →兄, 姪 nephew-niece →兄 !renounced -",
    "姉 2/3, 甥 1/3",
  ],
  ["1955-01-01", "妻 spouse, 父 parent !renounced -, 母 parent !renounced -, 祖父 grandparent -", "妻 1"],
  // The same since 1947, by 旧民法1039条2項.
  ["1947-05-03", "妻 spouse, 子1 child !renounced, 子2 child", "妻 1/2, 子2 1/2"],
  ["1947-12-31", "妻 spouse, 兄 sibling-full !renounced, 姉 sibling-full", "妻 4/5, 姉 1/5"],
  ["1947-08-10", "妻 spouse, 子 child !renounced, 父 parent -", "妻 1"],
  ["1947-08-10", "子 child !renounced, 父 parent, 母 parent", "父 1/2, 母 1/2"],
])("%s: %s", (start, people, shares) => {
  expect(sharesOf(start, people)).toBe(shares);
});

// The start lies before 2013-09-05, so the non-marital child counts half as much as the other, 1
// against 2, even with the current law selected.
test("the law chosen by hand does not change what the start says about non-marital children", () => {
  const shares = sharesOf("2000-01-01", "子 child, 外 nonmarital-child", { law: "current" });
  expect(shares).toBe("子 2/3, 外 1/3");
});

// In the first case the child weighs 2 and the two others 1 each, which makes 2/4, 1/4 and 1/4. In
// the last, the two house heads share equally and the sibling gets nothing.
test.each([
  ["妻 spouse -, 子 child, 庶子 old-shoshi, 外 nonmarital-child", "子 1/2, 庶子 1/4, 外 1/4"],
  ["妻 spouse, 継子 old-stepchild -", "妻 1"],
  ["父 parent, 母 parent", "父 1/2, 母 1/2"],
  ["戸主1 household-head, 戸主2 household-head, 兄 sibling-full", "戸主1 1/2, 戸主2 1/2"],
])("the estate of somebody who was no house head: %s", (people, shares) => {
  // The form has to be given here, because the date alone does not say whether a house or a mere
  // estate is inherited.
  expect(sharesOf("1940-01-01", people, { form: "estate" })).toBe(shares);
});
