/*
 * Checks the three judgements by date on which the other rules rest: whether somebody lived at the
 * start, whether he inherits or is represented, and whether a child may take his place. The people
 * are written in a short notation that a helper turns into a table, and the first rows are then
 * judged directly. Most cases sit on a boundary, one day or one second to either side.
 */
import { expect, test } from "vitest";
import { simulation } from "../testing/simulation";
import { lifeAtStart, mayRepresent, standingOf } from "./qualification";

const ON_DAY = "子 child †2000-01-01";

// The times are given with and without seconds on purpose. "10:00" must be filled up to "10:00:00"
// before the texts are compared, or the same moment would count as two.
test.each([
  ["born on the day", "2000-01-01", "子 child *2000-01-01", {}, "alive"],
  ["born later", "2000-01-01", "子 child *2000-01-02", {}, "unborn"],
  ["conceived", "2000-01-01", "子 child *2000-01-02 胎", {}, "alive"],
  ["one day, today's law", "2000-01-01", ON_DAY, {}, "simultaneous"],
  ["one day, before 1962", "2000-01-01", ON_DAY, { law: "pre1962" }, "unknown"],
  ["one day, no death", "2000-01-01", ON_DAY, { cause: "retirement" }, "unknown"],
  ["a second earlier", "2000-01-01", `${ON_DAY} @09:59:59`, { decedentTime: "10:00" }, "predeceased"],
  ["a second later", "2000-01-01", `${ON_DAY} @10:00:01`, { decedentTime: "10:00", law: "old" }, "alive"],
  ["at the same time", "2000-01-01", `${ON_DAY} @10:00`, { decedentTime: "10:00:00", law: "old" }, "simultaneous"],
] as const)("%s", (_, start, people, changes, state) => {
  const given = simulation(start, people, changes);
  expect(lifeAtStart(given, given.rows[0]!)).toBe(state);
});

test("who died on a start that is not the day of the death died before it, whatever the times", () => {
  const given = { ...simulation("2000-01-01", `${ON_DAY} @11:00`, { decedentTime: "10:00" }) };
  // Only the decedent's death moves; the start stays on the day the child died. By the times
  // alone, 11:00 against 10:00, he would be "alive".
  const moved = { ...given, decedent: { name: "故", death: "2001-01-01" } };
  expect(lifeAtStart(moved, moved.rows[0]!)).toBe("predeceased");
});

// Each line would be decided otherwise by what follows it.
test.each([
  ["unborn", "子 child *2000-01-02 !excluded", "out"],
  ["adopted later", "子 adopted-child 養2000-01-02 !excluded", "out"],
  ["adopted on the day", "子 adopted-child 養2000-01-01", "heir"],
  ["dissolved on the day", "子 adopted-child 離2000-01-01 !excluded", "out"],
  ["excluded", "子 child !excluded", "represented"],
  ["renounced, though dead", "子 child !renounced †1999-01-01", "out"],
  ["dead", "子 child †1999-12-31", "represented"],
] as const)("%s", (_, people, expected) => {
  // An adoption on the day of the start is already in force, and a dissolution on that day has
  // already ended it.
  const given = simulation("2000-01-01", people);
  expect(standingOf(given, given.rows[0]!)).toBe(expected);
});

test("a special adoption ends natural ties alone, and comes before a loss", () => {
  const given = simulation("2000-01-01", "子 child !excluded, 養子 adopted-child");
  const severed = given.rows.map((row) => ({ ...row, specialAdoptionState: "severed" as const }));
  // Exclusion alone would give "represented", but the severed natural tie is tested earlier. The
  // adopted child carries the same state, which does not touch his adoption.
  expect(severed.map((row) => standingOf(given, row))).toEqual(["out", "heir"]);
});

// Birth on 1945-10-28 is 300 days after the death and still counts as conceived before it; one day
// more does not. In the last case the loss in 1940 decides, although the child was born before the
// death.
test.each([
  ["before the adoption", "親 child 養1990-01-01, 子 grandchild *1989-12-31", false],
  ["by the exception", "親 child 養1990-01-01, 子 grandchild *1989-12-31 →例外 親", true],
  ["on the day of the adoption", "親 child 養1990-01-01, 子 grandchild *1990-01-01", true],
  ["on the day of its end", "親 child 養1990-01-01 離1995-01-01, 子 grandchild *1995-01-01", false],
  ["posthumous", "親 child †1945-01-01, 子 grandchild *1945-10-28", true],
  ["conceived after the death", "親 child †1945-01-01, 子 grandchild *1945-10-29", false],
  ["after the loss", "親 child !excluded 失1940-01-01 †1945-01-01, 子 grandchild *1944-01-01", false],
])("born %s", (_, people, expected) => {
  const given = simulation("1955-01-01", people);
  expect(mayRepresent(given, given.rows[0]!, given.rows[1]!)).toBe(expected);
  // Under the law from 1962 on, the time of conception is no longer asked, so each of these
  // children may represent.
  if (people.includes("†1945")) {
    const later = simulation("1965-01-01", people);
    expect(mayRepresent(later, later.rows[0]!, later.rows[1]!)).toBe(true);
  }
});
