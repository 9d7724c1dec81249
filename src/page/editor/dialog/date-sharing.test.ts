/*
 * Checks how the sharing state of a row's dates is derived: each case builds a small family, turns
 * a person into a draft and hands one draft row to dateSharingOf. Marriages compare the same list
 * on both cards, adoptions compare a row of children with a row of parents. Nothing is rendered or
 * saved.
 */
import { expect, test } from "vitest";
import type { SpouseEntry } from "../../persons/model";
import { type Family, familyDocument } from "../../persons/testing/family";
import type { SpouseRow } from "../draft-rows";
import { row, typed } from "../testing/save";
import { type DateSharing, dateSharingOf } from "./date-sharing";

const [day, otherDay] = ["昭和50年1月1日", "昭和50年2月1日"];

test.each<[string, Partial<SpouseEntry>, Partial<SpouseRow>, DateSharing]>([
  ["equal dates", { marriageDate: day }, { marriageDate: day }, "on"],
  ["different ones", { marriageDate: day }, { marriageDate: otherDay }, "mismatch"],
  [
    "different ones that are not shared",
    { divorceDate: day },
    { divorceDate: otherDay, dateSyncEnabled: false },
    "mismatch",
  ],
  ["only this card has one", {}, { marriageDate: day }, "on"],
  ["only the other card has one", { marriageDate: day }, { marriageDate: "", dateSyncEnabled: false }, "off"],
  ["one is still being typed", { marriageDate: day }, { marriageDate: "昭和50年月日" }, "on"],
])("the dates of a marriage: %s", (_, other, typedRow, expected) => {
  // The second column is what 妻 has stored for 夫, the third is typed over the row in the draft of
  // 夫. An unfinished date such as 昭和50年月日 counts as none, so it raises no mismatch.
  const document = familyDocument({ 夫: { spouse: "妻" }, 妻: { spouse: ["夫", other] } });
  const draft = typed(document, "夫", row("spouseEntries", "妻", typedRow));
  expect(dateSharingOf(document, "夫", "spouseEntries", draft.spouseEntries[0]!)).toBe(expected);
});

test("an adoption is compared with the row that the other person has for it", () => {
  const family: Family = {
    父: { children: [["子", { status: "養子（普通）", adoptionDate: day }]] },
    子: { parents: [["父", { relation: "養父（普通）", adoptionDate: otherDay }]] },
  };
  const document = familyDocument(family);
  const [parent, child] = [typed(document, "父"), typed(document, "子")];
  expect(dateSharingOf(document, "父", "children", parent.children[0]!)).toBe("mismatch");
  expect(dateSharingOf(document, "子", "parents", child.parents[0]!)).toBe("mismatch");
  // The family gives 子 one parent, so the second parent row has no partner to compare with.
  expect(dateSharingOf(document, "子", "parents", child.parents[1]!)).toBe("nobody");
});
