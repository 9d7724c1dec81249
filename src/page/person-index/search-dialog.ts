/*
 * Opens the window that searches persons over all cases and pages through the finds. createView
 * builds the elements and knows how to show waiting, rows and failures; openPersonSearch holds the
 * state, which is the offset of the current page and the search that is running. The form, the
 * page buttons and a finished deletion all go through the one search function, which draws the
 * page anew from each reply. The CSV output asks the index separately.
 */
import type { StoredPersonIndexRecord } from "#shared/person-index";
import { button, field } from "../base/dialog-parts";
import { element } from "../base/elements";
import { showAlert, showConfirm } from "../base/messages";
import { showOptions } from "../base/select-options";
import { whileDisabled } from "../base/while-disabled";
import { textOf } from "../document/values";
import { NO_NAME } from "../persons/rows";
import { createPager } from "./pager";
import { createSearchResult } from "./search-result";
import { rangeText } from "./texts";
import { openIndexWindow, type PersonIndex, revealSource, showRows, showWaiting } from "./window";

/**
 * Serves as the limit of a request, as the step of the page buttons and as the page size of the
 * pager; the three must agree, or pages would overlap or leave gaps.
 */
const PERSONS_PER_PAGE = 50;
const FIELDS = [
  { value: "all", label: "すべて" },
  { value: "name", label: "氏名" },
  { value: "kana", label: "カナ" },
  { value: "birth", label: "生年月日" },
  { value: "death", label: "死亡年月日" },
  { value: "address", label: "住所" },
  { value: "honseki", label: "本籍" },
  { value: "regAddress", label: "登記簿上の住所" },
  { value: "caseId", label: "案件ID" },
  { value: "caseName", label: "案件名" },
  { value: "personId", label: "人物ID" },
];

/** 人物検索: finds persons over all cases. `closed` is called however the window closes. */
export function openPersonSearch(index: PersonIndex, closed: () => unknown): void {
  const view = createView();
  /** What is searched for is always what stands in the fields now. */
  const wanted = () => ({ query: view.query.value.trim(), field: view.field.value });
  // Start of the page asked for last. The page buttons and a deletion reckon from it.
  let offset = 0;
  // Set only while a search runs, which lets search refuse a second one and lets remove wait for
  // it.
  let searching: Promise<void> | undefined;

  const search = (from: number, comeBack = false) => {
    // While a search runs, a further call starts none: it gets the running promise, and its own
    // offset is ignored. The offset is set inside for that reason, so it always belongs to a
    // request that was really sent.
    searching ??= (async () => {
      offset = from;
      view.wait(comeBack);
      const reply = await index.search({ ...wanted(), offset, limit: PERSONS_PER_PAGE });
      // Cleared before the rows are drawn, so that a new search can begin from them.
      searching = undefined;
      const { results, total } = reply;
      const failure = reply.ok ? "" : reply.error || "検索できませんでした。";
      view.show(results.map(resultOf), { offset, total, failure });
    })();
    return searching;
  };

  const resultOf = (record: StoredPersonIndexRecord, _: number, page: readonly StoredPersonIndexRecord[]) =>
    createSearchResult(record, {
      revealSource: () => void revealSource(index, textOf(record.sourceFilePath)),
      // Whether the person stands alone is fixed when the page is drawn; it decides later which
      // page is loaded after the deletion.
      remove: (pressed) => void remove(record, pressed, page.length === 1),
    });

  const remove = async (record: StoredPersonIndexRecord, pressed: HTMLButtonElement, isAlone: boolean) => {
    // The index is asked to delete by both IDs together. A record that lacks one of them cannot be
    // named to it, so the user is told before any question.
    const [caseId, personId] = [textOf(record.caseId).trim(), textOf(record.personId).trim()];
    const name = textOf(record.name).trim() || NO_NAME;
    if (caseId === "" || personId === "") {
      void showAlert("案件IDまたは人物IDがないため削除できません。");
      return;
    }
    const question = [
      name,
      `案件ID：${caseId}`,
      `人物ID：${personId}`,
      "",
      "この人物情報を案件情報から削除しますか？",
      "元案件の人物カードと保存ファイルは削除されません。",
    ];
    if (!(await showConfirm(question.join("\n")))) return;
    const reply = await whileDisabled(pressed, () => index.deleteRecord({ caseId, personId }), "削除中…");
    if (!reply.ok) {
      void showAlert(reply.error || "案件情報から削除できませんでした。");
      return;
    }
    // A search that began before may still have found the person.
    await searching;
    // When the last person of a page is gone, that page would be empty, so the one before is
    // loaded: from offset 100 it goes to 50, from 0 it stays at 0. Otherwise the same page is
    // loaded again with comeBack set.
    await search(isAlone ? Math.max(offset - PERSONS_PER_PAGE, 0) : offset, !isAlone);
    void showAlert(`${name}を案件情報から削除しました。\n元案件の人物カードと保存ファイルは変更していません。`);
  };

  view.form.onsubmit = (event) => {
    event.preventDefault();
    // A new search starts at the first page, because an old offset may lie beyond the new total.
    void search(0);
  };
  view.previous.onclick = () => search(Math.max(offset - PERSONS_PER_PAGE, 0));
  view.next.onclick = () => search(offset + PERSONS_PER_PAGE);
  view.csv.onclick = async () => {
    // Sends the query and field without offset or limit, so the request is not bound to the page
    // on view.
    const reply = await index.exportCsv(wanted());
    // Closing the file choice is no failure and gets no message.
    if (reply.canceled) return;
    void showAlert(
      reply.ok
        ? `CSVへ${reply.count}件出力しました。\n${reply.filePath}`
        : reply.error || "CSVを出力できませんでした。",
    );
  };
  view.folder.onclick = async () => {
    const reply = await index.revealStorage();
    if (!reply.ok) void showAlert(reply.error || "案件情報の保存場所を開けませんでした。");
  };
  // The window is opened before the first search, so the waiting text already has a place to
  // appear. The answer settles when the window closes, which is what calls closed.
  void view.open().then(closed);
  void search(0);
}

