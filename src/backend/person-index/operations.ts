/*
 * Computes changes to the person index without touching a file. Each operation takes the current
 * index, a request and the save data, and returns an Outcome. Changes are made on copies of the
 * maps, so a refusal can hand back the index it was given. Operations that alter records go
 * through withRecords, which also drops what is kept for cases that no longer have persons; the
 * memo operations leave the records alone. Missing input throws, while what the page has to decide
 * or be told comes back as a reply with a code.
 */
import type { ReplyTo, Request, RequestName } from "#shared/bridge";
import {
  normalizePersonIndexCaseIdInput,
  PERSON_INDEX_CASE_MEMO_MAX,
  PERSON_INDEX_CASE_NAME_MAX,
  PERSON_INDEX_GLOBAL_MEMO_MAX,
  sanitizeFiscalYear,
  sanitizeGroupName,
  sanitizeProgress,
  trimIndexText,
} from "#shared/person-index";
import { sanitizeKosekiStatus } from "./case-info";
import { caseInfo, caseNames, casesOfGroup, prunePersonIndexCases } from "./cases";
import {
  caseIdOf,
  limitedCaseId,
  limitedPersonId,
  type PersonIndexData,
  personIndexRecordKey,
  sanitizePersonIndexRecord,
} from "./document";

/** What an operation makes of the index. The same index stands for no change; then nothing is saved. */
export interface Outcome<Name extends RequestName> {
  readonly index: PersonIndexData;
  readonly reply: ReplyTo<Name>;
}

/** Where and when a change is saved. */
export interface Save {
  readonly filePath: string;
  /**
   * Also becomes the time of the changed records and of the index, so one change carries one time
   * throughout.
   */
  readonly updatedAt: string;
}

/**
 * Persons beyond this number are not looked at, but are counted as skipped.
 */
const MAX_PEOPLE = 5000;
/**
 * Limits only the names shown to the page; removeCount gives the full number.
 */
const MAX_LISTED_PEOPLE = 20;

/**
 * Registers the persons of a project as one case, which holds exactly them afterwards. The page has to confirm a new name
 * for the case and the removal of persons. What the request does not name of the case's own data stays.
 */
