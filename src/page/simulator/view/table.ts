/*
 * Keeps one line per person in step with the simulation and turns events in the lines into
 * actions. The listeners sit on the table body and find the person by `data-row-id`, so lines can
 * come and go freely. `show` compares the new simulation with the one before, mostly by object
 * identity, and redraws only what differs; a row changed in place would be missed. A line that has
 * the focus is spared from hiding, and the focusout listener makes up for that later.
 */
import { element } from "../../base/elements";
import { clamp } from "../../base/numbers";
import { changeRowField, moveLine, removeAddedRow } from "../actions";
import { COLUMNS, type ColumnKey, tableWidth } from "../columns";
import { openDateEditor } from "../entries";
import { canHaveSubject } from "../options";
import { isRowShown, rowById } from "../rows";
import { act, currentSimulation } from "../session";
import type { Simulation, SimulatorRow } from "../types";
import { createLine, DATE_BUTTONS, type LineView, ROW_FIELDS } from "./line";

/** The persons, one line each. `editDate` is called after a date button opened the editor. */
export function createTable(editDate: () => void) {
  const heads = COLUMNS.map(({ label, width }) => element("th", { scope: "col", style: `width: ${width}px` }, label));
  const body = element("tbody", { id: "sim-body" });
  const table = element(
    "table",
    { class: "sim-table", "aria-label": "相続候補者の設定と試算結果" },
    element("thead", {}, element("tr", {}, ...heads)),
    body,
  );
  // The views by row id. `show` alone adds and removes them, so they match the rows last shown.
  const lines = new Map<string, LineView>();

  for (const type of ["input", "change"]) body.addEventListener(type, takeChange);
  // The arrow is needed: `takeClick` is a constant declared further down and can be read only once
  // a click comes.
  body.addEventListener("click", ({ target }) => takeClick(target));
  // `focusout` bubbles, so one listener serves all lines. When the focus leaves a line that `show`
  // spared, the filter is applied to it now. Going from one control to the next within the line
  // changes nothing.
  body.addEventListener("focusout", ({ target, relatedTarget }) => {
    const line = lineOf(target);
    const row = line && rowById(currentSimulation().rows, line.dataset.rowId!);
    // With the focus in another window, the line still has that of the page.
    if (row !== undefined && lineOf(relatedTarget ?? document.activeElement) !== line) {
      line!.hidden = !isRowShown(currentSimulation(), row);
    }
  });

  const takeClick = (target: EventTarget | null) => {
    const button = target instanceof Element ? target.closest("button") : null;
    const id = rowIdOf(button);
    if (button === null || id === undefined) return;
    // Only the first class is looked up, since an empty date adds `is-empty` after it.
    const field = DATE_BUTTONS[button.classList[0] ?? ""];
    if (field !== undefined) {
      // The editor has to be open before `editDate` is called, because a hidden editor could not
      // take the focus.
      act((simulation) => openDateEditor(simulation, id, field));
      editDate();
    } else if (button.classList.contains("row-delete")) {
      act((simulation) => removeAddedRow(simulation, id));
    } else {
      // Only the two move buttons are left at this point, so whatever is not up means down.
      act((simulation) => moveLine(simulation, id, button.classList.contains("row-move-up") ? -1 : 1));
      // A line that moves in the page loses the focus for a moment.
      lineOf(button)!.hidden = false;
      // Gives the focus back after the line was moved, so that the same button can be pressed
      // again from the keyboard.
      button.focus();
    }
  };

  const headOf = (column: ColumnKey) => heads[COLUMNS.findIndex(({ key }) => key === column)]!;

  /** Sideways alone: further up stands the message about the column. The names cover what lies at the left edge. */
  const scrollTo = (column: ColumnKey) => {
    const { offsetLeft, offsetWidth } = headOf(column);
    const view = table.parentElement!;
    const furthest = offsetLeft - headOf("name").offsetWidth;
    // Example: a column at 900 with a width of 100, a view of 600 and a name column of 150 allow
    // 400 to 750. From 0 the view goes to 400, from 800 back to 750, and at 500 it stays, since
    // the column is already in full view.
    view.scrollLeft = clamp(view.scrollLeft, offsetLeft + offsetWidth - view.clientWidth, furthest);
  };

  return {
    table,
    show(now: Simulation, before: Simulation | undefined) {
      // On the first call `before` is undefined, so the settings differ and every line is drawn.
      // The search counts as well because it locks the move buttons.
      const hasNewLists = now.settings !== before?.settings || now.search !== before.search;
      const hasNewSubjects = before === undefined || !isSameForSubjects(now.rows, before.rows);
      const hasNewShares = now.shares !== before?.shares;
      const hasNewColumns = now.columns !== before?.columns;
      const rowsBefore = new Map(before?.rows.map((row) => [row.id, row]));
      const rowsNow = new Map(now.rows.map((row) => [row.id, row]));
      for (const [id, { line, added }] of lines) {
        // A line also goes if its id now belongs to a person of the other kind, as added persons
        // have different cells. The loop below makes a new one.
        if (rowsNow.get(id)?.added === added) continue;
        line.remove();
        lines.delete(id);
      }
      // Read before the loop, because moving a line within the page can take the focus from it.
      const lineInUse = lineOf(document.activeElement);
      // The line expected at the current place. Only lines that are not there get moved: from A,
      // B, C to B, A, C, B is put before A, and then A and C are found in place.
      let next = body.firstElementChild;
      for (const row of now.rows) {
        const known = lines.get(row.id);
        const view = known ?? createLine(row);
        lines.set(row.id, view);
        const isChanged = known === undefined || row !== rowsBefore.get(row.id);
        if (isChanged || hasNewLists || (hasNewSubjects && canHaveSubject(now.settings, row))) view.showRow(row, now);
        if (isChanged || hasNewShares) view.showResult(row, now);
        if (known === undefined || hasNewColumns) view.showColumns(now.columns);
        // What the user makes of a person must not take the line away under his hands.
        view.line.hidden = !isRowShown(now, row) && view.line !== lineInUse;
        if (view.line === next) next = next.nextElementSibling;
        else body.insertBefore(view.line, next);
      }
      body.classList.toggle("is-calculated", now.shares !== undefined);
      if (hasNewColumns) {
        for (const [place, { key }] of COLUMNS.entries()) heads[place]!.hidden = !now.columns.includes(key);
        // The floor of 40 pixels keeps a usable width even when no column is chosen.
        const width = `${Math.max(40, tableWidth(now.columns))}px`;
        Object.assign(table.style, { width, minWidth: width });
      }
      // The objects are compared, not their keys. A new request for the same column scrolls again,
      // while other redraws leave the view alone.
      if (now.columnInView !== undefined && now.columnInView !== before?.columnInView) scrollTo(now.columnInView.key);
    },
  };
}

