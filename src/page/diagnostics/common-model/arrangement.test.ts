/*
 * Compares the whole arrangement status of one small family with a plan written out by hand. The
 * same plan is expected from both models, so the test fixes the text format of each list as well
 * as their agreement.
 */
import { expect, test } from "vitest";
import { familyDocument } from "../../persons/testing/family";
import { ensureLayoutStatus } from "./arrangement";

test("the common model gives the same arrangement, in which former spouses play no part", () => {
  // L1 is only a former spouse of L3, so it ends up with no relatives, in a component of its own.
  // L5 has no entry and is known just from its parents' lists.
  const document = familyDocument({
    L3: { sex: "男", decedent: true, spouses: ["L2", ["L1", { status: "former" }]], children: ["L5", "L4"] },
    L2: { sex: "女", children: ["L5", "L4"] },
    L4: { birth: "昭和30年1月1日", data: { zkPinned: "1" } },
  });
  // Both parents name L5 first, yet childOrder puts L4 first, the only one with a birth date.
  const plan = {
    spouses: ["L1:", "L2:L3", "L3:L2", "L4:", "L5:"],
    parents: ["L1:", "L2:", "L3:", "L4:L2,L3", "L5:L2,L3"],
    children: ["L1:", "L2:L4,L5", "L3:L4,L5", "L4:", "L5:"],
    coParents: ["L1:", "L2:L3", "L3:L2", "L4:", "L5:"],
    adjacency: ["L1:", "L2:L3,L4,L5", "L3:L2,L4,L5", "L4:L2,L3", "L5:L2,L3"],
    components: ["0:L2,L3,L4,L5", "1:L1"],
    roots: ["L1:L1", "L2,L3,L4,L5:L2"],
    primaryPartners: ["L1:", "L2:L3", "L3:L2", "L4:", "L5:"],
    childOrder: ["L1+:", "L2+L3:L4,L5", "L3+L2:L4,L5", "L4+:", "L5+:"],
    pinnedCards: ["L4"],
  };
  expect(ensureLayoutStatus(document, "2024-01-01T00:00:00.000Z")).toEqual({
    checkedAt: "2024-01-01T00:00:00.000Z",
    mode: "common-model",
    label: "共通データ参照中",
    reason: "",
    source: "zelkora-common-relations-v1",
    commonModelUsable: true,
    matchesLegacyPlan: true,
    mismatchCount: 0,
    mismatches: [],
    relationshipWriteBack: false,
    positionWriteBackOnExecute: true,
    legacyPlan: plan,
    commonPlan: plan,
  });
});
