/*
 * Replays a finished calculation on a copy of the document whose cards carry the rows of the
 * common relationship model, and turns the comparison into an `AuditStatus`. The rows of the
 * original cards serve as the yardstick; the rebuilt ones are compared with them as snapshots. An
 * exception during the rebuild or the comparison does not reach the caller but becomes a fallback
 * status. Clock readings before, between and after these steps split the time for the performance
 * breakdown.
 */
import { errorKind } from "#shared/errors";
import type { ProjectDocument } from "../../document/types";
import type { BuildOptions } from "../../heirs/law/types";
import { rememberedForm2Rows } from "../../heirs/quick-calculation";
import { buildForm2Rows } from "../../heirs/rows";
import { relationsOf } from "../../persons/relations";
import { CommonDataError, withCommonRows } from "./common-rows";
import { tenths } from "./continuity";
import { compareSnapshots, type InheritanceComparison, snapshotRows } from "./snapshot";
import { type AuditStatus, comparisonFields, NOTHING_COMPARED, UNCHANGED } from "./status";

/** What was calculated, on which data, and how long it took. */
export interface Calculation {
  readonly document: ProjectDocument;
  readonly decedentId: string;
  readonly order: number;
  readonly options: BuildOptions;
  /**
   * Measured by the caller, in milliseconds; it is added to the time of the audit and not measured
   * again here.
   */
  readonly durationMs: number;
}

/** Works the inheritance out again on the common relationship model, and compares. `now` gives milliseconds since 1970. */
export function auditCalculation(calculation: Calculation, now: () => number): AuditStatus {
  const { document, decedentId, order, options, durationMs } = calculation;
  const relations = relationsOf(document);
  // Stands before the first clock reading and outside the `try`: its time is not counted, since
  // `durationMs` already covers the original run, and an exception here goes to the caller.
  const rows = rememberedForm2Rows(relations, decedentId, order, options);

  const start = now();
  let outcome: AuditStatus;
  let built = start;
  try {
    const common = relationsOf(withCommonRows(document, new Date(start).toISOString()));
    const commonRows = buildForm2Rows(common, decedentId, order, options);
    built = now();
    outcome = compared(compareSnapshots({ rows: snapshotRows(rows) }, { rows: snapshotRows(commonRows) }));
  } catch (error) {
    // Overwrites a reading that the `try` may have taken already, so after a failure all the time
    // up to it counts as `commonProductionMs`, even if the comparison threw.
    built = now();
    outcome = notCompared(error);
  }
  const end = now();

  // With `durationMs` 12.34, `start` 1000 and `end` 1005 this is 17.34, rounded to 17.3.
  const totalMs = tenths(durationMs + end - start);
  // Later keys win over those of `outcome`. An empty `decedentId` is replaced by the decedent
  // found on the cards, or stays empty if there is none. The cache fields are left out when the
  // model was not usable, because spreading `false` adds nothing.
  return {
    ...outcome,
    ...UNCHANGED,
    checkedAt: new Date(end).toISOString(),
    executionSource: "通常相続経路・従来規模影運転比較",
    executionDurationMs: totalMs,
    decedentLedgerId: decedentId || (relations.decedent?.id ?? ""),
    performanceBreakdown: {
      mode: outcome.commonModelUsable ? "通常影運転比較" : "通常影運転比較・退避",
      personCount: document.cards.length,
      legacyShadowMs: tenths(durationMs),
      commonProductionMs: tenths(built - start),
      comparisonMs: tenths(end - built),
      totalMs,
      // Nothing is read through a cache of rows any more; reports still have the fields.
      ...(outcome.commonModelUsable && {
        relationCacheHits: 0,
        relationCacheMisses: 0,
        relationCacheCardCount: document.cards.length,
      }),
    },
  };
}

function compared(comparison: InheritanceComparison): AuditStatus {
  const isMatch = comparison.mismatchCount === 0;
  return {
    mode: isMatch ? "production-match" : "production-fallback",
    label: isMatch ? "共通データ本番参照・一致" : "不一致・従来方式へ安全退避",
    auditMode: "normal-shadow",
    commonModelUsable: true,
    commonDataUsed: isMatch,
    fallbackUsed: !isMatch,
    fallbackCategory: isMatch ? "なし" : "影運転比較不一致",
    ...comparisonFields(comparison),
    reason: isMatch
      ? ""
      : `従来方式との影運転比較で合計${comparison.mismatchCount}件の不一致があるため、この計算は従来方式へ退避しました。`,
  };
}

/**
 * Takes any exception of the `try` block, so `commonModelUsable` is false even if the model was
 * sound and building the rows failed.
 */
function notCompared(error: unknown): AuditStatus {
  // The message of a `CommonDataError` is written for the user. Of other errors just the kind is
  // told, because their text may hold names from the cards.
  const problem = error instanceof CommonDataError ? error.message : errorKind(error);
  return {
    mode: "production-fallback",
    label: "共通データ利用不可・従来方式へ安全退避",
    auditMode: "normal-shadow-fallback",
    commonModelUsable: false,
    commonDataUsed: false,
    fallbackUsed: true,
    fallbackCategory: "共通データ利用不可",
    ...NOTHING_COMPARED,
    reason: `共通データ本番参照を利用できないため、この計算は従来方式へ退避しました：${problem}`,
  };
}
