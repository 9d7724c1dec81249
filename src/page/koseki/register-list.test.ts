/*
 * Checks how registers are collected from cards, and how memos and request rows follow a register
 * when a save changes its spelling. The first table hands self-made cards straight to
 * listRegisters. The two save tables build a family, run an input through save on the card of 甲,
 * and look at the document that comes back. The tests at the end deal with several stored
 * spellings of one memo key and with the display numbers.
 */
import { expect, test } from "vitest";
import { startDocument } from "../document/start";
import type { OpenRecord } from "../document/types";
import { type Input, release, row, save } from "../editor/testing/save";
import type { RowList } from "../persons/model";
import { type RegisterMemos, withRegisterMemo } from "../persons/register-memos";
import { familyDocument } from "../persons/testing/family";
import { formatKosekiDisplayId, listRegisters } from "./register-list";

type Lists = Partial<Record<RowList, readonly unknown[]>>;

/** A card with rows as an old file may have them. */
function card(ledgerId: string, name: string, lists: Lists = {}) {
  // Each list is stored as a JSON text in the dataset, the form in which the rows are read back
  // from a card.
  const stored = Object.entries(lists).map(([list, rows]) => [list, JSON.stringify(rows)]);
  const dataset: Record<string, string> = { ledgerId, name, ...Object.fromEntries(stored) };
  return { stateId: ledgerId, className: "", style: { left: "", top: "", width: "", height: "" as const }, dataset };
}

/**
 * The fields by which a relation row names a register. With more, a case adds the other person or
 * a further register.
 */
const prev = (headName: string, honseki: string, more: OpenRecord = {}) => ({
  prevHeadName: headName,
  prevHonseki: honseki,
  ...more,
});
/**
 * The fields of a row in kosekiEntries; request rows name their register by the same two.
 */
const entry = (headName: string, honseki: string) => ({ headName, honseki });
/** The list as the user reads it: head, its ID, 本籍, persons. */
const read = (cards: readonly ReturnType<typeof card>[], memos = {}) =>
  listRegisters(cards, memos).map(({ headName, headPersonId, honseki, relatedPersons }) => {
    // ID and name are joined without a blank, so "L2乙" is the person L2 called 乙, and somebody
    // without an ID is the bare name. An empty head ID leaves two blanks in a row in the expected
    // texts.
    const persons = relatedPersons.map(({ id, name }) => `${id}${name}`);
    return [headName, headPersonId, honseki, ...persons].join(" ");
  });

// In the case of the relation row, the spouse row of L1 names two registers, 丙 in 東京 and 甲 in 大阪,
// and both list L1 and L2. The head 甲 gets the ID L1 because one card bears that name. The entry
// for 丁 lists L1 alone, although the entry carries the ID L2.
test.each<[string, readonly ReturnType<typeof card>[], readonly string[]]>([
  ["no cards", [], []],
  ["no register", [card("L1", "甲", { spouseEntries: [{ name: "乙" }], kosekiEntries: [entry(" ", "")] })], []],
  [
    "other widths and blanks: one register, as first met",
    [
      card("L1", "甲", { kosekiEntries: [entry("山田　太郎", "千代田区１番")] }),
      card("L2", "乙", { kosekiEntries: [entry(" 山田太郎", "千代田区 1番")] }),
    ],
    ["山田　太郎  千代田区１番 L2乙 L1甲"],
  ],
  [
    "a head alone and a 本籍 alone are registers",
    [card("L1", "甲", { kosekiEntries: [entry("", "東京"), entry("丙", ""), entry("丙", "東京")] })],
    ["  東京 L1甲", "丙   L1甲", "丙  東京 L1甲"],
  ],
  [
    "a relation row counts for both persons, an entry for one",
    [
      card("L1", "甲", {
        spouseEntries: [prev("丙", "東京", { spouseId: "L2", name: "乙", next2HeadName: "甲", next2Honseki: "大阪" })],
        kosekiEntries: [{ ...entry("丁", "京都"), ledgerId: "L2", name: "乙" }],
      }),
      card("L2", "乙", { spouseEntries: [prev("丙", "東京", { spouseId: "L1", name: "甲" })] }),
    ],
    ["甲 L1 大阪 L2乙 L1甲", "丁  京都 L1甲", "丙  東京 L2乙 L1甲"],
  ],
  [
    "somebody without a card, without a name, without both",
    [
      card("L1", "甲", {
        children: [prev("丙", "", { ledgerId: "L8" }), prev("丙", "", { name: "子" }), prev("丙", "")],
        parents: [prev("丙", "", { ledgerId: "L2", name: "" }), prev("丙", "", { name: "未選択" })],
      }),
      card("L2", "乙"),
    ],
    ["丙   L8（相手方） L2乙 L1甲 子"],
  ],
  [
    "with an ID and without are two persons; the first name for an ID stays",
    [
      card("L1", "甲", {
        marriageEntries: [prev("丙", "", { partnerLedgerId: "L2", partnerName: "乙" })],
        adoptionEntries: [prev("丙", "", { partnerName: "乙" }), prev("丙", "", { partnerLedgerId: "L2", name: "別" })],
      }),
    ],
    ["丙   L2乙 乙 L1甲"],
  ],
  [
    "who has no name is no register head",
    [card("L1", "氏名未入力", { honsekiHistoryEntries: [prev("氏名未入力", "東京")] }), card("L2", "")],
    ["氏名未入力  東京 L1（氏名未入力）"],
  ],
  [
    "a head is whoever alone bears the name, with or without its blank",
    [
      card("L1", "山田　太郎", { kosekiEntries: [entry("山田太郎", "東京"), entry("佐藤一", "大阪")] }),
      ...[card("L2", "佐藤一"), card("L3", "佐藤 一")],
    ],
    ["佐藤一  大阪 L1山田　太郎", "山田太郎 L1 東京 L1山田　太郎"],
  ],
  [
    "damaged data",
    [{ ...card("L1", "甲", { children: [1, null, "x"] }) }, card("L2", "乙", { parents: {} as never })],
    [],
  ],
])("%s", (_, cards, expected) => {
  // Whole lists are compared, so the order of registers and of the persons in them is tested too.
  expect(read(cards)).toEqual(expected);
});

