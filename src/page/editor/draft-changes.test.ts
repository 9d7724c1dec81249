/*
 * Checks what the choices and buttons of the relation rows do to a draft. A family written as a
 * small literal becomes a document, the dialog of one person is opened on it, and the inputs are
 * applied in turn, each to the draft that the one before left. Most expectations read the
 * resulting draft; the test of 解除 also saves and looks at the persons on the other side of the
 * links.
 */
import { describe, expect, test } from "vitest";
import type { Sex } from "../persons/model";
import { type Family, familyDocument } from "../persons/testing/family";
import type { Draft } from "./draft";
import {
  addRow,
  chooseChildStatus,
  chooseMarriageStatus,
  chooseParentRelation,
  choosePerson,
  releasePerson,
  removeRow,
} from "./draft-changes";
import type { PersonList } from "./draft-rows";
import { type Input, save, typed } from "./testing/save";

/**
 * Rows are named by place in these tests but by key in the code. The key is looked up when an
 * input runs, so the place counts in the draft of that moment, and a row has to be there.
 */
const keyOf = (draft: Draft, list: PersonList, place: number) => draft[list][place]!.key;
const choose =
  (list: PersonList, place: number, personId: string): Input =>
  (draft, document) =>
    choosePerson(document, draft, list, keyOf(draft, list, place), personId);
const releaseRow =
  (list: PersonList, place: number): Input =>
  (draft) =>
    releasePerson(draft, list, keyOf(draft, list, place));

function dialogOf(family: Family, id: string, ...inputs: readonly Input[]): Draft {
  return typed(familyDocument(family), id, ...inputs);
}

test("one marriage at most is marked as current: the one clicked last", () => {
  // `isUnmarked` is asked before the status, so a row that was just added gives an empty text: the
  // nothing after the last comma in "現,前,".
  const marks = (draft: Draft) =>
    draft.spouseEntries.map(({ status, isUnmarked }) => (isUnmarked ? "" : status === "current" ? "現" : "前")).join();
  const family: Family = { 夫: { spouses: ["妻", ["前妻", { status: "former" }]] } };
  const click =
    (place: number, status: "current" | "former"): Input =>
    (draft) =>
      chooseMarriageStatus(draft, keyOf(draft, "spouseEntries", place), status);
  const added: Input = (draft) => addRow(draft, "spouseEntries");
  expect(marks(dialogOf(family, "夫", added))).toBe("現,前,");
  expect(marks(dialogOf(family, "夫", added, click(1, "current")))).toBe("前,現,");
  // Choosing "former" touches the clicked row alone. No other marriage moves up, so a person may
  // be left without a current one.
  expect(marks(dialogOf(family, "夫", added, click(0, "former")))).toBe("前,前,");
  expect(marks(dialogOf(family, "夫", added, click(2, "current")))).toBe("前,前,現");
});

