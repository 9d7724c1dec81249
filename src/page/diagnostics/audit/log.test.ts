/*
 * Exercises the log through its public methods: when a noted calculation is compared, how records
 * are judged beside each other, what is kept and counted, and what the data signature depends on.
 * The clock stands still, so audit IDs are predictable and durations come from the statuses passed
 * in.
 */
import { expect, test } from "vitest";
import { updateCards } from "../../document/cards";
import { inheritance } from "../../heirs/testing/family";
import { inheritanceAuditLog } from "./log";
import { dataSignatureOf, hashOfText } from "./signature";
import type { AuditStatus } from "./status";

const START = Date.UTC(2026, 0, 1);
const { document } = inheritance("2000-1-1", "故+妻 > 子1, 子2");
/**
 * The same family with one name changed, which is enough to count as other data.
 */
const renamed = updateCards(document, [{ personId: "L0002", dataset: { name: "花子" } }]);

test("a calculation is compared when somebody asks, and once", () => {
  const log = inheritanceAuditLog(() => START);
  // Reading an empty log creates no record: `status` falls back to the waiting state, the others
  // give undefined.
  expect([log.latest(), log.status().mode, log.tally()]).toEqual([undefined, "production-ready", undefined]);
  const calculation = { document, decedentId: "", order: 1, options: {}, durationMs: 12 };
  // Such an estate is not even noted, so the next reading still finds nothing.
  log.noteCalculation({ ...calculation, options: { estateBasis: "death" } });
  expect(log.latest()).toBeUndefined();
  log.noteCalculation(calculation);
  // Two children with two parents each make the four parent-child relations.
  expect(log.latest()).toMatchObject({
    auditId: `P4A6SA1-0001-${START.toString(36).toUpperCase()}`,
    mode: "production-match",
    personCountAtExecution: 4,
    commonParentChildRelationCount: 4,
    previousAuditId: "なし",
    dataSignatureConsistency: "初回記録",
  });
  // Three more readings leave one record, since the first reading used up the noted calculation.
  expect([log.status(), log.history().length, log.tally()?.auditTotal]).toEqual([log.latest(), 1, 1]);
  log.noteCalculation(calculation);
  // Two records come of this call: the pending calculation is compared first and takes the earlier
  // number.
  log.record(document, { auditMode: "detailed-shadow" });
  expect(log.history().map(({ auditMode }) => auditMode)).toEqual([
    "normal-shadow",
    "normal-shadow",
    "detailed-shadow",
  ]);
});

test("each record is judged beside those of the same kind on the same data", () => {
  const log = inheritanceAuditLog(() => START);
  const record = (auditMode: string, executionDurationMs: number, project = document) => {
    const kept = log.record(project, { auditMode, executionDurationMs });
    return [
      kept.dataSignatureConsistency,
      kept.auditModeConsistency,
      kept.consecutiveSameDataCount,
      kept.sameDataMedianMs,
      kept.durationDeltaMs,
      kept.performanceStatus,
    ];
  };
  expect(record("normal-shadow", 100)).toEqual(["初回記録", "初回記録", 1, 0, 0, "基準蓄積中"]);
  // The delta is 0 - 100, and the median has just the 100 to go by.
  expect(record("normal-shadow", 0)).toEqual(["同一データ", "同一区分", 2, 100, -100, "正常範囲"]);
  expect(record("detailed-shadow", 5000)).toEqual(["同一データ", "処理区分切替", 1, 0, 0, "基準蓄積中"]);
  // The detailed run in between is passed over. The last record of this kind took 0 ms, hence the
  // delta 200, while the median leaves that one out and stays 100.
  expect(record("normal-shadow", 200)).toEqual(["同一データ", "処理区分切替", 1, 100, 200, "正常範囲"]);
  // The median of 100 and 200 is 150, the delta 10000 - 200. Ten seconds exactly already reach the
  // limit.
  expect(record("normal-shadow", 10000)).toEqual(["同一データ", "同一区分", 2, 150, 9800, "要確認（10秒以上）"]);
  // Other data and another category: no baseline, and the five-second limit of the fast runs
  // applies.
  expect(record("normal-fast-fallback", 5000, renamed)).toEqual([
    "データ切替",
    "処理区分切替",
    1,
    0,
    0,
    "要確認（5秒以上）",
  ]);
});

test("twenty records are kept, all are counted, and ten mismatches stay as samples", () => {
  const log = inheritanceAuditLog(() => START);
  // Names no `fallbackCategory`; the log derives it from the mismatch count, as the tally below
  // shows.
  const mismatch: AuditStatus = { mismatchCount: 2, rankMismatchCount: 2, fallbackUsed: true };
  for (let run = 1; run <= 11; run += 1) log.record(document, { ...mismatch, reason: `${run}回目` });
  for (let run = 1; run <= 10; run += 1) log.record(renamed, {});
  // Of 21 records the first has dropped out, so the numbers run from 2 to 21.
  expect(log.history().map((record) => record.auditSequence)).toEqual(
    Array.from({ length: 20 }, (_, place) => place + 2),
  );
  // One of the eleven mismatches left the history together with the first record.
  expect(log.latest()).toMatchObject({ auditHistoryCount: 20, fallbackHistoryCount: 10, mismatchHistoryCount: 10 });
  expect(log.latest()?.auditHistoryPreview).toHaveLength(5);
  // The tally does not forget: all eleven mismatches count, with two ranks each, and the first is
  // still known.
  expect(log.tally()).toMatchObject({
    auditTotal: 21,
    matchTotal: 10,
    rankMismatchTotal: 22,
    distinctDataCount: 2,
    fallbackByCategory: { 影運転比較不一致: 11 },
    firstMismatch: { reason: "1回目" },
    lastMismatch: { reason: "11回目" },
  });
  expect(log.tally()?.mismatchSamples).toHaveLength(10);
});

test("the signature of the data", () => {
  const signatureOf = (project: typeof document) => dataSignatureOf(project).dataSignature;
  const [first, ...others] = document.cards;
  const signature = signatureOf(document);
  expect(signatureOf({ ...document, cards: [...others, first!] })).toBe(signature);
  // Sex is not part of the signature, nor is the order of the cards.
  expect(signatureOf(updateCards(document, [{ personId: "L0002", dataset: { sex: "男" } }]))).toBe(signature);
  expect(signatureOf(renamed)).not.toBe(signature);
  // These are the results of 32-bit FNV-1a, which pins the hash: another algorithm would make
  // signatures differ from those in earlier reports.
  expect([hashOfText(""), hashOfText("foobar")]).toEqual(["811c9dc5", "bf9cf968"]);
});