export function registerCase(
  index: PersonIndexData,
  request: Request<"personIndexBridge.registerCase">,
  save: Save,
): Outcome<"personIndexBridge.registerCase"> {
  const caseId = normalizePersonIndexCaseIdInput(request.caseId);
  const caseName = trimIndexText(request.caseName, PERSON_INDEX_CASE_NAME_MAX);
  if (caseId === "") throw new Error("案件IDを入力してください。");
  if (caseName === "") throw new Error("案件名を入力してください。");
  if (!request.people?.length) throw new Error("登録する人物情報がありません。");

  // Found by the case ID in the records, not by key, and kept as entries because the keys are
  // needed for the removal below.
  const known = [...index.records].filter(([, record]) => caseIdOf(record) === caseId);
  const knownNames = caseNames(known.map(([, record]) => record)).get(caseId);
  // A case without known names, such as a new one, needs no confirmation. Otherwise any name
  // already in use passes, and only one that is not among them asks.
  if (knownNames !== undefined && !knownNames.has(caseName) && request.confirmCaseNameChange !== true) {
    return { index, reply: { ok: false, code: "CASE_NAME_MISMATCH", existingCaseNames: [...knownNames] } };
  }

  // A copy, worked on before the removal is confirmed; if the page has to be asked, it is simply
  // discarded.
  const records = new Map(index.records);
  const sent = new Set<string>();
  const context = {
    caseId,
    caseName,
    sourceFilePath: trimIndexText(request.sourceFilePath),
    sourceFileName: trimIndexText(request.sourceFileName, 1000),
    nowIso: save.updatedAt,
  };
  // Of 5001 persons one starts out as skipped.
  let [added, updated, skipped] = [0, 0, Math.max(request.people.length - MAX_PEOPLE, 0)];
  for (const person of request.people.slice(0, MAX_PEOPLE)) {
    const record = sanitizePersonIndexRecord(person, context);
    if (record === undefined || record.name === "") {
      skipped += 1;
      continue;
    }
    // Looks in the copy, so a person sent twice is found the second time: the later entry wins and
    // counts as updated.
    const earlier = records.get(record.recordKey);
    if (earlier === undefined) added += 1;
    else updated += 1;
    // A known person keeps the time of creation, unless that is missing or empty.
    records.set(record.recordKey, { ...record, createdAt: trimIndexText(earlier?.createdAt) || record.createdAt });
    sent.add(record.recordKey);
  }
  if (sent.size === 0) throw new Error("人物IDと氏名のある人物が見つかりませんでした。");

  // Whoever is known but was not accepted above: also a person who was sent without a name.
  const removed = known.filter(([key]) => !sent.has(key));
  if (removed.length > 0 && request.confirmRemoval !== true) {
    const removePeople = removed.slice(0, MAX_LISTED_PEOPLE).map(([, { personId, name }]) => ({
      personId: trimIndexText(personId),
      name: trimIndexText(name),
    }));
    // Returns the original index, so nothing is saved until the request comes again with
    // confirmRemoval.
    return { index, reply: { ok: false, code: "WILL_REMOVE_PEOPLE", removeCount: removed.length, removePeople } };
  }
  for (const [key] of removed) records.delete(key);

  const kosekiStatus = sanitizeKosekiStatus(request.kosekiStatus);
  // Later spreads win: the stored data first, then the counts, then what the request names. Counts
  // that were refused are null and add nothing, so the old ones keep their registration time as
  // well.
  const info = {
    ...caseInfo(index, caseId),
    ...(kosekiStatus !== null && { kosekiStatus, registeredAt: save.updatedAt }),
    ...sentCaseFields(request),
  };
  // The info is set first and then pruned together with the new records; it stays because these
  // hold at least one person of the case.
  const changed = withRecords({ ...index, cases: new Map(index.cases).set(caseId, info) }, records, save);
  // total is the size of the whole index, not of this case.
  return {
    index: changed,
    reply: { ok: true, added, updated, skipped, removed: removed.length, total: records.size, ...save },
  };
}

export function deleteRecord(
  index: PersonIndexData,
  request: Request<"personIndexBridge.deleteRecord">,
  save: Save,
): Outcome<"personIndexBridge.deleteRecord"> {
  const caseId = limitedCaseId(request.caseId);
  const personId = limitedPersonId(request.personId);
  if (caseId === "" || personId === "") throw new Error("削除対象の案件IDまたは人物IDがありません。");
  const key = personIndexRecordKey(caseId, personId);
  const records = new Map(index.records);
  // Map.delete tells whether the key was there. If not, the unused copy is dropped and the same
  // index returned.
  if (!records.delete(key)) return { index, reply: NOT_FOUND };
  return { index: withRecords(index, records, save), reply: { ok: true, deleted: 1, total: records.size, ...save } };
}

export function deleteCase(
  index: PersonIndexData,
  request: Request<"personIndexBridge.deleteCase">,
  save: Save,
): Outcome<"personIndexBridge.deleteCase"> {
  const caseId = limitedCaseId(request.caseId);
  if (caseId === "") throw new Error("削除対象の案件IDがありません。");
  const changed = withoutCases(index, [caseId], save);
  // The difference in size is the number of persons deleted; 0 means that no record belonged to
  // the case.
  const deleted = index.records.size - changed.records.size;
  if (deleted === 0) return { index, reply: NOT_FOUND };
  return { index: changed, reply: { ok: true, deleted, total: changed.records.size, ...save } };
}

