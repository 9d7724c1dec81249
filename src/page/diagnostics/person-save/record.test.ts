/*
 * Sends two saves through the editor, one accepted and one refused, and checks which parts of the
 * report move on. Recording has to start before the first save, because the report knows just the
 * attempts its listener has received.
 */
import { expect, test } from "vitest";
import { currentDocument, replaceDocument } from "../../document/store";
import { changeDraft, openEditor, saveEditor } from "../../editor/session";
import { type Input, row } from "../../editor/testing/save";
import { familyDocument } from "../../persons/testing/family";
import { lastPersonSave, recordPersonSaves } from "./record";

const type = (...inputs: readonly Input[]) => {
  for (const input of inputs) changeDraft((draft) => input(draft, currentDocument()));
};

test("the last saves tell what they did", () => {
  recordPersonSaves();
  replaceDocument(familyDocument({ 夫: { sex: "男" }, 妻: { sex: "女" }, 友人: {} }));
  openEditor("夫");
  // One spouse gives 2 edges and one adopted child gives 4, hence the 6 edges of the comparison.
  // The child counts as an adoption, so desiredChildCount stays 0.
  type(row("spouseEntries", "妻"), row("children", "友人", { status: "養子（普通）" }));
  saveEditor();
  expect(lastPersonSave()).toMatchObject({
    transaction: {
      personCount: 3,
      affectedRelationCount: 3,
      error: "",
      normalize: { sourceEdgeCount: 2, changedCardCount: 2 },
    },
    parentChild: { mode: "production-match", desiredChildCount: 0, comparedEdgeCount: 0 },
    adoption: { mode: "production-match", desiredAdoptionCount: 1, comparedEdgeCount: 4, changedCardCount: 2 },
    spouse: { mode: "production-match", desiredCurrentCount: 1, comparedEdgeCount: 2, spouseWriteBack: true },
    comparison: { mode: "shadow-match", comparedEdgeCount: 6, targetLedgerId: "夫" },
  });

  // A second current spouse is refused as an unclear spouse relation. Transaction and spouse then
  // tell of this attempt, while adoption and comparison still tell of the first save.
  type(row("spouseEntries", "友人"));
  saveEditor();
  const { transaction, spouse, adoption, comparison } = lastPersonSave();
  expect(transaction?.normalize).toMatchObject({ changedCardCount: 0, semanticNoop: true });
  expect(spouse).toMatchObject({ mode: "production-blocked", reason: "現配偶者は1人までです。", conflictCount: 1 });
  expect([adoption.mode, comparison.mode]).toEqual(["production-match", "shadow-match"]);
});
