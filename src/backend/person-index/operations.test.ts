/*
 * Checks the operations that change the index: registering, deleting, and saving memos. They are
 * plain functions from an index, a request and a save to a new index and a reply, so no file or
 * store is needed. The tests compare both halves of the result, and some also check that the index
 * passed in stayed as it was. Fixtures are registered at time 1 and changes made at time 30, which
 * tells kept times from new ones.
 */
import { expect, test } from "vitest";
import type { Request } from "#shared/bridge";
import { caseInfo } from "./cases";
import { createEmptyPersonIndex, type PersonIndexData } from "./document";
import { deleteCase, deleteGroup, deleteRecord, registerCase, updateCaseMemo, updateGlobalMemo } from "./operations";
import { indexOf, people, registrationOf, saveAt } from "./testing/index-of";

const empty = createEmptyPersonIndex("");
const save = saveAt(30);
/**
 * In the order of the map, which is part of what is tested.
 */
const names = ({ records }: PersonIndexData) => [...records.values()].map(({ name }) => name).join(" ");

test("a registered case holds exactly the persons sent, once the page has confirmed what that changes", () => {
  const index = indexOf(
    { people: people("L1 太郎", "L2 花子", "L3 次郎") },
    { caseId: "2002", people: people("L1 佐藤") },
  );
  // The full-width ２００１ has to meet the stored case 2001. L2 is known and L4 is new; the second L4
  // overwrites the first and counts as an update. The last two lack an ID or a name and are
  // skipped.
  const request = registrationOf({
    caseId: "２００１",
    caseName: "新山田家",
    people: people("L2 花代", "L4 三郎", "L4 四郎", " 無番", "L5 "),
  });
  const register = (confirmed: Partial<typeof request>) => registerCase(index, { ...request, ...confirmed }, save);

  // The name is asked about first, even when the removal is already confirmed.
  expect(register({ confirmRemoval: true })).toEqual({
    index,
    reply: { ok: false, code: "CASE_NAME_MISMATCH", existingCaseNames: ["山田家"] },
  });
  expect(register({ confirmCaseNameChange: true })).toEqual({
    index,
    reply: {
      ok: false,
      code: "WILL_REMOVE_PEOPLE",
      removeCount: 2,
      removePeople: [
        { personId: "L1", name: "太郎" },
        { personId: "L3", name: "次郎" },
      ],
    },
  });
  const { index: changed, reply } = register({ confirmCaseNameChange: true, confirmRemoval: true });
  // Updated are L2 and the repeated L4, removed L1 and L3. The total of 3 includes 佐藤 of the other
  // case.
  expect(reply).toEqual({ ok: true, added: 1, updated: 2, skipped: 2, removed: 2, total: 3, ...save });
  // 花代 keeps the place of L2, since setting a known key does not move it; 四郎 is appended at the
  // end.
  expect(names(changed)).toBe("花代 佐藤 四郎");
  // The index passed in must not be altered.
  expect(names(index)).toBe("太郎 花子 次郎 佐藤");
  // The first record is L2: its creation time survives from the first registration, only the
  // update time is new.
  expect([...changed.records.values()][0]).toMatchObject({
    caseId: "2001",
    caseName: "新山田家",
    createdAt: saveAt(1).updatedAt,
    updatedAt: save.updatedAt,
  });
});

test("of a long list only the first 5000 persons are registered, which is told, and only the first 20 removals are listed", () => {
  const many = people(...Array.from({ length: 5001 }, (_, place) => `L${place} 氏名`));
  expect(registerCase(empty, registrationOf({ people: many }), save).reply).toMatchObject({ added: 5000, skipped: 1 });
  // 26 persons are stored and one is sent again, so 25 would go; all are counted, but only 20 are
  // listed.
  const { reply } = registerCase(
    indexOf({ people: many.slice(0, 26) }),
    registrationOf({ people: many.slice(0, 1) }),
    save,
  );
  expect(reply).toMatchObject({ removeCount: 25, removePeople: { length: 20 } });
});

// In the last row one person has no ID and the other no name, so nobody is left to register. Bad
// input throws, whereas a question to the page comes back as a reply.
test.each([
  [{ caseId: " " }, "案件IDを入力してください。"],
  [{ caseName: "" }, "案件名を入力してください。"],
  [{ people: [] }, "登録する人物情報がありません。"],
  [{ people: people(" 太郎", "L1 ") }, "人物IDと氏名のある人物が見つかりませんでした。"],
])("a registration with %j is refused", (registration, message) => {
  expect(() => registerCase(empty, registrationOf(registration), save)).toThrow(message);
});

const kosekiStatus = { total: 3, obtained: 1, requesting: 1, pending: 1 };
const stored = { kosekiStatus, fiscalYear: "2024", groupName: "2班", progress: "作業中" };

