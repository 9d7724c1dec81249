/*
 * Checks how request rows are read from a file, filled from cards, numbered and counted. Most rows
 * pass through readRequestRows, which fills in missing fields and gives out IDs. Its counter goes
 * on from one call to the next, so the test of the IDs uses numbers far above those that the other
 * tests reach.
 */
import { expect, test } from "vitest";
import { findCard } from "../document/cards";
import type { OpenRecord, ProjectDocument } from "../document/types";
import { familyDocument } from "../persons/testing/family";
import {
  personsOfRequests,
  readRequestRows,
  requestRowsOf,
  requestStatus,
  runningNumbers,
  withNewRequest,
  withPersonValues,
} from "./request-rows";

/** One line of a file as the program reads it. */
const read = (row: OpenRecord) => readRequestRows([row])[0]!;
/** The line that the program adds for a person. */
const added = (document: ProjectDocument, personId: string) =>
  requestRowsOf(withNewRequest(document, personId)).at(-1)!;

// Only the fields named in the expected object are compared; a case says nothing about the rest.
test.each<[string, OpenRecord, OpenRecord]>([
  ["nothing", {}, { ledgerId: "", name: "", memo: "", topHidden: false, requesting: false, obtained: false }],
  ["obtained wins", { requesting: true, obtained: 1 }, { requesting: false, obtained: true }],
  ["flags as texts", { requesting: "1", obtained: "" }, { requesting: true, obtained: false }],
  ["only true hides", { topHidden: "true" }, { topHidden: false }],
  ["the older relation", { displayRelation: "長男", relation: "子" }, { relationLabel: "長男", relation: "子" }],
  ["the oldest relation", { relation: "子" }, { relationLabel: "子" }],
  ["an empty relation", { relationLabel: "", relation: "子" }, { relationLabel: "" }],
  ["other types", { ledgerId: " L0001 ", memo: 5, dest: null }, { ledgerId: "L0001", memo: "5", dest: "" }],
  ["unknown fields", { colour: ["red"] }, { colour: ["red"] }],
])("a line is put in order: %s", (_, row, expected) => {
  expect(read(row)).toMatchObject(expected);
});

test("every line has an ID of its own, and no number is given twice, also in the next project", () => {
  const document = familyDocument({ L0001: {} });
  const rows = readRequestRows([
    {},
    { id: "kreq-900", memo: "a" },
    { id: "kreq-900", memo: "b" },
    { id: "kreq-x9999" },
  ]);
  // The highest number in the file is 900, so the line without an ID gets 901 and the second
  // kreq-900 gets 902. The first bearer keeps its ID, and kreq-x9999 does not count as a number.
  expect(rows.map((row) => row.id)).toEqual(["kreq-901", "kreq-900", "kreq-902", "kreq-x9999"]);
  // The low number does not set the counter back, and the largest safe integer does not push it
  // up, as no number could follow it exactly.
  readRequestRows([{ id: "kreq-3" }, { id: "kreq-9007199254740991" }]);
  expect([added(document, "L0001").id, added(document, "L0001").id]).toEqual(["kreq-903", "kreq-904"]);
});

test("a person's values come from the card, empty ones included; without a card they stay", () => {
  // The relation is trimmed, and a displayRelation of nothing but a wide blank gives way to it.
  const document = familyDocument({
    L0001: { name: "山田太郎", birth: "昭和元年12月25日", data: { relation: " 夫", displayRelation: "\u3000" } },
  });
  const rows = readRequestRows([
    { ledgerId: "L0001", name: "太郎", death: "平成元年1月8日" },
    { ledgerId: "L0009", name: "古い人", birth: "" },
    { ledgerId: "L0009", name: "別名", birth: "大正元年7月30日" },
  ]);
  const cardOf = (id: string) => findCard(document, id);
  const shown = withPersonValues(rows, cardOf);
  expect(shown[0]).toMatchObject({ name: "山田太郎", birth: "昭和元年12月25日", death: "", relationLabel: "夫" });
  // The same object comes back, since L0009 has no card to take values from.
  expect(shown[1]).toBe(rows[1]);
  // If nothing changes, even the array is the same, so a caller can tell by identity.
  expect(withPersonValues(shown, cardOf)).toBe(shown);

  const withRows = { ...document, kosekiRequestRows: rows };
  expect(added(withRows, "L0001")).toMatchObject({ ledgerId: "L0001", name: "山田太郎", relationLabel: "夫" });
  // Without a card each value comes from the first line of that person that has one: the name from
  // the first, the birth from the second.
  expect(added(withRows, "L0009")).toMatchObject({ name: "古い人", birth: "大正元年7月30日", honseki: "" });
});

test("persons are offered once each in the order of their numbers, lines are numbered for each", () => {
  // The first line of L0010 has no name, so its name is taken from the later one, "3". An ID
  // without a number, 特, comes before 2 and 10.
  const ids = ["L0010", "L0002", "", "L0010", "特", ""];
  const rows = readRequestRows(ids.map((ledgerId, index) => ({ ledgerId, name: index === 0 ? "" : `${index}` })));
  expect(personsOfRequests(rows)).toEqual([
    { ledgerId: "特", name: "4" },
    { ledgerId: "L0002", name: "1" },
    { ledgerId: "L0010", name: "3" },
  ]);
  // Lines without a person are counted as a group of their own.
  expect(runningNumbers(rows)).toEqual([1, 1, 1, 2, 1, 2]);
});

test("the state of the requests counts every line once", () => {
  // The line with both flags counts as obtained alone, so the three states add up to the total.
  const rows = readRequestRows([{ requesting: true, obtained: true }, { requesting: true }, {}, {}]);
  const document = { ...familyDocument({}), kosekiRequestRows: rows };
  expect(requestStatus(document)).toEqual({ total: 4, obtained: 1, requesting: 1, pending: 2 });
});
