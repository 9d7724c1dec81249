/*
 * Assembles the parts of the simulator into one frame and keeps them in step with the session. The
 * parts are built once; after that `show` passes them the current simulation, first directly and
 * then from the change listener. The table and the status line also use the simulation before the
 * change, which is missing on the first drawing.
 */
import "./simulator.css";
import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { clearCalculation, resetAll } from "../actions";
import { calculate } from "../rules/calculate";
import { currentSimulation, onSimulationChange, today } from "../session";
import type { Simulation } from "../types";
import { createAdditionEditor, createDateEditor } from "./editors";
import { createFrame } from "./frame";
import { action, group, showText } from "./parts";
import { createSettings } from "./settings";
import { createTable } from "./table";
import { createTools } from "./tools";

/** Builds the window and has it follow the simulation. */
export function createSimulatorWindow() {
  const settings = createSettings();
  const badge = element("span", { id: "sim-calc-state", class: "sim-badge" });
  const status = element("p", { id: "sim-status", role: "status" });
  const guide = element("p", { id: "sim-guide" });
  const tools = createTools();
  const addition = createAdditionEditor();
  const dateEditor = createDateEditor();
  // The date editor has to exist by now, because the table is given its `focus` function.
  const table = createTable(dateEditor.focus);
  const add = button("空行追加", { id: "sim-add-row", class: "small-btn" });
  add.addEventListener("click", addition.open);

  const frame = createFrame([
    settings.box,
    element(
      "div",
      { class: "sim-actions" },
      action("設定内容で計算", "sim-config-calc", calculate, "btn primary"),
      action("計算解除", "sim-clear-result", clearCalculation),
      action("リセット", "sim-reset", (simulation) => resetAll(simulation, today())),
      badge,
      status,
    ),
    guide,
    tools.tools,
    tools.columnPanel,
    group(
      add,
      element("span", { class: "hint" }, "「空行追加」で追加した人物情報は、ゼルコーラ本体には反映されません。"),
    ),
    addition.box,
    dateEditor.box,
    element("div", { class: "sim-scroll" }, table.table),
  ]);

  const show = (now: Simulation, before?: Simulation) => {
    settings.show(now);
    showText(badge, now.badge);
    badge.dataset.state = now.badge;
    showText(status, now.status);
    // A new status is read from its top, while a redraw with the same text leaves the user's
    // scroll position alone.
    if (now.status !== before?.status) status.scrollTop = 0;
    showText(guide, now.guide);
    guide.hidden = now.guide === "";
    tools.show(now);
    addition.show(now);
    dateEditor.show(now);
    table.show(now, before);
  };
  onSimulationChange((now, before) => {
    // The focused element is noted before drawing, since removing it from the page would already
    // have moved `document.activeElement` elsewhere.
    const focused = document.activeElement;
    const hadFocus = frame.root.contains(focused);
    show(now, before);
    // With its control gone, the focus would fall to the chart, and so would the next key.
    if (hadFocus && !focused?.checkVisibility()) frame.box.focus({ preventScroll: true });
  });
  // The listener hears changes, so the state that already exists is drawn here, before the caller
  // gets the frame.
  show(currentSimulation());
  return frame;
}
