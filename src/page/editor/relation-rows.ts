/*
 * Gives the row list a new empty div for a spouse, parent or child; the spouse's carries the class
 * `spouse-repeat-row` besides the shared `repeat-row`.
 */
import { element } from "../base/elements";
import type { RowView } from "./row-list";

export function createSpouseRow(_key: string): RowView<"spouseEntries"> {
  return { element: element("div", { class: "repeat-row spouse-repeat-row" }), show() {} };
}

export function createParentRow(_key: string): RowView<"parents"> {
  return { element: element("div", { class: "repeat-row" }), show() {} };
}

export function createChildRow(_key: string): RowView<"children"> {
  return { element: element("div", { class: "repeat-row" }), show() {} };
}
