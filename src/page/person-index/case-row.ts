/*
 * Builds the section for one case: a head and chips with what is registered, four fields to write
 * in, and the buttons. It stores nothing itself. Input goes out through the actions as a complete
 * set of texts, and the owner sends back through show what the fields, the note and the save
 * button are to display. The fields hold no stored text until the first show, so the owner has to
 * call it once after creating the row. Head and chips are fixed at creation; newer values there
 * need a new row.
 */
import {
  PERSON_INDEX_CASE_MEMO_MAX,
  PERSON_INDEX_GROUP_NAME_MAX,
  type PersonIndexCaseSummary,
} from "#shared/person-index";
import { button, field } from "../base/dialog-parts";
import { element } from "../base/elements";
import { showOptions } from "../base/select-options";
import { REQUEST_STATES } from "../koseki/request-rows";
import type { CaseTexts } from "./case-list-state";
import { progressOptions } from "./progress-words";
import { NO_CASE_NAME, timeText } from "./texts";
import { chip } from "./window";
import { createYearField } from "./year-field";

/**
 * The texts are handed over as typed, without trimming. Only removal passes its button on, so that
 * the button can be disabled while the deletion runs.
 */
export interface CaseActions {
  write(texts: CaseTexts): void;
  save(texts: CaseTexts): void;
  remove(pressed: HTMLButtonElement): void;
  revealSource(): void;
}

export type CaseRow = ReturnType<typeof createCaseRow>;

/** A case in the list: what was registered, and what the user can write about it. */
export function createCaseRow(item: PersonIndexCaseSummary, actions: CaseActions) {
  const fiscalYear = createYearField();
  const groupName = element("input", {
    maxlength: PERSON_INDEX_GROUP_NAME_MAX,
    placeholder: "相続登記",
    autocomplete: "off",
  });
  const progress = element("select");
  const memo = element("textarea", {
    rows: 2,
    maxlength: PERSON_INDEX_CASE_MEMO_MAX,
    placeholder: "この案件についての覚え書きを入力できます。",
  });
  const state = element("span", { class: "hint", role: "status" });
  // An empty path means there is no place to open, and the button then stays disabled for as long
  // as the row exists.
  const reveal = button("元ファイルの場所を開く", { class: "small-btn", disabled: item.sourceFilePath === "" });
  const save = button("メモ・グループを保存", { class: "small-btn" });
  const remove = button("この案件を削除", { class: "small-btn danger" });

  const row = element(
    "section",
    { class: "person-index-case-row", "data-case-id": item.caseId },
    element(
      "div",
      { class: "person-index-case-head" },
      element(
        "h3",
        {},
        element("span", { class: "person-index-case-id" }, item.caseId),
        `\u3000${item.caseName || NO_CASE_NAME}`,
      ),
      element(
        "p",
        { class: "hint" },
        `登録人数：${item.personCount}人\u3000／\u3000案件情報更新日時：${timeText(item.updatedAt)}`,
      ),
    ),
    element(
      "div",
      { class: "person-index-case-state" },
      element("strong", {}, "戸籍の取得状況"),
      ...requestChips(item.kosekiStatus),
      ...(item.progress === "" ? [] : [chip(item.progress)]),
    ),
    element(
      "div",
      { class: "person-index-case-fields" },
      field("年度", fiscalYear),
      field("グループ名", groupName),
      field("進捗", progress),
      field("案件メモ", memo),
    ),
    element(
      "div",
      { class: "person-index-actions" },
      state,
      element("div", { class: "button-row" }, reveal, save, remove),
    ),
  );

  // Takes all four fields each time, so a draft is always complete and never has to be merged with
  // an earlier one.
  const read = (): CaseTexts => ({
    memo: memo.value,
    fiscalYear: fiscalYear.value,
    groupName: groupName.value,
    progress: progress.value,
  });
  // Both events bubble, so listeners on the row cover the four fields, the select included. The
  // end of a composition is reported as well, so the text an input method settles on reaches the
  // draft.
  for (const type of ["input", "compositionend"]) row.addEventListener(type, () => actions.write(read()));
  save.addEventListener("click", () => actions.save(read()));
  reveal.addEventListener("click", () => actions.revealSource());
  remove.addEventListener("click", () => actions.remove(remove));
  return {
    element: row,
    // The draft written on input comes straight back through here, so this also runs while the
    // user is typing.
    show(texts: CaseTexts, note: string, maySave: boolean): void {
      for (const [control, text] of [
        [memo, texts.memo],
        [fiscalYear, texts.fiscalYear],
        [groupName, texts.groupName],
      ] as const) {
        // A control that already holds the text is not assigned again, which leaves the field
        // being typed in undisturbed.
        if (control.value !== text) control.value = text;
      }
      // A select can only take a value it has an option for, so the options are built around the
      // present word before it is chosen.
      showOptions(progress, progressOptions(texts.progress), texts.progress);
      state.textContent = note;
      save.disabled = !maySave;
    },
  };
}

/**
 * A status of null gives the single chip 未登録. Otherwise there is one chip for each state, in the
 * order of REQUEST_STATES, and a count of zero is shown too, as 0件.
 */
function requestChips(status: PersonIndexCaseSummary["kosekiStatus"]): readonly HTMLElement[] {
  if (status === null) return [chip("未登録", "none")];
  return REQUEST_STATES.map(([state, word]) => chip(`${word}：${status[state]}件`, state));
}
