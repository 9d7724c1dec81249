import { element } from "../../base/elements";
import { formatForm2Fraction } from "../../heirs/law/fractions";
import type { RowChange } from "../actions";
import { COLUMNS, type ColumnKey } from "../columns";
import { formatWareki } from "../dates";
import {
  hasSubject,
  isSecondAllowed,
  lossOptions,
  type Options,
  relationOptions,
  rightOptions,
  secondOptions,
  subjectOptions,
  subjectValue,
} from "../options";
import { displayName } from "../rows";
import type { RowDate, Simulation, SimulatorRow } from "../types";
import { showOptions, showText, showValue } from "./parts";

/** A line of the table, from the first cell to the last. */
export interface LineView {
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

export const DATE_BUTTONS: Readonly<Record<string, RowDate>> = {
  "row-adoption-date": "adoptionDate",
  "row-dissolution-date": "dissolutionDate",
  "row-loss-date": "lossDate",
};

export function createLine({ id, added }: SimulatorRow): LineView {
  const control = (tag: "select", name: string) => element(tag, { class: name });
  const mark = (name: string, text: string, title?: string) =>
    element("button", { type: "button", class: name, title }, text);
  const [up, down] = [mark("row-move-up", "▲", "上へ移動"), mark("row-move-down", "▼", "下へ移動")];
  const remove = mark("row-delete", "削除");
  const name = element("input", { type: "text", class: "row-name", placeholder: "氏名", autocomplete: "off" });
  const label = element("input", { type: "text", class: "row-label", placeholder: "続柄", autocomplete: "off" });
  const time = element("input", { type: "time", step: 1, class: "row-death-time" });
  const relation = control("select", "row-relation");
  const second = control("select", "row-second");
  const right = control("select", "row-right");
  const loss = control("select", "row-loss");
  const subject = control("select", "row-subject");
  const adoption = mark("row-adoption-date", "");
  const dissolution = mark("row-dissolution-date", "");
  const lossDate = mark("row-loss-date", "");
  const dates = { adoptionDate: adoption, dissolutionDate: dissolution, lossDate };

  const content: Partial<Record<ColumnKey, readonly (HTMLElement | string)[]>> = {
    id: [element("div", { class: "sim-id-cell" }, added ? remove : element("span", {}, id), up, down)],
    name: added ? [name] : [],
    label: added ? [label] : [],
    deathTime: [time],
    relation: [relation],
    adoption: [adoption],
    dissolution: [dissolution],
    second: [second],
    right: [right],
    loss: [loss],
    lossDate: [lossDate],
    subject: [subject],
  };
  const cells = Object.fromEntries(
    COLUMNS.map(({ key, width }) => [key, element("td", { style: `width: ${width}px` }, ...(content[key] ?? []))]),
  ) as Readonly<Record<ColumnKey, HTMLTableCellElement>>;
  if (!added) cells.id.title = id;
  const line = element("tr", { "data-row-id": id, class: added ? "is-added" : undefined }, ...Object.values(cells));

  const nameControls = (row: SimulatorRow) => {
    const shown = displayName(row);
    const names: readonly (readonly [HTMLElement, string])[] = [
      [time, "死亡時刻"],
      [relation, "被相続人との関係"],
      [second, "二重資格調整"],
      [right, "相続権"],
      [loss, "相続権の喪失"],
      [subject, "代襲関係"],
      [adoption, "養子縁組年月日を入力"],
      [dissolution, "離縁年月日を入力"],
      [lossDate, "相続権の喪失年月日を入力"],
      [up, "行を上へ移動"],
      [down, "行を下へ移動"],
      [remove, "行を削除"],
    ];
    for (const [target, what] of names) target.ariaLabel = `${shown}の${what}`;
    name.ariaLabel = `${id}の氏名`;
    label.ariaLabel = `${id}の続柄表記`;
  };

  let named = "";
  return {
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
      if (named !== displayName(row)) nameControls(row);
      named = displayName(row);
      showText(cells.birth, formatWareki(row.birth, row.birthEraKey));
      showText(cells.death, formatWareki(row.death, row.deathEraKey));
      showValue(time, row.deathTime);
      showOptions(relation, relationOptions(settings), row.relation);
      showOptions(second, secondOptions(settings, row), row.secondRelation);
      second.disabled = !isSecondAllowed(settings, row);
      showOptions(right, rightOptions(settings), row.inheritanceRight);
      showOptions(loss, lossOptions(settings, row), row.loss);
      subject.disabled = !hasSubject(settings, row);
      const subjects: Options = subject.disabled ? NOBODY : subjectOptions(settings, rows, row);
      showOptions(subject, subjects, subjectValue(row));
      for (const field of ["adoptionDate", "dissolutionDate", "lossDate"] as const) {
        showText(dates[field], formatWareki(row[field]) || "クリックして入力");
        dates[field].classList.toggle("is-empty", row[field] === "");
      }
      up.disabled = search.trim() !== "";
      down.disabled = up.disabled;
    },
    showResult(row, { shares }) {
      const share = shares?.get(row.id);
      line.classList.toggle("is-heir", share !== undefined);
      line.classList.toggle("is-out", share === undefined);
      showText(cells.judgment, shares === undefined ? "" : share === undefined ? "×" : "〇");
      showText(cells.share, share === undefined ? "" : formatForm2Fraction(share));
    },
    showColumns(columns) {
      for (const { key } of COLUMNS) cells[key].hidden = !columns.includes(key);
    },
  };
}

const NOBODY: Options = [["", "代襲なし"]];
