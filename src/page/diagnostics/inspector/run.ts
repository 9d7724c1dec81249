import type { ProjectDocument } from "../../document/types";
import { ledgerPerformance } from "../../ledger/performance-status";
import { lastLoadStatus } from "../../project/session";
import type { AuditRecord, LatestAuditRecord } from "../audit/log";
import { type AuditStatus, NOTHING_COMPARED, UNCHANGED } from "../audit/status";
import { ensureLayoutStatus } from "../common-model/arrangement";
import { ensureLineStatus } from "../common-model/lines";
import { getCommonContext } from "../inspection/common-context";
import type { CommonRelationshipModel, compareRelationshipModel } from "../inspection/common-model";
import type { RelationInspectionResult } from "../inspection/inspection";
import { operationPerformance } from "../operation-performance";
import { lastPersonSave } from "../person-save/record";
import { relationWordRules } from "../published/inheritance";

/** What is known of the persons and their relations, and how the features that rest on them do. Names are those of reports. */
export interface InspectorResult extends RelationInspectionResult {
  readonly commonRelationshipModel?: CommonRelationshipModel;
  readonly commonModelComparison?: ReturnType<typeof compareRelationshipModel>;
  readonly relationshipLineCommonStatus?: Status<ReturnType<typeof ensureLineStatus>>;
  readonly autoLayoutCommonStatus?: Status<ReturnType<typeof ensureLayoutStatus>>;
  readonly kinshipCommonStatus?: Status<ReturnType<ReturnType<typeof relationWordRules>["ensureKinshipStatus"]>>;
  readonly parentChildUpdateApiStatus?: Status<Saves["parentChild"]>;
  readonly adoptionUpdateApiStatus?: Status<Saves["adoption"]>;
  readonly spouseUpdateApiStatus?: Status<Saves["spouse"]>;
  readonly relationshipUpdateApiStatus?: Status<Saves["comparison"]>;
  readonly inheritanceComparisonStatus?: AuditStatus & Partial<AuditRecord & LatestAuditRecord>;
  readonly operationPerformanceStatus?: Status<ReturnType<typeof timings>["operationPerformanceStatus"]>;
  readonly ledgerPerformanceStatus?: Status<ReturnType<typeof timings>["ledgerPerformanceStatus"]>;
}

type Saves = ReturnType<typeof lastPersonSave>;

/** A status that comes from outside may lack anything, and its kinds have different fields. */
type Status<Kinds> = {
  readonly [Field in Kinds extends unknown ? keyof Kinds : never]?: Kinds extends unknown
    ? Field extends keyof Kinds
      ? Kinds[Field]
      : never
    : never;
};

/** Inspects the persons and asks every feature that works on them. `at` is the time that the result bears. */
export function inspect(document: ProjectDocument, at: string): InspectorResult {
  const { inspection, model, comparison } = getCommonContext(document, at);
  const saves = tried(() => lastPersonSave());
  return {
    ...inspection,
    commonRelationshipModel: model,
    commonModelComparison: comparison,
    relationshipLineCommonStatus: tried(() => ensureLineStatus(document, at)),
    autoLayoutCommonStatus: tried(() => ensureLayoutStatus(document, at)),
    kinshipCommonStatus: tried(() =>
      relationWordRules(
        () => document,
        () => Date.parse(at),
      ).ensureKinshipStatus(),
    ),
    parentChildUpdateApiStatus: saves?.parentChild,
    adoptionUpdateApiStatus: saves?.adoption,
    spouseUpdateApiStatus: saves?.spouse,
    relationshipUpdateApiStatus: saves?.comparison,
    inheritanceComparisonStatus: {
      checkedAt: at,
      mode: "production-ready",
      label: "通常高速参照・詳細監査未実行",
      commonModelUsable: true,
      ...NOTHING_COMPARED,
      ...UNCHANGED,
      reason:
        "共通データ本番参照は有効です。100人以上の通常相続は高速参照で計測し、従来方式との全件比較は詳細監査ボタンで実行します。",
    },
    ...timings(),
  };
}

/** How long operations took up to now. */
export function timings() {
  return {
    operationPerformanceStatus: operationPerformance.getStatus(),
    ledgerPerformanceStatus: ledgerPerformance.getStatus(),
  };
}

export function clearTimings(): void {
  operationPerformance.clear();
  ledgerPerformance.clear();
}

/** The last save of a person, and how the relations were read when the project was opened. Reports tell what is so now. */
export function lastWork() {
  return { save: lastPersonSave().transaction, load: lastLoadStatus() };
}

/** A feature that fails is missing in the result, which may be how somebody finds out why. */
function tried<Result>(ask: () => Result): Result | undefined {
  try {
    return ask();
  } catch (error) {
    console.error("[inspector]", error);
    return undefined;
  }
}
