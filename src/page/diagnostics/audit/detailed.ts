/*
 * Builds one snapshot of the inheritance from the cards as they are and one from cards rewritten
 * by the common model, then compares the two. `auditInDetail` owns the clock and hands `compare` a
 * timer for its phases, so that function deals with the outcome alone. The common context comes
 * first, since its verdict and model decide whether the rest runs. Being unable to compare is a
 * normal result with a reason, not an exception.
 */
import { errorKind } from "#shared/errors";
import type { ProjectDocument } from "../../document/types";
import type { BuildOptions } from "../../heirs/law/types";
import { getCommonContext } from "../inspection/common-context";
import { withModelRows } from "./common-rows";
import { tenths } from "./continuity";
import { dataSignatureOf } from "./signature";
import { buildSnapshot, compareSnapshots } from "./snapshot";
import { type AuditStatus, comparisonFields, NOTHING_COMPARED, UNCHANGED } from "./status";

export interface DetailedAudit {
  readonly document: ProjectDocument;
  readonly options: BuildOptions;
  /** What is typed there is not on the cards yet, so nothing is compared. */
  readonly isEditorOpen: boolean;
}

/**
 * Works the decedent's inheritance out twice, from the cards and from the common relationship model, and compares everybody.
 * Unlike the comparison of a calculation it wants a project without any warning. `now` gives milliseconds since 1970.
 */
export function auditInDetail(audit: DetailedAudit, now: () => number): AuditStatus {
  const { document } = audit;
  const start = now();
  // The context, both snapshots and the status bear this one time, that of the start.
  const at = new Date(start).toISOString();
  // A phase that is not reached stays 0 in the report, for example the last three when the editor
  // is open.
  const phases = {
    collectSignatureMs: 0,
    commonContextMs: 0,
    legacyShadowMs: 0,
    commonProductionMs: 0,
    comparisonMs: 0,
  };
  const phase = <Result>(name: keyof typeof phases, work: () => Result): Result => {
    const begin = now();
    const result = work();
    // Skipped when `work` throws: the phase then stays 0 and its time shows up in
    // `orchestrationMs`.
    phases[name] = now() - begin;
    return result;
  };

  const { personCount, dataSignature } = phase("collectSignatureMs", () => dataSignatureOf(document));
  const outcome = compare(audit, at, phase);
  const durationMs = now() - start;

  const executionDurationMs = tenths(durationMs);
  // What remains of the total after all phases: 11000 ms less five phases of 1000 ms is 6000 ms. A
  // clock set back during the run can make it negative, so it is reported as at least 0.
  const orchestrationMs = Object.values(phases).reduce((rest, duration) => rest - duration, durationMs);
  // The keys after `outcome` win, so a refused or failed audit also bears the mode
  // `detailed-shadow`, the signature and the times.
  return {
    ...outcome,
    ...UNCHANGED,
    checkedAt: at,
    auditMode: "detailed-shadow",
    executionSource: "検査画面・詳細監査（全件比較）",
    executionDurationMs,
    dataSignature,
    personCountAtExecution: personCount,
    performanceBreakdown: {
      mode: "詳細監査（全件比較）",
      personCount,
      ...Object.fromEntries(Object.entries(phases).map(([name, duration]) => [name, tenths(duration)])),
      orchestrationMs: tenths(Math.max(orchestrationMs, 0)),
      totalMs: executionDurationMs,
    },
  };
}

/**
 * Leaves out `collectSignatureMs`, which is measured before `compare` is called.
 */
type Phase = "commonContextMs" | "legacyShadowMs" | "commonProductionMs" | "comparisonMs";

function compare(
  { document, options, isEditorOpen }: DetailedAudit,
  at: string,
  phase: <Result>(name: Phase, work: () => Result) => Result,
): AuditStatus {
  // Stands outside the `try` below, so an exception from here reaches the caller of the audit.
  const { usable, reason, model } = phase("commonContextMs", () => getCommonContext(document, at));
  // `commonModelUsable` tells of the model alone and stays true when the editor or an exception
  // stopped the audit. The log relies on this to name the fallback category.
  const notCompared = (why: string): AuditStatus => ({
    mode: "production-unavailable",
    label: "詳細監査を実行できません",
    commonModelUsable: usable,
    commonDataUsed: false,
    fallbackUsed: true,
    ...NOTHING_COMPARED,
    reason: why,
  });
  const failed = (why: string) => notCompared(`相続判定の詳細監査中に例外が発生しました：${why}`);
  // Goes before the editor check, so the reason given by the inspection wins if both apply.
  if (!usable) return notCompared(reason);
  if (isEditorOpen) return failed("人物情報編集パネルを閉じてから詳細監査を実行してください。");

  try {
    // Both sides use the same arguments and the same time, so a difference comes from the rows
    // that the model changed. If one side got other options, mismatches would say nothing about
    // the model.
    const snapshotOf = (project: ProjectDocument) => buildSnapshot(project, "", 1, options, at);
    const legacySnapshot = phase("legacyShadowMs", () => snapshotOf(document));
    // Rewriting the cards is timed together with the calculation on them.
    const commonSnapshot = phase("commonProductionMs", () => snapshotOf(withModelRows(document, model)));
    const comparison = phase("comparisonMs", () => compareSnapshots(legacySnapshot, commonSnapshot));
    const { mismatchCount } = comparison;
    const isMatch = mismatchCount === 0;
    return {
      mode: isMatch ? "production-match" : "production-fallback",
      label: isMatch ? "詳細監査・共通データと従来方式が一致" : "詳細監査不一致・従来方式へ安全退避",
      commonModelUsable: true,
      commonDataUsed: isMatch,
      fallbackUsed: !isMatch,
      ...comparisonFields(comparison),
      reason: isMatch
        ? ""
        : `従来方式との詳細監査で合計${mismatchCount}件の不一致があるため、本番計算は従来方式へ退避します。`,
      decedentLedgerId: legacySnapshot.decedentLedgerId,
      legacySnapshot,
      commonSnapshot,
    };
  } catch (error) {
    // The message is dropped because it may hold names of persons; a `TypeError` is reported by
    // its kind alone.
    return failed(errorKind(error));
  }
}
