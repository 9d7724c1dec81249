/*
 * Fixes which 続柄 a person gets and how it is stored on his card. The first half builds relations
 * with `family` and derives words from them, with and without a decedent, including the list of
 * all roles. The second half goes through `familyDocument` and `withRelationWords`, then reads
 * back the derived word, the displayed word and the mode that tells whether the user typed it. A
 * derived word may be refreshed at any time; a typed one must survive.
 */
import { describe, expect, test } from "vitest";
import { findCard } from "../document/cards";
import type { Sex } from "./model";
import { derivePrimaryRelation, deriveRoleSummary, withRelationWords } from "./relation-words";
import { type Family, family, familyDocument } from "./testing/family";

/**
 * Persons who are merely named in somebody's row are included too, such as 親 below, so `toEqual`
 * must list them as well.
 */
function primary(members: Family): Readonly<Record<string, string>> {
  const relations = family(members);
  return Object.fromEntries(relations.persons.map(({ id }) => [id, derivePrimaryRelation(relations, id)]));
}

describe("続柄 to the decedent", () => {
  // 長男の妻 is 人物 while 子の夫 has a word, because a child's ordinal takes the word from the spouse.
  // 養母（特別） loses its brackets, and 親, a parent of unknown sex, gets an empty word instead of 人物.
  test("names the current spouse, children, descendants and parents; everybody else is 人物", () => {
    expect(
      primary({
        故人: {
          decedent: true,
          spouses: ["妻", ["前妻", { status: "former" }]],
          children: [["長男", { relation: "長男" }], "子", ["婿養子", { status: "養子（普通）" }]],
          parents: ["父", ["養母", { relation: "養母（特別）" }], "親"],
        },
        妻: { sex: "女" },
        前妻: { sex: "女" },
        長男: { sex: "男", spouse: "長男の妻", children: ["孫"] },
        長男の妻: { sex: "女" },
        子: { sex: "女", spouse: "子の夫" },
        子の夫: { sex: "男" },
        婿養子: { sex: "男" },
        孫: { children: ["曾孫"] },
        父: { sex: "男", parents: ["祖父"], children: ["兄"] },
        養母: { sex: "女" },
      }),
    ).toEqual({
      故人: "被相続人",
      妻: "妻",
      前妻: "人物",
      長男: "長男",
      長男の妻: "人物",
      孫: "孫",
      曾孫: "曾孫",
      子: "子",
      子の夫: "子の夫",
      婿養子: "養子",
      父: "父",
      養母: "養母",
      親: "",
      祖父: "人物",
      兄: "人物",
    });
  });

  // The spouse's sex picks the word; whether the child is adopted makes no difference.
  test.each<[string, Sex, string]>([
    ["嫡出子", "男", "子の夫"],
    ["養子（特別）", "女", "子の妻"],
  ])("a child's spouse has a word when the child has no ordinal: %s, %s", (status, sex, expected) => {
    const members: Family = {
      故人: { decedent: true, children: [["子", { status }]] },
      子: { spouse: "相手" },
      相手: { sex },
    };
    expect(primary(members).相手).toBe(expected);
  });

  // The first marriage is to 長男, whose ordinal gives no word. The second would give 子の妻, but it is
  // not consulted, so her descent through 子 decides: 孫.
  test("a spouse married to two children goes by the first, then by his own blood relation", () => {
    const members: Family = {
      故人: { decedent: true, children: [["長男", { relation: "長男" }], "子"] },
      長男: { spouse: "孫娘" },
      子: { spouse: ["孫娘", { status: "current" }], children: ["孫娘"] },
      孫娘: { sex: "女" },
    };
    expect(primary(members).孫娘).toBe("孫");
  });

  // 養子 is three steps from the decedent through 子 and 孫, which would be 曾孫, but two through 養親,
  // which makes 孫.
  test("a spouse of unknown sex is 配偶者, and a grandchild reached on two ways the nearer one", () => {
    const members: Family = {
      故人: { decedent: true, spouse: "連れ", children: ["子", "養親"] },
      子: { children: ["孫"] },
      孫: { children: ["養子"] },
      養親: { children: [["養子", { status: "養子（普通）" }]] },
    };
    expect(primary(members)).toMatchObject({ 連れ: "配偶者", 養子: "孫" });
  });
});

// 子 is both an adopted child and a father, and being a child wins; 孫 is a child and a wife, and
// being a wife wins. Unlike with a decedent, 養母（普通） keeps its brackets here.
test("without a decedent 続柄 is what a person is as spouse, else as child, else as parent", () => {
  expect(
    primary({
      父: { sex: "男", children: ["子"] },
      子: { sex: "男", children: ["孫"], parents: [["養母", { relation: "養母（普通）" }]] },
      養母: { sex: "女" },
      孫: { sex: "女", spouse: "夫" },
      夫: { sex: "男" },
      独り: {},
    }),
  ).toEqual({ 父: "父", 養母: "養母（普通）", 子: "養子", 孫: "妻", 夫: "夫", 独り: "人物" });
});

