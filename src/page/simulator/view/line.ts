/*
 * Makes the table line of one person and writes the state of the simulation into its cells. A line
 * is a copy of a template, of which there is one for persons of the chart and one for added
 * persons, and its controls are then found by their position in the cells. No listeners are
 * attached: the class of a control tells what it stands for, and the two exported tables translate
 * it for the code that listens. Row, result and columns are shown by separate methods, so a caller
 * can redraw just the part that changed.
 */
import { element } from "../../base/elements";
import { showOptions } from "../../base/select-options";
import { shareText } from "../../heirs/law/fractions";
import type { RowChange } from "../actions";
import { COLUMNS, type ColumnKey } from "../columns";
import { formatWareki } from "../dates";
import {
  canHaveSubject,
  isSecondAllowed,
  lossOptions,
  relationOptions,
  rightOptions,
  secondOptions,
  subjectOptions,
  subjectValue,
} from "../options";
import { displayName } from "../rows";
import type { RowDate, Simulation, SimulatorRow } from "../types";
import { showText, showValue } from "./parts";

/** A line of the table, from the first cell to the last. */
export interface LineView {
  /** Has fields for the name and 続柄表記, because the person was added here. */
  readonly added: boolean;
  readonly line: HTMLTableRowElement;
  showRow(row: SimulatorRow, simulation: Simulation): void;
  showResult(row: SimulatorRow, simulation: Simulation): void;
  showColumns(columns: readonly ColumnKey[]): void;
}

/** The controls whose values the line gives to the simulation, by class. */
export const ROW_FIELDS: Readonly<Record<string, RowChange["field"]>> = {
  "row-name": "name",
  "row-label": "label",
  "row-death-time": "deathTime",
  "row-relation": "relation",
  "row-second": "secondRelation",
  "row-right": "inheritanceRight",
  "row-loss": "loss",
  "row-subject": "subject",
};

/**
 * The table looks these up by the first class of the button, so the name must stay in front.
 * `showRow` adds `is-empty` behind it.
 */
export const DATE_BUTTONS: Readonly<Record<string, RowDate>> = {
  "row-adoption-date": "adoptionDate",
  "row-dissolution-date": "dissolutionDate",
  "row-loss-date": "lossDate",
};

type Cells = Readonly<Record<ColumnKey, HTMLTableCellElement>>;

