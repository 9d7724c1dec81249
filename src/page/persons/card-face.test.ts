/*
 * Pins which lines a card shows, in what order and in which form, and how stored texts are read on
 * the way there. Most cases go through cardFaceLines and are flattened by `text`, so an expected
 * array reads like the card from top to bottom. The later tests call the smaller functions
 * directly, for limits and unreadable input that a whole card would hide.
 */
import { expect, test } from "vitest";
import {
  type CardFaceLine,
  cardFaceLines,
  linesBesideMemo,
  maskMemoAsterisks,
  normalizeMemoMoveUp,
  renderStoredDateLineRecords,
  splitStoredAddressValue,
} from "./card-face";

/**
 * The check on the form matches both "stacked" and "split-stacked". A name-only line has an empty
 * label, which is filtered out so that no blank stands before the value.
 */
const text = ({ label, values, form }: CardFaceLine) =>
  [label, ...values].filter((part) => part !== "").join(form.includes("stacked") ? " ↓ " : " ");
const face = (data: Record<string, string>, inline = false) => cardFaceLines(data, inline).map(text);

/**
 * A break at "3" cuts 東京都港区 into 東京都 and 港区. There is no lastAddressBreakAt, so the last address
 * falls back to addressBreakAt; the register address has no such fallback and stays whole.
 */
const facts = {
  name: "山田 太郎",
  birth: "明治30年1月2日",
  death: "昭和20年3月4日",
  retirement: "昭和10年5月6日",
  extraDateLines: JSON.stringify([{ label: "婚姻", value: "大正8年1月1日" }]),
  honseki: "東京都千代田区一番町",
  honsekiBreakAt: "3",
  address: "東京都港区",
  lastAddress: "東京都新宿区",
  addressBreakAt: "3",
  regAddress: "東京都品川区",
};

test("the decedent's face has the last address, the one in the land register and the last 本籍, each below its label", () => {
  expect(face({ ...facts, relation: "被相続人", displayRelation: "夫" })).toEqual([
    "最後の住所 ↓ 東京都 ↓ 新宿区",
    "登記簿上の住所 ↓ 東京都品川区",
    "最後の本籍 ↓ 東京都 ↓ 千代田区一番町",
    "出生 明治30年1月2日",
    "隠居 昭和10年5月6日",
    "婚姻 大正8年1月1日",
    "死亡 昭和20年3月4日",
    "（被相続人）",
    "山田 太郎",
  ]);
  // The bracketed relation is the one label that gets a line without a value, and the missing name
  // adds none.
  expect(face({ relation: "被相続人" })).toEqual(["（被相続人）"]);
});

test("everybody else's face has the address and the relation in brackets, on request with the name behind it", () => {
  const person = { ...facts, relation: "子", displayRelation: " 長男 " };
  const upper = [
    "住所 東京都 港区",
    "本籍 東京都 千代田区一番町",
    "出生 明治30年1月2日",
    "隠居 昭和10年5月6日",
    "婚姻 大正8年1月1日",
    "死亡 昭和20年3月4日",
  ];
  expect(face(person)).toEqual([...upper, "（長男）", "山田 太郎"]);
  expect(face(person, true)).toEqual([...upper, "（長男） 山田 太郎"]);
  // A name alone counts as content, so the brackets appear even though there is no relation to put
  // in them.
  expect(face({ name: "花子" })).toEqual(["（）", "花子"]);
  expect(cardFaceLines(person, true).at(-1)).toMatchObject({ form: "name-only", part: "name" });
  // Without a name the inline setting has nothing to join, and the relation line must not be
  // marked as the name.
  expect(cardFaceLines({ relation: "子" }, true)).toMatchObject([{ values: ["（子）"], part: undefined }]);
});

