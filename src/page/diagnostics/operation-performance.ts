import { roundedMs } from "../base/operation-times";
import { onCardDrag } from "../canvas/drag";
import { currentDocument } from "../document/store";
import { operationTimes } from "../document/timed";
import { lineScheduler, onLinesDrawn } from "../lines/drawing";
import { relationReadCounts } from "../persons/relations";
import { summaryRecord } from "./common-model/relation-summary";

const VERSION = "4A-6-final-stabilization-v3";

/** Records each drawing of the lines, and of each card drag what drawing took. Comes after the lines, which end a drag with a drawing. */
export function recordDrawings(): void {
  let drag: { readonly start: number; readonly durations: number[] } | undefined;
  onLinesDrawn((reason, duration) => {
    drag?.durations.push(duration);
    operationTimes.record("relationship-lines", duration, { reason, requestCount: lineScheduler.counts().requests });
  });
  onCardDrag((news, ledgerId) => {
    if (news === "dropped" && drag !== undefined) {
      const { start, durations } = drag;
      const total = durations.reduce((sum, duration) => sum + duration, 0);
      operationTimes.record("card-drag", total, {
        ledgerId,
        pointerDurationMs: roundedMs(performance.now() - start),
        renderCount: durations.length,
        renderMaxMs: roundedMs(Math.max(0, ...durations)),
      });
    }
    drag = news === "pressed" ? { start: performance.now(), durations: [] } : undefined;
  });
}

/** How long the main operations took. Names, order and version are a format of reports. */
export const operationPerformance = Object.freeze({
  version: VERSION,
  getStatus() {
    const { requests, coalesced, deferred, duringDrawing, drawings, totalMs, maxMs } = lineScheduler.counts();
    const reads = relationReadCounts();
    const [hits, misses] = [reads.hits - readsBefore.hits, reads.misses - readsBefore.misses];
    const records = operationTimes.records();
    const summary = summaryRecord.read();
    return {
      version: VERSION,
      checkedAt: new Date().toISOString(),
      personCount: currentDocument().cards.length,
      recordCount: records.length,
      metrics: { ...Object.fromEntries(operationTimes.metrics()), ...drawingMetric() },
      relationshipRenderCount: drawings,
      relationshipRenderTotalMs: roundedMs(totalMs),
      relationshipRenderMaxMs: roundedMs(maxMs),
      relationshipRenderRequestCount: requests,
      relationshipRenderCoalescedCount: coalesced,
      relationshipRenderDeferredCount: deferred,
      relationshipRenderSuppressedDuringRenderCount: duringDrawing,
      relationshipRenderSuppressedPostRenderCount: 0,
      relationCacheHits: hits,
      relationCacheMisses: misses,
      relationCacheCardCount: hits + misses === 0 ? 0 : reads.cardCount,
      stage2bRelationSummary: { last: summary.status ?? null, tally: summary.tally },
      ...operationTimes.judgement(),
      recentRecords: records.slice(-10),
    };
  },
  clear() {
    operationTimes.clear();
    lineScheduler.clearCounts();
    readsBefore = relationReadCounts();
  },
});

/** What was counted when the status was last cleared. The counters themselves go on. */
let readsBefore = { hits: 0, misses: 0 };

/** Of all drawings, also those without a record any more. Their median is not kept. */
function drawingMetric() {
  const lastMs = operationTimes.metrics().get("relationship-lines")?.lastMs;
  const { drawings, totalMs, maxMs } = lineScheduler.counts();
  if (lastMs === undefined) return {};
  const averageMs = roundedMs(totalMs / drawings);
  return {
    "relationship-lines": { count: drawings, lastMs, averageMs, maxMs: roundedMs(maxMs), medianMs: lastMs },
  };
}
