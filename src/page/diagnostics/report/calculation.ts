/*
 * Turns the last shown inheritance calculation into one plain record for the field report. The
 * rows of the calculation become judgments, and from these come the heirs, the doubtful cases, the
 * type and the summary of ranks. Beside them stand the chain of stages, the already known blocks
 * of form 3 and the latest audit entry. The project is read once and compared with the document
 * kept in the calculation, which tells whether the data changed in between. Without a calculation
 * the same keys are there, with empty or default values.
 */
import { currentDocument } from "../../document/store";
import { overOneDenominator } from "../../heirs/law/fractions";
import type { Form2Row } from "../../heirs/law/types";
import { type CalculatedStage, type ChainStage, shownCalculation } from "../../inheritance/calculation";
import { haveFlagsChanged } from "../../inheritance/inputs";
import { shownRows } from "../../inheritance/stage-rows";
import { type Form3Block, type Form3Row, knownForm3Blocks, nobodyLabel } from "../../ledger/form3/blocks";
import type { Relations } from "../../persons/model";
import { relationsOf } from "../../persons/relations";
import { calculationLog } from "../audit/calculation-log";
import { dataSignatureOf } from "../audit/signature";

/**
 * The calculation as the user saw it, for a report about it. It calculates nothing that was not there. Names and order of the
 * keys are a format: by them the report decides what to mask.
 */
export function collectInheritanceReportSnapshot() {
  // Relations, rows and the current signature are all taken from this one document, so they
  // describe the same state. Within the function the name hides the browser's global document.
  const document = currentDocument();
  const relations = relationsOf(document);
  const calculation = shownCalculation();
  // Without a calculation there are no rows, and everything derived from them below becomes empty
  // without further checks.
  const rows = calculation === undefined ? [] : shownRows(document);
  const judgments = judgmentRows(rows);
  // The row of the decedent is kept out of heirs and reviews. A row with another candidate value
  // is in neither list, but it stays in judgments.
  const heirs = judgments.filter(({ decedent, candidate }) => !decedent && candidate === "候補");
  const reviews = judgments.filter(({ decedent, candidate }) => !decedent && candidate === "要確認");
  const decedentRow = rows.find((row) => row.decedent);
  const shown = calculation?.shown;
  // No calculation and no known blocks both end as an empty list, so cachedStagesAvailable needs
  // only the length.
  const cachedStages = (calculation && knownForm3Blocks(document, calculation)) ?? [];
  const now = dataSignatureOf(document);
  // The signature of the document as it was calculated, to be held against the current one. It is
  // empty without a calculation, which is why dataChangedSinceCalculation checks for one first: an
  // empty text would otherwise count as a change.
  const before = calculation ? dataSignatureOf(calculation.document).dataSignature : "";
  // The row of the decedent decides; if there is none, the first row does, and without rows the
  // key is empty, which LAW_PERIODS labels 不明.
  const lawPeriodKey = decedentRow?.inheritanceLawPeriodKey ?? rows[0]?.inheritanceLawPeriodKey ?? "";

  // Before anything is calculated the active stage is given as order 1, suborder 0, and the active
  // decedent is the initial one.
  return {
    schemaVersion: 1,
    capturedAt: new Date().toISOString(),
    calculated: calculation !== undefined,
    resultAvailable: judgments.length > 0,
    ...statusOf(calculation !== undefined, judgments.length > 0),
    activeStage: { successionOrder: shown?.order ?? 1, subOrder: shown?.subOrder ?? 0, ...basisOf(shown) },
    initialDecedent: personRecord(relations, relations.decedent?.id),
    activeDecedent: personRecord(relations, shown?.ledgerId ?? relations.decedent?.id),
    inheritanceReferenceDate: decedentRow?.inheritanceReferenceDate ?? "",
    lawPeriodKey,
    lawPeriodLabel: LAW_PERIODS[lawPeriodKey],
    calculationType: typeOf(heirs),
    katokuCause: decedentRow?.katokuCause ?? "",
    katokuCauseLabel: decedentRow?.katokuCauseLabel ?? "",
    rankSummary: rankSummary(heirs, calculation !== undefined),
    heirCount: heirs.length,
    reviewCount: reviews.length,
    heirs,
    reviews,
    judgments,
    calculationTrail: (calculation?.stages ?? []).map(trailRecord),
    cachedStages: cachedStages.map(blockRecord),
    cachedStagesAvailable: cachedStages.length > 0,
    flagsChangedSinceCalculation: calculation !== undefined && haveFlagsChanged(calculation.document, document),
    dataChangedSinceCalculation: calculation !== undefined && before !== now.dataSignature,
    signatureAtCalculation: before,
    currentDataSignature: now.dataSignature,
    currentPersonCount: now.personCount,
    audit: auditRecord(),
    auditTally: calculationLog.tally() ?? null,
  };
}