// In the last case "45" is first limited to 30 and then to the two lines there are, so the memo
// lands on top. Its ＊* is three half widths: one full-width blank and one narrow one. A blank memo
// is trimmed to nothing, so memoSoleShow has no line to put alone and the usual face follows.
test.each([
  ["nothing known", {}, []],
  ["only hidden texts", { honseki: "東京都", hideHonseki: "1", lastAddress: "大阪府", hideLastAddress: "1" }, []],
  ["a hidden event", { name: "花子", retirement: "昭和10年5月6日", hideRetirement: "1" }, ["（）", "花子"]],
  ["a memo that is not shown", { memo: "覚え" }, []],
  ["a blank memo alone", { name: "花子", memo: " ", memoSoleShow: "1" }, ["（）", "花子"]],
  ["the memo alone", { name: "花子", memo: " 覚え ", memoShow: "1", memoSoleShow: "1" }, ["覚え"]],
  ["the memo last", { name: "花子", memo: "覚え", memoShow: "1" }, ["（）", "花子", "覚え"]],
  ["the memo moved up", { name: "花子", memo: "覚え", memoShow: "1", memoMoveUp: "1" }, ["（）", "覚え", "花子"]],
  [
    "moved too far",
    { name: "花子", memo: "＊*覚え", memoShow: "1", memoMoveUp: "45" },
    ["\u3000\u00a0覚え", "（）", "花子"],
  ],
])("a card with %s", (_, data, lines) => {
  expect(face(data)).toEqual(lines);
});

test("the memo can go as high as the card has other lines", () => {
  expect(linesBesideMemo({ memo: "覚え", memoShow: "1", name: "花子", birth: "昭和1年12月30日" }, false)).toHaveLength(
    3,
  );
  // Unlike cardFaceLines, this function does not ask whether the card has content, so an empty
  // card still yields its bracket line.
  expect(linesBesideMemo({}, false)).toHaveLength(1);
});

test("dates stand in their order, those of one day as they were entered, unreadable ones last", () => {
  // The sortKey wins over the date text: -3e12 milliseconds lies before 1930, so 縁組 comes first
  // despite its 昭和50年. The two rows of one day are ordered by sequence, 2 before 9. Rows without a
  // label or with a blank value give no line.
  const rows = [
    { label: "離縁", value: "いつか" },
    { label: "離婚", value: "昭和5年1月1日", sequence: 9 },
    { label: "婚姻", value: "昭和5年1月1日", sequence: 2 },
    { label: "縁組", value: "昭和50年1月1日", sortKey: -3e12 },
    { label: "", value: "昭和1年12月30日" },
    { label: "婚姻", value: " " },
    null,
  ];
  expect(renderStoredDateLineRecords(JSON.stringify(rows)).map(({ label }) => label)).toEqual([
    "縁組",
    "婚姻",
    "離婚",
    "離縁",
  ]);
  expect(renderStoredDateLineRecords("[{")).toEqual([]);
});

test.each([
  ["***", "\u3000\u00a0"],
  ["******長女", "\u3000\u3000\u3000長女"],
  ["a*b＊c", "a\u00a0b\u3000c"],
])("the asterisks of %j become blanks as wide", (memo, shown) => {
  expect(maskMemoAsterisks(memo)).toBe(shown);
});

// The place is counted after trimming, and the text then has 7 characters. A break must lie
// strictly inside it, so 0 and 7 both leave one line.
test.each([
  ["3", "東京都", "千代田区"],
  ["0", "東京都千代田区", ""],
  ["-1", "東京都千代田区", ""],
  ["7", "東京都千代田区", ""],
  ["三", "東京都千代田区", ""],
  [undefined, "東京都千代田区", ""],
])("an address that breaks at %j", (breakAt, first, second) => {
  expect(splitStoredAddressValue(" 東京都千代田区 ", breakAt)).toEqual({ first, second });
});

test.each([
  [undefined, 0],
  ["abc", 0],
  ["-3", 0],
  ["7.9", 7],
  ["45", 30],
])("a memo position of %j counts as %d", (stored, lines) => {
  expect(normalizeMemoMoveUp(stored)).toBe(lines);
});
