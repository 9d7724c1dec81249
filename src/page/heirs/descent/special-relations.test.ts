/*
 * Covers how stored records of special parent-child relations are read, reduced to one per
 * relation, dated and weighed against ordinary rows. Small families come from `family` or
 * `familyDocument`, and the records lie as JSON in a card's `oldLawSpecialRelations`.
 * `relationWith` serves the tests that need a single relation: it puts one record on the card of 子
 * and hands back what `collectRelations` reads from it. The tests share constants only, so their
 * order does not matter.
 */
import { expect, test } from "vitest";
import type { OpenRecord } from "../../document/types";
import { type Family, family, familyDocument } from "../../persons/testing/family";
import { specialRelationData } from "../testing/special-relation";
import {
  biologicalChildrenOf,
  biologicalParentsOf,
  collectRelations,
  isLeftToReview,
  isRecognizedNonMaritalLink,
  isSpecialRelationActive,
  isSuperseded,
  specialAppliedDescendantIds,
  withoutRepeatedRelations,
} from "./special-relations";

/**
 * Spread before a case's own fields, so that a case can replace either ID. Without a special
 * parent the record would be dropped on reading.
 */
const between = { specialParentId: "親", connectingParentId: "実親" };
const relationWith = (fields: OpenRecord) => {
  const [relation] = collectRelations(family({ 子: { data: specialRelationData({ ...between, ...fields }) } }));
  // Holds only while `fields` leave ID, type and special parent readable; otherwise the list is
  // empty.
  return relation!;
};
/**
 * A complete end. The cases below spoil one field at a time, and `endOf` then gives undefined
 * instead of a day.
 */
const end = { enabled: true, date: "昭和10年1月1日", cause: "divorce", confirmed: true };
/**
 * 昭和10年1月1日 is 19350101. An end on that day still lets 19341231 count, but no longer the day
 * itself.
 */
const [lastDay, dayOfEnd] = [19341231, 19350101];

// Each row gives the fields, the days out of `days` on which the relation counts, and whether it
// is left to review. The text "true" does not confirm a record, because only the boolean is
// accepted.
test.each<[string, OpenRecord, number[], boolean]>([
  ["without dates, as long as the old code was in force", {}, [18980716, lastDay, dayOfEnd, 19470502], false],
  ["from its start on", { startDate: "昭和10年1月1日" }, [dayOfEnd, 19470502], false],
  ["until the day before its end", { termination: end }, [18980716, lastDay], false],
  ["never while the end lacks its cause", { termination: { ...end, cause: "" } }, [], true],
  ["never while the end lacks its date", { termination: { ...end, date: "昭和10年" } }, [], true],
  ["never while the end is not confirmed", { termination: { ...end, confirmed: false } }, [], true],
  ["never unless it is confirmed itself", { confirmed: "true" }, [], true],
])("a relation counts %s", (_, fields, expected, needsReview) => {
  const relation = relationWith(fields);
  // Both edges of the old code with their outer neighbours, and Infinity, which lies after the
  // code's last day and so never counts.
  const days = [18980715, 18980716, lastDay, dayOfEnd, 19470502, 19470503, Infinity];
  expect(days.filter((day) => isSpecialRelationActive(relation, day))).toEqual(expected);
  expect(isLeftToReview(relation)).toBe(needsReview);
});

// In the second case olsr-b wins although it was created earlier, because `updatedAt` is read
// before `createdAt`; olsr-c has the same time, and only a later one replaces what was found.
test.each<[string, Family, string[]]>([
  [
    "the child's copy beats a newer one elsewhere",
    {
      親: { data: specialRelationData({ ...between, id: "olsr-b", childId: "子", updatedAt: "2026-02-01" }) },
      子: { data: specialRelationData({ ...between, id: "olsr-a", updatedAt: "2026-01-01" }) },
    },
    ["olsr-a"],
  ],
  [
    "on one card the one saved last, then the first",
    {
      子: {
        data: specialRelationData(
          { ...between, id: "olsr-a", createdAt: "2026-01-01" },
          { ...between, id: "olsr-b", createdAt: "2025-01-01", updatedAt: "2026-02-01" },
          { ...between, id: "olsr-c", updatedAt: "2026-02-01" },
        ),
      },
    },
    ["olsr-b"],
  ],
  [
    "other persons or another type are another relation",
    {
      子: {
        data: specialRelationData(
          { ...between, id: "olsr-a" },
          { ...between, id: "olsr-b", type: "legitimate_mother" },
          { ...between, id: "olsr-c", specialParentId: "他人" },
        ),
      },
    },
    ["olsr-a", "olsr-b", "olsr-c"],
  ],
  [
    "a record without ID or special parent is none",
    { 子: { data: specialRelationData({ ...between, id: "" }, { ...between, specialParentId: "" }) } },
    [],
  ],
])("of several records %s", (_, members, expected) => {
  expect(collectRelations(family(members)).map((relation) => relation.id)).toEqual(expected);
});

