/*
 * Checks through whole saves of small families that the row on one card and its counterpart on the
 * other agree in words, status, dates and marks. A Family is keyed by person id; `save` takes it
 * with the id of the person whose dialog is saved and the edits made there, and the returned
 * `person` reads the cards afterwards. `toMatchObject` ignores fields that are not listed, but an
 * array must have exactly the listed length, so these checks also prove that no surplus row is
 * there.
 */
import { expect, test } from "vitest";
import type { ChildEntry, ParentEntry, Person, Sex } from "../../persons/model";
import type { Family } from "../../persons/testing/family";
import type { ChildRow } from "../draft-rows";
import { fields, release, row, save } from "../testing/save";

// Columns: sex of the parent, sex of the child, status as entered, status as stored, and the
// parent's word on the child's card. 養子 entered for a girl is stored as 養女. A parent of unknown
// sex gets no word for 嫡出子, but 養父 for an adoption.
test.each<[Sex, Sex, string, string, string]>([
  ["男", "男", "嫡出子", "嫡出子", "父"],
  ["女", "不明", "嫡出子", "嫡出子", "母"],
  ["不明", "男", "嫡出子", "嫡出子", ""],
  ["男", "女", "非嫡出子（認知あり）", "非嫡出子（認知あり）", "父（認知あり）"],
  ["女", "女", "非嫡出子", "非嫡出子", "母（非嫡出）"],
  ["男", "女", "養子（普通）", "養女（普通）", "養父（普通）"],
  ["女", "男", "養女（特別）", "養子（特別）", "養母（特別）"],
  ["不明", "男", "養子（普通）", "養子（普通）", "養父（普通）"],
])("%s with a child (%s) entered as %s", (parentSex, childSex, entered, status, relation) => {
  const before: Family = { 親: { sex: parentSex }, 子: { sex: childSex } };
  const { person } = save(before, "親", row("children", "子", { status: entered, memo: "親の戸籍" }));
  expect(person("親").children).toMatchObject([{ personId: "子", relation: "子", status, memo: "親の戸籍" }]);
  // A memo belongs to the card on which it was written, so the new row on the other card starts
  // with an empty one.
  expect(person("子").parents).toMatchObject([{ personId: "親", relation, memo: "", reciprocalLink: true }]);
});

// The same from the child's side. An empty word is filled in from the parent's sex and then gives
// 嫡出子; when the sex is unknown, word and status both stay empty.
test.each<[Sex, Sex, string, string, string]>([
  ["男", "男", "父", "父", "嫡出子"],
  ["女", "女", "", "母", "嫡出子"],
  ["不明", "女", "", "", ""],
  ["女", "女", "養父（普通）", "養母（普通）", "養女（普通）"],
  ["男", "男", "父（認知なし）", "父（認知なし）", "非嫡出子（認知なし）"],
])("a parent (%s) of a child (%s) entered as %s", (parentSex, childSex, entered, relation, status) => {
  const before: Family = { 親: { sex: parentSex }, 子: { sex: childSex } };
  const { person } = save(before, "子", row("parents", "親", { relation: entered }));
  expect(person("子").parents).toMatchObject([{ personId: "親", relation }]);
  expect(person("親").children).toMatchObject([{ personId: "子", relation: "子", status, reciprocalLink: true }]);
});

test("親 of an old file is no 親区分: it goes with the next save, and gives way to 父 or 母 when the sex is known", () => {
  const before: Family = {
    子: { parents: [["親", { relation: "親" }]] },
    妻: { sex: "女" },
    母: { sex: "女", children: ["弟"] },
    弟: { parents: [["親", { relation: "親" }]] },
  };
  const relations = (person: (id: string) => Person, id: string) => person(id).parents.map((of) => of.relation);
  // The sex of 親 is unknown and nobody stands beside him, so no word can replace the old one.
  expect(relations(save(before, "子", row("parents", "親", { memo: "x" })).person, "子")).toEqual([""]);
  const married = save(before, "妻", row("spouseEntries", "親"));
  // A wife makes 親 the father. 弟 has 母 already, on her own card, which leaves the place of 父 free.
  expect([relations(married.person, "子"), relations(married.person, "弟")]).toEqual([["父"], ["父", "母"]]);
  // A husband makes 親 the mother: 子 gets 母, but 弟 has another 母, so there the old word stays.
  const husband = save({ ...before, 夫: { sex: "男" } }, "夫", row("spouseEntries", "親"));
  // Her place is taken.
  expect([relations(husband.person, "子"), relations(husband.person, "弟")]).toEqual([["母"], ["親", "母"]]);
});

