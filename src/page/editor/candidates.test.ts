/*
 * Checks whom the select of a row offers and how the options read. Each test builds a small chart
 * with `familyDocument`, opens the person 本人 as a draft with `typed`, and passes both with one row
 * to `personOptions`. The keys of a family are the person IDs, so the expected values are those
 * keys. The saved chart supplies sex and birth, the draft supplies the relations, and the cases
 * keep these two sources apart.
 */
import { expect, test } from "vitest";
import { updateCards } from "../document/cards";
import { type Family, familyDocument } from "../persons/testing/family";
import { personOptions } from "./candidates";
import { fields, type Input, release, row, typed } from "./testing/save";

type List = "spouseEntries" | "parents" | "children";

const day = "昭和50年1月1日";
/**
 * Each person probes one rule: 年上の女 is a single day older, 同い年の女 has the very same birthday, 人妻
 * has a current spouse, 不明 has neither sex nor birth, and 無名 has no name and so is expected in no
 * list.
 */
const people: Family = {
  本人: { sex: "男", birth: day },
  年上の女: { sex: "女", birth: "昭和49年12月31日" },
  同い年の女: { sex: "女", birth: day },
  年下の男: { sex: "男", birth: "昭和60年1月1日" },
  人妻: { sex: "女", spouse: "年下の男" },
  不明: {},
  無名: { name: "" },
};

/** Who is offered in the last row of a list. */
function offered(list: List, ...inputs: readonly Input[]): readonly string[] {
  // `row` puts its row behind those already there, so the last row is the typed one if the inputs
  // end with a row of this list, and otherwise the one the draft ends with.
  const document = familyDocument(people);
  const draft = typed(document, "本人", ...inputs);
  return personOptions(document, draft, list, draft[list].at(-1)!).map(({ value }) => value);
}

// An unknown age bars nobody: 人妻 and 不明 have no birth and so appear among children as well as
// parents. An equal birthday counts as not older, which makes 同い年の女 a possible child but no
// parent.
test.each<[string, List, readonly Input[], readonly string[]]>([
  ["spouses: of the other sex and free", "spouseEntries", [], ["年上の女", "同い年の女", "不明"]],
  ["the saved sex counts", "spouseEntries", [fields({ sex: "女" })], ["年上の女", "同い年の女", "不明"]],
  ["nobody related, as the dialog shows it", "spouseEntries", [row("children", "不明")], ["年上の女", "同い年の女"]],
  ["children: not older", "children", [], ["同い年の女", "年下の男", "人妻", "不明"]],
  [
    "nor chosen as spouse or parent",
    "children",
    [row("spouseEntries", "同い年の女"), row("parents", "不明")],
    ["年下の男", "人妻"],
  ],
  ["parents: older", "parents", [], ["年上の女", "人妻", "不明"]],
  ["whatever birth is typed", "parents", [fields({ birth: "昭和70年1月1日" })], ["年上の女", "人妻", "不明"]],
  ["nor chosen as child", "parents", [row("children", "不明")], ["年上の女", "人妻"]],
  [
    "but again after 解除",
    "parents",
    [row("children", "不明"), release("children", "不明")],
    ["年上の女", "人妻", "不明"],
  ],
])("%s", (_, list, inputs, expected) => {
  // The empty value comes first because none of these rows is an adoption.
  expect(offered(list, ...inputs)).toEqual(["", ...expected]);
});

test("a former spouse may be married to somebody else, and one's own spouse is offered in both kinds of row", () => {
  const document = familyDocument({ ...people, 本人: { sex: "男", spouse: "妻" }, 妻: { sex: "女" } });
  const draft = typed(document, "本人");
  // Only the status differs between the two calls. 人妻 is free for neither, but a former marriage
  // does not ask for that.
  const offeredAs = (status: "current" | "former") =>
    personOptions(document, draft, "spouseEntries", { ...draft.spouseEntries[0]!, status }).map(({ value }) => value);
  expect(offeredAs("current")).toEqual(["", "妻", "年上の女", "同い年の女", "不明"]);
  expect(offeredAs("former")).toEqual(["", "妻", "年上の女", "同い年の女", "人妻", "不明"]);
});

