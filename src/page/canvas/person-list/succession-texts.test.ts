/*
 * Pins the exact wording of the succession texts, without a page. Two tables each lay one small
 * change over a shared base value and compare whole sentences, so a case shows which field turns
 * which phrase. The last test covers further inheritances without a bulk calculation, and the
 * cases in which there is nothing to say.
 */
import { expect, test } from "vitest";
import type { BulkInheritanceDisplayStatus, InheritanceStage } from "../inheritance-value";
import { noInheritance } from "../inheritance-value";
import { nextSuccessionTexts, stageLabel, successionHint, successionLines } from "./succession-texts";

const stage: InheritanceStage = {
  order: 2,
  decedentName: "山田太郎",
  isEstateAtDeath: false,
  candidateIds: ["L0002"],
  isOpen: false,
};
/**
 * The three counts differ from one another, so a sentence that took the wrong one would fail.
 */
const bulk: BulkInheritanceDisplayStatus = {
  mode: "complete",
  stepCount: 3,
  maxOrder: 4,
  pendingCount: 5,
  pausedStepOrder: 0,
  items: [],
};
const jiro = { ledgerId: "L0003", name: "二郎", death: "昭和40年3月1日" };
/**
 * Without name and date, to bring out the substitutes （氏名未入力） and 不明.
 */
const unknown = { ledgerId: "L0004", name: "", death: "" };

// Each row gives the change to the base stage, then the hint, then the banner line. The line names
// the 被相続人 only when there are both a name and candidates; otherwise it repeats the hint. isOpen
// matters only without candidates, as the fourth and fifth rows show.
test.each<[string, Partial<InheritanceStage>, string, string]>([
  [
    "a later stage",
    {},
    "2次相続：山田太郎の相続人候補を表示しています。",
    "現在表示：2次相続（被相続人：山田太郎）の相続人候補",
  ],
  [
    "the estate at death",
    { isEstateAtDeath: true },
    "2次相続（死亡時財産）：山田太郎の相続人候補を表示しています。",
    "現在表示：2次相続（死亡時財産）（被相続人：山田太郎）の相続人候補",
  ],
  [
    "nobody inherits",
    { candidateIds: [] },
    "2次相続：山田太郎の相続人候補はありません。",
    "現在表示：2次相続：山田太郎の相続人候補はありません。",
  ],
  [
    "nobody is known to inherit",
    { order: 1, candidateIds: [], isOpen: true },
    "1次相続：山田太郎の相続人は確定していません。管理台帳の様式2の確認事項をご確認ください。",
    "現在表示：1次相続：山田太郎の相続人は確定していません。管理台帳の様式2の確認事項をご確認ください。",
  ],
  [
    "the heirs are known, their shares are not",
    { isOpen: true },
    "2次相続：山田太郎の相続人候補を表示しています。",
    "現在表示：2次相続（被相続人：山田太郎）の相続人候補",
  ],
  [
    "neither order nor name",
    { order: 0, decedentName: "" },
    "相続の相続人候補を表示しています。",
    "現在表示：相続の相続人候補を表示しています。",
  ],
])("the stage shown: %s", (_, change, hint, line) => {
  const shown = { ...stage, ...change };
  // Spreading the lines into one array also proves that a stage alone yields exactly one line.
  expect([successionHint(shown), ...successionLines({ ...noInheritance, stage: shown })]).toEqual([hint, line]);
  expect(stageLabel(shown)).toBe(shown.order === 0 ? "様式2" : `${shown.order}次・様式2`);
});

// Each row gives the change, the banner line, then the count text with listed steps and without.
// The last two rows differ only in pausedStepOrder: 5 is named as 5次, while 0 becomes 次段階.
test.each<[Partial<BulkInheritanceDisplayStatus>, string, string, string]>([
  [
    { mode: "complete" },
    "一括相続計算済み：数次相続3件を4次まで計算しました。",
    "計算済みの数次相続：2件（2次～3次）",
    "2次相続が1件発生しています（計算済み）。",
  ],
  [
    { mode: "safety" },
    "一括相続計算未完了：4次まで計算しました。入力関係の確認が必要です。",
    "計算済みの数次相続：2件（2次～3次・確認が必要）",
    "2次相続が1件発生しています（4次まで計算・確認が必要）。",
  ],
  [
    { mode: "partial" },
    "一括相続計算途中：4次まで計算済み／続き5件",
    "計算済みの数次相続：2件（2次～3次・続き5件）",
    "2次相続が1件発生しています（4次まで計算済み・続き5件）。",
  ],
  [
    { mode: "supplement25-paused", pausedStepOrder: 5 },
    "一括相続計算途中：4次まで計算済み／続き5件",
    "計算済みの数次相続：2件（2次～3次・確認待ち5件）",
    "2次相続が1件発生しています（5次の適用確認待ち・続き5件）。",
  ],
  [
    { mode: "supplement25-paused" },
    "一括相続計算途中：4次まで計算済み／続き5件",
    "計算済みの数次相続：2件（2次～3次・確認待ち5件）",
    "2次相続が1件発生しています（次段階の適用確認待ち・続き5件）。",
  ],
])("a bulk calculation: %o", (change, line, withSteps, withoutSteps) => {
  const bulkStatus = { ...bulk, ...change };
  const nextSuccession = { count: 1, nextOrderBase: 2, items: [jiro] };
  // Order 1 is raised to 2, since following inheritances start there. So orders 1 and 3 give the
  // range 2次～3次, and the first item reads 2次.
  const items = [
    { ...jiro, order: 1 },
    { ...unknown, order: 3 },
  ];
  expect(successionLines({ ...noInheritance, stage, bulkStatus })).toEqual([line, expect.stringContaining("現在表示")]);
  // Listed steps win over nextSuccession: the text counts the 2 steps, not its count of 1.
  expect(nextSuccessionTexts({ ...noInheritance, nextSuccession, bulkStatus: { ...bulkStatus, items } })).toEqual({
    count: withSteps,
    items: ["【2次・計算済み】二郎（死亡：昭和40年3月1日）", "【3次・計算済み】（氏名未入力）（死亡：不明）"],
  });
  // Without listed steps the texts come from nextSuccession, but its deaths are still marked 計算済み
  // because a bulk calculation exists.
  expect(nextSuccessionTexts({ ...noInheritance, nextSuccession, bulkStatus })).toEqual({
    count: withoutSteps,
    items: ["【2次・計算済み】二郎（死亡：昭和40年3月1日）"],
  });
});

test("further inheritances before any bulk calculation, and none", () => {
  const nextSuccession = { count: 2, nextOrderBase: 3, items: [jiro, unknown] };
  expect(nextSuccessionTexts({ ...noInheritance, nextSuccession })).toEqual({
    count: "3次相続が2件発生しています。",
    items: ["【3次】二郎（死亡：昭和40年3月1日）", "【3次】（氏名未入力）（死亡：不明）"],
  });
  // The count decides, not the items: two are still there, and yet there is no banner.
  expect(nextSuccessionTexts({ ...noInheritance, nextSuccession: { ...nextSuccession, count: 0 } })).toBeUndefined();
  expect(successionLines(noInheritance)).toEqual([]);
});
