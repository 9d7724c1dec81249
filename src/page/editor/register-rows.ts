/*
 * Gives the row list an empty div of class `repeat-row` for either list, with a `show` that
 * changes nothing.
 */
import { element } from "../base/elements";
import type { RowView } from "./row-list";

export function createKosekiRow(_key: string): RowView<"kosekiEntries"> {
  return { element: element("div", { class: "repeat-row" }), show() {} };
}

export function createHonsekiRow(_key: string): RowView<"honsekiHistoryEntries"> {
  return { element: element("div", { class: "repeat-row" }), show() {} };
}
