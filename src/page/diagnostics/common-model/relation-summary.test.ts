/*
 * Drives a summary record by hand through openings, saves and inputs, and checks what a read
 * returns. Each test makes a record of its own, because tallies build up over reads. Times are
 * passed in where the result shows them.
 */
import { expect, test } from "vitest";
import { familyDocument } from "../../persons/testing/family";
import { createSummaryRecord } from "./relation-summary";

const chart = familyDocument({
  父: { sex: "男", decedent: true },
  母: { sex: "女", spouse: "父" },
  子: { sex: "男", parents: ["父", "母"] },
});

test("the record compares openings and saves when it is read, and only counts inputs", () => {
  const record = createSummaryRecord();
  expect(record.read()).toMatchObject({ status: undefined, tally: { matchCount: 0 } });
  const at = new Date("2024-01-02T03:04:05Z");
  record.add("open-flush", "子", chart, at);
  record.add("save-flush", "母", chart, at);
  expect(record.read()).toMatchObject({
    status: { checkedAt: "2024-01-02T03:04:05.000Z", mode: "common-model", context: "save-flush", compared: true },
    tally: { matchCount: 2, openFlush: { match: 1 }, saveFlush: { match: 1 } },
  });
  // No card has this ID, so the writing counts as not compared. The input after it then decides
  // the status, while the tally keeps the reason.
  record.add("open-flush", "いない人", chart, at);
  record.addInput(at);
  expect(record.read()).toMatchObject({
    status: { mode: "legacy-only", label: "従来方式のみ（編集中のため比較せず）", compared: false, reason: "" },
    tally: {
      matchCount: 2,
      skippedCount: 1,
      notComparedCount: 1,
      lastNotComparedReason: "選択中人物のledgerIdを共通データで特定できません。",
    },
  });
});

test("a difference is kept with its words, five times for each moment", () => {
  const record = createSummaryRecord();
  // The legacy side keeps the recognised status as the child's role, where the common side says
  // only 子. That makes a lasting mismatch to repeat.
  const recognised = familyDocument({
    祖父: { sex: "男", decedent: true },
    父: { sex: "男", children: [["子", { status: "非嫡出子（認知あり）" }]] },
    子: { sex: "男" },
  });
  // The six writings are one millisecond apart, starting at 0. All six are counted, but the last
  // gets no sample.
  for (let count = 0; count < 6; count++) record.add("open-flush", "子", recognised, new Date(count));
  const { status, tally } = record.read();
  expect(status).toMatchObject({ mode: "legacy-fallback", compared: true, matchesLegacy: false });
  expect(tally).toMatchObject({ mismatchCount: 6, firstMismatchAt: "1970-01-01T00:00:00.000Z" });
  expect(tally.mismatchSamples).toHaveLength(5);
  expect(tally.mismatchSamples[4]).toMatchObject({ legacyRoles: ["非嫡出子（認知あり）"], commonRoles: ["子"] });
});

test("only the last twenty wait for a comparison, and none from one project to the next", () => {
  const record = createSummaryRecord();
  // Nothing is read in between, so the first five of the 25 are dropped before they are compared.
  for (let count = 0; count < 25; count++) record.add("open-flush", "子", chart);
  expect(record.read().tally.matchCount).toBe(20);
  record.add("open-flush", "子", chart);
  // The waiting writing is gone before the read, so the count stays at 20; earlier counts are not
  // reset.
  record.forgetWaiting();
  expect(record.read().tally.matchCount).toBe(20);
});