/** A text counts with each letter. A choice sends both events, and counts even if it is the same again. */
function takeChange({ type, target }: Event): void {
  if (!(target instanceof HTMLInputElement || target instanceof HTMLSelectElement)) return;
  const id = rowIdOf(target);
  const field = ROW_FIELDS[target.className];
  const row = id === undefined ? undefined : rowById(currentSimulation().rows, id);
  if (row === undefined || field === undefined) return;
  // Compared without outer spaces, so typing a space after a name is no change and triggers no
  // action.
  const value = target.value.trim();
  const isNew = target instanceof HTMLSelectElement ? type === "change" : value !== row[field];
  if (isNew) act((simulation) => changeRowField(simulation, row.id, { field, value }));
}

function rowIdOf(target: Element | null): string | undefined {
  return lineOf(target)?.dataset.rowId;
}

function lineOf(target: EventTarget | null): HTMLElement | undefined {
  return target instanceof Element ? (target.closest<HTMLElement>("tr[data-row-id]") ?? undefined) : undefined;
}

/** Whether all lists of persons who can be represented offer the same as before. */
function isSameForSubjects(now: readonly SimulatorRow[], before: readonly SimulatorRow[]): boolean {
  // What counts for the lists of subjects. A change elsewhere, such as in `loss`, leaves them
  // alone and saves redrawing those lines.
  const fields = ["id", "name", "label", "relation", "birth", "adoptionDate", "dissolutionDate"] as const;
  return (
    now === before ||
    (now.length === before.length &&
      now.every((row, place) => {
        // Compared by place, so a mere change of order counts as a difference too.
        const known = before[place]!;
        return row === known || (row.saved === known.saved && fields.every((field) => row[field] === known[field]));
      }))
  );
}
