/*
 * Opens the window with the registered cases and keeps its rows in step with one state object.
 * Whatever changes what is listed goes through the list's change, which sets the new state at once
 * and lets a single running fetch repeat until no change came in between; only then are the rows
 * drawn. Written texts are kept as drafts in that state, not in the rows, so they outlive paging
 * and searching. Closing the window asks about them, while closing the program saves them.
 */
import { button, field } from "../base/dialog-parts";
import { element } from "../base/elements";
import { showConfirm } from "../base/messages";
import { beforeClose } from "../project/before-close";
import {
  CASES_PER_PAGE,
  type CaseList,
  type CaseListState,
  caseListRequest,
  filterText,
  firstState,
  isSamePage,
  turned,
  withCases,
  withFilter,
  withoutDraft,
  withQuery,
} from "./case-list-state";
import { createCaseRows } from "./case-rows";
import { createCommonMemo } from "./common-memo";
import { findCase } from "./find-case";
import { openGroupList } from "./group-list";
import { createPager } from "./pager";
import { openProgressList } from "./progress-list";
import { offerWordsOf } from "./progress-words";
import { openPersonSearch } from "./search-dialog";
import { isYear, rangeText } from "./texts";
import { openIndexWindow, type PersonIndex, personIndex, showRows, showWaiting } from "./window";

/** 案件情報: all registered cases, with what the user writes about them. */
export async function openPersonIndexCaseListDialog(): Promise<void> {
  const index = personIndex();
  if (index === undefined) return;
  const list = openCaseList(index);
  // Changes nothing, but marks the list as stale, which is what makes the first fetch run.
  await list.change((state) => state);
}

function openCaseList(index: PersonIndex): CaseList {
  const memo = createCommonMemo(index);
  const view = createView(memo.element);
  // The promise of the running fetch, shared by whoever changes the list meanwhile; undefined when
  // none runs.
  let fetching: Promise<void> | undefined;
  let isStale = false;

  /** Fetches until the rows are those that were asked for last. */
  const fetch = async (comeBack: boolean) => {
    view.wait(comeBack);
    let failure = "";
    while (isStale) {
      // Cleared before the request, so that a change made during it sets the flag again and leads
      // to another round.
      isStale = false;
      const reply = await index.listCases(caseListRequest(list.state));
      // Read after the reply, so the comparison below sees only a move by withCases: offset 50
      // with 50 cases left becomes 0, and that page is fetched next.
      const { offset, totalCases } = list.state;
      list.state = withCases(list.state, reply);
      isStale ||= list.state.offset !== offset;
      if (reply.ok && reply.totalCases !== totalCases) await dropDraftsOfDeletedCases();
      failure = reply.ok ? "" : reply.error || "案件一覧を取得できませんでした。";
      if (reply.ok) memo.follow(reply.globalMemo);
    }
    // No await lies between the last look at isStale and this line, so a change either joins the
    // loop or starts a new fetch.
    fetching = undefined;
    offerWordsOf(list.state.cases);
    view.show(list.state, drawRows(), failure);
  };
  /** Whoever deleted them, and on whatever page they were. */
  const dropDraftsOfDeletedCases = async () => {
    for (const caseId of list.state.drafts.keys()) {
      // Only false means that the case is gone; undefined keeps the draft. The loop goes on over
      // the old map, as withoutDraft makes a new one.
      if ((await findCase(index, caseId)) === false) list.state = withoutDraft(list.state, caseId);
    }
  };
  const list: CaseList = {
    state: firstState,
    change(change) {
      const before = list.state;
      list.state = change(before);
      // Has to come before the call of fetch, which runs up to its first await at once and would
      // skip its loop.
      isStale = true;
      fetching ??= fetch(isSamePage(before, list.state));
      return fetching;
    },
  };
  const drawRows = createCaseRows(index, list);

  view.search.onsubmit = (event) => {
    event.preventDefault();
    void list.change((state) => withQuery(state, view.query.value.trim()));
  };
  view.clear.onclick = () => list.change((state) => withFilter(state, { group: undefined, progress: undefined }));
  view.previous.onclick = () => list.change((state) => turned(state, -1));
  view.next.onclick = () => list.change((state) => turned(state, 1));
  view.groups.onclick = () => openGroupList(index, list);
  view.progress.onclick = () => openProgressList(index, list);
  view.persons.onclick = () => openPersonSearch(index, () => list.change((state) => state));

  const closed = view.open(async () => {
    // Drafts of all pages count, not just those of the rows shown.
    const drafts = list.state.drafts.size;
    const unsaved = [
      ...(drafts > 0 ? [`案件メモ・グループ：${drafts}案件`] : []),
      ...(memo.isUnsaved() ? ["メモ（全案件共通）"] : []),
    ];
    if (unsaved.length === 0) return true;
    return showConfirm(["保存していない変更があります。", ...unsaved, "", "変更を破棄して閉じますか？"].join("\n"));
  });
  const stopSaving = beforeClose(() => Promise.all([memo.saveNow(), saveDrafts(index, list.state)]));
  // After the window has closed, discarded drafts must not be saved any more when the program
  // closes.
  void closed.then(stopSaving);
  return list;
}