/**
 * Input for a save that gives the spouse row for 乙 another head or 本籍.
 */
const typed = (prevHeadName: string, prevHonseki: string) => row("spouseEntries", "乙", { prevHeadName, prevHonseki });
/**
 * The key is head and 本籍 joined by two underscores. It fits the spouse row that 甲 starts with, 渡辺一
 * in 丸の内1番.
 */
const MEMO = { 渡辺一__丸の内1番: "済" };

/** What the project has beside the register: memos, and what else stands on the cards. */
interface Beside {
  /**
   * Added to MEMO, not put in its place.
   */
  readonly memos?: RegisterMemos;
  /**
   * A row of kosekiEntries on the card of that name, which mentions a register besides the one in
   * the spouse row.
   */
  readonly 甲?: object;
  readonly 丙?: object;
}

// Blanks and widths do not make another register, so there the memo keeps its old key. 渡邊 for 渡辺
// or ノ for の does make another key, and the memo moves to it. If the new register has a memo
// already, the texts are joined under the key that exists: "依頼中、済". As long as another card still
// mentions the old register, the memo stays there.
test.each<[string, Input, Beside, readonly string[], RegisterMemos]>([
  ["a blank in the name", typed("渡辺　一", "丸の内1番"), {}, ["渡辺　一 丸の内1番：済"], MEMO],
  ["full-width digits", typed("渡辺一", "丸の内１番"), {}, ["渡辺一 丸の内１番：済"], MEMO],
  ["another place", typed("渡辺一", "丸ノ内1番"), {}, ["渡辺一 丸ノ内1番：済"], { 渡辺一__丸ノ内1番: "済" }],
  ["another head", typed("渡邊一", "丸の内1番"), {}, ["渡邊一 丸の内1番：済"], { 渡邊一__丸の内1番: "済" }],
  [
    "one that has a memo itself",
    typed("渡邊一", "丸の内1番"),
    { memos: { "渡邊 一__丸の内1番": "依頼中" } },
    ["渡邊一 丸の内1番：依頼中、済"],
    { "渡邊 一__丸の内1番": "依頼中、済" },
  ],
  [
    "while another card keeps the old spelling",
    typed("渡邊一", "丸の内1番"),
    { 丙: entry("渡辺　一", "丸の内1番") },
    ["渡辺　一 丸の内1番：済", "渡邊一 丸の内1番："],
    MEMO,
  ],
  ["his brother's register", typed("渡辺二", "丸の内1番"), {}, ["渡辺二 丸の内1番："], MEMO],
  ["no register any more", release("spouseEntries", "乙"), {}, [], MEMO],
  [
    "the next register of the card came up into its place",
    (draft, document) => ({ ...typed("渡辺一", "2番")(draft, document), kosekiEntries: [] }),
    { 甲: entry("渡辺 一", "２番") },
    ["渡辺一 2番："],
    MEMO,
  ],
  [
    "the row went to another person",
    (draft) => ({
      ...draft,
      spouseEntries: draft.spouseEntries.map((spouse) => ({ ...spouse, ...prev("佐藤二", "2番"), personId: "丙" })),
    }),
    {},
    ["佐藤二 2番："],
    MEMO,
  ],
])("a memo follows its register when a save spells it otherwise: %s", (_, input, beside, shown, kept) => {
  // An empty object becomes a row without head and 本籍, which adds no register to the list.
  const { memos, 甲 = {}, 丙 = {} } = beside;
  const family = familyDocument({
    甲: { sex: "男", spouse: ["乙", prev("渡辺一", "丸の内1番")], data: { kosekiEntries: JSON.stringify([甲]) } },
    丙: { data: { kosekiEntries: JSON.stringify([丙]) } },
    渡辺一: {},
    渡辺二: {},
  });
  // The case's own memos are spread last and would win over MEMO on an equal key.
  const { document } = save({ ...family, kosekiInfoMemos: { ...MEMO, ...memos } }, "甲", input);
  const registers = listRegisters(document.cards, document.kosekiInfoMemos);
  expect(registers.map(({ headName, honseki, memo }) => `${headName} ${honseki}：${memo}`)).toEqual(shown);
  // The keys are compared as well, since the list alone would not show under which spelling a memo
  // is stored.
  expect(document.kosekiInfoMemos).toEqual(kept);
});