describe("the words of a row fit the person who is chosen", () => {
  test.each<[string, Sex | undefined, string]>([
    ["", "男", "父"],
    ["父", "女", "母"],
    ["父（認知あり）", "男", "父（認知あり）"],
    ["養父（特別）", "女", "養母（特別）"],
    ["養母（普通）", "不明", "養母（普通）"],
    ["父", undefined, ""],
  ])("親区分 %j, and a parent of sex %s: %j", (relation, sex, expected) => {
    const family: Family = { 子: { parents: [["前", { relation }]] }, 新: { sex } };
    // An undefined sex stands for choosing nobody: the empty id is passed, though 新 is in the
    // family.
    const draft = dialogOf(family, "子", choose("parents", 0, sex === undefined ? "" : "新"));
    expect(draft.parents[0]!.relation).toBe(expected);
  });

  test.each<[string, Sex | undefined, string]>([
    ["", "女", "嫡出子"],
    ["非嫡出子（認知あり）", "女", "非嫡出子（認知あり）"],
    ["非嫡出子", "女", "非嫡出子（認知あり）"],
    ["養子（特別）", "女", "養女（特別）"],
    ["古い区分", "男", "嫡出子"],
    ["非嫡出子（認知あり）", undefined, "非嫡出子（認知あり）"],
  ])("子区分 %j, and a father's child of sex %s: %j", (status, sex, expected) => {
    // The father's sex matters as much as the child's: `choosePerson` reads it from the fields of
    // the draft to find the words that may stand in the row.
    const family: Family = { 父: { sex: "男", children: [["前", { status }]] }, 新: { sex } };
    const draft = dialogOf(family, "父", choose("children", 0, sex === undefined ? "" : "新"));
    expect(draft.children[0]!.status).toBe(expected);
  });

  test("親区分 is empty without a parent, and never beside one", () => {
    const relate =
      (place: number, word: string): Input =>
      (draft, document) =>
        chooseParentRelation(document, draft, keyOf(draft, "parents", place), word);
    const draft = dialogOf(
      { 子: { parents: ["母"] }, 母: { sex: "女" } },
      "子",
      relate(0, "養母（普通）"),
      relate(0, ""),
    );
    // The first row was 養母（普通） for a moment; the empty word then falls back to 母, from her sex.
    // The second row is there because the list always shows two parents.
    expect(draft.parents.map(({ relation }) => relation)).toEqual(["母", ""]);
  });
});

test("what is known of a child goes with him, and comes back with him", () => {
  const known = { relation: "長男", noSpouseCoParent: "1" } as const;
  const family: Family = { 父: { children: [["子", known]] }, 友人: {} };
  const other = dialogOf(family, "父", choose("children", 0, "友人"));
  expect(other.children[0]).toMatchObject({ personId: "友人", relation: "", noSpouseCoParent: "" });
  // The row itself was blanked when 友人 was chosen. 長男 and the answer return from the rows kept in
  // `draft.opened`, which are searched by the child's id.
  const back = dialogOf(family, "父", choose("children", 0, "友人"), choose("children", 0, "子"));
  expect(back.children[0]).toMatchObject({ personId: "子", ...known });
});

test("a parent is what he was once arrow keys have passed over others, or over other words", () => {
  const others: Family = { 男: { sex: "男" }, 女: { sex: "女" } };
  const passed = ["女", "男", "父"].map((id) => choose("parents", 0, id));
  const relation = "父（認知なし）";
  // A plain 父 or 母 counts as the program's own word, not the user's, so the word of the opening
  // may replace it when the first parent is chosen again.
  const natural = dialogOf({ ...others, 子: { parents: [["父", { relation }]] }, 父: { sex: "男" } }, "子", ...passed);
  expect(natural.parents[0]).toMatchObject({ relation });

  const children = [["子", { status: "養子（普通）", spouseJointAdoption: "1" }]] as const;
  const couple: Family = { ...others, 父: { sex: "男", spouse: "母", children }, 母: { sex: "女", children } };
  // 父 clears the joint adoption from the row. On the way back to 養父（普通） the row is no longer
  // adoptive, so the answer is taken from the opened row of the same key and person.
  const words = ["父", "養父（普通）"].map(
    (word): Input =>
      (draft, document) =>
        chooseParentRelation(document, draft, keyOf(draft, "parents", 0), word),
  );
  for (const inputs of [passed, words]) {
    const joint = { relation: "養父（普通）", spouseJointAdoption: "1", jointAdopterId: "母" };
    // With `passed`, the word goes from 養父（普通） to 養母（普通） and back. The joint answer returns
    // because the fitted word equals the one at the opening.
    expect(dialogOf(couple, "子", ...inputs).parents[0]).toMatchObject(joint);
  }
});

