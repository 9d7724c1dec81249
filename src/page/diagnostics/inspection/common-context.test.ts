/*
 * Runs small families through the common model to pin down three results: when a project is
 * usable, which rows follow from the model, and how the kinship words are compared. Every case
 * takes a document from `familyDocument` and passes through `getCommonContext`, whose result the
 * row and kinship checks then read.
 */
import { expect, test } from "vitest";
import { recordedRelationWords } from "../../persons/kinship";
import { relationsOf } from "../../persons/relations";
import { type Family, familyDocument } from "../../persons/testing/family";
import { buildCommonRowsForPerson, compareKinship, getCommonContext } from "./common-context";

const AT = "2024-01-01T00:00:00.000Z";

// The first problem in the context's order gives the reason. The second case has two decedents and
// a marriage on one card alone, yet its text speaks of the error and leaves the warning out.
test.each<[string, Family, string]>([
  ["clean", { 太郎: { decedent: true, sex: "男", spouse: "花子" } }, ""],
  [
    "an error first",
    { 太郎: { decedent: true, spouse: ["花子", { oneSided: true }] }, 次郎: { decedent: true } },
    "ID・人物関係検査にエラーが1件あります。",
  ],
  [
    "a warning",
    { 太郎: { decedent: true, spouse: ["花子", { oneSided: true }] } },
    "ID・人物関係検査に警告が1件あります。",
  ],
  ["no decedent", { 太郎: {} }, "ID・人物関係検査に警告が1件あります。"],
])("the model is usable or not: %s", (_, members, reason) => {
  expect(getCommonContext(familyDocument(members), AT)).toMatchObject({ usable: reason === "", reason });
});

// The two cards of the marriage contradict each other on purpose. 父 gets "former" because 母 says
// so, but keeps the marriage date of his own card.
test("common rows say only what follows from the model", () => {
  const document = familyDocument({
    父: { sex: "男", decedent: true, spouse: ["母", { marriageDate: "昭和1年1月1日" }] },
    母: { sex: "女", spouse: ["父", { status: "former", marriageDate: "昭和2年2月2日" }] },
    養親: {},
    子: { parents: ["父", "母", ["養親", { relation: "養親" }]] },
  });
  const { model } = getCommonContext(document, AT);
  expect(buildCommonRowsForPerson(model, "父")).toMatchObject({
    spouseEntries: [{ personId: "母", name: "母", status: "former", marriageDate: "昭和1年1月1日" }],
    children: [{ personId: "子", relation: "子", status: "嫡出子" }],
    parents: [],
  });
  expect(buildCommonRowsForPerson(model, "養親").children).toMatchObject([{ status: "養子（普通）" }]);
  expect(
    buildCommonRowsForPerson(model, "子")
      .parents.map((row) => row.relation)
      .sort(),
  ).toEqual(["母", "父", "養親"]);
  // An ID that the model does not know gives empty lists instead of an error.
  expect(buildCommonRowsForPerson(model, "他人").parents).toEqual([]);
});

test("one word that differs puts the whole chart back to the engine's words", () => {
  const document = familyDocument({ 太郎: { decedent: true, spouse: "花子", children: ["一郎"] } });
  const context = getCommonContext(document, AT);
  const words = recordedRelationWords(relationsOf(document), Infinity)!;
  expect(compareKinship(context, words, words, AT)).toMatchObject({
    mode: "common-model",
    label: "共通データ参照中",
    comparedPersonCount: 3,
    mismatchCount: 0,
    reason: "",
    decedentLedgerId: "太郎",
  });
  // 花子 differs in both word and kinship class, 一郎 in the word alone, so 2 and 1 add up to 3.
  expect(compareKinship(context, words, { ...words, 花子: "前配偶者", 一郎: "孫" }, AT)).toMatchObject({
    mode: "legacy-fallback",
    label: "従来方式へ退避",
    relationMismatchCount: 2,
    kinshipMismatchCount: 1,
    reason: "従来方式との続柄・親族区分不一致が合計3件あります。",
    kinshipMismatches: [{ ledgerId: "花子", name: "花子", legacy: "その他", common: "配偶者" }],
  });

  // Nothing is compared here, so the count of 0 must not pass for agreement.
  const unusable = getCommonContext(familyDocument({ 太郎: {} }), AT);
  const status = compareKinship(unusable, {}, {}, AT);
  expect(status).toMatchObject({ mode: "legacy-fallback", comparedPersonCount: 0, reason: unusable.reason });
  expect(status).not.toHaveProperty("decedentLedgerId");
});