function createView(memo: HTMLElement) {
  const count = element("span", {}, "登録件数：0案件");
  const filterLabel = element("span");
  const clear = button("解除", { class: "small-btn" });
  const filter = element("span", { class: "person-index-filter", hidden: true }, filterLabel, clear);
  const query = element("input", { id: "personIndexCaseQuery", maxlength: 500, placeholder: "例：2001　山田" });
  const search = element(
    "form",
    { class: "person-index-search" },
    field("案件ID・案件名検索", query),
    button("検索", { class: "btn primary", type: "submit" }),
  );
  const rows = element("div", { class: "person-index-list" });
  const pager = createPager(CASES_PER_PAGE, "全 0案件");
  const [groups, progress] = [button("登録グループ"), button("進捗")];
  const persons = button("人物検索", { class: "btn primary" });
  return {
    ...{ search, query, clear, previous: pager.previous, next: pager.next, groups, progress, persons },
    open: (mayClose: () => Promise<boolean>) =>
      openIndexWindow(
        "personIndexCaseList",
        "案件一覧",
        {
          subtitle: "案件情報登録で登録した一覧です。",
          width: "wide",
          counts: [count, filter],
          head: [groups, progress, persons],
          body: [memo, search, rows],
          foot: pager.elements,
        },
        { focus: query, mayClose, stays: true },
      ).answer,
    wait(comeBack: boolean): void {
      pager.wait();
      showWaiting(rows, "案件を確認しています…", comeBack);
    },
    show(state: CaseListState, cases: readonly HTMLElement[], failure: string): void {
      const { offset, total, totalCases } = state;
      count.textContent = `登録件数：${totalCases}案件`;
      filterLabel.textContent = filterText(state);
      // Set before the next line, which calls the cases 全 only without a query and a filter.
      filter.hidden = filterLabel.textContent === "";
      const found = state.query === "" && filter.hidden ? "全" : "該当";
      const range = rangeText(found, "案件", offset, cases.length, total);
      pager.show(failure === "" ? range : "全 0案件", offset, total);
      const empty = state.query === "" ? "登録されている案件はありません。" : "該当する案件はありません。";
      showRows(rows, cases, failure || empty);
    },
  };
}

/** Saves what was written without a question. An unfinished 年度 leaves the stored one. */
async function saveDrafts(index: PersonIndex, { drafts }: CaseListState): Promise<void> {
  const saves = [...drafts].map(async ([caseId, written]) => {
    const stored = await findCase(index, caseId);
    if (!stored) return;
    // The written fields lie over those stored now, so a draft of the memo alone sends group and
    // progress back as they are.
    const { memo, fiscalYear, groupName, progress } = { ...stored, ...written };
    const year = isYear(fiscalYear) ? fiscalYear : stored.fiscalYear;
    await index.updateCaseMemo({ caseId, memo, fiscalYear: year, groupName, progress });
  });
  await Promise.all(saves);
}
