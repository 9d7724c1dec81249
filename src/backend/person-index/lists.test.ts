/*
 * Checks the read side of the index: search, listCases, listGroups and listProgress. Each test
 * builds a small index with indexOf and people, sometimes replaces its records or cases with
 * altered copies, and compares the lists as joined texts, so that order is tested along with
 * content. Cases given without an ID or name get the defaults of indexOf, which the expected
 * values rely on.
 */
import { expect, test } from "vitest";
import type { Request } from "#shared/bridge";
import { PERSON_INDEX_PROGRESS_DEFAULTS } from "#shared/person-index";
import { createEmptyPersonIndex, type PersonIndexData } from "./document";
import { listCases, listGroups, listProgress, search } from "./lists";
import { indexOf, people } from "./testing/index-of";

const [hanako] = people("L0002 山田花子");

// Each word has to be found, but not all in one field: 東京都 is in the address and 山田家 in the case
// name. 東京都 佐藤家 finds nobody, as no one person has both. 千代田区abc fails because a word may not run
// from the end of one field into the next. Twelve times 山田 and then 無い still finds two persons
// although nobody has 無い: the thirteenth word is dropped, and repeated words count towards the
// twelve.
test.each([
  ["ﾔﾏﾀﾞ", "", "花子"],
  ["ＡＢＣ", "", "花子"],
  ["東京都　山田家", "", "花子"],
  ["東京都 佐藤家", "", ""],
  ["長女", "", "花子"],
  ["長女", "displayRelation", "花子"],
  ["千代田区abc", "", ""],
  ["山田", "name", "花子 太郎"],
  ["山田", "kana", ""],
  ["001", "caseId", "花子 太郎 次郎"],
  ["a b c d e f g h i j k l 次郎", "", ""],
  ["山田 山田 山田 山田 山田 山田 山田 山田 山田 山田 山田 山田 無い", "", "花子 太郎"],
  ["constructor", "constructor", ""],
  ["", "", "花子 太郎 次郎"],
])("the search for %j in %j finds %j", (query, field, names) => {
  // Case 12001 goes in first, yet 次郎 is expected last: 2001 is the smaller number.
  const index = indexOf(
    { caseId: "12001", caseName: "佐藤家", people: people("L0001 佐藤次郎") },
    {
      people: [
        ...people("L0010 山田太郎"),
        {
          ...hanako!,
          kana: "ヤマダ　ハナコ",
          displayRelation: "長女",
          address: "東京都千代田区",
          honseki: "abc一丁目",
        },
      ],
    },
  );
  const { results } = search(index, { query, field });
  // Cuts off the family name, which has two characters for everyone here.
  expect(results.map(({ name }) => String(name).slice(2)).join(" ")).toBe(names);
});

// Spaces inside a name and the kind of kana do not matter for names and readings, but ちよだ must not
// find the address チヨダ. Likewise 12 finds the name 佐藤12 and not the address 1-2, whose hyphen
// counts. A lone ・ has to find nobody; reduced to an empty text it would be contained in
// everything.
test.each([
  ["高橋義雄", "", "高橋　義雄"],
  ["たかはし", "", "高橋　義雄"],
  ["タカハシヨシオ", "kana", "高橋　義雄"],
  ["高橋義雄 千代田", "", "高橋　義雄"],
  ["たかはし", "name", ""],
  ["ちよだ", "", ""],
  ["1-2", "", "高橋　義雄"],
  ["12", "", "佐藤12"],
  ["・", "", ""],
])("names and readings are found in another spelling, and nothing else: %j in %j finds %j", (query, field, names) => {
  const [yoshio, sato] = people("L0001 高橋　義雄", "L0003 佐藤12");
  const index = indexOf({
    people: [
      { ...yoshio!, kana: "タカハシ　ヨシオ", address: "チヨダ千代田1-2" },
      { ...sato!, address: "千代田一丁目12番" },
    ],
  });
  const { results } = search(index, { query, field });
  expect(results.map(({ name }) => name).join(" ")).toBe(names);
});

