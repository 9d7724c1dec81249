/*
 * Checks who becomes a child's second parent when the husband's card is saved, and with which
 * words on both cards. That parent may be presumed from the marriage, entered because the user
 * said so, or left out. The tables compare the whole set of parents, so an expected object with
 * the husband alone also proves that nobody was added. Later cases save repeatedly, to show that
 * an answer or a removal outlasts the next save.
 */
import { describe, expect, test } from "vitest";
import type { ProjectDocument } from "../../document/types";
import type { Family } from "../../persons/testing/family";
import type { ChildRow } from "../draft-rows";
import { fields, type Input, release, row, save } from "../testing/save";

const couple: Family = { 夫: { sex: "男", spouse: "妻" }, 妻: { sex: "女" }, 子: { sex: "男" } };
/**
 * A former wife beside the present one makes the other parent uncertain, so nobody is presumed
 * without an answer.
 */
const divorced: Family = {
  ...couple,
  夫: { sex: "男", spouses: ["妻", ["前妻", { status: "former" }]] },
  前妻: { sex: "女" },
};

/** The child's parents with their words, and a mark on who is only presumed. */
function parentsAfter(before: Family | ProjectDocument, ...inputs: readonly Input[]) {
  // The husband's card is the one saved, whatever the inputs change.
  const { person } = save(before, "夫", ...inputs);
  return Object.fromEntries(
    person("子").parents.map((parent) => {
      // The relation is read from the child's card and the status from the parent's; a parent
      // without a row for the child would show as "undefined".
      const onParent = person(parent.personId).children.find(({ personId }) => personId === "子");
      // The mark needs the flag on both cards, so a row entered on either one is enough to lose
      // it.
      const isPresumed = parent.autoLinkedFromSpouse && onParent?.autoLinkedFromSpouse;
      return [parent.personId, `${parent.relation} ${onParent?.status}${isPresumed ? "?" : ""}`];
    }),
  );
}
/**
 * Without other fields this is a child born in the marriage. The default also applies when a test
 * passes only a memo.
 */
const child = (fields: Partial<ChildRow> = {}) => row("children", "子", { status: "嫡出子", ...fields });

describe("the other parent of a new child", () => {
  const 夫 = "父 嫡出子";
  const adoptedByHusband = { 夫: "養父（普通） 養子（普通）" };
  // Each case has its title, the family before, the fields of the child's row and the parents
  // expected after the save.
  test.each<[string, Family, Partial<ChildRow>, object]>([
    ["is presumed when nobody asked", couple, {}, { 夫, 妻: "母 嫡出子?" }],
    ["is entered after はい", couple, { otherParentId: "妻" }, { 夫, 妻: "母 嫡出子" }],
    [
      "is the wife after はい, although there was another one",
      divorced,
      { otherParentId: "妻" },
      { 夫, 妻: "母 嫡出子" },
    ],
    [
      "is the mother after はい, born outside the marriage or not",
      couple,
      { status: "非嫡出子（認知あり）", otherParentId: "妻" },
      { 夫: "父（認知あり） 非嫡出子（認知あり）", 妻: "母 嫡出子" },
    ],
    ["is nobody when there was another wife", divorced, {}, { 夫 }],
    ["is nobody after いいえ", couple, { noSpouseCoParent: "1" }, { 夫 }],
    [
      "is nobody when born outside the marriage",
      couple,
      { status: "非嫡出子（認知あり）" },
      { 夫: "父（認知あり） 非嫡出子（認知あり）" },
    ],
    [
      "is nobody when one person adopts",
      couple,
      { status: "養子（普通）", spouseJointAdoption: "0" },
      adoptedByHusband,
    ],
    [
      "adopts too after はい",
      couple,
      { status: "養子（普通）", spouseJointAdoption: "1", jointAdopterId: "妻" },
      { ...adoptedByHusband, 妻: "養母（普通） 養子（普通）" },
    ],
    [
      "is not who came after the one who adopted",
      couple,
      { status: "養子（普通）", spouseJointAdoption: "1", jointAdopterId: "前妻" },
      adoptedByHusband,
    ],
    [
      "is never somebody beside the recorded mother",
      { ...couple, 子: { parents: ["母"] }, 母: { sex: "女" } },
      {},
      { 母: "母 嫡出子", 夫 },
    ],
  ])("%s", (_, before, fields, expected) => {
    expect(parentsAfter(before, child(fields))).toEqual(expected);
  });
});

