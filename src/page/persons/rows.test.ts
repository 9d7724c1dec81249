/*
 * Checks how the row lists stored as JSON text on a card are read, merged and written back.
 * `rowsOf` turns whatever a file holds into complete rows, and the first half feeds it odd field
 * names, broken text and repeated persons. The second half passes such rows, changed or not,
 * through `withRows` and inspects the text that results. Writing must keep what reading does not
 * show, and must return the very same card when nothing that counts has changed.
 */
import { describe, expect, test } from "vitest";
import type { Card } from "../document/types";
import type { RowList } from "./model";
import { newRow, rowsOf, withRows } from "./rows";
import { isSpouseKosekiOnlyRow } from "./stored-rows";

/**
 * A string is stored as it is, so that a test can supply broken text; other values become JSON. A
 * list that is not given is absent from the dataset, and the card's own ID is L0001.
 */
const card = (lists: Partial<Record<RowList, unknown>>): Card => ({
  stateId: "cardstate-0001",
  className: "person open-editor",
  style: { left: "0px", top: "0px", width: "210px", height: "" },
  dataset: {
    ledgerId: "L0001",
    name: "太郎",
    ...Object.fromEntries(
      Object.entries(lists).map(([list, rows]) => [list, typeof rows === "string" ? rows : JSON.stringify(rows)]),
    ),
  },
});
/**
 * An absent list yields null here, since `JSON.parse` would throw on undefined.
 */
const stored = (changed: Card, list: RowList) => JSON.parse(changed.dataset[list] ?? "null");

describe("what a stored row says", () => {
  // A blank ID field is passed over for the next one, and a found ID is trimmed: " " and " L0002 "
  // give L0002. The status 前 counts only as the whole word, so 以前から stays current. For shared
  // dates an empty text means no, whereas null or a missing field means yes.
  test.each<[RowList, object, object]>([
    ["spouseEntries", { spouseId: " ", ledgerId: " L0002 ", partnerId: "L0003" }, { personId: "L0002" }],
    ["spouseEntries", { relatedPersonId: "L0002" }, { personId: "L0002" }],
    ["parents", { parentLedgerId: "L0002", personId: "L0003" }, { personId: "L0002" }],
    [
      "marriageEntries",
      { ledgerId: "L0003", partnerLedgerId: "L0002", partnerName: "花子" },
      { name: "花子", personId: "L0002" },
    ],
    ["spouseEntries", { id: "L0002", status: "前" }, { status: "former" }],
    ["spouseEntries", { id: "L0002", status: "Divorced" }, { status: "former" }],
    ["spouseEntries", { id: "L0002", status: "以前から" }, { status: "current" }],
    ["spouseEntries", { id: "L0002" }, { status: "current", dateSyncEnabled: true, divorceDateEnabled: false }],
    ["children", { id: "L0002", dateSyncEnabled: "" }, { dateSyncEnabled: false }],
    ["children", { id: "L0002", dateSyncEnabled: "0" }, { dateSyncEnabled: false }],
    [
      "children",
      { id: "L0002", dateSyncEnabled: null, autoLinkedFromSpouse: "1" },
      { dateSyncEnabled: true, autoLinkedFromSpouse: true },
    ],
  ])("%s %o", (list, row, expected) => {
    expect(rowsOf(card({ [list]: [row] }).dataset, list)).toMatchObject([expected]);
  });

  // Some of these do not parse, "{}" parses but is no array, and "[null, 3]" is an array without a
  // single record. Reading must give an empty list for them and not throw.
  test.each(["", "{}", "[1", "太郎", "[null, 3]"])("%s is no list", (text) => {
    expect(rowsOf(card({ children: text }).dataset, "children")).toEqual([]);
  });
});

test("spouses are listed once each; a marriage without a partner keeps its place", () => {
  // The two rows for L0002 become one at the first place: the later status wins, and so does its
  // blank marriage date because the field is present, but 初婚 stays because the later row has no
  // memo. The row with the card's own ID, the one with just a name and memo, and the blank one
  // drop out.
  const rows = [
    { name: "花子", spouseId: "L0002", status: "current", marriageDate: "昭和5年1月1日", memo: "初婚" },
    { name: "未選択", prevHonseki: "東京都" },
    { name: "太郎", spouseId: "L0001" },
    { name: "誰か", memo: "氏名だけ" },
    { name: "花子", ledgerId: "L0002", status: "former", marriageDate: "" },
    { name: "", memo: " " },
  ];
  expect(rowsOf(card({ spouseEntries: rows }).dataset, "spouseEntries")).toMatchObject([
    { personId: "L0002", status: "former", marriageDate: "", memo: "初婚" },
    { personId: "", name: "", prevHonseki: "東京都" },
  ]);
});