// The variants have to match in both directions, as query and as stored text. The rows include 葛
// with a variation selector after it and 𠮷, which takes two UTF-16 units, so comparing single
// units would not do.
test.each([
  ["高橋", "髙橋"],
  ["渡辺　﨑", "渡邉崎"],
  ["葛󠄀城", "葛城"],
  ["葛城", "葛󠄁城"],
  ["吉濱", "𠮷濵"],
  ["髙", "高"],
])("%s is found where %s is stored, as a person and as a case", (query, stored) => {
  const [person] = people(`L1 ${stored}`);
  // The second case keeps the default names and must never match; that is why each total below is
  // exactly 1.
  const index = indexOf({ caseName: `${stored}家`, people: [{ ...person!, address: stored }] }, { caseId: "2002" });
  // The field stands in the compared array so that a failure shows which one it was.
  for (const field of ["", "name", "address"])
    expect([field, search(index, { query, field }).total]).toEqual([field, 1]);
  expect(listCases(index, { query }).total).toBe(1);
});

// Case 3 is dated 2020 and comes last, though its number is smaller than 10. The others share one
// time, so numbers decide: case 2 before 10, then L9 before L10. Compared as texts, both pairs
// would be the other way round.
test("the newest come first, then numbers count as numbers", () => {
  const registered = indexOf(
    { caseId: "10", people: people("L10 十", "L9 九") },
    { caseId: "2", people: people("L1 二") },
    { caseId: "3", people: people("L1 三") },
  );
  const sameTime = [...registered.records].map(([key, record]) => {
    return [key, { ...record, updatedAt: record.caseId === "3" ? "2020" : "2024-03-05" }] as const;
  });
  const { results } = search({ ...registered, records: new Map(sameTime) }, {});
  expect(results.map(({ name }) => name).join("")).toBe("二九十三");
});

// A limit of 0 counts as not given and becomes 50, while 0.5 is rounded down to 0 and then raised
// to 1. An offset of 119.5 becomes 119, which leaves the last person. Offset 120 lies past the
// end: the part is empty, the total still 120.
test.each([
  [{}, { offset: 0, limit: 50 }, "L001", 50],
  [{ limit: 500 }, { offset: 0, limit: 100 }, "L001", 100],
  [{ offset: -5, limit: 0 }, { offset: 0, limit: 50 }, "L001", 50],
  [{ offset: 119.5, limit: 0.5 }, { offset: 119, limit: 1 }, "L120", 1],
  [{ offset: 120 }, { offset: 120, limit: 50 }, undefined, 0],
])("of 120 results, %j gives the part %j", (request, slice, first, count) => {
  // Padded to three digits, L001 to L120.
  const index = indexOf({
    people: people(...Array.from({ length: 120 }, (_, i) => `L${String(i + 1).padStart(3, "0")} 氏名`)),
  });
  const reply = search(index, request);
  expect(reply).toMatchObject({ ...slice, total: 120 });
  expect(reply.results[0]?.personId).toBe(first);
  expect(reply.results).toHaveLength(count);
});

// A filter that is there but empty is not the same as one left out: an empty year selects 11 and
// 12, which have none. Filters combine, so 作業中 with 2024 leaves 10, because 12 has no year. The
// words of １ 山田 may match ID and name separately; case 11 drops out as 佐藤家.
test.each<[Request<"personIndexBridge.listCases">, string]>([
  [{}, "2 10 11 12"],
  [{ filterFiscalYear: "２０２４" }, "2 10"],
  [{ filterFiscalYear: "" }, "11 12"],
  [{ filterGroupName: "" }, "10 12"],
  [{ filterProgress: "作業中", filterFiscalYear: "2024" }, "10"],
  [{ filterProgress: "" }, "2 11"],
  [{ query: "１ 山田" }, "10 12"],
  [{ query: "1山田" }, ""],
])("%j lists the cases %s", (request, expected) => {
  const index = indexOf(
    { caseId: "12", progress: "作業中" },
    { caseId: "10", fiscalYear: "2024", progress: "作業中" },
    { caseId: "2", fiscalYear: "2024", groupName: "2班" },
    { caseId: "11", caseName: "佐藤家", groupName: "2班" },
  );
  const { cases, total, totalCases } = listCases(index, request);
  expect(cases.map(({ caseId }) => caseId).join(" ")).toBe(expected);
  // total counts what the filters leave, totalCases the whole index.
  expect([total, totalCases]).toEqual([cases.length, 4]);
});

