/*
 * Follows bundles from one user's index to another's: choosing the cases, importing them, marking
 * them as exported and protecting them with a password. Most tests start from one shared index
 * with two cases, three persons and a common memo. The operations return a new index instead of
 * changing the given one, so the tests can share it.
 */
import { expect, test } from "vitest";
import { applyPersonIndexImportBundle, createExportBundle, markExported } from "./bundle";
import { decryptExportBundle, encryptExportBundle } from "./bundle-password";
import { createEmptyPersonIndex, readPersonIndex, writePersonIndex } from "./document";
import { listCases, listGroups } from "./lists";
import { deleteCase, deleteGroup, deleteRecord, registerCase, updateGlobalMemo } from "./operations";
import { indexOf, people, registrationOf, saveAt } from "./testing/index-of";

const empty = createEmptyPersonIndex("");
const save = saveAt(30);
const format = "zelkora-person-index-export-v1";
const group = { fiscalYear: "2024", groupName: "2班" };
const kosekiStatus = { total: 1, obtained: 1, requesting: 0, pending: 0 };
const office = updateGlobalMemo(
  indexOf({ ...group, kosekiStatus, people: people("L1 太郎", "L2 花子") }, { caseId: "3", progress: "完了" }),
  { memo: "共通" },
  save,
).index;

// Naming a field counts as asking for a group even when it is empty: the second row gets the case
// without a group, and no memo. Only a request without both fields exports everything, memo
// included.
test.each([
  [group, "2001", 2, null],
  [{ groupName: "" }, "3", 1, null],
  [{}, "3 2001", 3, "共通"],
])("the bundle for %j holds the cases %s", (request, caseIds, recordCount, globalMemo) => {
  const bundle = createExportBundle(office, request, "now");
  expect(bundle).toMatchObject({ format, exportedAt: "now", recordCount, globalMemo });
  expect(bundle.cases.map(({ caseId }) => caseId).join(" ")).toBe(caseIds);
  expect(bundle.records).toHaveLength(recordCount);
});

test("another user gets the cases as they are, and keeps everything else", () => {
  // The round trip through JSON leaves what a file would hold.
  const bundle = JSON.parse(JSON.stringify(createExportBundle(office, {}, "now")));
  const own = updateGlobalMemo(indexOf({ caseId: "9" }, { ...group, progress: "保留" }), { memo: "自分" }, save).index;
  const { index, reply } = applyPersonIndexImportBundle(own, bundle, save);
  // Two own records and three new ones make 5.
  expect(reply).toEqual({
    ok: true,
    added: 3,
    updated: 0,
    globalMemoImported: true,
    total: 5,
    filePath: save.filePath,
  });
  expect(index.globalMemo).toBe("共通");
  // The bundle's information on a case replaces the own one whole, so an empty progress arrives as
  // empty.
  expect(listCases(index, {}).cases.find(({ caseId }) => caseId === "2001")).toMatchObject({
    ...group,
    kosekiStatus,
    progress: "",
  });
  // The second import meets its own keys again: it replaces three records, and the total stays 5.
  expect(applyPersonIndexImportBundle(index, bundle, save).reply).toMatchObject({ added: 0, updated: 3, total: 5 });
});

// Null is what the export of a group carries; undefined is a bundle without the field.
test.each([[null], [""], [" "], [undefined]])(
  "a bundle with the common memo %j leaves the own one alone",
  (globalMemo) => {
    const bundle = { ...createExportBundle(office, {}, "now"), globalMemo };
    const { index, reply } = applyPersonIndexImportBundle(office, bundle, save);
    expect(index.globalMemo).toBe("共通");
    expect(reply).toMatchObject({ ok: true, globalMemoImported: false });
  },
);

test("exported is what was exported with its group, until it is imported", () => {
  const bundle = createExportBundle(office, group, "2024-03-05");
  // Registering the case again after the export must not lose the mark.
  const marked = registerCase(
    markExported(office, bundle, save),
    registrationOf({ people: people("L1 太郎", "L2 花子") }),
    save,
  ).index;
  const exportTimes = (index: typeof office) => listGroups(index).groups.map(({ exportedAt }) => exportedAt);
  expect(exportTimes(marked)).toEqual(["2024-03-05", ""]);
  // The import clears the time for the cases it brings, because their content may differ from what
  // was exported.
  expect(exportTimes(applyPersonIndexImportBundle(marked, bundle, save).index)).toEqual(["", ""]);
});

