import type { ReplacedByImport, Request } from "#shared/bridge";
import { applyPersonIndexImportBundle } from "./bundle";
import { caseNames, collectPersonIndexCases } from "./cases";
import type { PersonIndexData } from "./document";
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
  const cases = collectPersonIndexCases(before).flatMap(({ caseId, memo }) => {
    const existingCaseNames = [...(existing.get(caseId) ?? [])];
    const others = [...(merged.get(caseId) ?? [])].filter((name) => !existingCaseNames.includes(name));
    const newCaseNames = existingCaseNames.length > 0 ? others : [];
    const isMemoReplaced = memo !== "" && memo !== after.cases.get(caseId)?.memo;
    return newCaseNames.length > 0 || isMemoReplaced ? [{ caseId, existingCaseNames, newCaseNames }] : [];
  });
  const [ownMemo, newMemo] = [before.globalMemo.trim(), after.globalMemo.trim()];
  const globalMemo = ownMemo !== "" && ownMemo !== newMemo;
  return cases.length > 0 || globalMemo ? { cases, globalMemo } : undefined;
}