/**
 * Builds the parts once; later searches only refill the host and the pager. Handlers are left to
 * the caller, so this function knows nothing of the index.
 */
function createView() {
  const choice = element("select", { id: "personIndexField" });
  showOptions(choice, FIELDS, "all");
  const query = element("input", {
    id: "personIndexQuery",
    placeholder: "例：山田太郎　千代田区",
    autocomplete: "off",
  });
  const form = element(
    "form",
    { class: "person-index-search" },
    field("検索対象", choice),
    field("検索ワード", query),
    button("検索", { id: "personIndexSearchButton", class: "btn primary", type: "submit" }),
  );
  const csv = button("検索結果をCSV出力", { id: "personIndexExportCsv" });
  const folder = button("案件情報の保存場所を開く", { id: "personIndexOpenFolder" });
  const host = element("div", { id: "personIndexResultHost", class: "person-index-list" });
  const pager = createPager(PERSONS_PER_PAGE, "該当 0件", {
    summary: "personIndexSearchSummary",
    previous: "personIndexPrev",
    next: "personIndexNext",
  });
  return {
    ...{ form, query, field: choice, csv, folder, previous: pager.previous, next: pager.next },
    open: () =>
      openIndexWindow(
        "personIndexSearch",
        "人物検索",
        {
          subtitle: "検索ワードから、人物と案件を探せます。",
          width: "wide",
          body: [form, element("div", { class: "button-row" }, csv, folder), host],
          foot: pager.elements,
        },
        { focus: query, stays: true },
      ).answer,
    // Pager and list are switched together, so that neither shows an old state while the other
    // waits.
    wait(comeBack: boolean): void {
      pager.wait();
      showWaiting(host, "検索しています…", comeBack);
    },
    show(
      results: readonly HTMLElement[],
      { offset, total, failure }: { readonly offset: number; readonly total: number; readonly failure: string },
    ): void {
      pager.show(rangeText("該当", "件", offset, results.length, total), offset, total);
      // A failure text takes the place of the usual message for no finds, so the user can tell an
      // error from an empty result.
      showRows(host, results, failure || "該当する人物情報はありません。");
    },
  };
}
