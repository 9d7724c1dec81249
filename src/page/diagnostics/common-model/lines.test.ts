/*
 * Checks which lines follow from small families, and the status when both models agree, when they
 * differ and when no comparison is possible.
 */
import { expect, test } from "vitest";
import { type Family, familyDocument } from "../../persons/testing/family";
import { ensureLineStatus } from "./lines";

const statusOf = (members: Family) => ensureLineStatus(familyDocument(members), "2024-01-01T00:00:00.000Z");

test("the common model gives the same lines", () => {
  // Both parents list 一郎, who becomes a bundle of the couple. 養子 is listed by 花子 alone and stays a
  // single-parent link.
  const status = statusOf({
    花子: { sex: "女", children: ["一郎", ["養子", { status: "養子（普通）" }]] },
    太郎: { sex: "男", decedent: true, spouses: ["花子", ["前妻", { status: "former" }]], children: ["一郎"] },
  });
  const plan = {
    spouse: ["前妻||太郎|former", "太郎||花子|current"],
    bundles: ["太郎||花子=>一郎|biological"],
    singleParentChild: ["花子=>養子|adoptive"],
  };
  expect(status).toMatchObject({
    mode: "common-model",
    label: "共通データ参照中",
    reason: "",
    mismatchCount: 0,
    writeBack: false,
    legacyPlan: plan,
    commonPlan: plan,
  });
});

test("a father of unknown sex is one by the word on the card alone", () => {
  // 太郎 has no sex on the card, so only the word 父 in the child's row makes him the father. The
  // common side finds no father and gives two single links in place of the bundle.
  const members: Family = { 太郎: { decedent: true, spouse: "花子" }, 花子: { sex: "女", children: ["子"] } };
  // The reason counts categories, not lines: three lines differ here, in two categories.
  expect(statusOf({ ...members, 子: { parents: [["太郎", { relation: "父" }]] } })).toMatchObject({
    mode: "legacy-fallback",
    label: "従来方式へ退避",
    commonModelUsable: true,
    matchesLegacyPlan: false,
    reason: "従来方式との関係線プラン不一致が2区分あります。",
    mismatches: [
      { category: "bundles", legacyOnly: ["太郎||花子=>子|biological"], commonOnly: [] },
      { category: "singleParentChild", legacyOnly: [], commonOnly: ["太郎=>子|biological", "花子=>子|biological"] },
    ],
  });
});

test("without a decedent there is nothing to compare", () => {
  // An unusable model leaves both plans null, and mismatchCount stays 0 although the mode is the
  // fallback.
  expect(statusOf({ 太郎: { spouse: "花子" } })).toMatchObject({
    mode: "legacy-fallback",
    commonModelUsable: false,
    mismatchCount: 0,
    legacyPlan: null,
    commonPlan: null,
    reason: "ID・人物関係検査に警告が1件あります。",
  });
});
