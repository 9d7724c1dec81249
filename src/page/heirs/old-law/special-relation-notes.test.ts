/*
 * Checks the remarks that appear in people's rows about a 継子, and the mode he has as 家附の継子 on a
 * given day. Nearly all cases start from one step family, varied by the death of the 継子, his
 * disinheritance and the fields of the relation. The first two tests go through `ledgerNotesFor`,
 * the third reads the modes from `iezukiStatusesForParent`, and the last passes such a status on
 * to `iezukiNotes`. The ledger notes are compared in full, the iezuki notes by fragments, one for
 * each note.
 */
import { expect, test } from "vitest";
import type { OpenRecord } from "../../document/types";
import { family } from "../../persons/testing/family";
import { iezukiStatusesForParent } from "../descent/house-born-stepchild";
import { specialRelationData } from "../testing/special-relation";
import { iezukiNotes, ledgerNotesFor } from "./special-relation-notes";

/**
 * 父 dies on `day`, which is 1940-01-01 and therefore the 19400101 handed to the functions below.
 * The neighbours put a death just before or just after it, because death on the day itself is a
 * case of its own.
 */
const [dayBefore, day, dayAfter] = ["昭和14年12月31日", "昭和15年1月1日", "昭和15年1月2日"];
const end = { enabled: true, date: "昭和25年1月1日", cause: "divorce", confirmed: true };

/** 父 with his 継子 連子, and descendants on whom the user has decided in different ways. */
function stepFamily(childsDeath: string, fields: OpenRecord = {}) {
  // 適用 and 曾孫 died the day before 父, so the search for representatives has to go on below them. 未定
  // and 未定の曾孫 have no entry in `grandchildren`, which counts as a decision still to be made.
  return family({
    父: { death: day },
    連子: {
      death: childsDeath,
      children: ["適用", "未定", "除外"],
      data: specialRelationData({
        specialParentId: "父",
        grandchildren: [
          { childId: "適用", state: "apply" },
          { childId: "除外", state: "exclude" },
          { childId: "曾孫", parentId: "適用", state: "apply" },
        ],
        ...fields,
      }),
    },
    適用: { death: dayBefore, children: ["曾孫", "未定の曾孫"] },
    曾孫: { death: dayBefore },
  });
}

// The count （1人） is 未定 alone: 適用 and 除外 are decided, and 未定の曾孫 is not a child of 連子. With a death
// on the same day the notes on representation are absent, just as when he lives.
test.each<[string, string, boolean, Record<string, string[]>]>([
  ["lives", "", false, { 連子: ["継親子（父）"], 父: ["継親子（連子）"], 適用: [], 未定: [] }],
  ["died the same day", day, false, { 連子: ["継親子（父）"], 未定: [] }],
  [
    "died before",
    dayBefore,
    false,
    {
      連子: ["継親子（父）", "孫への代襲適用が要確認（1人）"],
      適用: ["父の孫として適用"],
      未定: ["父の孫として要確認（利用者の判断待ち）・代襲に算入していない"],
      除外: [],
      曾孫: ["父の曾孫として適用・相続開始前に死亡（玄孫の有無を要確認）"],
      未定の曾孫: ["父の曾孫として要確認（利用者の判断待ち）・代襲に算入していない"],
    },
  ],
  [
    "is disinherited",
    "",
    true,
    {
      連子: ["継親子（父）", "廃除のため本人は相続人にならないが、父からの代襲を判定", "孫への代襲適用が要確認（1人）"],
    },
  ],
])("when the 継子 %s, the rows say why somebody counts", (_, death, isDisinherited, expected) => {
  const relations = stepFamily(death);
  const notesOf = (id: string) => ledgerNotesFor(relations, id, "父", 19400101, () => isDisinherited);
  for (const [id, notes] of Object.entries(expected)) {
    expect(notesOf(id)).toEqual(notes.map((note) => `嫡母庶子・継親子関係：${note}`));
  }
});

