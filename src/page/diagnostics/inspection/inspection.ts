/*
 * Runs all the checks over one set of persons and assembles a report of errors, warnings, counts
 * and relation keys. The raw input is first turned into subjects, which every check shares. The
 * row pass supplies the rows and keys that the checks on links build on, and each finding is then
 * converted to a flat issue with a severity. Counts and info messages are derived from the same
 * lists that the report hands out, so they agree with them.
 */
import { NO_NAME } from "../../persons/rows";
import { deepFreeze, type RelationKeyLists, type ReportOptions, subjectsOf } from "../../persons/strict-reading";
import { type Finding, type IssueCode, SEVERITIES } from "./findings";
import { inspectCycles, inspectParentsAndChildren, inspectSpouses } from "./inspection-links";
import { inspectDecedents, inspectIds, inspectOldLawSources } from "./inspection-persons";
import { inspectRows } from "./inspection-rows";

/**
 * The flat form handed to callers. Source and target fields are plain strings even where a finding
 * has no such person.
 */
export interface RelationIssue {
  readonly code: IssueCode;
  readonly severity: "error" | "warning";
  readonly message: string;
  readonly sourceLedgerId: string;
  readonly sourceName: string;
  readonly targetLedgerId: string;
  readonly targetName: string;
  readonly relationType: string;
  /** What else a finding knows, such as `rowIndex`. */
  readonly [extra: string]: unknown;
}

export interface RelationInspectionResult {
  readonly summary: {
    /**
     * Counts every person, while `validIdCount` counts only those IDs that belong to one person
     * alone.
     */
    readonly personCount: number;
    readonly validIdCount: number;
    readonly spouseRelationCount: number;
    readonly parentChildRelationCount: number;
    readonly adoptionRelationCount: number;
    readonly errorCount: number;
    readonly warningCount: number;
    readonly checkedAt: string;
  };
  readonly errors: readonly RelationIssue[];
  readonly warnings: readonly RelationIssue[];
  readonly info: readonly { readonly code: string; readonly severity: "info"; readonly message: string }[];
  readonly snapshot: RelationKeyLists;
}

/** Everything that keeps persons and relations from being read by ID alone, in the order in which it is found. */
export function inspectPersons(persons: unknown, { at, freezeResult = true }: ReportOptions): RelationInspectionResult {
  const subjects = subjectsOf(persons);
  // Must come before the list below, since the checks on spouses, parents and cycles take its
  // `rows` or `keys`. Its own findings are still placed after those on IDs.
  const { findings: rowFindings, rows, keys } = inspectRows(subjects);
  const issues = [
    ...inspectIds(subjects),
    ...rowFindings,
    ...inspectSpouses(subjects, rows),
    ...inspectParentsAndChildren(subjects, rows),
    ...inspectCycles(subjects, keys.parentChild),
    ...inspectOldLawSources(subjects),
    ...inspectDecedents(subjects),
  ].map(issueOf);

  // Filtering keeps the order of discovery within each group.
  const errors = issues.filter((issue) => issue.severity === "error");
  const warnings = issues.filter((issue) => issue.severity === "warning");
  // Sorted, so that the same relations give the same snapshot whatever the order of the cards. The
  // spreads make copies, which leaves the collections themselves unsorted.
  const snapshot = {
    personIds: [...subjects.unique.keys()].sort(),
    spouseRelationKeys: [...keys.spouse].sort(),
    parentChildRelationKeys: [...keys.parentChild.keys()].sort(),
    adoptionRelationKeys: [...keys.adoption].sort(),
  };
  const summary = {
    personCount: subjects.all.length,
    validIdCount: snapshot.personIds.length,
    spouseRelationCount: snapshot.spouseRelationKeys.length,
    parentChildRelationCount: snapshot.parentChildRelationKeys.length,
    adoptionRelationCount: snapshot.adoptionRelationKeys.length,
    errorCount: errors.length,
    warningCount: warnings.length,
    checkedAt: at,
  };
  // Plain count messages, present even when a count is zero; the `map` adds the severity that they
  // have in common.
  const info = [
    { code: "PERSON_COUNT", message: `人物数：${summary.personCount}人` },
    { code: "VALID_ID_COUNT", message: `一意に使用できるID数：${summary.validIdCount}件` },
    { code: "SPOUSE_RELATION_COUNT", message: `配偶者関係数：${summary.spouseRelationCount}件` },
    { code: "PARENT_CHILD_RELATION_COUNT", message: `親子関係数：${summary.parentChildRelationCount}件` },
    { code: "ADOPTION_RELATION_COUNT", message: `養親子・縁組関係数：${summary.adoptionRelationCount}件` },
  ].map(({ code, message }) => ({ code, severity: "info" as const, message }));
  const result = { summary, errors, warnings, info, snapshot };
  // Freezes each part in depth but not the outer `result` object. With `freezeResult: false` the
  // parts stay changeable.
  if (freezeResult) Object.values(result).forEach(deepFreeze);
  return result;
}

/**
 * Severity depends on the code alone. A finding without a source, such as the missing decedent,
 * gets an empty ID and the `NO_NAME` text. The extras are spread last, so one that shared its name
 * with a field above would replace it.
 */
function issueOf({ code, source, target, relationType, message, extras }: Finding): RelationIssue {
  return {
    code,
    severity: SEVERITIES[code],
    message,
    sourceLedgerId: source?.id ?? "",
    sourceName: source?.name ?? NO_NAME,
    targetLedgerId: target?.id ?? "",
    targetName: target?.name ?? "",
    relationType,
    ...extras,
  };
}
