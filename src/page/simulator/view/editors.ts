/*
 * Makes two small forms over a pending state in the simulation: one for a person to be added, one
 * for a date of a table row. What the user enters goes through `act` to an entry function, and
 * `show` writes a simulation back into the controls. Whether a form is seen follows from the
 * simulation too: without a pending addition or an open date editor the box is hidden.
 */
import { field } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { showOptions } from "../../base/select-options";
import {
  cancelPendingAddition,
  cancelRowDate,
  changePendingRelation,
  changePendingText,
  choosePendingDate,
  chooseRowDate,
  clearRowDate,
  confirmPendingAddition,
  confirmRowDate,
  openPendingAddition,
  pendingRow,
  personDateBounds,
  ROW_DATES,
  rowDateBounds,
} from "../entries";
import { relationOptions } from "../options";
import type { Relation } from "../relations";
import { displayName, rowById } from "../rows";
import { act } from "../session";
import type { Simulation } from "../types";
import { createDateLists } from "./date-lists";
import { action, showText, showValue } from "./parts";

/** A person whom the chart does not have. */
export function createAdditionEditor() {
  const text = (name: "name" | "label") => {
    const input = element("input", { type: "text", autocomplete: "off" });
    input.addEventListener("input", () => act((simulation) => changePendingText(simulation, name, input.value)));
    return input;
  };
  // The name is bound here, so the birth and death lists share one handler and differ only in the
  // date they change.
  const date = (name: "birth" | "death", label: string) =>
    createDateLists({ "aria-label": `追加人物の${label}` }, (part, value) =>
      act((simulation) => choosePendingDate(simulation, name, part, value)),
    );
  const [name, label] = [text("name"), text("label")];
  const [birth, death] = [date("birth", "生年月日"), date("death", "死亡年月日")];
  const relation = element("select");
  relation.addEventListener("change", () =>
    act((simulation) => changePendingRelation(simulation, relation.value as Relation)),
  );
  const box = element(
    "div",
    { id: "sim-add-editor", class: "sim-editor", hidden: true },
    field("氏名", name),
    field("続柄表記", label),
    field("生年月日", birth.group),
    field("死亡年月日", death.group),
    field("被相続人との関係", relation),
    element(
      "div",
      { class: "sim-editor-buttons" },
      action("確定", "sim-confirm-add", confirmPendingAddition, "btn primary"),
      action("取消", "sim-cancel-add", cancelPendingAddition),
    ),
  );
  return {
    box,
    // The order matters. The box starts hidden, and a hidden field cannot take the focus, so the
    // addition must be open and shown before `focus` is called.
    open() {
      act(openPendingAddition);
      name.focus();
    },
    show(simulation: Simulation) {
      const { addition, settings } = simulation;
      const row = pendingRow(simulation);
      // Set before the early return, so that the box also closes when the addition is gone. Its
      // controls then keep their last content unseen until the next addition is shown.
      box.hidden = row === undefined;
      if (addition === undefined || row === undefined) return;
      showValue(name, row.name);
      showValue(label, row.label);
      // The dates are read from the addition itself, because the lists need the pick with its
      // parts. The bounds are worked out anew each time, since they depend on the simulation.
      birth.show(personDateBounds(simulation, addition, "birth"), addition.birth);
      death.show(personDateBounds(simulation, addition, "death"), addition.death);
      showOptions(relation, relationOptions(settings), row.relation);
    },
  };
}

/** One of the three dates of a line. */
export function createDateEditor() {
  const title = element("span", { class: "sim-editor-title" });
  // Neither the line nor the kind of date is passed on: both stand in `dateEditor` of the
  // simulation, which is how one form serves all three dates.
  const date = createDateLists({}, (part, value) => act((simulation) => chooseRowDate(simulation, part, value)));
  const box = element(
    "div",
    { id: "sim-loss-date-editor", class: "sim-editor", hidden: true },
    title,
    date.group,
    element(
      "div",
      { class: "sim-editor-buttons" },
      action("確定", "sim-confirm-loss-date", confirmRowDate, "btn primary"),
      action("日付を消す", "sim-clear-loss-date", clearRowDate),
      action("取消", "sim-cancel-loss-date", cancelRowDate),
    ),
  );
  return {
    box,
    // Has an effect only while the box is shown, so the date must be opened in the simulation
    // first.
    focus: () => date.era.focus(),
    show(simulation: Simulation) {
      const { dateEditor, rows } = simulation;
      // The editor holds only the id of its line. If no row has that id any more, the result is
      // undefined and the box hides, just as with no open editor.
      const row = dateEditor && rowById(rows, dateEditor.rowId);
      box.hidden = row === undefined;
      if (dateEditor === undefined || row === undefined) return;
      const label = ROW_DATES[dateEditor.field];
      showText(title, `${label}　対象者：${displayName(row)}`);
      // The group gets its name here and not when it is made, because person and date change with
      // each opening.
      date.group.ariaLabel = `${displayName(row)}の${label}`;
      date.show(rowDateBounds(simulation, row, dateEditor.field), dateEditor.pick);
    },
  };
}
