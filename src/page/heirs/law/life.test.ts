/*
 * Checks how a date of death becomes a status on a given day, and on which day an inheritance
 * starts. The dated persons in `relations` die around 1 January 1940; one lives, and one has only
 * a year.
 */
import { expect, test } from "vitest";
import { family } from "../../persons/testing/family";
import { dayOfDeathOf, diedOnDay, hadDiedBefore, outlived, startOfInheritance } from "./life";

const relations = family({
  living: {},
  unfinished: { death: "昭和15年" },
  before: { death: "昭和14年12月31日" },
  sameDay: { death: "昭和15年1月1日" },
  after: { death: "昭和15年1月2日" },
});

test.each([
  ["living", "alive", "alive"],
  ["unfinished", "alive", "alive"],
  ["before", "dead before", "dead before"],
  ["sameDay", "died that day", "dead before"],
  ["after", "alive", "dead before"],
  ["nobody", "", ""],
])("%s is %j on the day and %j when the other one lives", (id, onDay, onUnknownDay) => {
  // The words are joined, so two statuses holding at once would fail the test. An unknown ID gets
  // none: its day of death is Infinity too, but `outlived` also requires that the person exists.
  const statusAt = (day: number) =>
    [
      outlived(relations, id, day) && "alive",
      hadDiedBefore(relations, id, day) && "dead before",
      diedOnDay(relations, id, day) && "died that day",
    ]
      .filter(Boolean)
      .join();
  expect([statusAt(19400101), statusAt(Infinity)]).toEqual([onDay, onUnknownDay]);
});

// The birth comes five years after the death, far more than 300 days. Only a child who is the
// man's by law makes the date impossible, and it then reads as Infinity.
test.each([
  ["嫡出子", Infinity],
  ["非嫡出子（認知あり）", Infinity],
  ["非嫡出子（認知なし）", 19400101],
  ["養子（普通）", 19400101],
])("a child born years after a man's death speaks against its date when it is his %s", (status, expected) => {
  const people = {
    父: { sex: "男", death: "昭和15年1月1日", children: [["子", { status }]] },
    子: { birth: "昭和20年1月1日" },
  } as const;
  expect(dayOfDeathOf(family(people), "父")).toBe(expected);
});

test("the rows know when the headship was handed over, the decedent's card only when he died", () => {
  // The first row has no known day and is passed over; when it is the only row, the death decides.
  const rows = [{ inheritanceReferenceSort: Infinity }, { inheritanceReferenceSort: 19300401 }];
  expect(startOfInheritance(relations, rows, "sameDay")).toBe(19300401);
  expect(startOfInheritance(relations, rows.slice(0, 1), "sameDay")).toBe(19400101);
  expect(startOfInheritance(relations, [], "living")).toBe(Infinity);
});
