/*
 * Checks how raw persons become the common model: which rows merge into one relation, what kind a
 * link gets, and what is set aside as unresolved. Most cases feed plain objects straight to the
 * builder, with fields that are missing, badly typed or stored as JSON text. The last ones compare
 * a model with an inspection of the same persons and check the freezing.
 */
import { expect, test } from "vitest";
import { buildReadOnlyRelationshipModel, compareRelationshipModel } from "./common-model";
import { inspectPersons } from "./inspection";

const options = { at: "2024-01-01T00:00:00.000Z" };

function model(persons: unknown) {
  return buildReadOnlyRelationshipModel(persons, options);
}

test("a marriage on two cards is one relation with what each card says", () => {
  // The first card stores its rows as JSON text and its ID with spaces, and both are still read.
  // The empty first entry is skipped but keeps its place, which is why the remaining row has index
  // 1.
  const { spouseRelations, personsById, relationKeys } = model([
    {
      ledgerId: " L0010 ",
      name: "太郎",
      sex: "男",
      relation: "被相続人",
      spouseEntries: '[null,{"ledgerId":"L0002"}]',
    },
    {
      ledgerId: "L0002",
      spouseEntries: [{ partnerId: "L0010", status: "元配偶者", dateSyncEnabled: 1, divorceDate: " 昭和1年1月1日 " }],
    },
  ]);
  expect(personsById).toEqual({
    L0002: { ledgerId: "L0002", name: "（氏名未入力）", sex: "", isDecedent: false },
    L0010: { ledgerId: "L0010", name: "太郎", sex: "男", isDecedent: true },
  });
  const blank = { marriageDate: "", divorceDate: "" };
  // The key and the two persons follow the order of the IDs, while the declarations follow the
  // order of the cards.
  expect(spouseRelations).toEqual([
    {
      key: "L0002::L0010",
      personId1: "L0002",
      personId2: "L0010",
      person1Name: "（氏名未入力）",
      person2Name: "太郎",
      declarations: [
        { sourceLedgerId: "L0010", targetLedgerId: "L0002", status: "", dateSyncEnabled: false, ...blank, rowIndex: 1 },
        {
          sourceLedgerId: "L0002",
          targetLedgerId: "L0010",
          status: "former",
          dateSyncEnabled: true,
          marriageDate: "",
          divorceDate: "昭和1年1月1日",
          rowIndex: 0,
        },
      ],
    },
  ]);
  expect(relationKeys.spouseRelationKeys).toEqual(["L0002::L0010"]);
});

// 父 by itself does not say whether the link is by birth, so it counts as "unknown". That kind
// stays in `declaredKinds` but does not turn the result into "mixed"; adoptive against biological
// does.
test.each([
  ["養子（普通）", "父", "adoptive", ["adoptive", "unknown"]],
  ["養子（普通）", "実父", "mixed", ["adoptive", "biological"]],
  ["嫡出子", "父", "biological", ["biological", "unknown"]],
  ["", "父", "unknown", ["unknown"]],
])("a child called %s whose parent is called %s is %s", (status, relation, relationType, declaredKinds) => {
  const { parentChildRelations, adoptionRelations } = model([
    { ledgerId: "L1", children: [{ ledgerId: "L2", status }] },
    { ledgerId: "L2", parents: [{ ledgerId: "L1", relation }] },
  ]);
  expect(parentChildRelations).toMatchObject([{ key: "L1::L2", parentId: "L1", relationType, declaredKinds }]);
  // One adoptive row is enough for an adoption relation, even when the other card says biological.
  expect(adoptionRelations).toHaveLength(declaredKinds.includes("adoptive") ? 1 : 0);
});

// A parent-child key puts the parent first, but an entry of 縁組情報 has no direction and puts the
// lower ID first. For parent L1 and child L2 both give "L1::L2" and merge; for parent L2 and child
// L1 they give "L2::L1" and "L1::L2".
test("縁組情報 joins the adoption of a parent with the lower ID, and is a relation of its own otherwise", () => {
  const adoption = (parentId: string, childId: string) => [
    {
      ledgerId: parentId,
      children: [{ ledgerId: childId, status: "養子（普通）" }],
      adoptionEntries: [{ id: childId }],
    },
    { ledgerId: childId },
  ];
  expect(model(adoption("L1", "L2")).adoptionRelations).toMatchObject([
    {
      key: "L1::L2",
      relationForm: "parent-child",
      parentId: "L1",
      declarations: [{}, { sourceField: "adoptionEntries" }],
    },
  ]);
  expect(model(adoption("L2", "L1")).adoptionRelations).toMatchObject([
    { key: "L1::L2", relationForm: "explicit-adoption-entry", personId1: "L1" },
    { key: "L2::L1", relationForm: "parent-child", personId1: "L2" },
  ]);
});

