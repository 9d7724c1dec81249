/*
 * Contrasts the two ways of walking the same relations: familyGroups stops at former spouses and
 * adoption entries, connectedPersons crosses them.
 */
import { expect, test } from "vitest";
import { connectedPersons, familyGroups } from "./family-groups";
import { newRow } from "./rows";
import { family } from "./testing/family";

const adopted = JSON.stringify([newRow("adoptionEntries", { personId: "養子", adoptionRole: "adopter" }).stored]);
/**
 * Two persons name the same spouse L9999, who is not on the chart; such pairs are skipped, so the
 * two must not end up in one group.
 */
const relations = family({
  他人: { data: { spouseEntries: JSON.stringify([{ spouseId: "L9999" }]) } },
  子: {},
  母: {
    children: [["子", { oneSided: true }]],
    spouses: [
      ["前夫", { status: "former" }],
      ["夫", { oneSided: true }],
    ],
  },
  養子: {},
  前夫: { data: { adoptionEntries: adopted } },
  不在の人の夫: { data: { spouseEntries: JSON.stringify([{ spouseId: "L9999" }]) } },
});

test("groups join parents, children and current spouses, in canvas order", () => {
  expect(familyGroups(relations).map((group) => group.map((person) => person.id))).toEqual([
    ["他人"],
    ["子", "母", "夫"],
    ["前夫"],
    ["養子"],
    ["不在の人の夫"],
  ]);
});

test("a save reaches further, over former spouses and 縁組情報", () => {
  // The path runs from 子 over 母 to both husbands, and from 前夫 on to 養子.
  expect([...connectedPersons(relations, "子")].sort()).toEqual(["前夫", "夫", "子", "母", "養子"].sort());
  expect([...connectedPersons(relations, "他人")]).toEqual(["他人"]);
});
