/*
 * Checks which relations are offered for person A, in what order and under which word. `choices`
 * turns each one into a short string, so a case reads as a family followed by the expected lines.
 * The pairs show the direction of a parentage, parent first.
 */
import { expect, test } from "vitest";
import { type Family, family } from "../../persons/testing/family";
import { relationChoices } from "./relation-choices";

/**
 * With the role left empty, the record does not say who adopted whom, and the choice must then
 * cover both directions.
 */
const adoption = (id: string, adoptionRole = "") => ({
  adoptionEntries: JSON.stringify([{ partnerLedgerId: id, partnerName: id, adoptionRole }]),
});

/** "label, other person, pairs", and "!" when the other card does not name A. */
function choices(members: Family): readonly string[] {
  // The choices are those of A in every case; a relation between two others would not show up.
  return relationChoices(family(members), "A").map(({ label, other, relation, isReciprocal }) => {
    const pairs = relation.pairs.map((pair) => pair.join("–")).join(" ");
    return `${label} ${other.id} ${relation.kind} ${pairs}${isReciprocal ? "" : " !"}`;
  });
}

// In the pairs, `A–D` makes A the parent and `F–A` makes A the child. 父 for F comes with F's sex,
// as the case gives no word for him. An adoption record replaces 長男 by 縁組 without adding a second
// line for B.
test.each<readonly [string, Family, readonly string[]]>([
  [
    "spouses, children and parents, each with their own word",
    {
      A: {
        spouses: ["B", ["C", { status: "former", oneSided: true }]],
        children: [
          ["D", { relation: "長男" }],
          ["E", { relation: "", status: "養子（普通）" }],
        ],
        parents: ["F"],
      },
      F: { sex: "男" },
    },
    [
      "配偶者 B marriage A–B",
      "元配偶者 C marriage A–C !",
      "長男 D parentage A–D",
      "養子（普通） E parentage A–E",
      "父 F parentage F–A",
    ],
  ],
  [
    "an adoption record changes the word for the child whom it is about",
    { A: { children: [["B", { relation: "長男", oneSided: true }]], data: adoption("B", "adopter") }, B: {} },
    ["縁組 B parentage A–B !"],
  ],
  [
    "what is left of an adoption, by the role that the record gives",
    { A: { data: adoption("B", "adoptee") }, B: { data: adoption("A", "adopter") } },
    ["縁組 B parentage B–A"],
  ],
  ["and for both when it gives none", { A: { data: adoption("B") }, B: {} }, ["縁組 B parentage A–B B–A !"]],
  [
    "nobody who is not on the chart, or only named",
    { A: { data: { ...adoption("Z"), children: '[{"name":"B"}]' } }, B: {} },
    [],
  ],
])("%s", (_, members, expected) => {
  expect(choices(members)).toEqual(expected);
});
