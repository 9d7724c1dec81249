/*
 * Saves a person of a small made-up family through `save` and checks what the spouse rows, sexes
 * and parent words on the other persons' cards become. A case gives the family as stored, then the
 * inputs typed for the saved person, and looks up the outcome by name with `person`. Some families
 * are deliberately odd, with two current marriages or rows that one side alone records, because a
 * save has to cope with what old files hold.
 */
import { expect, test } from "vitest";
import type { SpouseEntry } from "../../persons/model";
import type { Family } from "../../persons/testing/family";
import type { SpouseRow } from "../draft-rows";
import { fields, release, row, save } from "../testing/save";

/**
 * Texts that belong to one card's own view of the marriage. One test expects them not to cross to
 * the partner, another that they outlast a change of the memo beside them.
 */
const registers = { memo: "夫の戸籍", prevHonseki: "東京", nextHonseki: "大阪", next2HeadName: "太郎" };

test("a new marriage stands on both cards, without memo and registers on the other one", () => {
  const marriage = { marriageDate: "昭和50年1月1日", marriageDateEnabled: true, ...registers };
  const { person } = save({ 夫: { sex: "男" }, 妻: { sex: "女" } }, "夫", row("spouseEntries", "妻", marriage));
  expect(person("夫").spouseEntries).toMatchObject([{ personId: "妻", status: "current", ...marriage }]);
  // The wife had no row before, so hers starts from the defaults and takes over name, status and
  // dates. The husband's `marriageDateEnabled: true` does not cross, which is why false is
  // expected here.
  expect(person("妻").spouseEntries).toMatchObject([
    {
      personId: "夫",
      name: "夫",
      status: "current",
      marriageDate: "昭和50年1月1日",
      marriageDateEnabled: false,
      memo: "",
      prevHonseki: "",
      nextHonseki: "",
      next2HeadName: "",
      dateSyncEnabled: true,
      reciprocalLink: true,
    },
  ]);
});

const [day, otherDay] = ["昭和50年1月1日", "昭和60年2月2日"];

// The columns after the title are the husband's stored row, the wife's stored row, what is typed
// into the husband's row, and the marriage date expected on the wife's card. `dateSyncEnabled`
// counts on the saved side alone: the wife's own false does not keep the husband's date out, while
// his false does.
test.each<[string, Partial<SpouseEntry>, Partial<SpouseEntry>, Partial<SpouseRow>, string]>([
  [
    "a changed date goes to the other card",
    { marriageDate: day },
    { marriageDate: day },
    { marriageDate: otherDay },
    otherDay,
  ],
  ["an unchanged one too, when anything changed", { marriageDate: day }, { marriageDate: otherDay }, {}, day],
  ["whatever the other card's flag says", { marriageDate: day }, { dateSyncEnabled: false }, {}, day],
  ["an emptied one empties the other", { marriageDate: day }, { marriageDate: day }, { marriageDate: "" }, ""],
  [
    "one that does not exist leaves it",
    { marriageDate: day },
    { marriageDate: day },
    { marriageDate: "昭和50年2月30日" },
    day,
  ],
  ["one that was always empty does not", {}, { marriageDate: day }, {}, day],
  ["nor an incomplete one of an old file", { marriageDate: "昭和50年" }, { marriageDate: day }, {}, day],
  [
    "not while the dates are not shared",
    { dateSyncEnabled: false },
    { marriageDate: day },
    { marriageDate: otherDay },
    day,
  ],
  [
    "nor after sharing was switched off",
    { marriageDate: day },
    { marriageDate: day },
    { marriageDate: otherDay, dateSyncEnabled: false },
    day,
  ],
])("%s", (_, ofHusband, ofWife, change, expected) => {
  // The wife's memo and enabled flag differ from the husband's, so a save that copied his whole
  // row over hers would show.
  const before: Family = {
    夫: { sex: "男", spouse: ["妻", ofHusband] },
    妻: { sex: "女", spouse: ["夫", { memo: "妻の戸籍", marriageDateEnabled: true, ...ofWife }] },
  };
  // The memo changes in every case, so that the relations count as changed even where `change` is
  // empty and a date is expected to cross untouched.
  const { person } = save(before, "夫", row("spouseEntries", "妻", { memo: "変更", ...change }));
  expect(person("妻").spouseEntries).toMatchObject([
    {
      marriageDate: expected,
      memo: "妻の戸籍",
      marriageDateEnabled: true,
      dateSyncEnabled: ofWife.dateSyncEnabled ?? true,
    },
  ]);
});

test("an emptied memo is empty, and the register texts that nobody touched stay", () => {
  const before: Family = { 夫: { sex: "男", spouse: ["妻", registers] }, 妻: { sex: "女" } };
  const { person } = save(before, "夫", row("spouseEntries", "妻", { memo: "" }));
  expect(person("夫").spouseEntries).toMatchObject([{ ...registers, memo: "" }]);
});

