/*
 * Checks when the open project is audited again and what the short summary says. The document
 * store, the log and the last audit live in modules and outlast a single test, so the assertions
 * compare with records made in the same test.
 */
import { beforeEach, expect, test } from "vitest";
import { updateCards } from "../../document/cards";
import { changeDocument, replaceDocument } from "../../document/store";
import { hideEditorModal, openEditor } from "../../editor/session";
import { familyDocument } from "../../persons/testing/family";
import { calculationLog } from "./calculation-log";
import { ensureDetailedAudit, inheritance, lastDetailedAudit } from "./open-project";

beforeEach(() => {
  // A fresh document has other relations, so the audit remembered from an earlier test is not
  // reused.
  replaceDocument(familyDocument({ 故: { decedent: true, death: "平成12年1月1日", children: ["子"] } }));
});

test("the same persons are audited once, unless it is forced", () => {
  const first = ensureDetailedAudit();
  expect(lastDetailedAudit()).toEqual({
    dataSignature: first.dataSignature,
    matched: true,
    comparedPersonCount: 2,
    auditId: first.auditId,
    recordedAt: first.recordedAt,
  });
  // Moving a card changes its style alone; the relations stay the same object, and so the stored
  // record is returned.
  changeDocument((document) => updateCards(document, [{ personId: "子", style: { left: "500px" } }]));
  expect(ensureDetailedAudit()).toBe(first);
  // Forcing adds a second record on the same data, with the first as its predecessor.
  expect(ensureDetailedAudit(true)).toMatchObject({ previousAuditId: first.auditId, consecutiveSameDataCount: 2 });
  changeDocument((document) => updateCards(document, [{ personId: "子", dataset: { name: "一郎" } }]));
  expect(ensureDetailedAudit().dataSignature).not.toBe(first.dataSignature);
});

test("an audit that compares nothing takes the place of the last one too", () => {
  openEditor("子");
  const refused = ensureDetailedAudit(true);
  // The session is shared, so an editor left open would make later audits refuse as well.
  hideEditorModal();
  expect(refused.reason).toContain("人物情報編集パネルを閉じてから");
  expect(lastDetailedAudit()).toMatchObject({ matched: false, auditId: refused.auditId });
  // The very same object: nothing was calculated in between, so reading the log adds no record.
  expect(calculationLog.latest()).toBe(refused);
  expect(inheritance.bridge.getProductionStatus()).toMatchObject({ fallbackCategory: "その他の安全退避" });
});
