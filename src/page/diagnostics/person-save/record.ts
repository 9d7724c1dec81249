/*
 * Keeps the latest save attempts of the person editor and turns them into status objects on
 * request. The listener set by recordPersonSaves replaces the module's history with a new object
 * at each attempt; lastPersonSave reads that history and works out counts and edges from the
 * documents held in it. The transaction looks at the last attempt of any outcome, a stage at the
 * last attempt that concerned its kind of relation, and the comparison at the last successful
 * save. Until recordPersonSaves has run, the stages stay in their waiting state.
 */
import { errorText } from "#shared/errors";
import { roundedMs } from "../../base/operation-times";
import { personIdOf } from "../../document/cards";
import type { Draft } from "../../editor/draft";
import { hasPerson, PERSON_LISTS } from "../../editor/draft-rows";
import { cardsWithOtherRows } from "../../editor/save/linked-cards";
import type { Unclear } from "../../editor/save/unclear-relations";
import { onSaveAttempt, type SaveAttempt } from "../../editor/session";
import { isAdoptive } from "../../persons/rows";
import { type Comparison, compareRelations, relationEdges } from "./comparison";

/**
 * These kinds serve as keys of the history and of STAGES. A new kind needs an entry in STAGES, a
 * case in wantedCounts and a place in withAttempt, which lists the kinds by hand.
 */
type Kind = Unclear["kind"];

/** The saves of which the diagnostics still have something to tell. */
interface SaveHistory extends Partial<Readonly<Record<Kind | "last" | "stored", SaveAttempt>>> {
  /** When the page began to watch. */
  readonly since: Date;
  /**
   * Carried over from the last successful save that reported a number; refused and failed saves
   * leave it as it is.
   */
  readonly wordCount: number;
}

/**
 * The start time is taken when the module loads, not when recordPersonSaves is called. It stands
 * in for checkedAt as long as a stage has no attempt.
 */
let history: SaveHistory = { since: new Date(), wordCount: 0 };

export function recordPersonSaves(): void {
  onSaveAttempt((attempt) => {
    history = withAttempt(history, attempt);
  });
}

/** An unclear relation concerns one kind of relation; any other refusal none. */
function withAttempt(history: SaveHistory, attempt: SaveAttempt): SaveHistory {
  const { result } = attempt;
  const next = { ...history, last: attempt };
  // A refusal without an exception touches just the kind that was unclear, or nothing but "last"
  // if no relation was unclear. The other stages go on showing their earlier attempt.
  if (!result.ok && result.error === undefined) {
    return result.unclear === undefined ? next : { ...next, [result.unclear.kind]: attempt };
  }
  // A success and an exception both concern all three kinds, but just a success becomes "stored",
  // so the comparison always has a resulting document to work on.
  const all = { ...next, parentChild: attempt, adoption: attempt, spouse: attempt };
  return result.ok ? { ...all, stored: attempt, wordCount: result.work.wordCount ?? history.wordCount } : all;
}

/** What the last saves did, worked out now, and beside them how the project was read when it was opened. */
export function lastPersonSave(loadStatus: object = {}) {
  return {
    /** Undefined before the first save. */
    transaction: history.last && transactionStatus(history.last, history.wordCount, loadStatus),
    parentChild: stageStatus("parentChild", history),
    adoption: stageStatus("adoption", history),
    spouse: stageStatus("spouse", history),
    comparison: comparisonStatus(history),
  };
}

