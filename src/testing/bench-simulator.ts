/*
 * Opens the simulator's window, times four operations in it and closes it again. The first
 * operation loads the chart in each run; the others go through `inTable`, which loads it once,
 * sets the rights and then times only the use of a control.
 */
import { byId } from "../page/base/elements";
import { replaceDocument } from "../page/document/store";
import type { ProjectDocument } from "../page/document/types";
import { simulatorWindow } from "../page/simulator/install";
import { withRelation } from "../page/simulator/options";
import { act, currentSimulation, loadFromChart, loadZelkora } from "../page/simulator/session";
import { time } from "./timing";

/** Prints how long 詳細設定計算 takes with everybody on the chart in its table. */
export async function benchSimulator(): Promise<void> {
  simulatorWindow.open();
  await time({
    "take the chart into the simulator": (chart) => {
      replaceDocument(chart);
      return () => {
        // Otherwise the lines would be there already.
        loadZelkora([{ id: "" }]);
        loadFromChart();
        // Asking for a measurement makes the browser lay out the new rows now, within the measured
        // time.
        document.body.getBoundingClientRect();
      };
    },
    "calculate what is set in the simulator": inTable(() => byId("sim-config-calc").click()),
    "change a right in the simulator": inTable((run) => {
      const list = document.querySelector<HTMLSelectElement>("#sim-body .row-right")!;
      // Odd runs set the empty value and even runs the right, so each run undoes the one before
      // and has a change to make.
      list.value = run % 2 === 0 ? "legal-heir" : "";
      list.dispatchEvent(new Event("change", { bubbles: true }));
    }),
    "type a letter in the simulator's search": inTable((run) => {
      const search = byId("sim-search", HTMLInputElement);
      search.value = run % 2 === 0 ? "佐" : "佐藤";
      search.dispatchEvent(new Event("input", { bubbles: true }));
    }),
  });
  simulatorWindow.close();
}

/** Every descendant is a child with the right to inherit, and the spouse has it too. */
function inTable(operation: (run: number) => void) {
  return (chart: ProjectDocument) => {
    replaceDocument(chart);
    loadFromChart();
    const { settings, rows: loaded } = currentSimulation();
    const rows = loaded.map((row) => {
      // Persons of other categories keep the row that was loaded.
      if (row.category !== "直系卑属" && row.category !== "配偶者") return row;
      const relation = row.category === "配偶者" ? "spouse" : "child";
      return { ...withRelation(settings, row, relation), inheritanceRight: "legal-heir" } as const;
    });
    act((simulation) => ({ ...simulation, rows }));
    // Counts on through all runs for one chart; the first run gets 1.
    let run = 0;
    return () => {
      run += 1;
      operation(run);
      document.body.getBoundingClientRect();
    };
  };
}
