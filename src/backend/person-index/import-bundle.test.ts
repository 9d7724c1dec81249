/*
 * Checks when an import goes through at once and when it answers `WILL_REPLACE` first. A test
 * builds an index of one's own and a bundle from a sent one, imports without consent and, where a
 * question is expected, again with `confirmReplace`. The numbers given to `saveAt` put the saves
 * in order, which decides what counts as done since the group was sent.
 */
import { expect, test } from "vitest";
import type { Request } from "#shared/bridge";
import { createExportBundle } from "./bundle";
import type { PersonIndexData } from "./document";
import { importBundle } from "./import-bundle";
import { deleteCase, deleteRecord, registerCase, updateCaseMemo, updateGlobalMemo } from "./operations";
import { indexOf, people, registrationOf, saveAt } from "./testing/index-of";

type Registration = Partial<Request<"personIndexBridge.registerCase">>;

const described = { fiscalYear: "2024", groupName: "2班", progress: "納品" };

/** An index with one case, 8001, which has this memo. */
function officeWith(registration: Registration, memo: string, globalMemo: string) {
  // The registration comes last, so a row of the table can override any of the values before it.
  const registered = indexOf({ caseId: "8001", caseName: "甲野家", ...described, ...registration });
  const { index } = updateCaseMemo(registered, { caseId: "8001", memo }, saveAt(2));
  return updateGlobalMemo(index, { memo: globalMemo }, saveAt(3)).index;
}

/**
 * `renamed` expects the other name to be listed. In `infoOnly` the names agree and only what is
 * kept beside the records differs, so `newCaseNames` is empty.
 */
const renamed = { cases: [{ caseId: "8001", existingCaseNames: ["甲野家"], newCaseNames: ["乙野家"] }] };
const infoOnly = { cases: [{ caseId: "8001", existingCaseNames: ["甲野家"], newCaseNames: [] }] };

// Without an expected object the import must go through unasked. An empty memo or group of the
// case still asks, since it would replace one's own, but an empty common memo does not.
test.each<[string, Registration, string, string, object | undefined]>([
  ["the same again", {}, "委任状あり", "共通", undefined],
  ["another family", { caseName: "乙野家" }, "", "共通", renamed],
  ["another family with other persons", { caseName: "乙野家", people: people("L9 乙野") }, "", "共通", renamed],
  ["more persons of the case", { people: people("L9 甲野") }, "委任状あり", "共通", undefined],
  ["another memo of the case", {}, "委任状なし", "共通", infoOnly],
  ["no memo of the case", {}, "", "共通", infoOnly],
  ["another progress", { progress: "作業中" }, "委任状あり", "共通", infoOnly],
  ["no group", { groupName: "" }, "委任状あり", "共通", infoOnly],
  ["another common memo", {}, "委任状あり", "他所", { cases: [], globalMemo: true }],
  ["no common memo", {}, "委任状あり", "", undefined],
  ["another case", { caseId: "8002" }, "", "", undefined],
])("%s", (_, sent, memo, globalMemo, expected) => {
  const own = officeWith({}, "委任状あり", "共通");
  const bundle = createExportBundle(officeWith(sent, memo, globalMemo), {}, "now");
  const { index, reply } = importBundle(own, bundle, {}, saveAt(4));
  // The row is spread last, so its `globalMemo: true` wins over the default.
  expect(reply).toMatchObject(expected ? { code: "WILL_REPLACE", globalMemo: false, ...expected } : { ok: true });
  // While the question is open, the very same index object comes back, which proves that nothing
  // was changed.
  expect(index === own).toBe(expected !== undefined);
  expect(importBundle(own, bundle, { confirmReplace: true }, saveAt(4)).reply.ok).toBe(true);
});

test("nothing of one's own is replaced where there was nothing", () => {
  const bundle = createExportBundle(officeWith({}, "委任状あり", "共通"), {}, "now");
  // Year, group, progress and both memos are empty here, so the values of the bundle only fill
  // gaps.
  const own = officeWith({ fiscalYear: "", groupName: "", progress: "" }, "", "");
  expect(importBundle(own, bundle, {}, saveAt(4)).reply.ok).toBe(true);
});

/**
 * The counts add up, 1 + 0 + 0 = 1; `sanitizeKosekiStatus` would turn others into null.
 */
const kosekiStatus = { total: 1, obtained: 1, requesting: 0, pending: 0 };
const family = people("L1 太郎", "L2 花子", "L3 花子");
const registered = (...persons: readonly string[]) => ({ kosekiStatus, people: people(...persons) });

// The group is sent at 00:01 and comes back as it was.
test.each<[string, (index: PersonIndexData) => PersonIndexData, boolean]>([
  ["nothing", (index) => index, false],
  ["a later registration", (index) => register(index, registered("L1 太郎", "L2 花子", "L3 花子")), true],
  ["one with a person less", (index) => register(index, registered("L1 太郎", "L2 花子")), true],
  ["one with other persons alone", (index) => register(index, registered("L4 三郎")), true],
  [
    "the deletion of a person",
    (index) => deleteRecord(index, { caseId: "2001", personId: "L3" }, saveAt(5)).index,
    true,
  ],
  ["the deletion of the case", (index) => deleteCase(index, { caseId: "2001" }, saveAt(5)).index, false],
])("a file that would undo what was done since asks, and only once: %s", (_, change, asks) => {
  // There is a second case, 2002, so the index is not empty after the deletion of 2001.
  const sent = indexOf({ kosekiStatus, people: family }, { caseId: "2002" });
  // The bundle goes through JSON, as it would in a file, so it shares no objects with the index.
  const bundle = JSON.parse(JSON.stringify(createExportBundle(sent, {}, "now")));
  const own = change(sent);
  const { reply } = importBundle(own, bundle, {}, saveAt(6));
  // Both sides have the same case name, so only `isNewerHere` tells why the import asks.
  const newerHere = { caseId: "2001", existingCaseNames: ["山田家"], newCaseNames: [], isNewerHere: true };
  expect(reply).toMatchObject(asks ? { code: "WILL_REPLACE", cases: [newerHere] } : { ok: true });
  const { index } = importBundle(own, bundle, { confirmReplace: true }, saveAt(6));
  // The same file, taken once with consent, must not ask again at a later import.
  expect(importBundle(index, JSON.parse(JSON.stringify(bundle)), {}, saveAt(7)).reply.ok).toBe(true);
});

function register(index: PersonIndexData, registration: Registration): PersonIndexData {
  // The save at 5 lies between the sending at 1 and the import at 6. `confirmRemoval` is set
  // because some rows register fewer or other persons than before.
  return registerCase(index, registrationOf({ ...registration, confirmRemoval: true }), saveAt(5)).index;
}
