/*
 * Tests what auditCalculation reports when it compares the legacy calculation with the one on the
 * common model: a match, differing shares, a model that cannot be used and an unexpected error.
 * Families are written as small tables and turned into documents. The clock is artificial, so the
 * durations in a report can be compared exactly.
 */
import { beforeEach, expect, test, vi } from "vitest";
import type { ProjectDocument } from "../../document/types";
import { buildForm2Rows } from "../../heirs/rows";
import { type Family, familyDocument } from "../../persons/testing/family";
import { auditCalculation } from "./calculation";

// Keeps the real function but wraps it in a mock, so that one test can make a single call fail
// while the others calculate as usual.
vi.mock(import("../../heirs/rows"), async (importOriginal) => {
  const module = await importOriginal();
  return { ...module, buildForm2Rows: vi.fn(module.buildForm2Rows) };
});

const death = "平成12年1月1日";
/** A clock that goes on by a second whenever somebody looks. */
let time = 0;
/**
 * Two looks around a step make it last 1000 ms. With the 500 passed in for the legacy run, the
 * total is 500 + 1000 + 1000 = 2500.
 */
const now = () => (time += 1000);
beforeEach(() => {
  time = 0;
});

const audit = (family: Family, change: (document: ProjectDocument) => ProjectDocument = (document) => document) =>
  auditCalculation(
    { document: change(familyDocument(family)), decedentId: "", order: 1, options: {}, durationMs: 500 },
    now,
  );

test("a result that the common model confirms", () => {
  expect(audit({ 故: { decedent: true, death, children: ["子1", "子2"] } })).toMatchObject({
    mode: "production-match",
    commonDataUsed: true,
    fallbackUsed: false,
    fallbackCategory: "なし",
    comparedPersonCount: 3,
    reason: "",
    executionDurationMs: 2500,
    performanceBreakdown: { legacyShadowMs: 500, commonProductionMs: 1000, comparisonMs: 1000, totalMs: 2500 },
  });
});

// The legacy way gives each of the two a half, the common model 1/3 and 2/3. Both persons differ,
// hence the count of 2 and the fallback.
test("a father whom only the child's card names changes the shares on the common model", () => {
  const recognized = { parents: [["故", { relation: "父（認知あり）", oneSided: true }]] } as const;
  expect(audit({ 故: { decedent: true, death, sex: "男", children: ["子"] }, 外: recognized })).toMatchObject({
    mode: "production-fallback",
    fallbackCategory: "影運転比較不一致",
    legalShareMismatchCount: 2,
    legalShareMismatches: [
      { name: "外", legacy: "1/2", common: "1/3" },
      { name: "子", legacy: "1/2", common: "2/3" },
    ],
    reason: "従来方式との影運転比較で合計2件の不一致があるため、この計算は従来方式へ退避しました。",
  });
});

// The document itself rules out the common model here, so nobody is compared and the reason ends
// with the problem found.
test.each<[string, Family, string]>([
  ["nobody", { 太郎: {} }, "被相続人が設定されていません。"],
  [
    "two decedents",
    { 太郎: { decedent: true }, 次郎: { decedent: true } },
    "ID・人物関係検査に1件のエラーがあります。",
  ],
])("%s: the common model is not used", (_, family, problem) => {
  expect(audit(family)).toMatchObject({
    mode: "production-fallback",
    commonModelUsable: false,
    comparedPersonCount: 0,
    reason: `共通データ本番参照を利用できないため、この計算は従来方式へ退避しました：${problem}`,
  });
});

test("a report does not get the message of an unexpected error: it may hold names", () => {
  const actual = vi.mocked(buildForm2Rows).getMockImplementation()!;
  // The first call gets the real function and the second throws, which puts the error in the
  // middle of the audit.
  vi.mocked(buildForm2Rows)
    .mockImplementationOnce(actual)
    .mockImplementationOnce(() => {
      throw new TypeError("太郎 is not iterable");
    });
  // The end of the pattern matters: after the kind of error nothing may follow, above all not the
  // name from its message.
  expect(audit({ 故: { decedent: true, death, children: ["子"] } }).reason).toMatch(/：TypeError$/);
});
