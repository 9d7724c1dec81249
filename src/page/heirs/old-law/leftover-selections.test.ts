/*
 * Checks that withoutLeftoverSelections clears the cards with an "isan" selection from this
 * decedent, and only if his death leaves an estate under the old law.
 */
import { expect, test } from "vitest";
import { type FamilyMember, family } from "../../persons/testing/family";
import { withoutLeftoverSelections } from "./leftover-selections";

const received = (type: string, from: string): FamilyMember => ({
  data: { oldLawReceiveEnabled: "1", oldLawReceiveType: type, oldLawFromLedgerId: from, oldLawFromName: "故" },
});

// A house head who died in office leaves no such estate, nor does a death on 昭和22年5月3日, when the
// old code no longer applies.
test.each([
  ["昭和15年1月1日", "", ["子"]],
  ["昭和15年1月1日", "1", []],
  ["昭和22年5月3日", "", []],
])(
  "for a death on %s, house head %j, what is left of calculated heirs goes from %j",
  (death, oldLawKoshu, expected) => {
    const relations = family({
      故: { death, data: { oldLawKoshu } },
      子: received("isan", "故"),
      跡取り: received("katoku", "父"),
      他人: received("isan", "父"),
      無名: received("isan", ""),
      父: {},
    });
    const patches = withoutLeftoverSelections(relations, "故", { newLawFor: new Set() });
    expect(patches.map((patch) => patch.personId)).toEqual(expected);
    for (const { dataset } of patches) expect(Object.values(dataset!)).toEqual(["", "", "", ""]);
  },
);
