/*
 * Checks the rules for adoptions, relation words and inheritance calculations through the
 * functions that other programs call. Each test describes a small family in a short text and looks
 * its persons up by name. The rules get functions for document and time, as they do in the
 * program, and the clock stands still so that results can be repeated.
 */
import { expect, test } from "vitest";
import { findCard } from "../../document/cards";
import { inheritance } from "../../heirs/testing/family";
import { inheritanceAuditLog } from "../audit/log";
import { adoptionRules, inheritanceRules, relationWordRules, specialAdoptionRules } from "./inheritance";

/**
 * Date.UTC counts months from 0. Because the clock does not move, measured durations come out as
 * 0.
 */
const now = () => Date.UTC(2026, 0, 1);
const nobody = () => new Set<string>();

test("adoptions are asked about with cards; an unknown date is no number", () => {
  const { document, id } = inheritance("2010-1-1", "故×母 > 子; 養父+養母 > 子(特2000-4-1)");
  const [father, child, adopter] = ["故", "子", "養父"].map((name) => findCard(document, id(name)));
  const rules = adoptionRules(() => document);
  // Days are numbers of the form year, month, day, so 2000-4-1 becomes 20000401. toEqual treats
  // NaN as equal to NaN, which the unknown dissolution day needs.
  expect(rules.getEdgeInfo(adopter, child)).toEqual({
    isAdoptive: true,
    adoptionDate: "平成12年4月1日",
    adoptionSort: 20000401,
    dissolutionDate: "",
    dissolutionSort: Number.NaN,
    adoptiveParentName: "養父",
    adoptedChildName: "子",
  });
  // The day before the adoption, 20000331 against 20000401, so it has not yet taken effect.
  expect(rules.isNotYetEffectiveAtReference(adopter, child, 20000331)).toBe(true);
  expect(rules.getEdgeInfo(null, undefined).isAdoptive).toBe(false);
  const effects = specialAdoptionRules(() => document).buildAssessmentMap(father);
  expect([...effects].map(([personId, { state }]) => [personId, state])).toEqual([[id("子"), "severed"]]);
});

test("both maps of relation words mark the successor of a house head", () => {
  const { document, id } = inheritance("1940-1-1", "故[戸] > 長男, 二男; 家督 長男");
  const rules = relationWordRules(() => document, now);
  // Just the elder son carries the addition for the house head's successor. Both maps must agree
  // in full, which is what the mismatchCount of 0 below repeats for 3 persons.
  const words = { [id("故")]: "被相続人", [id("長男")]: "子・家督相続人", [id("二男")]: "子" };
  expect([rules.getCommonEstimatedRelationMap(), rules.getEstimatedRelationMap()]).toEqual([words, words]);
  expect(rules.ensureKinshipStatus()).toMatchObject({ mode: "common-model", comparedPersonCount: 3, mismatchCount: 0 });
});

test("the bridge gives three snapshots, and only the one of the program's own calculation is recorded", () => {
  const { document, id } = inheritance("2000-1-1", "故+妻 > 子");
  const log = inheritanceAuditLog(now);
  const { bridge, comparison, runFastProductionTest } = inheritanceRules(() => document, nobody, log, now);
  // The order goes in as the text "3" and has to come out as the number 3.
  const legacy = bridge.buildLegacySnapshot(bridge.getDefaultDecedentLedgerId(), "3");
  expect(legacy).toMatchObject({ decedentLedgerId: id("故"), order: 3 });
  expect(comparison.compareSnapshots(legacy, bridge.buildCommonSnapshot(id("故"), 3)).mismatchCount).toBe(0);
  // Neither the legacy nor the common snapshot leaves a trace in the history. The next call does,
  // and it is about the child, not the decedent.
  expect(bridge.getAuditHistory()).toEqual([]);
  expect(bridge.buildSnapshot(id("子"), 0).rows).toHaveLength(3);
  expect(bridge.getProductionStatus()).toMatchObject({ mode: "production-match", decedentLedgerId: id("子") });
  // The second noted calculation, hence sequence 2. It names no decedent, and the status shows
  // that the project's own one was taken.
  expect(runFastProductionTest()).toMatchObject({ decedentLedgerId: id("故"), auditSequence: 2 });
});