test("what is said of a case comes from its newest record that says it", () => {
  const index = indexOf({ caseName: "旧", sourceFilePath: "/旧.zelkora", people: people("L1 一", "L2 二", "L3 三") });
  const [first, second, third] = [...index.records];
  // The record without a time is put first, but counts as the oldest, so its name 無 must not win.
  // The newest record gives the name 新; its file path is empty, so the path comes from an older
  // record.
  const records = new Map([
    [third![0], { ...third![1], updatedAt: undefined, caseName: "無" }],
    [second![0], { ...second![1], updatedAt: "2025-01-01T00:00:00.000Z", caseName: "新", sourceFilePath: "" }],
    first!,
  ]);
  expect(listCases({ ...index, records }, {}).cases).toMatchObject([
    { caseName: "新", personCount: 3, updatedAt: "2025-01-01T00:00:00.000Z", sourceFilePath: "/旧.zelkora" },
  ]);
});

// Cases 4 and 5 form 2班, and 5 was never exported, so the group shows no time. Both cases of 10班
// were, and the earlier time, 2025-01, is shown.
test("groups: the latest year first, numbers as numbers, what is missing last; exported when all of it was", () => {
  const index = indexOf(
    { caseId: "1" },
    { caseId: "2", fiscalYear: "2025" },
    { caseId: "3", fiscalYear: "2025", groupName: "10班" },
    { caseId: "4", fiscalYear: "2025", groupName: "2班" },
    { caseId: "5", fiscalYear: "2025", groupName: "2班" },
    { caseId: "6", fiscalYear: "2025", groupName: "10班" },
    { caseId: "7", fiscalYear: "2024", groupName: "2班" },
  );
  const exported = withExports(index, { "3": "2025-02", "4": "2025-02", "6": "2025-01" });
  const { groups, totalCases } = listGroups(exported);
  // Relies on the order in which summarizeGroup sets its properties: year, name, count, time.
  expect(groups.map((group) => Object.values(group).join("|"))).toEqual([
    "2025|2班|2|",
    "2025|10班|2|2025-01",
    "2025||1|",
    "2024|2班|1|",
    "||1|",
  ]);
  expect(totalCases).toBe(7);
});

test("progress: the default words always, then the others by their number, then the cases without one", () => {
  // Even an empty index lists every default word and the empty one.
  const empty = listProgress(createEmptyPersonIndex(""));
  expect(empty.items.map(({ progress }) => progress)).toEqual([...PERSON_INDEX_PROGRESS_DEFAULTS, ""]);

  const words = ["保留", "", "完了", "第10回", "第2回", "保留", "完了"];
  const { items } = listProgress(indexOf(...words.map((progress, place) => ({ caseId: `${place}`, progress }))));
  // From place 5 on, which is the last default word, 完了. 保留 occurs twice and precedes the two that
  // occur once; those are ordered by number, 2 before 10.
  expect(items.slice(5).map((item) => Object.values(item).join(" "))).toEqual([
    "完了 2 true",
    "保留 2 false",
    "第2回 1 false",
    "第10回 1 false",
    " 1 false",
  ]);
});

/**
 * Cases that times does not name get the empty text, which stands for never exported.
 */
function withExports(index: PersonIndexData, times: Readonly<Record<string, string>>): PersonIndexData {
  const cases = [...index.cases].map(
    ([caseId, info]) => [caseId, { ...info, exportedAt: times[caseId] ?? "" }] as const,
  );
  return { ...index, cases: new Map(cases) };
}

test("a search gives the known fields as texts and truth values, whatever an imported file held", () => {
  const index = indexOf({});
  const [[key, record] = []] = index.records;
  // Arrays nested a thousand deep stand for what an imported file may hold; the value must be left
  // out, not turned into text.
  let nested: unknown = "深";
  for (let depth = 0; depth < 1000; depth += 1) nested = [nested];
  const odd = { ...record, address: nested, kana: 12, decedent: true, other: nested };
  // The query runs over the odd record too, so the matching itself has to cope with a number and a
  // nested value.
  const { results } = search({ ...index, records: new Map([[key!, odd]]) }, { query: "山田" });
  expect(results).toEqual([expect.objectContaining({ name: "山田太郎", kana: "12", decedent: true })]);
  expect(Object.keys(results[0]!)).not.toContain("other");
  expect(results[0]?.address).toBeUndefined();
});
