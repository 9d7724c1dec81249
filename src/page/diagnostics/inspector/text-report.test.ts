/*
 * Checks the plain text of a result line by line. One small family is inspected once; the full
 * result serves to check that all sections are there, and a copy cut down to the bare inspection
 * lets a test add just the status it is about.
 */
import { expect, test } from "vitest";
import { familyDocument } from "../../persons/testing/family";
import { type InspectorResult, inspect } from "./run";
import { resultToText } from "./text-report";

/**
 * Three persons, with a link between 故 and 子 that only one side records. That link gives the
 * single warning, yet still counts as a parent-child relation.
 */
const oneSided = familyDocument({ 故: { decedent: true, spouse: "妻", children: [["子", { oneSided: true }]] } });
const full = inspect(oneSided, "2026-01-02T03:04:05Z");
const { summary, errors, warnings, info, snapshot } = full;
/**
 * Leaves out the optional parts, so no section of a feature gets into the text.
 */
const inspection: InspectorResult = { summary, errors, warnings, info, snapshot };

test("an inspection alone has its counts and its findings", () => {
  // "いつか" is no date and is written as it stands, which keeps the expected line free of time zone
  // and locale.
  const lines = resultToText({ ...inspection, summary: { ...summary, checkedAt: "いつか" } }).split("\n");
  // Skips the five fixed lines of the head. A line added to them moves this number.
  expect(lines.slice(5)).toEqual([
    ...["検査日時：いつか", "人物数：3", "有効ID数：3", "配偶者関係数：1", "親子関係数：1", "養親子・縁組関係数：0"],
    ...["エラー：0件", "警告：1件", "", "【エラー】", "なし"],
    ...["", "【警告】", `1. [${warnings[0]?.code}] ${warnings[0]?.message}`],
    ...["", "【情報】", ...info.map(({ code, message }, place) => `${place + 1}. [${code}] ${message}`)],
  ]);
});

test("every feature has its section, and no value is missing", () => {
  const text = resultToText(full);
  // Counts the lines that begin with a heading's bracket, empty lists included. A new section
  // changes the number.
  expect(text.match(/^【/gm)).toHaveLength(19);
  // Traces that a missing number or an object leaves when it is written straight into a text.
  expect(text).not.toMatch(/undefined|NaN|\[object/);
});

type Audit = NonNullable<InspectorResult["inheritanceComparisonStatus"]>;
/**
 * Empty fields on purpose: the text must put 氏名未設定 and 空欄 in their place.
 */
const legalShareMismatches = [{ ledgerId: "L0003", name: "", legacy: "1/2", common: "" }];
const rankMismatches = [{ ledgerId: "", name: "子", legacyRank: 1, commonRank: 2, commonOldLawIsanRank: 3 }];

// Each row adds one status and expects one complete line. A difference of 0 gets a plus sign, and
// whether there is a difference at all depends on `hasPreviousSameDataAudit`, not on the 0.
test.each<[string, Audit, string]>([
  ["a share", { legalShareMismatches }, "1. L0003 氏名未設定：従来「1/2」／共通「空欄」"],
  [
    "a rank",
    { rankMismatches },
    "1. ID未設定 子：従来［順位=1、尊属世代=0、旧法順位=0、指定=空欄］／共通［順位=2、尊属世代=0、旧法順位=3、指定=空欄］",
  ],
  ["as slow as before", { hasPreviousSameDataAudit: true, durationDeltaMs: 0 }, "前回同一データとの差：+0.0ms"],
  ["faster", { hasPreviousSameDataAudit: true, durationDeltaMs: -3.2 }, "前回同一データとの差：-3.2ms"],
  ["never before", { durationDeltaMs: 0 }, "前回同一データとの差：算出対象なし"],
  ["a fallback without a name", { fallbackUsed: true }, "安全退避区分：その他の安全退避"],
  [
    "no reads",
    { performanceBreakdown: { relationCacheHits: 0 }, commonDataUsed: true, personCountAtExecution: 150 },
    "人物関係データ：事前生成共通データを直接使用（対象150人）",
  ],
])("the audit: %s", (_, inheritanceComparisonStatus, line) => {
  expect(resultToText({ ...inspection, inheritanceComparisonStatus }).split("\n")).toContain(line);
});

test("no differences are listed while the audit still runs", () => {
  // The mismatch is there, so only the mode can keep the details out.
  const running = { mode: "production-running", legalShareMismatches };
  expect(resultToText({ ...inspection, inheritanceComparisonStatus: running })).not.toContain("不一致の詳細");
});

test("times of operations", () => {
  // Times are rounded to one decimal, 12.34 to 12.3 and 15.06 to 15.1. A count of 0 gives 未計測
  // instead of zeros.
  const metrics = {
    "relationship-lines": { count: 3, lastMs: 12.34, averageMs: 10, maxMs: 15.06, medianMs: 10 },
    "card-drag": { count: 0, lastMs: 0, averageMs: 0, maxMs: 0, medianMs: 0 },
  };
  const lines = resultToText({ ...inspection, operationPerformanceStatus: { metrics } }).split("\n");
  expect(lines).toContain("関係線1回描画：12.3ms（回数3／平均10.0ms／最大15.1ms）");
  expect(lines).toContain("カード移動：未計測");
});
