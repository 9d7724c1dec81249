import type { ReplyTo, Request } from "#shared/bridge";
import type { PersonIndexCaseSummary } from "#shared/person-index";
import { type Group, groupLabel } from "./texts";

export const CASES_PER_PAGE = 50;

/** What the user can write about a case. */
export interface CaseTexts extends Group {
  readonly memo: string;
  readonly progress: string;
}

export interface CaseListState {
  readonly offset: number;
  readonly query: string;
  /** Undefined: the cases of every group. The group without year and name is one, too. */
  readonly group: Group | undefined;
  /** Undefined: whatever the progress is. The empty text: the cases without one. */
  readonly progress: string | undefined;
  readonly cases: readonly PersonIndexCaseSummary[];
  /** How many cases match. */
  readonly total: number;
  readonly totalCases: number;
  /** What the user has written and not saved, by case ID, on whatever page the case is. The rest is as it is stored. */
  readonly drafts: ReadonlyMap<string, Partial<CaseTexts>>;
  /** The cases that are being saved. They keep their drafts until that has worked. */
  readonly saving: ReadonlySet<string>;
}

/** The open list. Whoever changes what it asks for, or the index itself, has the cases fetched. */
export interface CaseList {
  state: CaseListState;
  readonly change: (change: (state: CaseListState) => CaseListState) => Promise<void>;
}

export const firstState: CaseListState = {
  offset: 0,
  query: "",
  group: undefined,
  progress: undefined,
  cases: [],
  total: 0,
  totalCases: 0,
  drafts: new Map(),
  saving: new Set(),
};

export function caseListRequest({ offset, query, group, progress }: CaseListState) {
  return {
    offset,
    limit: CASES_PER_PAGE,
    query,
    ...(group && { filterFiscalYear: group.fiscalYear, filterGroupName: group.groupName }),
    ...(progress !== undefined && { filterProgress: progress }),
  } satisfies Request<"personIndexBridge.listCases">;
}

/** Whether both ask for the same cases. */
export function isSamePage(a: CaseListState, b: CaseListState): boolean {
  return JSON.stringify(caseListRequest(a)) === JSON.stringify(caseListRequest(b));
}

/** The page that came. Beyond the last page, where cases were deleted, it is that one that has to be fetched. */
export function withCases(
  state: CaseListState,
  { cases, total, totalCases }: Pick<ReplyTo<"personIndexBridge.listCases">, "cases" | "total" | "totalCases">,
): CaseListState {
  const written = cases.filter(({ caseId }) => state.drafts.has(caseId) && !state.saving.has(caseId));
  const { drafts } = written.reduce((next, item) => withDraft(next, item.caseId, textsOf(next, item), item), state);
  const lastPage = Math.floor(Math.max(total - 1, 0) / CASES_PER_PAGE) * CASES_PER_PAGE;
  const offset = cases.length === 0 && total > 0 ? Math.min(state.offset, lastPage) : state.offset;
  return { ...state, cases, total, totalCases, drafts, offset };
}

export function withQuery(state: CaseListState, query: string): CaseListState {
  return { ...state, query, offset: 0 };
}

/** By a group and by a progress can be filtered at the same time. */
export function withFilter(state: CaseListState, filter: Partial<Pick<CaseListState, "group" | "progress">>) {
  return { ...state, ...filter, offset: 0 };
}

/** One page on, or back with −1. */
export function turned(state: CaseListState, pages: number): CaseListState {
  return { ...state, offset: Math.max(state.offset + pages * CASES_PER_PAGE, 0) };
}

/** Without what was written about a case that is deleted. */
export function withoutDraft(state: CaseListState, caseId: string): CaseListState {
  const drafts = new Map(state.drafts);
  drafts.delete(caseId);
  return { ...state, drafts };
}

/** Without the filter by a group that was deleted. */
export function withoutGroup(state: CaseListState, { fiscalYear, groupName }: Group): CaseListState {
  const isShown = state.group?.fiscalYear === fiscalYear && state.group.groupName === groupName;
  return isShown ? withFilter(state, { group: undefined }) : state;
}

/** What the row of a case shows. */
export function textsOf({ drafts }: CaseListState, item: PersonIndexCaseSummary): CaseTexts {
  return { ...item, ...drafts.get(item.caseId) };
}

/** What the user wrote is a draft as long as it differs from what is stored. */
export function withTexts(state: CaseListState, caseId: string, texts: CaseTexts): CaseListState {
  return withDraft(state, caseId, texts, storedTexts(state, caseId));
}

export function withSaving(state: CaseListState, caseId: string): CaseListState {
  return { ...state, saving: new Set(state.saving).add(caseId) };
}

/** After a save: what is stored now takes the place of what was sent, but not of what was written since. */
export function withSaved(
  state: CaseListState,
  caseId: string,
  sent: CaseTexts,
  stored: CaseTexts | undefined,
): CaseListState {
  const saving = new Set(state.saving);
  saving.delete(caseId);
  const draft = { ...sent, ...state.drafts.get(caseId) };
  const cases = state.cases.map((item) => (item.caseId === caseId && stored ? { ...item, ...stored } : item));
  const kept = (field: keyof CaseTexts) => (stored && draft[field] === sent[field] ? stored[field] : draft[field]);
  const texts = {
    memo: kept("memo"),
    fiscalYear: kept("fiscalYear"),
    groupName: kept("groupName"),
    progress: kept("progress"),
  };
  return withDraft({ ...state, saving, cases }, caseId, texts, stored ?? storedTexts(state, caseId));
}

/** By what the list is filtered; empty without a filter. */
export function filterText({ group, progress }: CaseListState): string {
  const labels = [
    ...(group === undefined ? [] : [groupLabel(group)]),
    ...(progress === undefined ? [] : [progress || "進捗なし"]),
  ];
  return labels.length === 0 ? "" : `絞り込み：${labels.join("\u3000／\u3000")}\u3000`;
}

/** Undefined for a case of another page. */
function storedTexts({ cases }: CaseListState, caseId: string): CaseTexts | undefined {
  return cases.find((item) => item.caseId === caseId);
}

function withDraft(state: CaseListState, caseId: string, texts: CaseTexts, stored: CaseTexts | undefined) {
  const drafts = new Map(state.drafts);
  const draft = stored === undefined || state.saving.has(caseId) ? texts : changedTexts(texts, stored);
  if (Object.keys(draft).length === 0) drafts.delete(caseId);
  else drafts.set(caseId, draft);
  return { ...state, drafts };
}

function changedTexts(texts: CaseTexts, stored: CaseTexts): Partial<CaseTexts> {
  const fields = ["memo", "fiscalYear", "groupName", "progress"] as const;
  return Object.fromEntries(
    fields.filter((field) => texts[field] !== stored[field]).map((field) => [field, texts[field]]),
  );
}