test("a relation that needs review says so, one that an ordinary row replaces says nothing", () => {
  const data = specialRelationData({ specialParentId: "父", confirmed: false });
  const notes = (members: Parameters<typeof family>[0]) =>
    ledgerNotesFor(family(members), "連子", "父", 19400101, () => false);
  // `confirmed: false` adds ・要確認. In the second family 連子 is also an ordinary child of 父, and that
  // row replaces the relation.
  expect(notes({ 父: {}, 連子: { data } })).toEqual(["嫡母庶子・継親子関係：継親子（父）・要確認"]);
  expect(notes({ 父: { children: ["連子"] }, 連子: { data } })).toEqual([]);
});

// Keys are days, values the modes found on them; an empty string means that there is no status at
// all. `end` falls on 1950-01-01, so 19491231 still gives heir and 19500101 gives terminated.
test.each<[OpenRecord, Record<number, string>]>([
  [{ iezuki: { state: "apply" } }, { 19470502: "", 19470503: "claim", 19471231: "claim", 19480101: "heir" }],
  [{ iezuki: { state: "apply", termination: end } }, { 19491231: "heir", 19500101: "terminated" }],
  [{ iezuki: { state: "apply", termination: { ...end, cause: "" } } }, { 19470502: "", 19480101: "pending" }],
  [{ iezuki: { state: "apply" }, confirmed: false }, { 19480101: "pending" }],
  [{ iezuki: { state: "exclude" } }, { 19480101: "" }],
  [{}, { 19480101: "pending" }],
  [{ type: "legitimate_mother", iezuki: { state: "apply" } }, { 19480101: "" }],
])("a 継子 with %j is a 家附の継子 as follows: %j", (fields, expected) => {
  const relations = stepFamily("", fields);
  const modes = Object.keys(expected).map((date) => [
    date,
    iezukiStatusesForParent(relations, "父", Number(date))
      .map((status) => status.mode)
      .join(),
  ]);
  expect(Object.fromEntries(modes)).toEqual(expected);
});

const houseBorn = { iezuki: { state: "apply", termination: end } };

// In the second case he is both dead and disinherited, and the note must name the death. The last
// two cases differ by one day: an end on 1947-05-02 adds a second note, an end on 1947-05-03 does
// not.
test.each<[string, OpenRecord, number, string, boolean, string[]]>([
  ["lives", houseBorn, 19480101, "", false, ["嫡出子と同一の相続分"]],
  ["died that day", houseBorn, 19480101, "昭和23年1月1日", true, ["死亡しています。継親子関係の発生後", "（1人）"]],
  ["is disinherited", houseBorn, 19480101, "", true, ["廃除されています。継親子関係の発生後", "（1人）"]],
  [
    "has nobody to represent him",
    { ...houseBorn, grandchildren: ["適用", "未定", "除外"].map((childId) => ({ childId, state: "exclude" })) },
    19480101,
    dayAfter,
    false,
    ["代襲する直系卑属の指定がない"],
  ],
  ["only has a claim", houseBorn, 19470503, "", false, ["財産分配請求権"]],
  ["lost it", houseBorn, 19500101, "", false, ["父が昭和25年1月1日に離婚により氏を改めている"]],
  ["is undecided", {}, 19480101, "", false, ["入力が要確認"]],
  [
    "was no 継子 any more in 1947",
    { ...houseBorn, termination: { ...end, date: "昭和22年5月2日" } },
    19480101,
    "",
    false,
    ["嫡出子と同一", "応急措置法施行前に終了"],
  ],
  [
    "was one until the day after",
    { ...houseBorn, termination: { ...end, date: "昭和22年5月3日" } },
    19480101,
    "",
    false,
    ["嫡出子と同一"],
  ],
])("a 家附の継子 who %s reads it in his row", (_, fields, date, death, isDisinherited, expected) => {
  const relations = stepFamily(death, fields);
  const [status] = iezukiStatusesForParent(relations, "父", date);
  const notes = iezukiNotes(relations, status!, date, () => isDisinherited);
  // Comparing whole arrays also fixes the number and the order of the notes.
  expect(notes).toEqual(expected.map((text) => expect.stringContaining(text)));
});
