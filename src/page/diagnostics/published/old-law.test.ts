/*
 * Checks the rules of the old law from the outside, where persons go in and come back as cards.
 * The first test covers the succession of a house head, the second special relations, which are
 * collected as records and handed back to the same rules. Its last part feeds in unusable values
 * and expects empty answers instead of exceptions.
 */
import { expect, test } from "vitest";
import { findCard } from "../../document/cards";
import { inheritance } from "../../heirs/testing/family";
import { houseHeadRules, specialRelationRules } from "./old-law";

test("other programs ask with cards and get cards", () => {
  const { document, id } = inheritance("1940-1-1", "故[戸][隠1930-1-1] > 長男, 二男; 家督 長男");
  const [decedent, heir, other] = ["故", "長男", "二男"].map((name) => findCard(document, id(name)));
  const rules = houseHeadRules(
    () => document,
    () => new Set(),
  );
  // The headship passed on by retirement ten years before the death, so the day is 19300101 and
  // not 19400101, and the next check finds a transfer during lifetime.
  expect(rules.getKatokuTransferEventInfo(decedent)).toMatchObject({ cause: "retirement", referenceSort: 19300101 });
  expect(rules.hasLifetimeKatokuTransferBeforeDeath(decedent)).toBe(true);
  expect(rules.getKatokuSuccessionAssessment(decedent)).toMatchObject({
    status: "valid",
    designatedCards: [heir],
    candidateAssessments: [{ card: heir, status: "valid" }],
  });
  // The null stands for a card that a caller did not find; it is answered with false.
  const successors = [heir, other, null].filter((card) => rules.oldLawSelectionTargetsDecedent(card, decedent));
  expect(successors).toEqual([heir]);
});

test("special relations go out as the file has them, and come back as records or as anything else", () => {
  const { document, id } = inheritance("1948-1-1", "故+後妻; 後妻 > 連子[廃]; 連子 > 孫; 故≈家 連子(後妻)");
  const card = (name: string) => findCard(document, id(name));
  const rules = specialRelationRules(() => document);
  const [record] = rules.collect();
  expect(record).toMatchObject({ version: 2, type: "step", childId: id("連子"), __ownerCard: card("連子") });
  // The same record is active on the first day and no longer on the second, so the answer depends
  // on the day asked about and not just on the record.
  expect([19400101, 19480101].map((day) => rules.isActive(record, day))).toEqual([true, false]);
  expect(rules.biologicalChildren(card("連子"))).toEqual([card("孫")]);

  const [item] = rules.iezukiStatusesForParent(card("故"), 19480101);
  expect(item).toMatchObject({ mode: "heir", card: card("連子"), parentName: "故", iezuki: { state: "apply" } });
  // Compares with ===, so it works just because the rules hand over the project's own card object
  // and not a copy.
  const context = { isDisinherited: (given: unknown) => given === card("連子") };
  expect(rules.iezukiNotes(item, 19480101, context)[0]).toContain("廃除されています");
  expect(rules.ledgerNotes(id("連子"), card("故"), 19400101, context)).toHaveLength(3);

  // The last value is an object whose grandchildren are not a list, so it gets past the check for
  // a record and has to be dealt with when the relation is read.
  for (const wrong of [undefined, null, "", {}, { grandchildren: 1 }]) {
    expect(rules.isActive(wrong, 19400101)).toBe(false);
    expect(rules.isSupersededByNormalRelation(wrong, 19400101)).toBe(false);
    expect(rules.descendantEntries(wrong)).toEqual([]);
    expect(rules.appliedDescendantIds(wrong, id("連子"))).toEqual(new Set());
    expect(rules.iezukiStatus(wrong, Number.NaN)).toEqual({ mode: "none", needsReview: false, iezuki: null });
    expect(rules.iezukiNotes({ row: wrong }, 19480101)).toEqual([]);
  }
});
