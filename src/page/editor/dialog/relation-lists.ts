/*
 * Builds one section for each list of the draft, with a heading, a button that adds a row, and the
 * rows themselves. Adding changes only the draft; the rows appear when `show` passes the draft on
 * to each `rowList`.
 */
import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import type { Draft } from "../draft";
import { addRow } from "../draft-changes";
import type { DraftList } from "../draft-rows";
import { changeDraft } from "../session";
import { noteToggle } from "./note-toggle";
import { createHonsekiRow, createKosekiRow } from "./register-rows";
import { createChildRow, createParentRow, createSpouseRow } from "./relation-rows";
import { type RowView, rowList } from "./row-list";

/** The sections with the five lists of the draft. */
export function createRelationLists() {
  const sections = [
    createSection("spouseEntries", createSpouseRow, {
      id: "spouseList",
      title: "配偶者・婚姻情報",
      add: "配偶者追加",
      note: element(
        "p",
        { id: "spouseSectionNote" },
        "「現」は現在の婚姻、「前」は以前の婚姻です。「現」にできる配偶者は1人だけです。相手に現在の配偶者がいるときは、先に「前」をチェックすると選べます。離婚したときは「解除」ではなく「前」を選び、離婚年月日も入力してください。離婚年月日のない「前」の配偶者は、本人の死亡時に「現」の配偶者が生存していなければ、死別として相続人に含まれます。日付の「表示」をチェックすると、その日付が人物カードに載ります。",
      ),
    }),
    createSection("parents", createParentRow, { id: "parentList", title: "親情報・縁組情報", add: "親追加" }),
    createSection("children", createChildRow, { id: "childList", title: "子情報・縁組情報", add: "子追加" }),
    createSection("kosekiEntries", createKosekiRow, { id: "kosekiList", title: "戸籍情報", add: "追加" }),
    createSection("honsekiHistoryEntries", createHonsekiRow, { id: "honsekiList", title: "転籍情報", add: "追加" }),
  ];
  return {
    elements: sections.map((section) => section.element),
    show(draft: Draft, isAnotherPerson: boolean): void {
      for (const { rows } of sections) {
        // Rows built for one person are dropped before the next person's draft is shown. The other
        // way round, the list would end up empty.
        if (isAnotherPerson) rows.clear();
        rows.show(draft);
      }
    },
  };
}

interface SectionTexts {
  readonly id: string;
  readonly title: string;
  readonly add: string;
  readonly note?: HTMLElement;
}

/**
 * `List` ties the list's name to its kind of row, so a row maker for another list does not
 * compile.
 */
function createSection<List extends DraftList>(
  list: List,
  createRow: (key: string) => RowView<List>,
  { id, title, add, note }: SectionTexts,
) {
  const container = element("div", { id, class: "repeat-list" });
  // `data-list` holds the id of the container, which differs from the draft's name for the list:
  // "spouseList" stands for `spouseEntries`.
  const addButton = button(add, { class: "small-btn add-row-btn", "data-list": id });
  addButton.addEventListener("click", () => {
    changeDraft((draft) => addRow(draft, list));
    // Comes after the change because it looks for the new row at the end of the container;
    // "nearest" scrolls no further than needed.
    container.lastElementChild?.scrollIntoView({ block: "nearest" });
  });
  const head = element("div", { class: "subcard-head" }, element("h3", {}, title));
  // The head holds only the toggle; the note itself goes between the head and the rows.
  if (note !== undefined) head.append(noteToggle(note));
  head.append(addButton);
  return {
    element: element("section", { class: "subcard" }, head, ...(note === undefined ? [] : [note]), container),
    rows: rowList(list, container, createRow),
  };
}
