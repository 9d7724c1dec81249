/*
 * Checks the exact bigint arithmetic behind inheritance shares, from reading a text to testing
 * whether the shares make up the whole. Sums and products are compared as texts, because 2/2 and 1
 * are equal in value but worded differently.
 */
import { expect, test } from "vitest";
import { addShareTexts, checkShareTotal, multiplyShareTexts, overOneDenominator, readShare } from "./fractions";

test.each([
  [" 3 / 6 ", { n: 1n, d: 2n }],
  ["2/-4", { n: -1n, d: 2n }],
  ["0/5", { n: 0n, d: 1n }],
  ["4", { n: 4n, d: 1n }],
  ["3/0", undefined],
  ["１/２", undefined],
  ["1.5", undefined],
  ["未計算", undefined],
  ["", undefined],
])("%j is read in lowest terms", (text, expected) => expect(readShare(text)).toEqual(expected));

// Each side is reduced before the calculation, the result is not: 2/4 becomes 1/2, and 1/2 + 1/2
// stays 2/2.
test.each([
  ["1/2", "1/2", "2/2", "1/4"],
  ["1/3", "3/4", "13/12", "3/12"],
  ["2/4", "1/2", "2/2", "1/4"],
  ["1", "3/6", "3/2", "1/2"],
  ["2/4", "なし", "1/2", "なし"],
  ["要確認", "なし", "なし", "なし"],
])("%s and %s: sum %s, product %s, both not reduced", (a, b, sum, product) => {
  expect([addShareTexts(a, b), multiplyShareTexts(a, b)]).toEqual([sum, product]);
});

// 12^15 lies beyond 2^53, where a plain number can no longer hold every integer.
test("a share stays exact over 15 stages with 12 heirs each", () => {
  const share = Array<string>(15).fill("1/12").reduce(multiplyShareTexts);
  expect(share).toBe(`1/${12n ** 15n}`);
  expect(Array<string>(12).fill(share).reduce(addShareTexts)).toBe(`12/${12n ** 15n}`);
});

// In the last case the common denominator would be 2 * 10^12 + 2, above the limit of 10^12, so
// each share is only reduced.
test.each([
  [
    ["32/64", "16/64", "8/64", "要確認"],
    ["4/8", "2/8", "1/8", "要確認"],
  ],
  [["2/4"], ["1/2"]],
  [
    ["なし", "2/6", "1/2"],
    ["なし", "2/6", "3/6"],
  ],
  [
    ["2/4", `2/${2n * 10n ** 12n + 2n}`],
    ["1/2", `1/${10n ** 12n + 1n}`],
  ],
])("%j is shown as %j", (shares, expected) => {
  const shown = overOneDenominator(new Map(shares.map((share, place) => [`L${place}`, share])));
  expect([...shown.values()]).toEqual(expected);
});

// なし adds nothing in `addShareTexts`, but here it leaves the total undefined, as does a common
// denominator above the limit.
test.each([
  [["3/6", "2/6", "1/6"], { ok: true, totalText: "1", count: 3 }],
  [["1/2", "1/2", "1/4"], { ok: false, totalText: "5/4", count: 3 }],
  [["1/2", "1/4"], { ok: false, totalText: "3/4", count: 2 }],
  [["1/2", "要確認"], undefined],
  [["1/2", "なし"], undefined],
  [["1/2", `1/${10n ** 13n}`], undefined],
  [[], undefined],
])("the total of %j", (shares, expected) => expect(checkShareTotal(shares)).toEqual(expected));
