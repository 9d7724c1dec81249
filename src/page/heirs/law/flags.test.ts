/*
 * Checks how the decisions on 廃除 and 同時死亡の推定 are read, written and carried over from older marks.
 * Records are JSON objects in a text attribute, keyed by inheritance or by day of death. The
 * migration test applies the patches of `recordedOldMarks` with `updateCards` and then asks for
 * patches again.
 */
import { expect, test } from "vitest";
import { updateCards } from "../../document/cards";
import { relationsOf } from "../../persons/relations";
import { type Family, family, familyDocument } from "../../persons/testing/family";
import { hasScopedFlag, isDisinherited, isSameDeathPresumed, recordedOldMarks, withScopedFlag } from "./flags";

const stage = { decedentId: "L0012", estateBasis: "auto", respectDisinheritance: true } as const;

// Only a record under exactly `L0012|auto` overrides the older mark. `[1]` parses but has no such
// key, so the mark "1" counts; the broken text has no mark to fall back on.
test.each([
  ["a record for this inheritance", '{"L0012|auto":"1"}', "", true],
  ["a record that says no hides the older mark", '{"L0012|auto":"0"}', "1", false],
  ["a record for the estate left at death", '{"L0012|death":"1"}', "", false],
  ["another decedent's record leaves the older mark in force", '{"L0001|auto":"1"}', "1", true],
  ["a text that is no record", "[1]", "1", true],
  ["a broken text", '{"L0012|auto"', "", false],
])("廃除: %s", (_, disinheritanceScoped, disinheritance, expected) => {
  const relations = family({ 子: { data: { disinheritanceScoped, disinheritance } } });
  expect(isDisinherited(relations, stage, "子")).toBe(expected);
  // Without `respectDisinheritance` the answer is false before any record is read.
  expect(isDisinherited(relations, { ...stage, respectDisinheritance: false }, "子")).toBe(false);
});

test("the estate left at death has its own 廃除", () => {
  const relations = family({ 子: { data: { disinheritanceScoped: '{"L0012|death":"1"}' } } });
  expect(isDisinherited(relations, { ...stage, estateBasis: "death" }, "子")).toBe(true);
});

test("同時死亡の推定 belongs to the day of death, so it ends when the date is corrected", () => {
  // The key 19470502 is 昭和22年5月2日. Corrected to the day before, the death asks for 19470501 and
  // finds nothing.
  const data = { sameDeathScoped: '{"19470502":"1"}' };
  const died = (death: string) => isSameDeathPresumed(family({ 子: { death, data } }), "子");
  expect([died("昭和22年5月2日"), died("昭和22年5月1日"), died("")]).toEqual([true, false, false]);
});

test("a record is added and taken away beside the others", () => {
  const write = (disinheritanceScoped: string, on: boolean) =>
    withScopedFlag({ disinheritanceScoped }, "disinheritanceScoped", "L0012|auto", on)?.disinheritanceScoped;
  expect(write('{"L0001|auto":"1"}', true)).toBe('{"L0001|auto":"1","L0012|auto":"1"}');
  expect(write('{"L0001|auto":"1","L0012|auto":"1"}', false)).toBe('{"L0001|auto":"1"}');
  // Taking away the last record leaves an empty text, not "{}".
  expect(write('{"L0012|auto":"1"}', false)).toBe("");
  // Unreadable text counts as no records, so writing replaces it.
  expect(write("[broken", true)).toBe('{"L0012|auto":"1"}');
  expect(withScopedFlag({}, "sameDeathScoped", "", true)).toBeUndefined();
});

test("marks of older files become records once, as far as there is something to record them for", () => {
  const marks = { disinheritance: "1", sameDeathPresumption: "1", renunciation: "1" };
  const migrate = (members: Family) => {
    const document = familyDocument(members);
    const migrated = updateCards(document, recordedOldMarks(relationsOf(document)));
    // A second run finds nothing: either the marks were emptied, or no record can be made of them.
    expect(recordedOldMarks(relationsOf(migrated))).toEqual([]);
    return migrated.cards.at(-1)!.dataset;
  };

  const both = migrate({ 故人: { decedent: true }, 子: { death: "昭和22年5月2日", data: marks } });
  // `renunciation` keeps its mark, since no record is made of it.
  expect(both).toMatchObject({ disinheritance: "", sameDeathPresumption: "", renunciation: "1", zkFlagsMigrated: "1" });
  expect(both).toMatchObject({ disinheritanceScoped: '{"故人|auto":"1"}', sameDeathScoped: '{"19470502":"1"}' });
  expect(hasScopedFlag(both, "disinheritanceScoped")).toBe(true);

  // With neither a decedent nor a date of death both keys are empty, so the marks stay in force.
  const neither = migrate({ 父: {}, 子: { data: marks } });
  expect(neither).toMatchObject(marks);
  expect(hasScopedFlag(neither, "disinheritanceScoped")).toBe(false);
});