/**
 * Indexed by the law period key of a row. The empty key must stay, since it is what is looked up
 * when there are no rows.
 */
const LAW_PERIODS = {
  old_civil_code: "旧民法期",
  emergency_law: "応急措置法期",
  postwar_1948_1980: "昭和23年民法期（昭和55年改正前）",
  current: "現行民法期",
  "": "不明",
};

/**
 * Tells three cases apart: nothing calculated, calculated with rows, and calculated although no
 * rows could be had. The last one has a status of its own, so that it isn't mistaken for a result
 * without heirs.
 */
function statusOf(isCalculated: boolean, hasRows: boolean) {
  if (!isCalculated) return { status: "not-calculated", message: "相続計算は実行されていません。" };
  return hasRows
    ? { status: "calculated", message: "作成済みの相続計算結果を記録しました。" }
    : {
        status: "calculated-result-cache-missing",
        message: "相続計算中ですが、作成済みの結果キャッシュを取得できませんでした。",
      };
}

/**
 * Shared by the active stage and the trail, so both carry the same two keys. A missing stage or
 * basis reads "auto".
 */
function basisOf(stage: Pick<ChainStage, "estateBasis"> | undefined) {
  return { estateBasis: stage?.estateBasis ?? "auto", separateDeathLineage: false };
}

/**
 * An unknown or missing id still gives a full record: the id as asked for, or an empty one, and
 * empty texts for the rest.
 */
function personRecord(relations: Relations, id = "") {
  const { name = "", data = {} } = relations.person(id) ?? {};
  return { ledgerId: id, name, birth: data.birth?.trim() ?? "", death: data.death?.trim() ?? "" };
}

/**
 * Derived from what judgmentRows returns, so typeOf and rankSummary follow when a key there
 * changes.
 */
type JudgmentRow = ReturnType<typeof judgmentRows>[number];

/**
 * Copies each row key by key instead of passing it on, so a new field of Form2Row enters the
 * report only when it is added here.
 */
function judgmentRows(rows: readonly Form2Row[]) {
  // The shares of all rows are handed over together, because a common denominator can't be found
  // row by row. The map is keyed by ledger id, so two rows with the same id would both show the
  // later share.
  const shares = overOneDenominator(new Map(rows.map((row) => [row.ledgerId, row.legalShare])));
  return rows.map((row) => ({
    ledgerId: row.ledgerId,
    name: row.name,
    birth: row.birth,
    death: row.death,
    lifeStatus: row.lifeStatus,
    decedent: row.decedent,
    relationToDecedent: row.relationToDecedent,
    kinshipClass: row.kinshipClass,
    candidate: row.candidate,
    legalShare: shares.get(row.ledgerId) ?? "",
    reasonText: row.reasonText,
    warnings: cleaned(row.warnings),
    rankCategory: row.rankCategory,
    ascendantGeneration: row.ascendantGeneration,
    branchKey: row.branchKey,
    oldLawDesignatedInheritanceType: row.oldLawDesignatedInheritanceType,
    oldLawIsanRank: row.oldLawIsanRank,
    /** Only 詳細設定計算 knows it. */
    renunciation: false,
    disinheritance: row.disinheritance,
    disinheritanceApplied: row.disinheritanceApplied,
    sameDeathPresumption: row.sameDeathPresumption,
    sameDeathPresumedForDecedent: row.sameDeathPresumedForDecedent,
    supplement25NewLawApplied: row.supplement25NewLawApplied,
    nextSuccession: row.nextSuccessionInfo
      ? { order: row.nextSuccessionInfo.order, heirNames: cleaned(row.nextSuccessionInfo.heirNames) }
      : null,
  }));
}

/**
 * Trimming comes before the Set, so texts that differ only in outer blanks count as one: [" a",
 * "a", " "] becomes ["a"]. The order of first appearance stays.
 */
function cleaned(texts: readonly string[]): readonly string[] {
  return [...new Set(texts.map((text) => text.trim()))].filter((text) => text !== "");
}

/**
 * One heir with "katoku" settles the type, even if others have "isan". Without heirs the answer is
 * 通常相続.
 */
function typeOf(heirs: readonly JudgmentRow[]): string {
  const types = heirs.map((heir) => heir.oldLawDesignatedInheritanceType);
  if (types.includes("katoku")) return "家督相続";
  return types.includes("isan") ? "旧民法遺産相続" : "通常相続";
}