/** Deletes all cases of one year and name; both empty stand for the cases without a group. */
export function deleteGroup(
  index: PersonIndexData,
  request: Request<"personIndexBridge.deleteGroup">,
  save: Save,
): Outcome<"personIndexBridge.deleteGroup"> {
  // Groups are not stored as such: the group is whatever cases now carry this year and name.
  const caseIds = casesOfGroup(index, request).map(({ caseId }) => caseId);
  if (caseIds.length === 0) {
    // Only the text differs from the common reply; the code stays the same for the page.
    return { index, reply: { ...NOT_FOUND, error: "指定されたグループの案件情報は見つかりません。" } };
  }
  const changed = withoutCases(index, caseIds, save);
  const total = changed.records.size;
  return {
    index: changed,
    reply: {
      ok: true,
      deleted: index.records.size - total,
      deletedCases: caseIds.length,
      total,
      filePath: save.filePath,
    },
  };
}

/** Also puts the case into a group, and gives it its progress, when the request names them. */
export function updateCaseMemo(
  index: PersonIndexData,
  request: Request<"personIndexBridge.updateCaseMemo">,
  save: Save,
): Outcome<"personIndexBridge.updateCaseMemo"> {
  const caseId = limitedCaseId(request.caseId);
  if (caseId === "") throw new Error("保存対象の案件IDがありません。");
  // The records decide whether a case exists. Without this check a memo could be stored for a case
  // that has no person.
  if (![...index.records.values()].some((record) => caseIdOf(record) === caseId)) return { index, reply: NOT_FOUND };
  const memo = trimIndexText(request.memo, PERSON_INDEX_CASE_MEMO_MAX);
  // The memo is always replaced, also by an empty one; year, name and progress change only when
  // sent.
  const info = { ...caseInfo(index, caseId), memo, ...sentCaseFields(request) };
  const { fiscalYear, groupName, progress } = info;
  // The records stay the same map, so there is nothing to prune.
  return {
    index: { ...index, cases: new Map(index.cases).set(caseId, info), updatedAt: save.updatedAt },
    reply: { ok: true, caseId, memo, fiscalYear, groupName, progress, ...save },
  };
}

export function updateGlobalMemo(
  index: PersonIndexData,
  request: Request<"personIndexBridge.updateGlobalMemo">,
  save: Save,
): Outcome<"personIndexBridge.updateGlobalMemo"> {
  const memo = trimIndexText(request.memo, PERSON_INDEX_GLOBAL_MEMO_MAX);
  // A new index even when the text is the same, so this always counts as a change.
  return { index: { ...index, globalMemo: memo, updatedAt: save.updatedAt }, reply: { ok: true, memo, ...save } };
}

const NOT_FOUND = {
  ok: false,
  code: "NOT_FOUND",
  error: "指定された案件情報は、すでに削除されているか見つかりません。",
} as const;

/** Year and name of the group are sent together: one that is missing empties the stored one. */
function sentCaseFields(
  request: Pick<Request<"personIndexBridge.updateCaseMemo">, "fiscalYear" | "groupName" | "progress">,
) {
  // What counts is whether the key is there, not its value: a progress of "" clears the stored
  // one, a missing key keeps it. { fiscalYear: "2025" } alone gives an empty groupName.
  return {
    ...(("fiscalYear" in request || "groupName" in request) && {
      fiscalYear: sanitizeFiscalYear(request.fiscalYear),
      groupName: sanitizeGroupName(request.groupName),
    }),
    ...("progress" in request && { progress: sanitizeProgress(request.progress) }),
  };
}

function withoutCases(index: PersonIndexData, caseIds: readonly string[], save: Save): PersonIndexData {
  // A set, as each record is checked against it and a group can have many cases.
  const removed = new Set(caseIds);
  const records = [...index.records].filter(([, record]) => !removed.has(caseIdOf(record)));
  return withRecords(index, new Map(records), save);
}

function withRecords(
  index: PersonIndexData,
  records: PersonIndexData["records"],
  { updatedAt }: Save,
): PersonIndexData {
  // Pruning has to see the new records, not those of the old index; otherwise a case would keep
  // its memo and group after its last person is gone.
  return { ...index, records, cases: prunePersonIndexCases({ ...index, records }), updatedAt };
}
