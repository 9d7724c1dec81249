/*
 * Assembles the report of a tester from the fields of the panel, the cards of the open project,
 * the calculation, the performance figures and the action log. Each source that may fail runs
 * through attempt, which puts a substitute in its place, so a broken part costs only itself. The
 * result is unmasked and goes to download.ts, which masks it before writing.
 */
import { errorKind } from "#shared/errors";
import { projectRecord } from "../../document/project-file";
import { currentDocument } from "../../document/store";
import { timed } from "../../document/timed";
import type { Card, OpenRecord } from "../../document/types";
import { ledgerPerformance } from "../../ledger/performance-status";
import type { ChildEntry, ParentEntry } from "../../persons/model";
import { personOf } from "../../persons/person";
import { operationPerformance } from "../operation-performance";
import { type Action, actionLog } from "./action-log";
import { collectInheritanceReportSnapshot } from "./calculation";

/** What the tester writes, as it stands in the fields of the panel. */
export interface Findings {
  readonly tester: string;
  readonly category: string;
  readonly summary: string;
  readonly steps: string;
  readonly expected: string;
  readonly actual: string;
  readonly severity: string;
  readonly freeNote: string;
}

/** What a tester hands in, before it is masked. The order of the keys is a format. */
export interface FieldTestReport extends Findings {
  readonly reportType: "zelkora-field-test";
  /**
   * Literal types: raising the version means changing it here and in buildReportObject, or the
   * compiler objects.
   */
  readonly schemaVersion: 4;
  readonly createdAt: string;
  readonly userAgent: string;
  readonly cardCount: number;
  readonly actionLog: readonly Action[];
  /**
   * The list of notes is typed to hold nothing; the key stays because it belongs to the format.
   */
  readonly diagnostics: { readonly cards: readonly ReturnType<typeof cardRecord>[]; readonly notes: readonly never[] };
  readonly inheritanceResult: OpenRecord;
  readonly performance: OpenRecord;
  /**
   * Null when the project record could not be collected.
   */
  readonly appState: OpenRecord | null;
}

/** What the report asks of the rest of the program. */
export const sources = {
  // These are functions and not values, so that each runs inside attempt and a test can pass
  // others in their place.
  appState: (): OpenRecord => timed("collect-state", () => projectRecord()),
  inheritanceResult: (): OpenRecord => collectInheritanceReportSnapshot(),
  operation: (): OpenRecord => operationPerformance.getStatus(),
  ledger: (): OpenRecord => ledgerPerformance.getStatus(),
};

/** Everything about the open project as it is now. A report is written when something is broken, so what fails is only missing. */
export function buildReportObject(findings: Findings, read: typeof sources = sources): FieldTestReport {
  const { cards } = currentDocument();
  const appState = attempt(read.appState, () => null);
  const diagnostics = { cards: cards.map(cardRecord), notes: [] };
  // The substitute keeps the keys that tell the state, with a status of its own. It has no
  // dataChangedSinceCalculation, so downloadReport doesn't ask about changed data in this case.
  const inheritanceResult = attempt(read.inheritanceResult, (error) => ({
    schemaVersion: 1,
    calculated: false,
    resultAvailable: false,
    status: "collection-error",
    message: "相続計算結果の収集中にエラーが発生しました。",
    error,
  }));
  const performance = collectPerformance(read);
  return {
    reportType: "zelkora-field-test",
    schemaVersion: 4,
    createdAt: new Date().toISOString(),
    tester: findings.tester.trim(),
    category: findings.category,
    summary: findings.summary.trim(),
    steps: findings.steps.trim(),
    expected: findings.expected.trim(),
    actual: findings.actual.trim(),
    severity: findings.severity,
    freeNote: findings.freeNote.trim(),
    userAgent: navigator.userAgent,
    cardCount: cards.length,
    actionLog: actionLog(),
    diagnostics,
    inheritanceResult,
    performance,
    appState,
  };
}

function cardRecord({ dataset }: Card) {
  // Only the reading of the relatives is guarded here. If a card holds unreadable entries, both
  // lists become empty, while the raw texts below still show what was stored.
  const own = attempt(
    () => {
      const { parents, children } = personOf({ dataset });
      return { parentsOwn: parents.map(rowRecord), childrenOwn: children.map(rowRecord) };
    },
    () => ({ parentsOwn: [], childrenOwn: [] }),
  );
  // A card without a name, or with blanks only, is called (無名). These names are also the ones
  // maskedFile hands to the masking.
  return {
    name: dataset.name?.trim() || "(無名)",
    ledgerId: dataset.ledgerId?.trim() ?? "",
    ...own,
    rawChildren: dataset.children ?? "[]",
    rawParents: dataset.parents ?? "[]",
  };
}

/**
 * Leaves out all but three fields of an entry and calls the person's id ledgerId, as the card
 * records do.
 */
function rowRecord({ name, personId, relation }: ParentEntry | ChildEntry) {
  return { name, ledgerId: personId, relation };
}

function collectPerformance(read: typeof sources) {
  // Keeps the first error only: when operation and ledger both fail, the kind told is that of
  // operation, which is read first.
  let collectError = "";
  const status = (collect: () => OpenRecord) =>
    attempt(collect, (error) => {
      collectError ||= error;
      return null;
    });
  const operation = status(read.operation);
  const ledger = status(read.ledger);
  return { operation, ledger, collectError };
}

/** The message of an error may quote a name, so only its kind is told. */
function attempt<Result, Other>(collect: () => Result, otherwise: (error: string) => Other): Result | Other {
  // Catches what is thrown during the call. A collector returning a promise would slip past, since
  // its failure comes later. The full error goes to the console, not into the report.
  try {
    return collect();
  } catch (error) {
    console.error("[field report]", error);
    return otherwise(errorKind(error));
  }
}