test("a spouse who is taken out or replaced goes from both cards; marriages without a person stay behind the others", () => {
  // Spread over an existing row, this takes the person out and leaves a marriage known by its memo
  // alone.
  const withoutPerson = { personId: "", name: "", memo: "外国人の夫" };
  const before: Family = {
    妻: { sex: "女", spouses: [["前夫", { status: "former" }], "夫"] },
    夫: { sex: "男" },
    前夫: { sex: "男", spouses: [["他人", { status: "former" }]] },
    後夫: { sex: "男" },
  };
  // The first row, of 前夫, loses its person, and the second passes from 夫 to 後夫. Both former
  // partners must therefore lose their row of 妻, although neither row was deleted from the draft.
  const replaced = save(before, "妻", (draft) => ({
    ...draft,
    spouseEntries: [
      { ...draft.spouseEntries[0]!, ...withoutPerson },
      { ...draft.spouseEntries[1]!, personId: "後夫", name: "後夫" },
    ],
  }));
  // The row without a person was first in the draft and comes out last.
  expect(replaced.person("妻").spouseEntries).toMatchObject([{ personId: "後夫" }, withoutPerson]);
  expect(replaced.person("夫").spouseEntries).toEqual([]);
  // 前夫 loses the marriage to 妻 alone; the one to 他人 is none of this save's business.
  expect(replaced.person("前夫").spouseEntries).toMatchObject([{ personId: "他人" }]);
  expect(replaced.person("後夫").spouseEntries).toMatchObject([{ personId: "妻" }]);

  const released = save(before, "妻", release("spouseEntries", "夫"));
  expect(released.person("妻").spouseEntries).toMatchObject([{ personId: "前夫" }]);
  expect(released.person("夫").spouseEntries).toEqual([]);
});

test("of an old file's two current marriages the saved one stays, and the other ends on both cards", () => {
  const before: Family = {
    夫: { sex: "男", spouse: "妻" },
    妻: { sex: "女", spouses: ["夫", "別の夫"] },
    別の夫: { sex: "男" },
  };
  // Saving 夫 as current makes 別の夫 the displaced one: the row on the wife's card becomes former,
  // and so does the wife's row on his card, though he is not related to the saved person.
  const { person } = save(before, "夫", row("spouseEntries", "妻", { memo: "x" }));
  expect(person("妻").spouseEntries.map(({ personId, status }) => [personId, status])).toEqual([
    ["夫", "current"],
    ["別の夫", "former"],
  ]);
  expect(person("別の夫").spouseEntries).toMatchObject([{ personId: "妻", status: "former" }]);
});

test("what old cards nearby record on one side only, or by name, stays and does not matter", () => {
  // Rows with a name and no `personId`, as JSON text in the card's data. The last check compares
  // this text itself, since parsed rows would not show that it had been rewritten.
  const nameOnly = JSON.stringify([{ name: "甲" }]);
  const before: Family = {
    夫: { sex: "男" },
    妻: { sex: "女", spouse: ["前夫", { status: "former", oneSided: true }] },
    前夫: { sex: "男", data: { spouseEntries: nameOnly, children: nameOnly } },
  };
  const { person } = save(before, "夫", row("spouseEntries", "妻"));
  expect(person("妻").spouseEntries).toMatchObject([{ personId: "前夫" }, { personId: "夫", status: "current" }]);
  expect(person("前夫").data).toMatchObject({ spouseEntries: nameOnly, children: nameOnly });
});

// The columns are the sex of the saved person, the sex of the partner, the status of the marriage,
// and the partner's sex after the save.
test.each([
  ["an unknown sex follows from the spouse's", "男", "不明", "current", "女"],
  ["not from a former one's", "男", "不明", "former", "不明"],
  ["not from an unknown one", "不明", "不明", "current", "不明"],
  ["a known one never changes", "不明", "女", "current", "女"],
] as const)("%s", (_, own, others, status, expected) => {
  const before: Family = { 本人: { sex: own }, 相手: { sex: others } };
  expect(save(before, "本人", row("spouseEntries", "相手", { status })).person("相手").sex).toBe(expected);
  // The inference runs from the saved person to the partner and not back: in the last case 本人
  // stays 不明 although the partner is known to be 女.
  expect(save(before, "本人", fields({ sex: own }), row("spouseEntries", "相手", { status })).person("本人").sex).toBe(
    own,
  );
});

test("who turns out to be a woman by her marriage is no 父 any more, and her child can have one", () => {
  // 妻 has no sex recorded, yet the child's card calls her 父. The marriage to a man makes her 女,
  // and that has to reach the child's card, two steps from the saved one.
  const before: Family = { 夫: { sex: "男" }, 妻: {}, 子: { parents: [["妻", { relation: "父" }]] } };
  const { document, person } = save(before, "夫", row("spouseEntries", "妻"));
  expect(person("子").parents).toMatchObject([{ personId: "妻", relation: "母" }]);
  // The second save starts from the result of the first. With 妻 now 母, the place of 父 is free for
  // 夫.
  expect(save(document, "夫", row("children", "子")).person("子").parents).toMatchObject([
    { personId: "妻", relation: "母" },
    { personId: "夫", relation: "父" },
  ]);
});
