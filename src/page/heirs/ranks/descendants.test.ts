/*
 * Checks through the finished rows who takes the place of a 家附の継子, depending on whether he lives,
 * died or is disinherited.
 */
import { expect, test } from "vitest";
import { family } from "../../persons/testing/family";
import { buildForm2Rows } from "../rows";
import { heirsIn } from "../testing/family";
import { specialRelationData } from "../testing/special-relation";

// The decedent dies on 1975-01-01. Death on that day leaves both persons open, while the flag for
// the same day settles it as if the 継子 had died before. 除外 and 未定 must not appear in any case.
test.each([
  ["had died before", "昭和40年1月1日", {}, { 適用: "1" }],
  ["is disinherited", "", { disinheritanceScoped: '{"故|auto":"1"}' }, { 適用: "1" }],
  ["died on the same day", "昭和50年1月1日", {}, { 継子: "?", 適用: "?" }],
  ["died on the same day, as is presumed", "昭和50年1月1日", { sameDeathScoped: '{"19750101":"1"}' }, { 適用: "1" }],
  ["lives", "", {}, { 継子: "1" }],
])("the children whom the user has named represent a 家附の継子 who %s", (_, death, flags, heirs) => {
  const iezuki = { state: "apply" };
  const grandchildren = [
    { childId: "適用", state: "apply" },
    { childId: "除外", state: "exclude" },
  ];
  const relation = specialRelationData({ specialParentId: "故", connectingParentId: "実親", iezuki, grandchildren });
  const relations = family({
    故: { decedent: true, death: "昭和50年1月1日" },
    継子: { death, children: ["適用", "除外", "未定"], data: { ...relation, ...flags } },
  });
  const rows = buildForm2Rows(relations, "故", 1);
  expect(heirsIn(rows)).toEqual(heirs);
});
