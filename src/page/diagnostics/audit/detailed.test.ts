/*
 * Runs the detailed audit on small families and checks agreement, a mismatch and the cases where
 * nothing is compared. The step that rewrites the cards from the model is wrapped in a mock, so a
 * test can replace its result for one call.
 */
import { expect, test, vi } from "vitest";
import { type Family, familyDocument } from "../../persons/testing/family";
import { withModelRows } from "./common-rows";
import { auditInDetail } from "./detailed";

vi.mock(import("./common-rows"), async (importOriginal) => {
  const module = await importOriginal();
  // By default the mock calls the real function. The tests use the `Once` variants, so later calls
  // get the real one again.
  return { ...module, withModelRows: vi.fn(module.withModelRows) };
});

const family: Family = { 故: { decedent: true, death: "平成12年1月1日", children: ["子1", "子2"] } };

/** The clock goes on by a second whenever somebody looks. */
function audit(members: Family, isEditorOpen = false) {
  // Makes durations predictable: each one equals the number of clock readings between its two
  // ends, in seconds.
  let time = 0;
  return auditInDetail({ document: familyDocument(members), options: {}, isEditorOpen }, () => (time += 1000));
}

test("both ways to the same result", () => {
  // The clock is read twelve times: at the start, twice in each of five phases, and at the end.
  // That makes 11000 ms in total; the phases take 1000 ms each, which leaves 6000 ms for
  // `orchestrationMs`.
  expect(audit(family)).toMatchObject({
    mode: "production-match",
    label: "詳細監査・共通データと従来方式が一致",
    commonDataUsed: true,
    fallbackUsed: false,
    comparedPersonCount: 3,
    reason: "",
    decedentLedgerId: "故",
    legacySnapshot: { rows: [{ name: "故" }, { legalShare: "1/2" }, { legalShare: "1/2" }] },
    executionDurationMs: 11000,
    performanceBreakdown: { commonContextMs: 1000, comparisonMs: 1000, orchestrationMs: 6000, totalMs: 11000 },
  });
});

test("a child that the model does not know", () => {
  // The common side sees an only child, whose share is the whole, while the cards give each of two
  // children a half. The child missing there is listed with an empty share.
  vi.mocked(withModelRows).mockReturnValueOnce(familyDocument({ 故: { ...family.故, children: ["子1"] } }));
  expect(audit(family)).toMatchObject({
    mode: "production-fallback",
    commonModelUsable: true,
    commonDataUsed: false,
    fallbackUsed: true,
    legalShareMismatches: [
      { name: "子1", legacy: "1/2", common: "1" },
      { name: "子2", legacy: "1/2", common: "" },
    ],
    reason: expect.stringMatching(/^従来方式との詳細監査で合計[0-9]+件の不一致があるため、/),
  });
});

test("what keeps the audit from comparing, without the words of an error: they may hold names", () => {
  vi.mocked(withModelRows).mockImplementationOnce(() => {
    throw new TypeError("太郎 is not iterable");
  });
  const FAILED = "相続判定の詳細監査中に例外が発生しました：";
  const oneSided: Family = { 故: { decedent: true, children: [["子", { oneSided: true }]] } };
  // The first audit uses up the throwing mock. The third has an open editor as well, yet reports
  // the warning, because the model is checked before the editor.
  const outcomes = [audit(family), audit(family, true), audit(oneSided, true), audit({ 太郎: {} })];
  expect(outcomes.map(({ commonModelUsable, reason }) => [commonModelUsable, reason])).toEqual([
    [true, `${FAILED}TypeError`],
    [true, `${FAILED}人物情報編集パネルを閉じてから詳細監査を実行してください。`],
    [false, "ID・人物関係検査に警告が1件あります。"],
    [false, "ID・人物関係検査に警告が1件あります。"],
  ]);
  expect(outcomes.every((outcome) => outcome.mode === "production-unavailable" && outcome.fallbackUsed)).toBe(true);
});
