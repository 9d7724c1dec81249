/*
 * Checks which objection an input meets first, and what record is stored once it is accepted. The
 * cases start from `input`, which meets no objection, and override a few fields of it. They run
 * against a family in which 弟 already has a stored relation. The later tests store records through
 * `withRelation` and `withRelationReplaced` and read them back with `collectRelations`, so that
 * record and reader are checked together.
 */
import { expect, test } from "vitest";
import { collectRelations, readRelation } from "../../heirs/descent/special-relations";
import { specialRelationData } from "../../heirs/testing/special-relation";
import { relationsOf } from "../../persons/relations";
import { type Family, familyDocument } from "../../persons/testing/family";
import { withRelation, withRelationReplaced } from "./changes";
import { objectionsTo, type RelationInput, recordOf } from "./record";

/**
 * Joins 弟 to 継母 through 実母. `brother` below names the same child and special parent but goes
 * through 父, and still has to count as the same relation.
 */
const known = specialRelationData({ id: "olsr-a", specialParentId: "継母", connectingParentId: "実母", memo: "旧" });
const family: Family = {
  父: { sex: "男", children: ["子", ["庶子", { status: "非嫡出子（認知あり）" }], "弟"] },
  後妻: { sex: "女" },
  継母: { sex: "女" },
  実母: { sex: "女", children: ["弟"] },
  弟: { data: known },
};
const relations = relationsOf(familyDocument(family));

const noEnd = { date: "", cause: "" };
const input: RelationInput = {
  type: "step",
  childId: "子",
  specialParentId: "後妻",
  connectingParentId: "父",
  startDate: "",
  sameHouseHonseki: "",
  sameHouseHead: "",
  end: noEnd,
  houseBorn: { state: "pending", headEntryCause: "", end: noEnd },
  grandchildren: [],
};
const houseBorn = (state: "apply" | "exclude", end: object) => ({
  houseBorn: { state, headEntryCause: "", end: { ...noEnd, ...end } },
});
/**
 * 後妻 and 父 come from `input`. 庶子 is stored as a recognised child of 父, which 子 is not, so changing
 * only `childId` to 子 brings the refusal.
 */
const mother = { type: "legitimate_mother", childId: "庶子" } as const;
const brother = { childId: "弟", specialParentId: "継母", connectingParentId: "父" };

// Name, fields changed in `input`, and a pattern for the first objection. An empty list means that
// there must be none.
test.each<[string, Partial<RelationInput>, readonly RegExp[]]>([
  ["all is well", {}, []],
  ["no type", { type: "" }, [/関係種別を選択/]],
  ["no parent", { specialParentId: "" }, [/つながりとなる実親を選択/]],
  ["the same person twice", { connectingParentId: "後妻" }, [/それぞれ別の人物/]],
  ["an impossible start", { startDate: "明治35年2月30日" }, [/関係成立日は/]],
  ["嫡母 of a recognised child", mother, []],
  ["嫡母 of another child", { ...mother, childId: "子" }, [/認知した父/]],
  ["an incomplete end", { end: { date: "大正8年6月日", cause: "other" } }, [/関係終了日は「/]],
  ["an end on the first day", dates("大正8年6月26日", "大正8年6月26日"), [/成立日より後/]],
  ["an end without a cause", { end: { date: "大正8年6月26日", cause: "" } }, [/^関係終了日と終了事由の一方/]],
  ["a house-born one's impossible end", houseBorn("exclude", { date: "昭和30年2月30日" }), [/家附の継子の終了日は/]],
  ["a house-born one's half end", houseBorn("apply", { cause: "divorce" }), [/^家附の継子の終了日と終了事由/]],
  ["half an end of one who is none", houseBorn("exclude", { cause: "divorce" }), []],
  ["which 嫡母庶子 does not have", { ...mother, ...houseBorn("apply", { cause: "divorce" }) }, []],
  ["a relation that exists, through another parent", brother, [/既に設定/]],
])("%s", (_, changed, expected) => {
  const objections = [...objectionsTo(relations, { ...input, ...changed })];
  const [first] = objections.map((objection) => ("refusal" in objection ? objection.refusal : objection.question));
  expect(first ?? "").toMatch(expected[0] ?? /^$/);
  // Of the texts, just the two questions contain 一方, so this tells whether the objection may be
  // agreed to or is final.
  expect(objections.length > 0 && "question" in objections[0]!).toBe(/一方/.test(first ?? ""));
});

/**
 * The cause is filled in so that a typed end is complete. With an empty `date` the same helper
 * gives half an end, which brings a question.
 */
function dates(startDate: string, date: string): Partial<RelationInput> {
  return { startDate, end: { date, cause: "other" } };
}

test("a changed relation keeps its place, ID, memo and time of creation; it may meet itself, but no other one", () => {
  const document = familyDocument(family);
  const [before] = collectRelations(relationsOf(document));
  const changed = { ...input, ...brother, ...dates("大正1年9月1日", "") };
  // Passing `before` leaves the stored relation out of the comparison. Without it, `brother` would
  // be refused as in the table above. The one question left is about the cause without a date.
  expect([...objectionsTo(relations, changed, before)]).toMatchObject([{ question: expect.any(String) }]);
  const now = new Date("2026-01-31T00:30:05Z");
  const next = withRelationReplaced(document, before!, recordOf(changed, before, now));
  expect(collectRelations(relationsOf(next)).map(({ stored }) => stored)).toEqual([
    {
      id: "olsr-a",
      version: 2,
      type: "step",
      ...brother,
      confirmed: true,
      startDate: "大正1年9月1日",
      sameHouseHonseki: "",
      sameHouseHead: "",
      termination: { enabled: true, date: "", cause: "other", confirmed: false },
      iezuki: {
        state: "pending",
        headEntryCause: "",
        termination: { enabled: false, date: "", cause: "", confirmed: false },
      },
      grandchildren: [],
      memo: "旧",
      createdAt: now.toISOString(),
      updatedAt: now.toISOString(),
    },
  ]);
  const both = withRelation(next, "子", recordOf(input, undefined, now));
  expect(collectRelations(relationsOf(both)).map(({ ownerId }) => ownerId)).toEqual(["子", "弟"]);
  // Without a new record the relation is taken out. `before` still finds it, although it was read
  // before the replacement.
  expect(collectRelations(relationsOf(withRelationReplaced(both, before!))).map((of) => of.childId)).toEqual(["子"]);
});

test("a new record has an ID of its own, and 嫡母庶子 no house-born setting", () => {
  const record = recordOf({ ...input, ...mother, ...houseBorn("apply", { cause: "other" }) }, undefined, new Date());
  // The middle part is the time in milliseconds in base 36. It has eight digits as long as the
  // time lies from 36^7 (about 78 billion) to below 36^8 (about 2.8 trillion).
  expect(record.id).toMatch(/^olsr-[0-9a-z]{8}-[0-9a-z]{6}$/);
  expect(readRelation(record, "庶子")?.iezuki).toMatchObject({ state: "pending", termination: { enabled: false } });
});