test("whom the row names by mistake keeps his father out of other rows only", () => {
  const document = familyDocument({ 本人: { sex: "女" }, 父: { sex: "男", children: ["子"] }, 子: { sex: "男" } });
  const draft = typed(document, "本人", row("spouseEntries", "子"));
  const [blank, named] = draft.spouseEntries;
  // The row that names 子 is judged without its own choice, so 父 stays available there. For the
  // blank row 子 counts as spouse, which makes 父 a father-in-law and bars him.
  const options = [named!, blank!].map((of) => personOptions(document, draft, "spouseEntries", of));
  expect(options.map((offered) => offered.map(({ value }) => value))).toEqual([
    ["", "父", "子"],
    ["", "子"],
  ]);
});

test("a row keeps whom it has, at the end, when he is not offered or not on the chart", () => {
  const kept: Input[] = [row("children", "年上の女"), row("parents", "年下の男")];
  expect([offered("children", ...kept).at(-1), offered("parents", ...kept).at(-1)]).toEqual(["年上の女", "年下の男"]);
  const document = familyDocument({ 本人: {} });
  // No card has this ID, so the label has to come from the name and ID kept in the row itself.
  const gone = { ...typed(document, "本人").children[0]!, personId: "L0009", name: "甲" };
  const options = personOptions(document, typed(document, "本人"), "children", gone);
  expect(options.at(-1)).toEqual({ value: "L0009", label: "甲（L0009）" });
});

test("an option tells relation, sex and ID; only an adoption cannot be ended by choosing nobody", () => {
  const document = familyDocument({
    本人: { sex: "男", children: ["L0002", ["L0003", { status: "養女（普通）" }], "L0004"] },
    L0002: { name: "花子", sex: "女", data: { relation: "長女" } },
    L0003: { name: "春子", sex: "女" },
    L0004: { name: "薫", data: { relation: "子" } },
  });
  const draft = typed(document, "本人");
  const [own, adopted] = draft.children.map((child) =>
    personOptions(document, draft, "children", child).map(({ label }) => label),
  );
  // Without a relation the sex is left out too, as for 春子; an unknown sex leaves no gap between
  // the marks, as for 薫.
  expect(own).toEqual(["未選択", "花子（長女・女・L0002）", "春子（L0003）", "薫（子・L0004）"]);
  expect(adopted).toEqual(own!.slice(1));
});

test("the same list comes back until somebody is chosen or a person changes", () => {
  const document = familyDocument(people);
  const memo = (text: string) =>
    typed(document, "本人", row("children", "不明", { memo: text }), fields({ memo: text }));
  // Every call without a draft types a new one, so `toBe` shows that the list is found again by
  // what is chosen, not by the identity of the draft.
  const options = (of = document, draft = memo("")) => personOptions(of, draft, "children", draft.children.at(-1)!);
  const before = options();
  expect(options(document, memo("x"))).toBe(before);
  // A new name replaces the data of a card, and the remembered candidates hang on that data.
  const renamed = updateCards(document, [{ personId: "年下の男", dataset: { name: "次郎" } }]);
  expect(options(renamed).map(({ label }) => label)).toContain("次郎（年下の男）");
});

// Parents are kept out of the children by ID; comparing names would lose 子 here.
test("a namesake of the mother can be chosen as child", () => {
  const name = "氏名未入力";
  const document = familyDocument({ 本人: { parents: ["母"] }, 母: { name }, 子: { name } });
  const draft = typed(document, "本人");
  const options = personOptions(document, draft, "children", draft.children[0]!);
  expect(options.map(({ value }) => value)).toEqual(["", "子"]);
});