// The persons' own problems come first, then those of L1's rows, field by field. The wholly empty
// row `{}` is passed over without a finding, and the row of the person without an ID is not read,
// since there is no ID to tie it to.
test("what names nobody for certain is never guessed", () => {
  const { unresolvedRelations, summary, personsById } = model([
    { name: "番号なし", spouseEntries: [{ id: "L1" }] },
    {
      ledgerId: "L1",
      name: "太郎",
      spouseEntries: [
        { name: "花子" },
        {},
        { spouseId: "L2", partnerId: "L3" },
        { id: "L1" },
        { id: "L3", name: "旧" },
      ],
      children: "{}",
      parents: "abc",
      adoptionEntries: 5,
    },
    { ledgerId: "L2", name: "花子" },
    { ledgerId: "L3", name: "甲" },
    { ledgerId: "L3", name: "乙" },
  ]);
  // Both holders of L3 are left out, because neither can be told from the other by ID.
  expect(Object.keys(personsById)).toEqual(["L1", "L2"]);
  expect(summary).toMatchObject({ spouseRelationCount: 0, unresolvedRelationCount: 9 });
  expect(unresolvedRelations.map(({ code, message }) => [code, message])).toEqual([
    ["MISSING_LEDGER_ID", "人物「番号なし」にledgerIdがありません。"],
    ["DUPLICATE_LEDGER_ID", "ledgerId「L3」が2人で重複しているため、共通データへ一意に登録できません。"],
    ["NAME_ONLY_REFERENCE", "L1 太郎の配偶者情報に、IDのない氏名「花子」だけが保存されています。"],
    ["RELATION_ID_FIELD_CONFLICT", "L1 太郎の配偶者情報で複数のID項目が一致していません。"],
    ["SELF_REFERENCE", "L1 太郎が自分自身を配偶者として参照しています。"],
    ["BROKEN_REFERENCE", "L1 太郎の配偶者参照「L3」を一意に特定できません。"],
    ["INVALID_RELATION_DATA", "子情報の保存内容が配列ではありません。"],
    ["INVALID_RELATION_JSON", "親情報のJSONを読み取れません。"],
    ["INVALID_RELATION_DATA", "縁組情報を配列として読み取れません。"],
  ]);
  // The saved name and the place of the row are kept, so that the broken entry can be found again
  // on its card.
  expect(unresolvedRelations[5]).toMatchObject({ targetLedgerId: "L3", savedTargetName: "旧", rowIndex: 4 });
});

// Two ID fields of one row disagree. The model refuses to choose and lists the row as unresolved,
// while the inspection takes L2, so the pair exists on its side alone.
test("the comparison shows where the two readings part", () => {
  const persons = [{ ledgerId: "L1", spouseEntries: [{ spouseId: "L2", partnerLedgerId: "L5" }] }, { ledgerId: "L2" }];
  const comparison = compareRelationshipModel(model(persons), inspectPersons(persons, options), options);
  expect(comparison).toMatchObject({
    mismatchCount: 1,
    unresolvedRelationCount: 1,
    isConsistent: false,
    mismatches: [
      {
        code: "COMMON_MODEL_SPOUSE_MISMATCH",
        message: "配偶者関係の解釈が既存検査と一致しません。共通データのみ：0件、既存検査のみ：1件。",
        commonModelOnly: [],
        inspectionOnly: ["L1::L2"],
      },
    ],
  });
  // An inspection without a snapshot counts as empty lists. Both person IDs are then found in the
  // model alone, and the relation lists agree because they are empty on both sides.
  expect(compareRelationshipModel(model(persons), {}, options).mismatches).toMatchObject([
    { commonModelOnly: ["L1", "L2"] },
  ]);
});

test("a model can be changed only when its caller asked for that", () => {
  const persons = [{ ledgerId: "L1", spouseEntries: [{ id: "L2" }] }, { ledgerId: "L2" }];
  // The freezing reaches down to the nested lists and not just the outer object.
  expect(Object.isFrozen(model(persons).spouseRelations[0]?.declarations)).toBe(true);
  const free = buildReadOnlyRelationshipModel(persons, { ...options, freezeResult: false });
  expect(Object.isFrozen(free) || Object.isFrozen(free.spouseRelations)).toBe(false);
  expect(model(null).summary.personCount).toBe(0);
});