describe("the other parent of a known child", () => {
  // Here both cards name the child, so the wife is entered and not presumed; a later いいえ therefore
  // leaves her in place.
  const entered: Family = {
    ...couple,
    夫: { sex: "男", spouse: "妻", children: ["子"] },
    妻: { sex: "女", children: ["子"] },
  };
  // Made by a real save without an answer, so that the rows carry the flags of a presumption.
  const presumed = save(couple, "夫", child()).document;
  // The husband's record is replaced without his spouse, so the cases can add the marriage after
  // the child is already known.
  const alone: Family = { ...couple, 夫: { sex: "男", children: ["子"] } };
  const wife = "母 嫡出子";
  const 夫 = "父 嫡出子";

  test.each<[string, Family | ProjectDocument, Input, object]>([
    ["stays after a divorce", entered, row("spouseEntries", "妻", { status: "former" }), { 夫, 妻: wife }],
    ["also when presumed", presumed, row("spouseEntries", "妻", { status: "former" }), { 夫, 妻: `${wife}?` }],
    ["stays when the marriage is taken out", entered, release("spouseEntries", "妻"), { 夫, 妻: wife }],
    ["is no more presumed after いいえ", presumed, child({ noSpouseCoParent: "1" }), { 夫 }],
    ["but stays when entered", entered, child({ noSpouseCoParent: "1" }), { 夫, 妻: wife }],
    [
      "adopts in place of the presumption",
      presumed,
      child({ status: "養子（特別）", spouseJointAdoption: "1", jointAdopterId: "妻" }),
      { 夫: "養父（特別） 養子（特別）", 妻: "養母（特別） 養子（特別）" },
    ],
    ["is not a later wife", alone, row("spouseEntries", "妻"), { 夫 }],
    [
      "unless the user says so",
      alone,
      both(row("spouseEntries", "妻"), child({ otherParentId: "妻" })),
      { 夫, 妻: wife },
    ],
  ])("%s", (_, before, input, expected) => {
    expect(parentsAfter(before, input)).toEqual(expected);
  });

  test("gets both rows when only one card names her", () => {
    // Only the child's card names the wife; her own card has no row for the child.
    const before: Family = {
      ...couple,
      夫: entered.夫!,
      子: { sex: "男", parents: [["妻", { relation: "母", oneSided: true }]] },
    };
    // A change of the memo is enough to complete the pair, and the missing "?" shows that she does
    // not count as presumed.
    expect(parentsAfter(before, child({ memo: "x" }))).toEqual({ 夫, 妻: wife });
  });

  test("adopted jointly with all four rows, but is not made to adopt again", () => {
    // The dates are not shared with the child's card, yet the wife's rows and entries must get the
    // day, as it is a joint adoption.
    const adoption = { status: "養子（普通）", adoptionDate: "昭和50年1月1日", dateSyncEnabled: false };
    const joint = child({ ...adoption, spouseJointAdoption: "1", jointAdopterId: "妻", memo: "夫の戸籍" });
    const adopted = save(couple, "夫", joint);
    const { adoptionDate } = adoption;
    // The memo speaks of the husband's register and stays on his row; the wife's row has an empty
    // one.
    expect(adopted.person("妻").children).toMatchObject([
      { name: "子", adoptionDate, memo: "", status: "養子（普通）" },
    ]);
    expect(adopted.person("子").parents[1]).toMatchObject({ personId: "妻", adoptionDate });
    expect(adopted.person("妻").adoptionEntries).toMatchObject([
      { personId: "子", adoptionRole: "adopter", adoptionDate },
    ]);
    expect(adopted.person("子").adoptionEntries[1]).toMatchObject({
      personId: "妻",
      adoptionRole: "adoptee",
      adoptionDate,
    });

    // The child's card ends the relation with the wife alone.
    const dissolved = save(adopted.document, "子", release("parents", "妻")).document;
    // Saving the husband's row afterwards must not bring her back through the joint adoption
    // recorded before.
    expect(Object.keys(parentsAfter(dissolved, child({ memo: "x" })))).toEqual(["夫"]);
  });
});

test("いいえ is remembered on the father's card, wherever it was said, and whoever is saved then", () => {
  // On the child's card the answer is `isSpouseNoParent` in the father's row; on the father's card
  // it is `noSpouseCoParent` in the child's row.
  const fromChild = save(couple, "子", row("parents", "夫", { isSpouseNoParent: true })).document;
  const fromFather = save(couple, "夫", child({ noSpouseCoParent: "1" })).document;
  for (const document of [fromChild, fromFather]) {
    // A save of the child's card lies between, and it must not lose the answer.
    const renamed = save(document, "子", fields({ name: "次郎" }), row("parents", "夫", { memo: "x" })).document;
    // Touching the marriage row is the last temptation to presume the wife; the answer still
    // holds.
    expect(Object.keys(parentsAfter(renamed, row("spouseEntries", "妻", { memo: "x" })))).toEqual(["夫"]);
  }
});

test("beside the father, a parent of unknown sex is the mother", () => {
  // Her sex is not recorded and the child's card calls her 父, which no longer fits once a man is
  // the other parent.
  const before: Family = { 母: {}, 夫: { sex: "男" }, 子: { parents: [["母", { relation: "父" }]] } };
  const { person } = save(before, "母", row("spouseEntries", "夫"), child({ otherParentId: "夫" }));
  expect(person("子").parents).toMatchObject([
    { personId: "母", relation: "母" },
    { personId: "夫", relation: "父" },
  ]);
});

/**
 * Joins two inputs into one save: the second works on the draft that the first returned, so a case
 * can add the wife and name her as the other parent at once.
 */
function both(first: Input, second: Input): Input {
  return (draft, document) => second(first(draft, document), document);
}
