/*
 * Runs the whole inspection on small sets of invented persons and compares the issues that come
 * out. A table covers the kinds of finding one by one; separate tests cover the full shape of an
 * issue, the counts and snapshot, freezing, and a very long chain of generations. The builders at
 * the top produce cards that are free of findings by themselves, so each case only spells out what
 * it wants to be found.
 */
import { expect, test } from "vitest";
import { ERROR_CODES } from "./findings";
import { inspectPersons } from "./inspection";

/**
 * A fixed time, so that `checkedAt` can be compared exactly.
 */
const AT = "2024-01-01T00:00:00.000Z";

/**
 * Values are `unknown` because some cases store broken data on purpose, such as a number where a
 * list belongs.
 */
type Fields = Readonly<Record<string, unknown>>;

/** L1 is the decedent unless the test says otherwise, so that nothing but the test's own subject is found. */
function inspect(persons: readonly Fields[]) {
  return inspectPersons(persons, { at: AT });
}

/**
 * `fields` is spread last and so replaces the defaults: `person("L2", { name: "別人" })` keeps the
 * ID L2 but loses the name L2さん.
 */
function person(ledgerId: string, fields: Fields = {}): Fields {
  return { ledgerId, name: `${ledgerId}さん`, isDecedent: ledgerId === "L1" ? "1" : "", ...fields };
}

/**
 * Each of these builders returns a complete list with one row. Builders for different lists can be
 * spread into one person, as the cycle case does with `child` and `parent`; two for the same list
 * would leave only the second.
 */
const spouse = (spouseId: string, fields: Fields = {}) => ({ spouseEntries: [{ spouseId, ...fields }] });
const child = (ledgerId: string, fields: Fields = {}) => ({ children: [{ ledgerId, ...fields }] });
const parent = (ledgerId: string, fields: Fields = {}) => ({ parents: [{ ledgerId, ...fields }] });