test("records of other programs stay as they are, and every operation knows their case", () => {
  // Only the first two have both a case and a person. The object as personId cannot be turned into
  // text, so it must be passed over without a conversion that throws.
  const records = [
    { caseId: "2001 ", personId: " L1", name: 5, extra: { a: 1 } },
    { caseId: "2001", personId: "L2", name: null },
    { caseId: "", personId: "L3" },
    { caseId: "2001", personId: { toString: 1 } },
    null,
    "2001",
  ];
  // The case is filed under its trimmed number, and its incomplete kosekiStatus becomes null. Case
  // 8 has no records, so pruning drops it.
  const cases = [{ caseId: " 2001", ...group, kosekiStatus: { total: 2 } }, { caseId: "8", memo: "人がいない" }, null];
  const { index, reply } = applyPersonIndexImportBundle(empty, { format, records, cases }, save);
  expect(reply).toMatchObject({ added: 2, updated: 0, total: 2 });
  // The records keep their spaces and foreign fields; only the keys are normalized.
  expect([...index.records.values()]).toEqual(records.slice(0, 2));
  expect([...index.cases.keys()]).toEqual(["2001"]);
  expect(listCases(index, {}).cases).toMatchObject([{ caseId: "2001", personCount: 2, ...group, kosekiStatus: null }]);

  const reopened = readPersonIndex(writePersonIndex(index));
  expect(reopened).toEqual(index);
  expect(createExportBundle(reopened, group, "now").records).toEqual(records.slice(0, 2));
  // The spelling here differs from the stored one, yet finds the record. Each deletion starts from
  // the same reopened index, so the counts do not build on each other.
  expect(deleteRecord(reopened, { caseId: "2001 ", personId: "L1" }, save).reply).toMatchObject({ total: 1 });
  expect(deleteCase(reopened, { caseId: "2001 " }, save).reply).toMatchObject({ deleted: 2 });
  expect(deleteGroup(reopened, group, save).reply).toMatchObject({ deleted: 2, deletedCases: 1 });
});

// In the last row the format is right, but the record has no person. It is skipped, nothing is
// left to import, and the message is a different one.
test.each([
  [undefined, "この形式のファイルは読み込めません。"],
  [{ format: "zelkora-person-index-v1", records: [] }, "この形式のファイルは読み込めません。"],
  [{ format, records: {} }, "この形式のファイルは読み込めません。"],
  [{ format, records: [{ caseId: "1" }] }, "読み込める案件情報がありませんでした。"],
])("the file content %j is refused", (content, message) => {
  expect(() => applyPersonIndexImportBundle(office, content, save)).toThrow(message);
});

test("only the password opens a protected bundle, and no file names more rounds than can be waited for", async () => {
  const bundle = createExportBundle(office, {}, "now");
  const envelope = await encryptExportBundle(bundle, "秘密", "now");
  expect(JSON.stringify(envelope)).not.toContain("太郎");
  // Zero falls back to the number of rounds that the export used, so the key is the same.
  expect(await decryptExportBundle({ ...envelope, iterations: 0 }, "秘密")).toEqual(bundle);

  const wrong = "パスワードが違うか、ファイルが壊れています。";
  await expect(decryptExportBundle(envelope, "ひみつ")).rejects.toThrow(wrong);
  // The password is right, so only the limit of 10,000,000 can refuse this.
  await expect(decryptExportBundle({ ...envelope, iterations: 2_000_000_000 }, "秘密")).rejects.toThrow(wrong);
  // A shortened GCM tag is the beginning of the full one and could still match. The refusal shows
  // that the length counts too.
  const tag = Buffer.from(envelope.tag, "base64").subarray(0, 4).toString("base64");
  await expect(decryptExportBundle({ ...envelope, tag }, "秘密")).rejects.toThrow(wrong);
});
