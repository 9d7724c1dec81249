import type { ReplacedByImport, ReplacedCase, Request } from "#shared/bridge";
import { applyPersonIndexImportBundle } from "./bundle";
import { caseInfo, caseNames, collectPersonIndexCases } from "./cases";
import { caseIdOf, type PersonIndexData, updateTimeOf } from "./document";
import type { Outcome, Save } from "./operations";

/** Adds what a bundle holds. The page has to confirm first what it would mix up or replace. */
export function importBundle(
  index: PersonIndexData,
  bundle: unknown,
  { filePath = "", confirmReplace }: Request<"personIndexBridge.importGroup">,
  save: Save,
): Outcome<"personIndexBridge.importGroup"> {
  const outcome = applyPersonIndexImportBundle(index, bundle, save);
  const replaced = confirmReplace ? undefined : replacedByImport(index, outcome.index);
  if (replaced === undefined) return outcome;
  return { index, reply: { ok: false, code: "WILL_REPLACE", filePath, ...replaced } };
}

/** Undefined when only new things come in. */
function replacedByImport(before: PersonIndexData, after: PersonIndexData): ReplacedByImport | undefined {
  const existing = caseNames(before.records.values());
  const merged = caseNames(after.records.values());
  const newerHere = casesNewerIn(before, after);
  const cases = collectPersonIndexCases(before).flatMap((own): ReplacedCase[] => {
    const { caseId } = own;
    const existingCaseNames = [...(existing.get(caseId) ?? [])];
    const others = [...(merged.get(caseId) ?? [])].filter((name) => !existingCaseNames.includes(name));
    const newCaseNames = existingCaseNames.length > 0 ? others : [];
    const replaced = { caseId, existingCaseNames, newCaseNames };
    if (newCaseNames.length > 0) return [replaced];
    const info = caseInfo(after, caseId);
    if (newerHere.has(caseId) || own.kosekiStatusAt > info.registeredAt) return [{ ...replaced, isNewerHere: true }];
    return INFO_FIELDS.some((field) => own[field] !== "" && own[field] !== info[field]) ? [replaced] : [];
  });
  const [ownMemo, newMemo] = [before.globalMemo.trim(), after.globalMemo.trim()];
  const globalMemo = ownMemo !== "" && ownMemo !== newMemo;
  return cases.length > 0 || globalMemo ? { cases, globalMemo } : undefined;
}

const INFO_FIELDS = ["memo", "fiscalYear", "groupName", "progress"] as const;

/**
 * The cases of which a person gives way to an older record, or comes back who was deleted here: a registration holds all
 * persons of its case, so nobody who is missing is as old as those who are there. Whom the file lacks stays, and says nothing.
 */
function casesNewerIn(before: PersonIndexData, after: PersonIndexData): ReadonlySet<string> {
  const sent = [...after.records].filter(([key, record]) => record !== before.records.get(key));
  const latest = new Map<string, number>();
  for (const [key, record] of sent) {
    const own = before.records.get(key);
    const caseId = caseIdOf(record);
    if (own !== undefined) latest.set(caseId, Math.max(latest.get(caseId) ?? 0, updateTimeOf(own)));
  }
  const older = sent.filter(([key, record]) => {
    const own = before.records.get(key);
    const time = updateTimeOf(record);
    return own === undefined ? time <= (latest.get(caseIdOf(record)) ?? -1) : time < updateTimeOf(own);
  });
  return new Set(older.map(([, record]) => caseIdOf(record)));
}