const [day, otherDay] = ["昭和50年1月1日", "昭和60年2月2日"];
const adopted = { status: "養子（普通）" };

// Columns: what the father's row holds, what the child's row holds, the edit in the father's
// dialog, and the adoption date then expected on the child's card. An empty date goes across only
// if the edit emptied it: in the third case the father's row never had one, so the child's date
// stays.
test.each<[string, Partial<ChildEntry>, Partial<ParentEntry>, Partial<ChildRow>, string]>([
  [
    "a changed date goes to the other card",
    { adoptionDate: day },
    { adoptionDate: day },
    { adoptionDate: otherDay },
    otherDay,
  ],
  ["an emptied one empties the other", { adoptionDate: day }, { adoptionDate: day }, { adoptionDate: "" }, ""],
  ["one that was always empty does not", {}, { adoptionDate: day }, { memo: "x" }, day],
  [
    "not while dates are not shared",
    { dateSyncEnabled: false },
    { adoptionDate: day },
    { adoptionDate: otherDay },
    day,
  ],
  ["the dates go with the adoption", { adoptionDate: day }, { adoptionDate: otherDay }, { status: "嫡出子" }, ""],
  ["but not while they are not shared", { dateSyncEnabled: false }, { adoptionDate: day }, { status: "嫡出子" }, day],
])("%s", (_, ofParent, ofChild, change, expected) => {
  // Switched off on the child's row in each case, and still the first case carries the date over:
  // the switch on the saved person's row decides. The child's own switch, memo and tick must come
  // through unchanged.
  const own = { relation: "養父（普通）", adoptionDateEnabled: true, memo: "子の戸籍", dateSyncEnabled: false };
  const before: Family = {
    父: { sex: "男", children: [["子", { ...adopted, ...ofParent }]] },
    子: { sex: "男", parents: [["父", { ...own, ...ofChild }]] },
  };
  const { person } = save(before, "父", row("children", "子", change));
  const { memo, adoptionDateEnabled, dateSyncEnabled } = own;
  expect(person("子").parents).toMatchObject([{ adoptionDate: expected, memo, adoptionDateEnabled, dateSyncEnabled }]);
});

test("a new adoptive row shares its dates or not, like the one beside which it is made", () => {
  const made = (dateSyncEnabled: boolean) => {
    const adoption = { ...adopted, adoptionDate: day, adoptionDateEnabled: true, dateSyncEnabled };
    return save({ 父: { sex: "男" }, 子: { sex: "男" } }, "父", row("children", "子", adoption)).person("子")
      .parents[0];
  };
  // The tick `adoptionDateEnabled` is not taken over, though the father's row has it; date and
  // switch are.
  expect(made(true)).toMatchObject({ adoptionDate: day, adoptionDateEnabled: false, dateSyncEnabled: true });
  expect(made(false)).toMatchObject({ adoptionDate: "", adoptionDateEnabled: false, dateSyncEnabled: false });
});

test("長男 stays on the father's card, but not when the child turns out to be a daughter", () => {
  const before: Family = { 父: { sex: "男", children: [["子", { relation: "長男" }]] }, 子: { sex: "男" } };
  const renamed = save(before, "子", row("parents", "父", { memo: "x" }));
  expect(renamed.person("父").children).toMatchObject([{ relation: "長男" }]);
  // 長男 cannot stand for somebody who is 女, so the neutral 子 takes its place.
  const corrected = save(before, "子", fields({ sex: "女" }));
  expect(corrected.person("父").children).toMatchObject([{ relation: "子" }]);
});