function transactionStatus(attempt: SaveAttempt, wordCount: number, loadStatus: object) {
  const { document, draft, result, endedAt, durationMs } = attempt;
  const personCount = document.cards.length;
  // Undefined for a save that did not succeed, and possible for one that did. In both cases the
  // normalize part below reports zeros and semanticNoop; otherwise it counts the draft's rows with
  // a person and the changed cards other than the person's own.
  const relationsMs = result.ok ? result.work.relationsMs : undefined;
  return {
    checkedAt: endedAt.toISOString(),
    durationMs: roundedMs(durationMs),
    personCount,
    cacheHits: 0,
    cacheGenerations: 0,
    normalize:
      result.ok && relationsMs !== undefined
        ? {
            personCount,
            sourceEdgeCount: PERSON_LISTS.flatMap((list) => draft[list].filter(hasPerson)).length,
            changedCardCount: cardsWithOtherRows(document, result.document, PERSON_LISTS).filter(
              (card) => personIdOf(card) !== draft.personId,
            ).length,
            durationMs: roundedMs(relationsMs),
            indexed: true,
          }
        : {
            personCount,
            sourceEdgeCount: 0,
            changedCardCount: 0,
            durationMs: 0,
            indexed: true,
            semanticNoop: true,
          },
    error: result.ok || result.error === undefined ? "" : errorText(result.error),
    relationshipWriteBack: true,
    saveFormatChanged: false,
    deferredStateSync: false,
    deferredOrderSync: false,
    affectedRelationCount: wordCount,
    loadRelationBaseline: loadStatus,
  };
}

/**
 * Spread into the adoption and spouse stages, not into parentChild. The key conflictCount also
 * acts as a switch: stageStatus passes on the conflict count of an unclear relation just where the
 * stage's fields have that key.
 */
const COUNTS = { dateMismatchCount: 0, conflictCount: 0, dateMismatches: [] };

/** What the status of each kind of relation says, and the lists that hold such relations. */
const STAGES = {
  parentChild: {
    name: "親子API",
    relations: "実親子関係",
    lists: ["parents", "children"],
    fields: { parentChildWriteBack: false, spouseWriteBack: false, adoptionWriteBack: false },
    written: "parentChildWriteBack",
  },
  adoption: {
    name: "養親子・縁組API",
    relations: "養親子関係と縁組情報",
    lists: ["parents", "children", "adoptionEntries"],
    fields: { ...COUNTS, adoptionWriteBack: false, biologicalParentChildWriteBack: false, spouseWriteBack: false },
    written: "adoptionWriteBack",
  },
  spouse: {
    name: "配偶者API",
    relations: "配偶者関係",
    lists: ["spouseEntries"],
    fields: { ...COUNTS, spouseWriteBack: false, parentChildWriteBack: false, adoptionWriteBack: false },
    written: "spouseWriteBack",
  },
} as const;

/**
 * Builds a waiting status first and lets each outcome overwrite parts of it, so the spread of
 * status has to come first in every return. The outcomes are tested in the order no attempt,
 * success, unclear relation, exception.
 */
function stageStatus(kind: Kind, history: SaveHistory) {
  const { name, relations, lists, fields, written } = STAGES[kind];
  const attempt = history[kind];
  const status = {
    ...{ checkedAt: (attempt?.endedAt ?? history.since).toISOString(), targetLedgerId: attempt?.draft.personId ?? "" },
    ...wantedCounts(kind, attempt?.draft),
    ...NOTHING_COMPARED,
    changedCardCount: 0,
    ...fields,
    fallbackUsed: false,
    reason: "",
  };
  if (attempt === undefined) {
    const reason = `次回の人物保存時に、${relations}を共通更新APIで最終確定します。`;
    return { ...status, mode: "production-ready", label: `${name}本番適用・待機中`, reason };
  }
  const { document, draft, result } = attempt;
  if (result.ok) {
    // The lists parents and children hold birth and adoptive rows alike, so this count does not
    // separate the two kinds. Unlike the count in transactionStatus, it includes the person's own
    // card.
    const changedCardCount = cardsWithOtherRows(document, result.document, lists).length;
    // Counts what the cards record after the save, from both sides: one spouse gives 2 edges, one
    // adoption 4.
    const edges = [...relationEdges(result.document, draft.personId)];
    const comparedEdgeCount = edges.filter((edge) => kindOfEdge(edge) === kind).length;
    // The computed key turns the stage's own write-back flag to true. It takes effect because
    // match is spread after status, where fields has set the flag to false.
    const match = { mode: "production-match", label: `${name}本番適用・一致`, [written]: true };
    return { ...status, ...match, comparedEdgeCount, changedCardCount };
  }
  if (result.unclear !== undefined) {
    const { reason, unresolvedInputCount, conflictCount } = result.unclear;
    const blocked = { mode: "production-blocked", label: `${name}保存中止`, fallbackUsed: true, reason };
    // Where the stage has no conflictCount, the expression is false, and spreading false adds
    // nothing.
    return { ...status, ...blocked, unresolvedInputCount, ...("conflictCount" in fields && { conflictCount }) };
  }
  // What is left here is a save that ended with an exception: withAttempt files a refusal with
  // neither error nor unclear relation under "last" alone, so it does not reach a stage.
  const reason = `共通更新APIの適用中に例外が発生したため、直前の従来保存結果へ復元しました：${errorText(result.error)}`;
  return { ...status, mode: "production-fallback", label: `${name}例外・従来方式へ退避`, fallbackUsed: true, reason };
}