// Each case gives a title, the persons, and the code, relation type and message of every error and
// warning expected. Because the whole inspection runs, a case must also list the side effects of
// its data. Sharing the ID L2, for instance, makes the spouse row that names L2 unresolvable, so
// two issues are expected. For the same reason many cases store the relation on both cards:
// otherwise a one-way finding would join the one under test.
test.each<[string, readonly Fields[], readonly (readonly string[])[]]>([
  ["nothing", [person("L1", spouse("L2")), person("L2", spouse("L1"))], []],
  [
    "a missing ID",
    [person("L1"), { name: "" }],
    [["MISSING_LEDGER_ID", "人物ID", "人物「（氏名未入力）」にledgerIdが設定されていません。"]],
  ],
  [
    "a shared ID, and who names it",
    [person("L1", spouse("L2")), person("L2"), person("L2", { name: "別人" })],
    [
      ["DUPLICATE_LEDGER_ID", "人物ID", "ledgerId「L2」が2人で重複しています（L2さん、別人）。"],
      ["BROKEN_REFERENCE", "配偶者", "L1 L1さんの配偶者参照「L2」を一意に特定できません。"],
    ],
  ],
  [
    "a marriage on one card",
    [person("L1"), person("L2", spouse("L1"))],
    [["ONE_WAY_SPOUSE_RELATION", "配偶者", "配偶者関係が片方向だけ登録されています。L2 L2さん → L1 L1さん"]],
  ],
  [
    "different statuses, from both sides",
    [person("L1", spouse("L2", { status: "current" })), person("L2", spouse("L1", { status: "離婚" }))],
    [
      [
        "SPOUSE_RELATION_MISMATCH",
        "配偶者区分",
        "配偶者関係の状態が一致しません（L1さん側：current、L2さん側：離婚）。",
      ],
      [
        "SPOUSE_RELATION_MISMATCH",
        "配偶者区分",
        "配偶者関係の状態が一致しません（L2さん側：離婚、L1さん側：current）。",
      ],
    ],
  ],
  [
    "a shared date that differs",
    [
      person("L1", spouse("L2", { dateSyncEnabled: true, marriageDate: "昭和1年1月1日" })),
      person("L2", spouse("L1", { dateSyncEnabled: "TRUE" })),
    ],
    [
      [
        "SPOUSE_RELATION_MISMATCH",
        "婚姻日",
        "婚姻日の共有がONですが、双方の値が一致しません（L1さん側：「昭和1年1月1日」、L2さん側：「空欄」）。",
      ],
      [
        "SPOUSE_RELATION_MISMATCH",
        "婚姻日",
        "婚姻日の共有がONですが、双方の値が一致しません（L2さん側：「空欄」、L1さん側：「昭和1年1月1日」）。",
      ],
    ],
  ],
  [
    "no date where a row does not say that it shares",
    [person("L1", spouse("L2", { dateSyncEnabled: true, marriageDate: "昭和1年1月1日" })), person("L2", spouse("L1"))],
    [],
  ],
  [
    "a child on the parent's card only",
    [person("L1", child("L2", { status: "養子（普通）" })), person("L2")],
    [
      [
        "ONE_WAY_PARENT_CHILD_RELATION",
        "養親子",
        "親子関係が片方向だけ登録されています。親側にはL2 L2さんが登録されていますが、子側にL1 L1さんがありません。",
      ],
    ],
  ],
  [
    "a parent on the child's card only",
    [person("L1"), person("L2", parent("L1"))],
    [
      [
        "ONE_WAY_PARENT_CHILD_RELATION",
        "親子",
        "親子関係が片方向だけ登録されています。子側にはL1 L1さんが登録されていますが、親側にL2 L2さんがありません。",
      ],
    ],
  ],
  [
    "an adoption that the child's card calls a birth, once",
    [person("L1", child("L2", { status: "養子（普通）" })), person("L2", parent("L1", { status: "実親子" }))],
    [["RELATION_KIND_MISMATCH", "親子種別", "親子関係の実親子・養親子区分が双方で一致しません。"]],
  ],
  [
    "a cycle",
    [person("L1", { ...child("L2"), ...parent("L2") }), person("L2", { ...child("L1"), ...parent("L1") })],
    [["CIRCULAR_PARENT_CHILD_RELATION", "親子循環", "親子関係に循環があります。L1 → L2 → L1"]],
  ],
  [
    "a row that names its own person, nobody, or only a name",
    [
      person("L1", {
        adoptionEntries: [
          { partnerLedgerId: "L1" },
          { partnerLedgerId: "L9", partnerName: "不在" },
          { partnerName: "花子" },
        ],
      }),
    ],
    [
      ["SELF_REFERENCE", "縁組", "L1 L1さんが自分自身を縁組として参照しています。"],
      ["BROKEN_REFERENCE", "縁組", "L1 L1さんの縁組参照「L9」を一意に特定できません。"],
      ["NAME_ONLY_REFERENCE", "縁組", "L1 L1さんの縁組情報に、IDのない氏名「花子」だけの参照があります。"],
    ],
  ],
  [
    "an old name; the ID in its place is none",
    [
      person("L1", {
        marriageEntries: [
          { partnerLedgerId: "L2", name: "旧姓" },
          { partnerLedgerId: "L3", name: "L3" },
        ],
      }),
      person("L2"),
      person("L3"),
    ],
    [
      [
        "ID_NAME_MISMATCH",
        "婚姻",
        "L1 L1さんの婚姻参照で、ID「L2」の現在氏名は「L2さん」ですが、保存氏名は「旧姓」です。",
      ],
    ],
  ],
  [
    "the second of three equal rows",
    [person("L1", { spouseEntries: [{ id: "L2" }, { id: "L2" }, { id: "L2" }] }), person("L2", spouse("L1"))],
    [["DUPLICATE_SPOUSE_RELATION", "配偶者", "L1 L1さんの配偶者情報に同じ相手が複数登録されています。"]],
  ],
  [
    "ID fields that disagree",
    [person("L1", spouse("L2", { partnerLedgerId: "L3" })), person("L2", spouse("L1")), person("L3")],
    [["RELATION_ID_FIELD_CONFLICT", "配偶者", "L1 L1さんの配偶者情報内で、複数のID項目が一致していません。"]],
  ],
  [
    "lists that cannot be read",
    [person("L1", { parents: "abc", children: "{}", spouseEntries: 5 })],
    [
      ["INVALID_RELATION_JSON", "親", "親のJSONを読み取れません。"],
      ["INVALID_RELATION_JSON", "子", "子の保存内容が配列ではありません。"],
    ],
  ],
  [
    "戸籍情報 only where it names a person by ID",
    [person("L1", { kosekiEntries: [{ headName: "戸主" }, { personName: "花子" }, { headPersonId: "L9" }] })],
    [["BROKEN_REFERENCE", "戸籍情報", "L1 L1さんの戸籍情報参照「L9」を一意に特定できません。"]],
  ],
  [
    "old-law sources",
    [
      person("L1", { oldLawFromLedgerId: "L1" }),
      person("L2", { oldLawFromLedgerId: "L9" }),
      person("L3", { oldLawFromName: "太郎" }),
      person("L4", { oldLawFromLedgerId: "L1", oldLawFromName: "L1" }),
    ],
    [
      ["SELF_REFERENCE", "旧法承継元", "L1 L1さんが自分自身を旧法承継元として参照しています。"],
      ["BROKEN_REFERENCE", "旧法承継元", "L2 L2さんの旧法承継元「L9」が存在しません。"],
      ["NAME_ONLY_REFERENCE", "旧法承継元", "L3 L3さんの旧法承継元に、IDのない氏名「太郎」だけが保存されています。"],
      [
        "OLD_LAW_REFERENCE_MISMATCH",
        "旧法承継元",
        "旧法承継元ID「L1」の現在氏名は「L1さん」ですが、保存氏名は「L1」です。",
      ],
    ],
  ],
  [
    "two decedents",
    [person("L1"), person("L2", { relation: "被相続人" })],
    [["MULTIPLE_DECEDENTS", "被相続人", "被相続人が2人設定されています。"]],
  ],
  ["no decedent", [], [["NO_DECEDENT", "被相続人", "被相続人が設定されていません。"]]],
])("finds %s", (_, persons, expected) => {
  const { errors, warnings } = inspect(persons);
  // `info` is left out, since its counts are present even when nothing is wrong.
  const found = [...errors, ...warnings].map((issue) => [issue.code, issue.relationType, issue.message]);
  // Both sides are sorted, so the cases depend neither on the order of the checks nor on which
  // issues are errors and which warnings.
  expect(found.toSorted()).toEqual(expected.toSorted());
});

