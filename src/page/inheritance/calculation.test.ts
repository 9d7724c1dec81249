/*
 * Tests, on small families and without the page, the rules that decide whether a calculation still
 * fits its document. They cover when 附則25条2項 is asked and an acceptance counts, which card fields
 * are inputs, and whether a change lies in the settings or in the persons. The families are
 * written in a short notation, with the date of death after † and [戸] for a house head.
 */
import { afterEach, expect, test } from "vitest";
import { findCard, removeCards, updateCards } from "../document/cards";
import { inheritance } from "../heirs/testing/family";
import { parseStoredArray } from "../persons/stored-rows";
import { acceptedNewLaw, setCalculation } from "./calculation";
import { haveFlagsChanged, inheritanceInputs } from "./inputs";
import { asksForNewLaw } from "./new-law";

// The calculation and the acceptances are state of the module. Undefined without a second argument
// clears both, so no acceptance reaches the next test.
afterEach(() => setCalculation(undefined));

test.each([
  ["a house head without a successor", "1935-4-1", "故[戸] > 長男", true],
  ["with one", "1935-4-1", "故[戸] > 長男; 家督 長男", false],
  ["who had retired", "1935-4-1", "故[戸][隠1930-4-1] > 長男", false],
  ["no house head", "1935-4-1", "故 > 長男", false],
  ["who died under the new law", "1948-4-1", "故[戸] > 長男", false],
])("附則25条2項 can concern %s: %s", (_, when, family, isAsked) => {
  const { document, relations, decedentId } = inheritance(when, family);
  expect(asksForNewLaw(relations, decedentId)).toBe(isAsked);
  // The acceptance is put in force for every family, so what comes back below shows whether it
  // counts for this one.
  setCalculation(undefined, new Set([decedentId]));
  expect([...acceptedNewLaw(document)]).toEqual(isAsked ? [decedentId] : []);
});

test("only what a rule reads counts as a change of the inputs", () => {
  const { document, id } = inheritance("2000-1-1", "故 > 子");
  // Applies the changes one after another and compares only the end with the start.
  const changed = (...changes: readonly Readonly<Record<string, string>>[]) => {
    const after = changes.reduce((now, dataset) => updateCards(now, [{ personId: id("子"), dataset }]), document);
    return inheritanceInputs(after) !== inheritanceInputs(document);
  };
  expect(changed({ kana: "コ", displayRelation: "長男", memo: "済", form4Memo: "済", honseki: "東京都" })).toBe(false);
  expect(changed({ cardFitScale: "0.5", cardMinHeight: "41" })).toBe(false);
  // The field displayRelation counts here, though 長男 did not above: it depends on the value.
  expect([changed({ displayRelation: "養子" }), changed({ relation: "養女" })]).toEqual([true, true]);
  const [parent] = parseStoredArray(findCard(document, id("子"))?.dataset.parents);
  const parents = (fields: object) => ({ parents: JSON.stringify([{ ...(parent as object), ...fields }]) });
  expect([changed(parents({ memo: "改製原戸籍" })), changed(parents({ relation: "養父（普通）" }))]).toEqual([
    false,
    true,
  ]);
  expect(changed({ death: "平成13年1月1日" })).toBe(true);
  // A mark that is set and then emptied equals one that was never there.
  expect(changed({ disinheritanceScoped: '{"L1|auto":"1"}' }, { disinheritanceScoped: "" })).toBe(false);
});

test("a change of 廃除 and 同時死亡の推定 is told from one of the persons, also where these had such a mark", () => {
  const { document, id } = inheritance("2000-1-1", "故 > 兄†2001-1-1, 弟; 兄 > 孫");
  const change = (name: string, dataset: Readonly<Record<string, string>>, before = document) =>
    updateCards(before, [{ personId: id(name), dataset }]);
  const disinherited = change("孫", { disinheritanceScoped: `{"${id("兄")}|auto":"1"}` });
  const isToldOf = (after: typeof document, before = document) => haveFlagsChanged(before, after);
  expect([isToldOf(disinherited), isToldOf(change("兄", { sameDeathScoped: '{"20010101":"1"}' }))]).toEqual([
    true,
    true,
  ]);

  // In both cases a mark disappears because a person went, so the persons have changed and not the
  // settings.
  const withoutBrother = change("孫", { disinheritanceScoped: "" }, removeCards(disinherited, new Set([id("兄")])));
  const withoutGrandchild = removeCards(disinherited, new Set([id("孫")]));
  expect([withoutBrother, withoutGrandchild].map((after) => isToldOf(after, disinherited))).toEqual([false, false]);
  // The other way round, 孫 comes back together with the mark.
  expect([isToldOf(disinherited, withoutGrandchild), isToldOf(change("弟", { death: "平成20年1月1日" }))]).toEqual([
    false,
    false,
  ]);
});