// The last adoption begins on 1月2日, one day after the day asked about, so it does not decide yet.
// One without a date decides at once.
test.each([
  ["嫡出子", "", true],
  ["養子（普通）", "", true],
  ["養子（普通）", "昭和10年1月1日", true],
  ["養子（普通）", "昭和10年1月2日", false],
])("an ordinary row, %s %s, decides instead: %s", (status, adoptionDate, expected) => {
  const relations = family({
    親: { children: [["子", { status, adoptionDate, dissolutionDate: adoptionDate && "昭和10年1月3日" }]] },
  });
  expect(isSuperseded(relations, relationWith({}), dayOfEnd)).toBe(expected);
  expect(isSuperseded(family({}), relationWith({}), dayOfEnd)).toBe(false);
});

test("of a relation stored twice, the child's own record stays, else the one saved last; one without an ID is nobody's", () => {
  // `childId` is written out because a record without it takes the owner of the card as the child,
  // and the copy on 親 would then be another relation.
  const record = (id: string, updatedAt: string) => ({ ...between, id, childId: "子", updatedAt });
  const repeated = familyDocument({
    親: { data: specialRelationData(record("newest", "2026-03")) },
    子: { data: specialRelationData(record("old", "2026-01"), record("new", "2026-02"), record("", "2026-04")) },
  });
  const left = withoutRepeatedRelations(repeated);
  const ids = left.cards.map(({ dataset }) =>
    JSON.parse(dataset.oldLawSpecialRelations!).map(({ id }: OpenRecord) => id),
  );
  // "newest" loses since it is not on the child's card, and "new" beats "old" by its time. The
  // record without an ID cannot be read as a relation, so it is kept as it is.
  expect(ids).toEqual([[], ["new", ""]]);
  // A second pass has nothing to remove and must return the same object, not an equal copy.
  expect(withoutRepeatedRelations(left)).toBe(left);
});

test("each descendant is named once, below his nearest parent; in old files below the child", () => {
  // Five entries shrink to three: the second for 孫1 and the one without a child are dropped. A
  // missing `parentId` becomes 子, and the unknown state "yes" becomes "pending", so 孫2 is not
  // applied.
  const relation = relationWith({
    grandchildren: [
      { childId: "孫1", state: "apply" },
      { childId: "孫1", state: "exclude" },
      { childId: "孫2", parentId: "子", state: "yes" },
      { childId: "曾孫", parentId: "孫1", state: "apply" },
      { state: "apply" },
    ],
  });
  expect([...specialAppliedDescendantIds(relation, "子")]).toEqual(["孫1"]);
  expect([...specialAppliedDescendantIds(relation, "孫1")]).toEqual(["曾孫"]);
  expect(relation.grandchildren.map((entry) => entry.state)).toEqual(["apply", "pending", "apply"]);
});

test("natural parents and children, and whom the father recognised", () => {
  // 養 is adoptive by the status in the father's row, 養父 by the relation word in the child's row;
  // both must be left out.
  const relations = family({
    父: { sex: "男", children: ["嫡", ["庶", { status: "非嫡出子（認知あり）" }], ["養", { status: "養女（普通）" }]] },
    庶: { parents: [["養父", { relation: "養父（普通）" }]] },
  });
  expect(biologicalChildrenOf(relations, "父")).toEqual(["嫡", "庶"]);
  expect(biologicalParentsOf(relations, "庶")).toEqual(["父"]);
  expect(["嫡", "庶", "養", "誰か"].filter((id) => isRecognizedNonMaritalLink(relations, "父", id))).toEqual(["庶"]);
});