test.each<[string, string]>([
  ["父", ""],
  ["養父（普通）", "縁組"],
])("who takes the place of a %s gets of his memo only what the dialog shows: %j", (relation, memo) => {
  const family: Family = {
    子: { parents: [["前", { relation, memo: "縁組" }]] },
    前: { sex: "男" },
    新: { sex: "男" },
  };
  const other = choose("parents", 0, "新");
  // Beside 父 the memo is not shown, so 新 starts with a blank one. Beside 養父（普通） it is visible and
  // stays in the row.
  expect(dialogOf(family, "子", other).parents[0]).toMatchObject({ personId: "新", relation, memo });
  expect(dialogOf(family, "子", other, choose("parents", 0, "前")).parents[0]).toMatchObject({ memo: "縁組" });
});

test("an answer about joint adoption ends with the adoption, as does 養子 in an old row's 続柄", () => {
  const adopted = { status: "養子（普通）", relation: "養子", spouseJointAdoption: "1" } as const;
  const family: Family = { 父: { spouse: "妻", children: [["子", adopted]] } };
  const become =
    (status: string): Input =>
    (draft) =>
      chooseChildStatus(draft, keyOf(draft, "children", 0), status);
  // Two ways to the same answer: from one adoption to another the row keeps it, while after 嫡出子
  // has cleared it, it comes back from the opened rows.
  for (const inputs of [[become("養子（特別）")], [become("嫡出子"), become("養子（普通）")]]) {
    expect(dialogOf(family, "父", ...inputs).children[0]).toMatchObject({ spouseJointAdoption: "1" });
  }
  expect(dialogOf(family, "父", become("嫡出子")).children[0]).toMatchObject({
    status: "嫡出子",
    relation: "子",
    spouseJointAdoption: "",
    jointAdopterId: "",
  });
});

test("解除 keeps the register data of a marriage, which is 現 again, and nothing of an adoption", () => {
  const register = { marriageDate: "昭和50年1月1日", memo: "入籍", next2Honseki: "東京都", dateSyncEnabled: false };
  const family: Family = {
    夫: {
      spouse: ["妻", { status: "former", ...register }],
      children: [["子", { status: "養子（普通）", adoptionDate: "昭和60年1月1日", memo: "縁組" }]],
    },
  };
  const released = [releaseRow("spouseEntries", 0), releaseRow("children", 0)];
  const { spouseEntries, children } = dialogOf(family, "夫", ...released);
  // Only the person, the name and the two marks are reset here; an adoption row is replaced by a
  // blank one under its old key.
  expect(spouseEntries[0]).toMatchObject({ personId: "", status: "current", isUnmarked: false, ...register });
  expect(children[0]).toMatchObject({ personId: "", status: "", adoptionDate: "", memo: "" });

  const { person } = save(family, "夫", ...released);
  expect([person("夫").children, person("子").parents, person("妻").spouseEntries]).toEqual([[], [], []]);
  // The marriage is saved even without a spouse, because its register data is still there, while 妻
  // has no entry left.
  expect(person("夫").spouseEntries).toMatchObject([{ personId: "", ...register }]);
});

test("削除 takes out a row that was added; the first spouse is released, the first children and parents stay", () => {
  const family: Family = { 夫: { spouses: ["妻", "前妻"], children: ["長男", "二男"], parents: ["父", "母", "養父"] } };
  const left = (list: PersonList, place: number) =>
    dialogOf(family, "夫", (draft) => removeRow(draft, list, keyOf(draft, list, place)))[list].map(
      ({ personId }) => personId,
    );
  // Place 0 is fixed for spouses and children, but only the spouse is released: the row stays with
  // an empty id. Place 1 is cut out.
  expect([left("spouseEntries", 0), left("spouseEntries", 1)]).toEqual([["", "前妻"], ["妻"]]);
  expect([left("children", 0), left("children", 1)]).toEqual([["長男", "二男"], ["長男"]]);
  // Parents have two fixed places, 0 and 1, so 母 stays and 養父 at place 2 goes.
  expect([left("parents", 1), left("parents", 2)]).toEqual([
    ["父", "母", "養父"],
    ["父", "母"],
  ]);
});