test("an issue names both persons and what else it knows", () => {
  // The list is stored as JSON text here, which is read like an array. Its empty first row names
  // nobody and gives no issue but keeps its place, hence `rowIndex` 1 for the second.
  const { warnings } = inspect([person("L1"), person("L2", { spouseEntries: '[{},{"spouseId":"L1","name":"旧姓"}]' })]);
  // The first warning is enough to look at: findings on single rows come before those that compare
  // two cards, and L1 does not list L2 in return. The extras `savedTargetName`,
  // `currentTargetName` and `rowIndex` must appear directly on the issue, not nested.
  expect(warnings[0]).toEqual({
    code: ERROR_CODES.ID_NAME_MISMATCH,
    severity: "warning",
    message: "L2 L2さんの配偶者参照で、ID「L1」の現在氏名は「L1さん」ですが、保存氏名は「旧姓」です。",
    sourceLedgerId: "L2",
    sourceName: "L2さん",
    targetLedgerId: "L1",
    targetName: "L1さん",
    relationType: "配偶者",
    savedTargetName: "旧姓",
    currentTargetName: "L1さん",
    rowIndex: 1,
  });
});

test("counts, keys and info; the parts of the result cannot be changed unless asked for", () => {
  // L2 stands before L1 so that the sorted snapshot differs from the order of input. The adoption
  // of L3 by L2 is on both cards, in different words, while the one between L1 and L3 is only an
  // adoption row.
  const persons = [
    person("L2", { ...spouse("L1"), ...child("L3", { status: "養子（普通）" }) }),
    person("L1", { ...spouse("L2"), adoptionEntries: [{ partnerLedgerId: "L3" }] }),
    person("L3", parent("L2", { relation: "養母（普通）" })),
  ];
  const result = inspect(persons);
  // The marriage and the parent-child link are each stored twice but appear once. L2::L3 is also
  // an adoption key because its rows are adoptive, which together with L1::L3 makes two.
  expect(result.snapshot).toEqual({
    personIds: ["L1", "L2", "L3"],
    spouseRelationKeys: ["L1::L2"],
    parentChildRelationKeys: ["L2::L3"],
    adoptionRelationKeys: ["L1::L3", "L2::L3"],
  });
  expect(result.summary).toMatchObject({ personCount: 3, adoptionRelationCount: 2, warningCount: 0, checkedAt: AT });
  expect(result.info.map((info) => info.message)).toEqual([
    "人物数：3人",
    "一意に使用できるID数：3件",
    "配偶者関係数：1件",
    "親子関係数：1件",
    "養親子・縁組関係数：2件",
  ]);
  // Looks at a nested array, because freezing must reach below the parts of the result.
  expect(Object.isFrozen(result.snapshot.personIds)).toBe(true);
  expect(Object.isFrozen(inspectPersons(persons, { at: AT, freezeResult: false }).snapshot)).toBe(false);
  // Input that is no list of persons counts as nobody instead of throwing. The one warning is the
  // missing decedent.
  expect(inspectPersons("nobody", { at: AT }).summary).toMatchObject({
    personCount: 0,
    errorCount: 0,
    warningCount: 1,
  });
});

test("a line of 20,000 generations is searched for cycles", () => {
  // Builds a single closed ring: at `i` = 0 the person L1 has the child L2, and at `i` = 19,999
  // the remainder is 0, so L20000 has the child L1. A search that called itself once per
  // generation could run out of stack at this depth.
  const persons = Array.from({ length: 20_000 }, (_, i) => person(`L${i + 1}`, child(`L${((i + 1) % 20_000) + 1}`)));
  // The children's cards name no parents, so one-way findings arise as well; only the cycles
  // matter here.
  const cycles = inspect(persons).errors.filter((issue) => issue.code === "CIRCULAR_PARENT_CHILD_RELATION");
  expect(cycles).toHaveLength(1);
  // The path names its starting person again at the end, as in L1 → L2 → L1, which makes 20,000 +
  // 1 entries.
  expect(cycles[0]?.cycle).toHaveLength(20_001);
});
