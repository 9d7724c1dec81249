/*
 * Connects the rows with the shared list state. Typing puts a draft into the state, saving marks
 * the case as being saved and settles it when the reply comes, and after each step the row is
 * shown again from the state. The returned function throws the rows away and builds new ones from
 * the present cases. Rows are looked up by case ID, so a reply that arrives after a redraw still
 * reaches the row that is on the page.
 */
import { showAlert, showConfirm } from "../base/messages";
import { whileDisabled } from "../base/while-disabled";
import { type CaseList, type CaseTexts, textsOf, withSaved, withSaving, withTexts } from "./case-list-state";
import { type CaseRow, createCaseRow } from "./case-row";
import { isYear, NO_CASE_NAME, WRONG_YEAR } from "./texts";
import { type PersonIndex, revealSource } from "./window";

/** The rows of the cases on the page. Gives what draws them anew. */
export function createCaseRows(index: PersonIndex, list: CaseList): () => readonly HTMLElement[] {
  const rows = new Map<string, CaseRow>();

  /** Without a note the row says how far its texts are stored. */
  const show = (caseId: string, note?: string) => {
    // The list may have moved on to other cases while a save was under way; a case that is gone
    // from it has nothing to show.
    const item = list.state.cases.find((other) => other.caseId === caseId);
    if (item === undefined) return;
    const isSaving = list.state.saving.has(caseId);
    const isDraft = list.state.drafts.has(caseId);
    // Saving comes before the draft, because a case that is being saved can still have one.
    const progress = isSaving ? "保存しています…" : isDraft ? "未保存の変更があります" : "";
    rows.get(caseId)?.show(textsOf(list.state, item), note ?? progress, isDraft && !isSaving);
  };

  const save = async (caseId: string, sent: CaseTexts) => {
    // Spaces around the year are dropped before the check, so they alone do not cause a refusal.
    const fiscalYear = sent.fiscalYear.trim();
    if (!isYear(fiscalYear)) {
      void showAlert(WRONG_YEAR);
      return;
    }
    // Marked before the request starts, which disables the button and prevents a second save of
    // the same case meanwhile.
    list.state = withSaving(list.state, caseId);
    show(caseId);
    const reply = await index.updateCaseMemo({ caseId, ...sent, fiscalYear, groupName: sent.groupName.trim() });
    if (reply.ok) {
      const { memo, groupName, progress } = reply;
      list.state = withSaved(list.state, caseId, sent, { memo, fiscalYear: reply.fiscalYear, groupName, progress });
      // A draft that is still there after the save leaves the note to show, which then reports
      // unsaved changes; 保存しました appears only when no draft is left.
      show(caseId, list.state.drafts.has(caseId) ? undefined : "保存しました");
    } else {
      list.state = withSaved(list.state, caseId, sent, undefined);
      // The empty text is not undefined, so it stands as the note, and the alert alone tells of
      // the failure.
      show(caseId, "");
      void showAlert(reply.error || "案件メモを保存できませんでした。");
    }
  };

  const remove = async (caseId: string, caseName: string, pressed: HTMLButtonElement) => {
    const question = "「案件情報」に登録した情報を削除しますか？\n元ファイルは削除されません。";
    if (!(await showConfirm(`${caseId}\u3000${caseName}\n${question}`))) return;
    const reply = await whileDisabled(pressed, () => index.deleteCase({ caseId }), "削除中…");
    if (!reply.ok) {
      void showAlert(reply.error || "案件情報を削除できませんでした。");
      return;
    }
    await list.change((state) => state);
    const done = `${caseName}の案件情報を削除しました。\n元案件の人物カードと保存ファイルは変更していません。`;
    void showAlert(done);
  };

  return () => {
    rows.clear();
    for (const item of list.state.cases) {
      const { caseId, caseName, sourceFilePath } = item;
      const row = createCaseRow(item, {
        write(texts) {
          list.state = withTexts(list.state, caseId, texts);
          show(caseId);
        },
        save: (texts) => void save(caseId, texts),
        remove: (pressed) => void remove(caseId, caseName || NO_CASE_NAME, pressed),
        revealSource: () => void revealSource(index, sourceFilePath),
      });
      rows.set(caseId, row);
      // Needs the row in the map already. This first call fills the fields, with the texts of a
      // draft if there is one.
      show(caseId);
    }
    return [...rows.values()].map((row) => row.element);
  };
}