/** "第1順位", by the heirs' ranks; a spouse has none. */
function rankSummary(heirs: readonly JudgmentRow[], isCalculated: boolean): string {
  // Drops zero and negative ranks, removes doubles and sorts: [3, 1, 3, 0] gives "第1・3順位". The
  // comparison by number is needed because the default sort compares texts and would put 10 before
  // 2.
  const ranks = (numbers: readonly number[]) => {
    const sorted = [...new Set(numbers.filter((number) => number > 0))].sort((a, b) => a - b);
    return sorted.length === 0 ? "" : `第${sorted.join("・")}順位`;
  };
  const type = typeOf(heirs);
  if (type === "家督相続") return type;
  // Ranks of the old law are tried first and only for that type. If no heir has a positive one,
  // the text falls through to rankCategory and then has no type in front.
  const oldRanks = type === "旧民法遺産相続" ? ranks(heirs.map((heir) => heir.oldLawIsanRank)) : "";
  if (oldRanks !== "") return `${type}・${oldRanks}`;
  const now = ranks(heirs.map((heir) => heir.rankCategory));
  if (now !== "") return now;
  // Reached only when no heir has a positive rank, so a spouse found here has no ranked heir
  // beside them.
  if (heirs.some((heir) => heir.relationToDecedent === "配偶者")) return "配偶者のみ";
  return isCalculated ? "相続人候補なし" : "";
}

/**
 * Renames order to successionOrder, the key that activeStage and the blocks use too.
 */
function trailRecord(stage: CalculatedStage) {
  const { ledgerId, order, subOrder, inheritedShareFromRoot } = stage;
  return { ledgerId, successionOrder: order, subOrder, inheritedShareFromRoot, ...basisOf(stage) };
}

/**
 * The rows of a block are never an empty list: without heirs there is one placeholder row, marked
 * by empty.
 */
function blockRecord(block: Form3Block) {
  const { decedentLedgerId, decedentName, decedentBirth, decedentDeath, successionOrder, subOrder } = block;
  return {
    decedentLedgerId,
    decedentName,
    decedentBirth,
    decedentDeath,
    successionOrder,
    subOrder,
    separateDeathLineage: false,
    inheritedShareFromRoot: block.inheritedShareFromRoot,
    rows: block.rows.length === 0 ? [nobodyRecord(block)] : block.rows.map(heirRecord),
  };
}

/** Stands for the heirs of an inheritance without any. */
function nobodyRecord(block: Form3Block) {
  // Has the same keys as heirRecord, so a reader can treat both alike. Here name is a label and no
  // person, which the empty id and the flag show.
  return {
    ledgerId: "",
    name: nobodyLabel(block),
    relationToDecedent: "",
    inheritanceState: "",
    legalShare: "",
    legalShareFromRoot: "",
    warningText: "",
    warnings: [],
    empty: true,
  };
}

function heirRecord(row: Form3Row) {
  // The shares are taken in their display form, as texts, which is why the placeholder row can use
  // an empty text for them.
  const { ledgerId, name, relationToDecedent, inheritanceState, warningText, warnings } = row;
  return {
    ledgerId,
    name,
    relationToDecedent,
    inheritanceState,
    legalShare: row.legalShareDisplay,
    legalShareFromRoot: row.legalShareFromRootDisplay,
    warningText,
    warnings,
    empty: false,
  };
}

/** What the last comparison of a calculation said; null when there was none. */
function auditRecord() {
  const latest = calculationLog.latest();
  if (latest === undefined) return null;
  // The history is needed only for the two counts below; auditHistoryCount is copied from the
  // latest entry instead of being counted here.
  const history = calculationLog.history();
  // Missing texts become empty, missing counts 0 and missing flags false. A zero here may
  // therefore also mean that the entry had no such number.
  return {
    mode: latest.mode ?? "",
    label: latest.label ?? "",
    auditId: latest.auditId,
    executionSource: latest.executionSource,
    personCountAtExecution: latest.personCountAtExecution,
    dataSignature: latest.dataSignature,
    executionDurationMs: latest.executionDurationMs,
    candidateMismatchCount: latest.candidateMismatchCount ?? 0,
    rankMismatchCount: latest.rankMismatchCount ?? 0,
    representationMismatchCount: latest.representationMismatchCount ?? 0,
    legalShareMismatchCount: latest.legalShareMismatchCount ?? 0,
    commonDataUsed: latest.commonDataUsed === true,
    fallbackUsed: latest.fallbackUsed === true,
    fallbackCategory: latest.fallbackCategory,
    reason: latest.reason ?? "",
    auditHistoryCount: latest.auditHistoryCount,
    fallbackHistoryCount: history.filter(({ fallbackUsed }) => fallbackUsed === true).length,
    mismatchHistoryCount: history.filter(({ mismatchCount = 0 }) => mismatchCount > 0).length,
    performanceStatus: latest.performanceStatus,
  };
}
