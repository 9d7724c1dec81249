/*
 * Lays out the rows for 戸籍情報 and 転籍情報. `createRowFields` binds the inputs to one list and the
 * row's key, and `row.view` wraps the lines into what a row list shows.
 */
import { element } from "../../base/elements";
import { createRowFields } from "./row-fields";
import type { RowView } from "./row-list";

/** A fact typed in from a register: 出生, 認知 … */
export function createKosekiRow(key: string): RowView<"kosekiEntries"> {
  const row = createRowFields("kosekiEntries", key);
  return row.view(
    element(
      "div",
      { class: "row-line with-date" },
      row.date("kosekiDate", "年月日"),
      row.text("kosekiMemo", "情報", "例：出生、認知、入籍など"),
    ),
    element(
      "div",
      { class: "row-line direct-koseki-pair" },
      row.text("honseki", "戸籍　本籍地", "戸籍 本籍地"),
      row.text("headName", "戸主・筆頭者", "戸主・筆頭者"),
    ),
  );
}

/** A move of the register to another place. */
export function createHonsekiRow(key: string): RowView<"honsekiHistoryEntries"> {
  // The two register lines use separate pairs of fields, before and after the move, so neither
  // overwrites the other.
  const row = createRowFields("honsekiHistoryEntries", key);
  return row.view(
    element(
      "div",
      { class: "row-line with-date" },
      row.date("transferDate", "転籍年月日"),
      row.text("memo", "戸籍情報メモ"),
    ),
    row.register("前", "prevHonseki", "prevHeadName"),
    row.register("後", "nextHonseki", "nextHeadName"),
  );
}