// The request row follows when either the head or the 本籍 is corrected, not when both change at
// once. 渡辺二 has a card of his own in this family, and a change to his name does not take the
// request along.
test.each<[string, Input, string]>([
  ["its 本籍", typed("渡辺一", "丸ノ内1番"), "渡辺一 丸ノ内1番"],
  ["its head", typed("渡邊一", "丸の内1番"), "渡邊一 丸の内1番"],
  ["both, so that it may be another", typed("渡邊一", "丸ノ内1番"), "渡辺　一 丸の内１番"],
  ["to his brother's", typed("渡辺二", "丸の内1番"), "渡辺　一 丸の内１番"],
  ["by taking its 本籍 away", typed("渡辺一", ""), "渡辺　一 丸の内１番"],
])("what is still to be requested follows its register when a save corrects %s", (_, input, expected) => {
  const family = familyDocument({ 甲: { spouse: ["乙", prev("渡辺一", "丸の内1番")] }, 渡辺一: {}, 渡辺二: {} });
  const old = entry("渡辺　一", "丸の内１番");
  // Rows that the save must leave as they are: one already requested, one obtained, one for
  // another place and one without a 本籍.
  const others = [
    { ...old, requesting: true },
    { ...old, obtained: true },
    entry("渡辺一", "2番"),
    entry("渡辺一", ""),
  ];
  // The row that may change stands first, so that the rest can be compared as a whole.
  const { document } = save({ ...family, kosekiRequestRows: [old, ...others] }, "甲", input);
  const [row, ...rest] = document.kosekiRequestRows;
  expect(`${row?.headName} ${row?.honseki}`).toBe(expected);
  expect(rest).toEqual(others);
});

test("an older file may have memos for several spellings of a register: all of them are read, and replaced as one", () => {
  const cards = [card("L1", "甲", { kosekiEntries: [entry("山田太郎", "１番")] })];
  // Three of the keys fold to the same register. The blank memo adds nothing to the joined text,
  // and its key is passed over for the next one, "山田 太郎__1番".
  const memos = { 山田太郎__１番: " ", "山田 太郎__1番": "済", 山田太郎__1番: "急ぎ", 別__: "x" };
  const [register] = listRegisters(cards, memos);
  expect(register).toMatchObject({ displayId: "００１", honseki: "１番", memo: "済、急ぎ", memoKey: "山田 太郎__1番" });
  // Writing under one spelling removes the others; otherwise their texts would be joined in again
  // at the next reading. The key 別__ belongs to another register and stays.
  const { kosekiInfoMemos } = withRegisterMemo({ ...startDocument, kosekiInfoMemos: memos }, register!.memoKey, "");
  expect(kosekiInfoMemos).toEqual({ "山田 太郎__1番": "", 別__: "x" });
  // Without a stored memo the key comes from the register as the card spells it.
  expect(listRegisters(cards, {})).toMatchObject([{ memo: "", memoKey: "山田太郎__１番" }]);
});

// 1234 shows that padding never shortens a number.
test("numbers have three full-width digits, and more from 1,000 on", () => {
  expect([1, 12, 1234].map(formatKosekiDisplayId)).toEqual(["００１", "０１２", "１２３４"]);
});
