/*
 * Runs the real calculation once on a small family, then checks the comparison on hand-made
 * partial rows. A field left out of such a row reads as blank or 0, so each case shows just the
 * difference it names.
 */
import { expect, test } from "vitest";
import { inheritance } from "../../heirs/testing/family";
import { buildSnapshot, compareSnapshots, type SnapshotRow } from "./snapshot";

const AT = "2026-01-01T00:00:00.000Z";

test("a snapshot holds what decides the inheritance, by person", () => {
  // The dead child drops out, and the grandchild takes the child's 1/2 in its place. That is why
  // the third row is 対象外 and the fourth carries a kind of representation.
  const { document, id } = inheritance("2000-1-1", "故+妻 > 子†; 子 > 孫");
  const { rows, ...snapshot } = buildSnapshot(document, "", 1, {}, AT);
  expect(snapshot).toEqual({ generatedAt: AT, decedentLedgerId: id("故"), order: 1 });
  expect(rows.map((row) => [row.ledgerId, row.name, row.candidate, row.legalShare, row.representationKind])).toEqual([
    ["L0001", "故", "対象外", "なし", ""],
    ["L0002", "妻", "候補", "1/2", ""],
    ["L0003", "子", "対象外", "なし", ""],
    ["L0004", "孫", "候補", "1/2", "直系卑属の代襲"],
  ]);
  // An ID that belongs to nobody throws instead of giving a snapshot without rows.
  expect(() => buildSnapshot(document, "L0099", 1, {}, AT)).toThrow("被相続人を特定できません。");
});

test.each<[string, Partial<SnapshotRow>, Partial<SnapshotRow>, object]>([
  [
    "shares are texts",
    { legalShare: "1/2" },
    { legalShare: "2/4" },
    { legalShareMismatches: [{ legacy: "1/2", common: "2/4" }] },
  ],
  ["blanks around them are none", { legalShare: "1/2" }, { legalShare: " 1/2 " }, {}],
  [
    "a person can differ twice",
    { candidate: "候補", rankCategory: 1 },
    { candidate: "対象外" },
    {
      candidateMismatches: [{ legacyCandidate: "候補", commonCandidate: "対象外" }],
      rankMismatches: [{ legacyRank: 1, commonRank: 0 }],
    },
  ],
])("%s", (_, legacy, common, expected) => {
  // Both rows carry the same ID, so they meet as one pair.
  const who = { ledgerId: "L1", name: "太郎" };
  const comparison = compareSnapshots({ rows: [{ ...who, ...legacy }] }, { rows: [{ ...who, ...common }] });
  const none = { candidateMismatches: [], rankMismatches: [], representationMismatches: [], legalShareMismatches: [] };
  expect(comparison).toMatchObject({ comparedPersonCount: 1, ...none, ...expected });
  // One pair gives at most one item in each list, so the total equals the number of lists named in
  // the case: two for the person who differs twice.
  expect(comparison.mismatchCount).toBe(Object.keys(expected).length);
});

test("whoever is in one result only differs from nobody; without IDs the name tells", () => {
  // Both rows lack an ID and fall back to the same name key, so they count as one person.
  const rows = [
    { name: "太郎", candidate: "対象外" },
    { name: "太郎", candidate: "対象外" },
  ] as const;
  expect(compareSnapshots({ rows: [] }, { rows })).toMatchObject({
    comparedPersonCount: 1,
    candidateMismatches: [{ ledgerId: "", name: "太郎", legacyCandidate: "", commonCandidate: "対象外" }],
    mismatchCount: 1,
  });
});