test("関係サマリー lists every role once", () => {
  const relations = family({
    故人: { decedent: true, parents: ["太郎"] },
    太郎: { sex: "男", spouse: "花子", parents: ["祖父", ["養母", { relation: "養母（普通）" }]] },
    祖父: { sex: "男" },
    養母: { sex: "女" },
    独り: {},
  });
  // 太郎 is a child twice over, by 祖父 and by 養母, and each kind is listed. The decedent's own parent
  // adds no 子 to his list, and a person without roles gets an empty list, not 人物.
  expect(deriveRoleSummary(relations, "太郎")).toEqual(["父", "夫", "子", "養子"]);
  expect(deriveRoleSummary(relations, "故人")).toEqual(["被相続人"]);
  expect(deriveRoleSummary(relations, "独り")).toEqual([]);
});

describe("続柄表記", () => {
  const noWord = () => "";
  // With `isDecedent` 太郎 is himself the decedent; otherwise he is the 二男 of 故人.
  const stored = (data: Readonly<Record<string, string>>, isDecedent?: true) => {
    const document = familyDocument({
      故人: isDecedent ? {} : { decedent: true, children: [["太郎", { relation: "二男" }]] },
      太郎: { sex: "男", ...(isDecedent && { decedent: true }), data },
    });
    // "nobody" has no card, and such an ID must be passed over without an error.
    const next = withRelationWords(document, ["太郎", "nobody"], noWord);
    const { relation, displayRelation, displayRelationMode } = findCard(next, "太郎")!.dataset;
    return [relation, displayRelation, displayRelationMode];
  };

  // The stored 長男 is out of date in each case, so `relation` always becomes 二男. Just the manual
  // mode protects the displayed word, and a card without a mode gets "auto".
  test.each([
    ["an automatic word", { displayRelation: "長男", displayRelationMode: "auto" }, ["二男", "二男", "auto"]],
    ["the user's word", { displayRelation: "跡取り", displayRelationMode: "manual" }, ["二男", "跡取り", "manual"]],
    ["his word, emptied", { displayRelation: "", displayRelationMode: "auto" }, ["二男", "二男", "auto"]],
    ["a new card", {}, ["二男", "二男", "auto"]],
  ])("%s", (_, data, expected) => {
    expect(stored({ relation: "長男", ...data })).toEqual(expected);
  });

  // No mode is stored here, so the wording itself must show whether the user typed it. A word
  // counted as typed is kept, while `relation` is still brought up to date.
  test.each([
    ["長男", true],
    ["第5世代卑属", true],
    ["兄弟姉妹・家督相続人", true],
    ["亡長男の妻", false],
    ["長男（養子）", false],
  ])("on a card of an older version, %s is the program's own: %s", (displayRelation, isOwn) => {
    const [relation, shown] = stored({ relation: "長男", displayRelation });
    expect([relation, shown]).toEqual(["二男", isOwn ? "二男" : displayRelation]);
  });

  // Even the manual mode gives way here: the text is emptied and the mode returns to "auto".
  test("the decedent has none, whatever was typed", () => {
    expect(stored({ displayRelation: "父", displayRelationMode: "manual" }, true)).toEqual(["被相続人", "", "auto"]);
  });

  test("words that stay the same leave the document as it is", () => {
    const before = familyDocument({ 故人: { decedent: true, children: ["子"] } });
    // The first run may still write words that the fixture lacks, so sameness is tested on the
    // second.
    const document = withRelationWords(before, ["故人", "子"], noWord);
    expect(withRelationWords(document, ["故人", "子"], noWord)).toBe(document);
  });

  test.each([
    ["兄弟姉妹", "兄弟姉妹"],
    ["兄弟姉妹・家督相続人", "兄弟姉妹"],
    ["その他", "人物"],
    ["不明", "人物"],
    ["", "人物"],
  ])("who has no 続柄 bears the word of the forms: %s is %s", (inForms, shown) => {
    const document = familyDocument({ 故人: { decedent: true, children: ["子"] }, 兄: {} });
    // The callback offers its word for both persons, but 子 has a 続柄 and ignores it. For 兄 it
    // reaches only the displayed word, without the part after "・"; `relation` stays 人物.
    const next = withRelationWords(document, ["子", "兄"], () => inForms);
    const words = ["子", "兄"].map((id) => findCard(next, id)!.dataset);
    expect(words).toMatchObject([{ displayRelation: "子" }, { relation: "人物", displayRelation: shown }]);
  });
});
