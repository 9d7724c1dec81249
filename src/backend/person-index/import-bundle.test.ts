import { expect, test } from "vitest";
import type { Request } from "#shared/bridge";
import { createExportBundle } from "./bundle";
import { importBundle } from "./import-bundle";
import { updateCaseMemo, updateGlobalMemo } from "./operations";
import { indexOf, people, saveAt } from "./testing/index-of";

type Registration = Partial<Request<"personIndexBridge.registerCase">>;

/** An index with one case, 8001, which has this memo. */
function officeWith(registration: Registration, memo: string, globalMemo: string) {
  const registered = indexOf({ caseId: "8001", caseName: "甲野家", ...registration });
  const { index } = updateCaseMemo(registered, { caseId: "8001", memo }, saveAt(2));
  return updateGlobalMemo(index, { memo: globalMemo }, saveAt(3)).index;
}

const renamed = { cases: [{ caseId: "8001", existingCaseNames: ["甲野家"], newCaseNames: ["乙野家"] }] };
const memoOnly = { cases: [{ caseId: "8001", existingCaseNames: ["甲野家"], newCaseNames: [] }] };

test.each<[string, Registration, string, string, object | undefined]>([
  ["the same again", {}, "委任状あり", "共通", undefined],
  ["another family", { caseName: "乙野家" }, "", "共通", renamed],
  ["another family with other persons", { caseName: "乙野家", people: people("L9 乙野") }, "", "共通", renamed],
  ["more persons of the case", { people: people("L9 甲野") }, "委任状あり", "共通", undefined],
  ["another memo of the case", {}, "委任状なし", "共通", memoOnly],
  ["no memo of the case", {}, "", "共通", memoOnly],
  ["another common memo", {}, "委任状あり", "他所", { cases: [], globalMemo: true }],
  ["no common memo", {}, "委任状あり", "", undefined],
  ["another case", { caseId: "8002" }, "", "", undefined],
])("%s", (_, sent, memo, globalMemo, expected) => {
  const own = officeWith({}, "委任状あり", "共通");
  const bundle = createExportBundle(officeWith(sent, memo, globalMemo), {}, "now");
  const { index, reply } = importBundle(own, bundle, {}, saveAt(4));
  expect(reply).toMatchObject(expected ? { code: "WILL_REPLACE", globalMemo: false, ...expected } : { ok: true });
  expect(index === own).toBe(expected !== undefined);
  expect(importBundle(own, bundle, { confirmReplace: true }, saveAt(4)).reply.ok).toBe(true);
});

test("nothing of one's own is replaced where there was nothing", () => {
  const bundle = createExportBundle(officeWith({}, "委任状あり", "共通"), {}, "now");
  const own = officeWith({}, "", "");
  expect(importBundle(own, bundle, {}, saveAt(4)).reply.ok).toBe(true);
});