// Unlike spouses, children keep the first status and ignore later blanks. 子 is less specific than
// 長男 and gives way, while 長男 and 二男 rank equal, so the first stays. A stored `false` counts as an
// answer: only the flag that the first row lacks is taken from the later one.
test.each([
  [
    "the first specific relation and the first status",
    { relation: "子", status: "" },
    { relation: "長男", status: "嫡出子" },
    { relation: "長男", status: "嫡出子" },
  ],
  [
    "what comes first among equals",
    { relation: "長男", status: "嫡出子" },
    { relation: "二男", status: "養子（普通）" },
    { relation: "長男", status: "嫡出子" },
  ],
  [
    "the last date that is not blank",
    { adoptionDate: "昭和5年1月1日", memo: "a" },
    { adoptionDate: "昭和6年1月1日", memo: "" },
    { adoptionDate: "昭和6年1月1日", memo: "a" },
  ],
  [
    "the first flag that is there",
    { adoptionDateEnabled: false },
    { adoptionDateEnabled: true, dissolutionDateEnabled: true },
    { adoptionDateEnabled: false, dissolutionDateEnabled: true },
  ],
])("of two rows for one child counts %s", (_, first, later, expected) => {
  const rows = [
    { ledgerId: "L0002", ...first },
    { ledgerId: "L0002", ...later },
  ];
  expect(rowsOf(card({ children: rows }).dataset, "children")).toMatchObject([expected]);
});

describe("writing rows", () => {
  // The empty `dateSyncEnabled` reads as false, and 独自 stands for a field that the program does
  // not know.
  const child = { name: "一郎", ledgerId: "L0002", relation: "長男", dateSyncEnabled: "", 独自: 5 };
  const nameOnly = { name: "山田太郎", memo: "除籍" };

  test("keeps the card when nothing else is meant", () => {
    const before = card({ children: [child, nameOnly], parents: "壊れ" });
    const rows = rowsOf(before.dataset, "children");
    // A different name or `reciprocalLink` alone is no change worth storing, so the same object
    // must come back and not merely an equal one.
    expect(
      withRows(
        before,
        "children",
        rows.map((row) => ({ ...row, name: "別名", reciprocalLink: true })),
      ),
    ).toBe(before);
    // The unreadable text already reads as an empty list, so writing an empty list must leave it
    // untouched.
    expect(withRows(before, "parents", [])).toBe(before);
  });

  test("keeps unknown fields and rows that only have a name, and leaves one ID", () => {
    const before = card({ children: [{ ...child, partnerId: "L0009" }, nameOnly] });
    const [row] = rowsOf(before.dataset, "children");
    // `nameOnly` has no ID and is not among the rows read, so `withRows` itself has to carry it
    // over; it ends up behind the rows given here.
    const after = withRows(before, "children", [
      { ...row!, personId: "L0003" },
      newRow("children", { personId: "L0004", name: "二郎" }),
    ]);
    expect(stored(after, "children")).toMatchObject([
      { ledgerId: "L0003", relation: "長男", 独自: 5 },
      { ledgerId: "L0004" },
      nameOnly,
    ]);
    // `toMatchObject` would let a leftover `partnerId` pass, and the row would then hold two
    // different IDs.
    expect(stored(after, "children")[0]).not.toHaveProperty("partnerId");
  });

  test.each([
    ["sharing the dates again", { dateSyncEnabled: true }, { dateSyncEnabled: true }],
    ["a presumed link that the user confirmed", { autoLinkedFromSpouse: false }, { ledgerId: "L0002" }],
    ["the answer that the spouse is no parent", { noSpouseCoParent: "1" as const }, { noSpouseCoParent: "1" }],
  ])("stores %s", (_, change, expected) => {
    // Every case starts from unshared dates and a presumed link, so each change differs from what
    // is stored.
    const before = card({ children: [{ ...child, autoLinkedFromSpouse: "1" }] });
    const after = withRows(
      before,
      "children",
      rowsOf(before.dataset, "children").map((row) => ({ ...row, ...change })),
    );
    // For the confirmed link the expected object names only the ID, so this line is what shows
    // that something was written.
    expect(after).not.toBe(before);
    expect(stored(after, "children")).toMatchObject([expected]);
  });

  test("keeps the order of register records, and two records for one person", () => {
    const before = card({
      kosekiEntries: [{ kosekiMemo: "出生", headPersonId: "L0002" }, { kosekiMemo: "認知" }],
      adoptionEntries: [
        { partnerLedgerId: "L0002", memo: "a" },
        { partnerLedgerId: "L0002", memo: "b" },
      ],
    });
    // These records have no person to be matched by; `headPersonId`, which is not among the fields
    // read, must still travel with its own record.
    const after = withRows(before, "kosekiEntries", rowsOf(before.dataset, "kosekiEntries").toReversed());
    expect(stored(after, "kosekiEntries")).toMatchObject([
      { kosekiMemo: "認知" },
      { kosekiMemo: "出生", headPersonId: "L0002" },
    ]);
    // Adoption records are not merged by person, as spouses, children and parents are.
    expect(rowsOf(before.dataset, "adoptionEntries")).toHaveLength(2);
  });
});

// Register data must be there, and neither an ID nor a real name; 未選択 counts as no name.
test.each([
  [{ name: "未選択", prevHonseki: "東京都" }, true],
  [{ name: "未選択" }, false],
  [{ name: "花子", memo: "a" }, false],
  [{ id: "L0002", memo: "a" }, false],
])("%o is a marriage without a partner: %s", (row, expected) => {
  expect(isSpouseKosekiOnlyRow(row)).toBe(expected);
});
