/*
 * Tests who takes the next inheritance when an heir dies later or hands over the headship, and
 * when that look ahead stops. Families written in a one-line notation become relations,
 * buildForm2Rows makes the rows, and `nextIn` boils these down to short texts to compare. Two
 * tests skip the rows and ask for the estate basis and the ordering day directly.
 */
import { expect, test } from "vitest";
import { family } from "../persons/testing/family";
import type { BuildOptions } from "./law/types";
import { chooseEstateBasis, dayOfNextInheritance } from "./next-inheritance";
import { buildForm2Rows } from "./rows";
import { inheritance } from "./testing/family";

/** "子 2: 嫁, 孫": what 子 received passes to 嫁 and 孫 in the second inheritance. ? says that it is open who else inherits. */
function nextIn(when: string, line: string, order = 1, options: BuildOptions = {}) {
  const { relations, decedentId } = inheritance(when, line);
  // Rows that open no further inheritance drop out, so an empty list means that nobody passes
  // anything on.
  return buildForm2Rows(relations, decedentId, order, options).flatMap(({ name, nextSuccessionInfo: next }) =>
    next === undefined
      ? []
      : [`${name} ${next.order}: ${[...next.heirNames, ...(next.freezeSafe || next.isOpen ? ["?"] : [])].join(", ")}`],
  );
}

/**
 * In the first case 子 dies a year after 故, which makes his estate number 2. 嫁 and 孫 outlive him
 * and die later, so both open a number 3, although 故 left them nothing directly.
 */
const CASES = `
// From heir to heir, also to those who are none in this inheritance.
2000-1-1 | 故 > 子†2001-1-1; 子+嫁†2005-1-1 > 孫†2002-1-1; 孫 > 曾孫 | 子 2: 嫁, 孫 | 嫁 3: 曾孫 | 孫 3: 曾孫
2000-1-1 | 故 > 子†; 子 > 孫†2001-1-1; 孫 > 曾孫                 | 孫 2: 曾孫
2000-1-1 | 故+妻†2001-1-1 > 子†2001-1-2                          | 妻 2: 子 | 子 2:
// A death on the heir's own day leaves only the spouse.
2000-1-1 | 故 > 子†2001-1-1; 子+嫁 > 孫1†2001-1-1, 孫2           | 子 2: 嫁, ?
// The headship goes to the one successor, or to nobody.
1940-1-1 | 故[戸] > 子†1941-1-1; 子 > 孫1, 孫2; 家督 子; 家督 孫2←子 | 子 2: 孫2
1940-1-1 | 故[戸] > 子†1941-1-1; 子 > 孫1, 孫2; 家督 子; 家督 孫1←子; 家督 孫2←子 | 子 2: ?
1920-1-1 | 故[戸] > 子[隠1930-1-1]; 子 > 孫1, 孫2; 家督 子; 家督 孫1←子 | 子 2: 孫1
1920-1-1 | 故[戸] > 子[隠1930-1-1]; 子 > 孫1, 孫2; 家督 子 | 子 2: 孫1, 孫2, ?
// Who had handed it over before keeps what he receives until he dies.
1935-1-1 | 父[戸][隠1930-1-1] > 故, 弟; 家督 弟←父               |
1935-1-1 | 父[戸][隠1930-1-1]†1940-1-1 > 故, 弟, 妹; 家督 弟←父  | 父 2: 弟, 妹
`;

test.each(CASES.split("\n").filter((line) => line.includes("|")))("%s", (line) => {
  // A closing bar leaves an empty cell, which `filter(Boolean)` drops: such a line expects no next
  // inheritance.
  const [when = "", people = "", ...next] = line.split("|").map((part) => part.trim());
  // Without heirs the text ends in a space after the colon, so it is trimmed to match "子 2:".
  expect(nextIn(when, people).map((text) => text.trim())).toEqual(next.filter(Boolean));
});

test("廃除 counts where it was recorded, not where the look began", () => {
  const scopes = (scope: string) => ({ data: { disinheritanceScoped: JSON.stringify({ [scope]: "1" }) } });
  const relations = family({
    故: { decedent: true, death: "平成12年1月1日", children: ["子"] },
    子: { death: "平成13年1月1日", children: ["孫1", "孫2", "孫3"] },
    孫1: scopes("故|auto"),
    孫2: scopes("子|auto"),
  });
  // 孫1 stays, as his 廃除 is recorded for 故; 孫2 goes, as his is recorded for 子, whose estate this
  // is.
  expect(buildForm2Rows(relations, "", 1)[1]?.nextSuccessionInfo?.heirNames).toEqual(["孫1", "孫3"]);
});

test("in large charts, and when the caller goes on himself, only the order is announced", () => {
  const small = "故 > 子†後; 子 > 孫";
  // With 故, 子 and 孫 these make 80 persons, exactly the limit; taking out one stranger leaves 79,
  // and the heirs are named again.
  const strangers = Array.from({ length: 77 }, (_, place) => `; 他人${place}`).join("");
  expect(nextIn("2000-1-1", small + strangers.replace("; 他人0", ""))).toEqual(["子 2: 孫"]);
  expect(nextIn("2000-1-1", small + strangers)).toEqual(["子 2: ?"]);
  expect(nextIn("2000-1-1", small + strangers, 1, { forceDeepSuccessionInfo: true })).toEqual(["子 2: 孫"]);
  expect(nextIn("2000-1-1", small, 1, { skipNextSuccessionDepth: true })).toEqual(["子 2: ?"]);
});

test("the 200th inheritance is the last", () => {
  const people = "故 > 子†2001-1-1; 子 > 孫†2002-1-1; 孫 > 曾孫";
  expect(nextIn("2000-1-1", people, 199)).toEqual(["子 200: 孫"]);
  expect(nextIn("2000-1-1", people, 200)).toEqual([]);
});

// The boundary is the day of the hand-over: what comes the day before still goes with the
// headship, what comes on the day itself waits for the death. Without a named successor the
// headship has to be asked for expressly.
test.each([
  ["故[戸][隠1930-4-1] > 子; 家督 子", 19300331, "auto", "katoku"],
  ["故[戸][隠1930-4-1] > 子; 家督 子", 19300401, "death", "death"],
  ["故[戸] > 子; 家督 子", 19350101, "auto", "katoku"],
  ["故[戸][隠1930-4-1] > 子", 19350101, "auto", "death"],
  ["故[戸][隠1930-4-1] > 子", 19300331, "headship", "katoku"],
  ["故[隠1930-4-1] > 子", 19300331, "auto", "death"],
])("%s: what came to 故 on %s passes on by %s, %s", (people, day, estateBasis, basisKey) => {
  const { relations, decedentId } = inheritance("1940-1-1", people);
  expect(chooseEstateBasis(relations, decedentId, day)).toEqual({ estateBasis, basisKey });
});

test("inheritances follow each other by death, without one by the hand-over", () => {
  const { relations, id } = inheritance(
    "1920-1-1",
    "故 > 兄[戸][隠1930-4-1], 弟[戸][隠1930-4-1]†1935-1-1, 妹; 家督 妹←兄",
  );
  // 弟 also retired in 1930, but his death in 1935 takes precedence. 妹 lives and has handed over
  // nothing, so she sorts last.
  expect(["兄", "弟", "妹"].map((name) => dayOfNextInheritance(relations, id(name)))).toEqual([
    19300401,
    19350101,
    Infinity,
  ]);
});