test("a corrected sex reaches the children, and the parents of an adopted person", () => {
  const before: Family = {
    本人: { sex: "男", children: ["子"], parents: [["養母", { relation: "養母（普通）" }]] },
    養母: { sex: "女" },
  };
  // One correction works in both directions: as a parent he turns from 父 to 母, as an adopted child
  // from 養子 to 養女.
  const { person } = save(before, "本人", fields({ sex: "女" }));
  expect(person("子").parents).toMatchObject([{ relation: "母" }]);
  expect(person("養母").children).toMatchObject([{ status: "養女（普通）" }]);
});

test("a relation that one card records gets its second row as soon as any relation changes, not before", () => {
  const before: Family = {
    父: { sex: "男", children: [["子", { oneSided: true }]] },
    子: { sex: "男", parents: [["母", { oneSided: true }]] },
    母: { sex: "女" },
    妻: { sex: "女" },
  };
  // No relation is touched here, so the father's claim stays on his card alone.
  const moved = save(before, "子", fields({ honseki: "東京" }));
  expect(moved.person("子").parents).toMatchObject([{ personId: "母" }]);
  const married = save(before, "子", row("spouseEntries", "妻"));
  // The completed row goes behind the one that was there. The new wife has nothing to do with
  // either parent; her row merely makes this a change of relations.
  expect(married.person("子").parents).toMatchObject([{ personId: "母" }, { personId: "父", relation: "父" }]);
  expect(married.person("母").children).toMatchObject([{ personId: "子", status: "嫡出子" }]);
});

test("an adoption that an old file has in 続柄 alone stays one, whichever of the two is saved", () => {
  const before: Family = {
    父: { sex: "男", children: [["子", { relation: "養子", status: "", oneSided: true }]] },
    子: { sex: "男" },
    友人: {},
  };
  // Both rounds start from the same `before`, and the edit concerns an unrelated friend, so the
  // repair cannot come from editing the adoption itself.
  for (const saved of ["父", "子"]) {
    const { person } = save(before, saved, row("children", "友人"));
    expect(person("父").children[0]).toMatchObject({ personId: "子", status: "養子（普通）" });
    expect(person("子").parents).toMatchObject([{ personId: "父", relation: "養父（普通）" }]);
  }
});

test("a child that is taken out goes from both cards, and keeps his other parent", () => {
  const before: Family = {
    父: { sex: "男", children: ["長女", "二女"] },
    二女: { parents: ["母"] },
    母: { sex: "女" },
  };
  const { person } = save(before, "父", release("children", "二女"));
  expect(person("父").children).toMatchObject([{ personId: "長女" }]);
  // `release` ends the link to the saved person alone; the link between 二女 and 母 is none of his.
  expect(person("二女").parents).toMatchObject([{ personId: "母" }]);
});

test("a presumed link that the user enters himself is one no more, on neither card", () => {
  const presumed = { autoLinkedFromSpouse: true };
  const before: Family = {
    母: {
      sex: "女",
      children: [
        ["子", presumed],
        ["弟", presumed],
      ],
    },
    子: { parents: [["母", { relation: "母", ...presumed }]] },
    弟: { parents: [["母", { relation: "母", ...presumed }]] },
  };
  // 弟 stands on the same saved card without an edit and must keep his mark, on both cards.
  const { person } = save(before, "母", row("children", "子", { status: "非嫡出子" }));
  const marks = (rows: readonly { readonly autoLinkedFromSpouse: boolean }[]) =>
    rows.map((of) => of.autoLinkedFromSpouse);
  expect(marks(person("母").children)).toEqual([false, true]);
  expect([...marks(person("子").parents), ...marks(person("弟").parents)]).toEqual([false, true]);
});