/**
 * Counts the rows of the draft itself, before any counterpart is added on other cards. isAdoptive
 * divides the children and parents between parentChild and adoption, so a row counts in one of
 * them and not in both. Without a draft the default empty list makes each count 0.
 */
function wantedCounts(kind: Kind, draft: Draft | undefined) {
  const count = <Row extends { readonly personId: string }>(
    rows: readonly Row[] = [],
    isMeant: (row: Row) => boolean,
  ) => rows.filter((row) => hasPerson(row) && isMeant(row)).length;
  switch (kind) {
    case "parentChild":
      return {
        desiredChildCount: count(draft?.children, (row) => !isAdoptive(row)),
        desiredParentCount: count(draft?.parents, (row) => !isAdoptive(row)),
      };
    case "adoption":
      return { desiredAdoptionCount: count(draft?.children, isAdoptive) + count(draft?.parents, isAdoptive) };
    case "spouse":
      return {
        desiredCurrentCount: count(draft?.spouseEntries, ({ status }) => status === "current"),
        desiredFormerCount: count(draft?.spouseEntries, ({ status }) => status === "former"),
      };
  }
}

/**
 * The order of the tests matters little for spouses, but the last line relies on them being gone.
 * What does not end in "biological" is then an adoption: the adoptive child and parent edges as
 * well as those that start with "adoption|". That is why one adoption counts 4.
 */
function kindOfEdge(edge: string): Kind {
  if (edge.startsWith("spouse|")) return "spouse";
  return edge.endsWith("|biological") ? "parentChild" : "adoption";
}

/**
 * Stands below the functions that spread it, which works because they run after the module has
 * loaded. The type makes sure that a new field of Comparison gets a neutral value here too.
 */
const NOTHING_COMPARED: Comparison = {
  comparedEdgeCount: 0,
  mismatchCount: 0,
  missingCount: 0,
  unexpectedCount: 0,
  unresolvedInputCount: 0,
  missingEdges: [],
  unexpectedEdges: [],
};

/**
 * Compares the draft of the last successful save with the document that this save produced, not
 * with the document open now. Later changes to the project therefore do not alter the result.
 */
function comparisonStatus({ stored, since }: SaveHistory) {
  const status = {
    checkedAt: (stored?.endedAt ?? since).toISOString(),
    targetLedgerId: stored?.draft.personId ?? "",
    relationshipWriteBack: false,
    saveDataWriteBack: false,
  };
  if (stored === undefined || !stored.result.ok) {
    const reason = "次回の人物保存時に、共通関係更新APIの予定結果と従来保存結果を比較します。";
    return { ...status, mode: "shadow-ready", label: "影運転待機中", reason, ...NOTHING_COMPARED };
  }
  const comparison = compareRelations(stored.draft, stored.result.document);
  const { mismatchCount, unresolvedInputCount } = comparison;
  // A match needs both counts at 0. With 2 mismatches and 1 unresolved row the reason names the
  // unresolved row, while the counts report both.
  if (mismatchCount + unresolvedInputCount === 0) {
    return { ...status, mode: "shadow-match", label: "影運転比較・一致", reason: "", ...comparison };
  }
  const reason =
    unresolvedInputCount > 0
      ? "編集行にledgerIdで解決できない関係が含まれています。"
      : "共通関係更新APIの予定結果と従来保存結果が一致しません。従来保存結果は変更していません。";
  return { ...status, mode: "shadow-mismatch", label: "影運転比較・不一致", reason, ...comparison };
}