export function createLine({ id, added }: SimulatorRow): LineView {
  // A deep copy takes over elements and attributes but no listeners, so events must be handled
  // further up, as the table does on its body.
  const line = emptyLine(added).cloneNode(true) as HTMLTableRowElement;
  // Cells are matched to columns by place. This holds because the template has one cell for each
  // entry of `COLUMNS`, in the same order.
  const cells = Object.fromEntries(COLUMNS.map(({ key }, place) => [key, line.cells[place]])) as Cells;
  // The cast hides a null: in a line from the chart the name and label cells hold no control.
  // `name` and `label` may therefore be used only where `added` is true.
  const controlIn = <Kind extends Element>(key: ColumnKey) => cells[key].firstElementChild as Kind;
  const name = controlIn<HTMLInputElement>("name");
  const label = controlIn<HTMLInputElement>("label");
  const time = controlIn<HTMLInputElement>("deathTime");
  const relation = controlIn<HTMLSelectElement>("relation");
  const second = controlIn<HTMLSelectElement>("second");
  const right = controlIn<HTMLSelectElement>("right");
  const loss = controlIn<HTMLSelectElement>("loss");
  const subject = controlIn<HTMLSelectElement>("subject");
  const dates: Readonly<Record<RowDate, HTMLElement>> = {
    adoptionDate: controlIn("adoption"),
    dissolutionDate: controlIn("dissolution"),
    lossDate: controlIn("lossDate"),
  };
  // The order in the id cell is fixed by the template: the delete button or the span for the id,
  // then up, then down.
  const [first, ...moves] = controlIn("id").children as Iterable<HTMLElement> as [HTMLElement, ...HTMLButtonElement[]];
  line.dataset.rowId = id;
  if (added) {
    // The id serves as the label here because the name is the very thing being typed and may still
    // be empty.
    name.ariaLabel = `${id}の氏名`;
    label.ariaLabel = `${id}の続柄表記`;
  } else {
    first.textContent = id;
    cells.id.title = id;
  }

  const nameControls = (person: string) => {
    // The control comes first, then the word for it. The last entry is undefined for persons of
    // the chart, whose first element is a plain span, and the loop skips it.
    const names: readonly (readonly [Element | undefined, string])[] = [
      [time, "死亡時刻"],
      [relation, "被相続人との関係"],
      [second, "二重資格調整"],
      [right, "相続権"],
      [loss, "相続権の喪失"],
      [subject, "代襲関係"],
      [dates.adoptionDate, "養子縁組年月日を入力"],
      [dates.dissolutionDate, "離縁年月日を入力"],
      [dates.lossDate, "相続権の喪失年月日を入力"],
      [moves[0], "行を上へ移動"],
      [moves[1], "行を下へ移動"],
      [added ? first : undefined, "行を削除"],
    ];
    for (const [control, what] of names) control?.setAttribute("aria-label", `${person}の${what}`);
  };

  // The name that the labels were last made with. A redraw that leaves it the same skips the dozen
  // attributes.
  let named = "";
  return {
    added,
    line,
    showRow(row, simulation) {
      const { settings, rows, search } = simulation;
      line.dataset.category = row.category;
      showText(cells.category, row.category);
      if (added) {
        showValue(name, row.name);
        showValue(label, row.label);
      } else {
        showText(cells.name, row.name);
        showText(cells.label, row.label);
      }
      if (named !== displayName(row)) nameControls(displayName(row));
      named = displayName(row);
      showText(cells.birth, formatWareki(row.birth, row.birthEraKey));
      showText(cells.death, formatWareki(row.death, row.deathEraKey));
      showValue(time, row.deathTime);
      showOptions(relation, relationOptions(settings), row.relation);
      showOptions(second, secondOptions(settings, row), row.secondRelation);
      // Depends on the row and the settings together, so it is worked out with each redraw and not
      // once at creation.
      second.disabled = !isSecondAllowed(settings, row);
      showOptions(right, rightOptions(settings), row.inheritanceRight);
      showOptions(loss, lossOptions(settings, row), row.loss);
      subject.disabled = !canHaveSubject(settings, row);
      // The offer is drawn from the other rows as well. A change to one person can therefore call
      // for a redraw of another's line, which the table checks for with `isSameForSubjects`.
      showOptions(subject, subjectOptions(settings, rows, row), subjectValue(row));
      for (const field of ["adoptionDate", "dissolutionDate", "lossDate"] as const) {
        // An empty date gives an empty text, and the invitation to click takes its place, so the
        // button never stands without words.
        showText(dates[field], formatWareki(row[field]) || "クリックして入力");
        dates[field].classList.toggle("is-empty", row[field] === "");
      }
      // During a search neighbouring lines may be hidden, so moving by one place is switched off
      // until the search is empty.
      for (const move of moves) move.disabled = search !== "";
    },
    showResult(row, { shares }) {
      // There are three cases. Without `shares` nothing has been calculated and both cells stay
      // empty; with `shares` but no entry for this person the mark is ×; with an entry it is 〇 and
      // the fraction. The first two both get `is-out`, and only `is-calculated` on the table body
      // tells them apart.
      const share = shares?.get(row.id);
      line.classList.toggle("is-heir", share !== undefined);
      line.classList.toggle("is-out", share === undefined);
      showText(cells.judgment, shares === undefined ? "" : share === undefined ? "×" : "〇");
      showText(cells.share, share === undefined ? "" : shareText(share));
    },
    showColumns(columns) {
      // Goes through the full list and not just the given columns, so that a cell hidden earlier
      // is also shown again.
      for (const { key } of COLUMNS) cells[key].hidden = !columns.includes(key);
    },
  };
}

/** A line before anybody stands in it. It is made once and copied, which is quicker with hundreds of persons. */
function emptyLine(added: boolean): HTMLTableRowElement {
  // The key is whether the person was added, so at most two templates are ever made.
  const known = emptyLines.get(added);
  if (known !== undefined) return known;
  const mark = (name: string, text = "", title?: string) =>
    element("button", { type: "button", class: name, title }, text);
  const text = (name: string, placeholder: string) =>
    element("input", { type: "text", class: name, placeholder, autocomplete: "off" });
  // Fields and lists must carry this one class and no other: `ROW_FIELDS` is searched with the
  // whole `className`.
  const list = (name: string) => element("select", { class: name });
  // Columns left out here, such as birth or share, get an empty cell that is filled with plain
  // text later.
  const content: { readonly [Key in ColumnKey]?: HTMLElement } = {
    id: element(
      "div",
      { class: "sim-id-cell" },
      added ? mark("row-delete", "削除") : element("span"),
      mark("row-move-up", "▲", "上へ移動"),
      mark("row-move-down", "▼", "下へ移動"),
    ),
    ...(added && { name: text("row-name", "氏名"), label: text("row-label", "続柄") }),
    deathTime: element("input", { type: "time", step: 1, class: "row-death-time" }),
    relation: list("row-relation"),
    adoption: mark("row-adoption-date"),
    dissolution: mark("row-dissolution-date"),
    second: list("row-second"),
    right: list("row-right"),
    loss: list("row-loss"),
    lossDate: mark("row-loss-date"),
    subject: list("row-subject"),
  };
  const cells = COLUMNS.map(({ key, width }) => {
    const cell = element("td", { style: `width: ${width}px` });
    // The control becomes the only child of its cell, which is what `controlIn` relies on.
    cell.append(...(content[key] === undefined ? [] : [content[key]]));
    return cell;
  });
  const line = element("tr", { class: added && "is-added" }, ...cells);
  emptyLines.set(added, line);
  return line;
}

/**
 * Stands below the function that uses it, which works because lines are made only after the module
 * has loaded.
 */
const emptyLines = new Map<boolean, HTMLTableRowElement>();
