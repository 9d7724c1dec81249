/*
 * Follows the state of the case list through filters, pages, drafts and saves without a window.
 * The functions leave the state they get as it is, so the tests chain them from one listed page
 * and compare what comes out.
 */
import { expect, test } from "vitest";
import { listCases } from "../../backend/person-index/lists";
import { indexOf } from "../../backend/person-index/testing/index-of";
import {
  type CaseTexts,
  caseListRequest,
  filterText,
  firstState,
  textsOf,
  withCases,
  withFilter,
  withoutGroup,
  withSaved,
  withSaving,
  withTexts,
} from "./case-list-state";

const NOTHING: CaseTexts = { memo: "", fiscalYear: "", groupName: "", progress: "" };
const listed = withCases(firstState, listCases(indexOf({ caseId: "2001" }), {}));
/**
 * Texts left out are written as empty, which equals what is stored for 2001.
 */
const write = (state: typeof listed, texts: Partial<CaseTexts>) => withTexts(state, "2001", { ...NOTHING, ...texts });

test("no filter and the filter for nothing are two things", () => {
  const unnamed = { fiscalYear: "", groupName: "" };
  expect(caseListRequest(firstState)).toEqual({ offset: 0, limit: 50, query: "" });
  const both = withFilter(withFilter(firstState, { group: unnamed }), { progress: "" });
  expect(caseListRequest(both)).toMatchObject({ filterFiscalYear: "", filterGroupName: "", filterProgress: "" });
  expect(filterText(both)).toBe("絞り込み：未設定　／　進捗なし　");
  expect(filterText(withoutGroup(both, unnamed))).toBe("絞り込み：進捗なし　");
  expect(withoutGroup(firstState, unnamed)).toBe(firstState);
});

// The last page starts at ⌊(total − 1) / 50⌋ · 50: 100 for 101 cases, 50 for 100. With no case
// left the offset stays.
test.each([
  ["on the last page", 100, 101, 100],
  ["beyond it", 150, 101, 100],
  ["beyond it, where it was full", 100, 100, 50],
  ["when no case is left", 100, 0, 100],
])("a page without cases: %s", (_, offset, total, expected) => {
  const isThere = offset < total;
  const state = withCases({ ...firstState, offset }, { ...listed, cases: isThere ? listed.cases : [], total });
  expect(state.offset).toBe(expected);
});

test("what was written is unsaved until it is stored, or as it was before", () => {
  const draft = write(listed, { memo: "済" });
  expect(draft.drafts.get("2001")?.memo).toBe("済");
  expect(write(draft, {}).drafts.size).toBe(0);
  const storedElsewhere = listed.cases.map((item) => ({ ...item, memo: "済" }));
  // withCases compares the draft with the fresh row and finds no difference left.
  expect(withCases(draft, { ...listed, cases: storedElsewhere }).drafts.size).toBe(0);
});

test("beside what was written stands what is stored now, also when a file brought it meanwhile", () => {
  const loaded = listed.cases.map((item) => ({ ...item, memo: "他所", groupName: "登記" }));
  const state = withCases(write(listed, { memo: "済" }), { ...listed, cases: loaded });
  expect(textsOf(state, loaded[0]!)).toMatchObject({ ...NOTHING, memo: "済", groupName: "登記" });
  expect(state.drafts.get("2001")).toEqual({ memo: "済" });
});

test("a save leaves alone what was written while it ran", () => {
  const sent = { ...NOTHING, memo: "済 ", groupName: "登記" };
  const stored = { ...sent, memo: "済" };
  const saving = withSaving(write(listed, sent), "2001");
  expect(withSaved(saving, "2001", sent, stored)).toMatchObject({ drafts: new Map(), cases: [stored] });

  // While the case is being saved the draft holds all four texts; withSaved then swaps those still
  // as sent for the stored ones, so only 登記2 remains.
  const changed = write(saving, { ...sent, groupName: "登記2" });
  expect(withSaved(changed, "2001", sent, stored).drafts.get("2001")).toEqual({ groupName: "登記2" });
  // A failed save stores nothing, so both fields still differ from the empty ones in the list.
  expect(withSaved(changed, "2001", sent, undefined).drafts.get("2001")).toEqual({ memo: "済 ", groupName: "登記2" });
  // Back to what was stored before is a change as well.
  const undone = withSaved(write(saving, {}), "2001", sent, stored);
  // Had the draft been dropped for matching the old stored texts, withSaved would fall back to
  // what was sent and show 済 again.
  expect(undone.drafts.get("2001")).toEqual({ memo: "", groupName: "" });
});
