/*
 * Checks on a started page that clearing the performance status resets its figures without
 * resetting the relation cache's own counters, which the status reads as differences from a
 * remembered start.
 */
import { beforeAll, expect, test } from "vitest";
import { currentDocument } from "../document/store";
import { relationReadCounts, relationsOf } from "../persons/relations";
import { startPage } from "../testing/start-page";
import { operationPerformance } from "./operation-performance";

beforeAll(startPage);

test("a cleared status begins at 0; the counters of the relation cache themselves go on", () => {
  relationsOf(currentDocument());
  const { hits } = relationReadCounts();
  operationPerformance.clear();
  const cleared = {
    relationshipRenderCount: 0,
    relationCacheHits: 0,
    relationCacheMisses: 0,
    relationCacheCardCount: 0,
  };
  // With no reads since the clearing, the card count is reported as 0 too, even though the cache
  // was filled above.
  expect(operationPerformance.getStatus()).toMatchObject(cleared);
  relationsOf(currentDocument());
  expect(operationPerformance.getStatus()).toMatchObject({ relationCacheHits: 1, relationCacheCardCount: 1 });
  expect(relationReadCounts().hits).toBe(hits + 1);
});