// 2.9 is cut to 2, and 2 + 1 + 2 makes the total of 5, so the counts are taken with a new
// registration time. 2 + 2 + 0 is not 5: those counts are ignored and the old time stays. A year
// sent alone empties the group name, and a name sent alone empties the year.
test.each<[string, Partial<Request<"personIndexBridge.registerCase">>, object]>([
  ["nothing", {}, {}],
  [
    "counts",
    { kosekiStatus: { total: 5, obtained: 2.9, requesting: 1, pending: 2 } },
    {
      kosekiStatus: { total: 5, obtained: 2, requesting: 1, pending: 2 },
      registeredAt: save.updatedAt,
    },
  ],
  ["counts that do not add up", { kosekiStatus: { total: 5, obtained: 2, requesting: 2, pending: 0 } }, {}],
  ["a progress", { progress: "" }, { progress: "" }],
  ["a year", { fiscalYear: "２０２５" }, { fiscalYear: "2025", groupName: "" }],
  ["a group name", { groupName: "相続" }, { fiscalYear: "", groupName: "相続" }],
])("a registration that sends %s changes only that of the case", (_, sent, changes) => {
  // The memo is set first, to show that a registration does not lose it.
  const index = updateCaseMemo(indexOf(stored), { caseId: "2001", memo: "覚え" }, save).index;
  const { index: changed } = registerCase(index, registrationOf(sent), save);
  expect(caseInfo(changed, "2001")).toEqual({
    ...stored,
    registeredAt: saveAt(1).updatedAt,
    memo: "覚え",
    exportedAt: "",
    ...changes,
  });
});

test("memos", () => {
  const index = indexOf(stored);
  // The leading space is trimmed before the text is cut, otherwise only 3999 characters would
  // remain. Only the year is sent, so 2班 is emptied, while the progress stays.
  const memo = updateCaseMemo(index, { caseId: " 2001", memo: ` ${"あ".repeat(4001)}`, fiscalYear: "2025" }, save);
  expect(memo.reply).toEqual({
    ok: true,
    caseId: "2001",
    memo: "あ".repeat(4000),
    fiscalYear: "2025",
    groupName: "",
    progress: "作業中",
    ...save,
  });
  // The very same map: a memo touches no person.
  expect(memo.index.records).toBe(index.records);
  expect(caseInfo(memo.index, "2001").kosekiStatus).toEqual(kosekiStatus);
  // An ID that is also the name of an inherited object property must not pass for a known case.
  expect(updateCaseMemo(index, { caseId: "constructor", memo: "" }, save).reply).toMatchObject({ code: "NOT_FOUND" });
  expect(() => updateCaseMemo(index, { caseId: "", memo: "" }, save)).toThrow("保存対象の案件IDがありません。");

  const common = updateGlobalMemo(index, { memo: "共通\n" }, save);
  expect(common).toMatchObject({ index: { globalMemo: "共通" }, reply: { ok: true, memo: "共通", ...save } });
});

test("a case is gone with its last person, and what was kept for it too", () => {
  const index = indexOf({ ...stored, people: people("L1 太郎", "L2 花子") }, { caseId: "2002" });
  const one = deleteRecord(index, { caseId: "2001", personId: "L1" }, save);
  // The total counts the whole index: L2 and the one person of case 2002.
  expect(one.reply).toEqual({ ok: true, deleted: 1, total: 2, ...save });
  expect(caseInfo(one.index, "2001").progress).toBe("作業中");
  // With L2 the last person of 2001 goes, and its entry among the cases has to go too.
  const none = deleteRecord(one.index, { caseId: "2001", personId: "L2" }, save);
  expect([...none.index.cases.keys()]).toEqual(["2002"]);

  const notFound = {
    ok: false,
    code: "NOT_FOUND",
    error: "指定された案件情報は、すでに削除されているか見つかりません。",
  };
  // The index comes back unchanged, which stands for nothing to save.
  expect(deleteRecord(none.index, { caseId: "2001", personId: "L2" }, save)).toEqual({
    index: none.index,
    reply: notFound,
  });
  expect(deleteCase(none.index, { caseId: "2001" }, save)).toEqual({ index: none.index, reply: notFound });
  expect(() => deleteRecord(index, { caseId: "2001", personId: "" }, save)).toThrow(
    "削除対象の案件IDまたは人物IDがありません。",
  );
  expect(() => deleteCase(index, { caseId: "" }, save)).toThrow("削除対象の案件IDがありません。");
});

test("a group is deleted with all its cases", () => {
  const index = indexOf(stored, { ...stored, caseId: "2", people: people("L1 太郎", "L2 花子") }, { caseId: "3" });
  const { index: changed, reply } = deleteGroup(index, { fiscalYear: "2024", groupName: "2班" }, save);
  // Three persons: the default one of the first case and two of case 2. Case 3 has no group and
  // stays.
  expect(reply).toEqual({ ok: true, deleted: 3, deletedCases: 2, total: 1, filePath: save.filePath });
  expect([...changed.cases.keys()]).toEqual(["3"]);
  // Empty year and name reach case 3, the one without a group.
  expect(deleteGroup(changed, { fiscalYear: "", groupName: "" }, save).reply).toMatchObject({ deletedCases: 1 });
  expect(deleteGroup(changed, { fiscalYear: "2024", groupName: "2班" }, save)).toEqual({
    index: changed,
    reply: { ok: false, code: "NOT_FOUND", error: "指定されたグループの案件情報は見つかりません。" },
  });
});
