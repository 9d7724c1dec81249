/*
 * Makes the search, the switch for the category 「その他」 and the panel for choosing columns. They
 * change what is seen through `act`, and the hits are counted with the same `isRowShown` that the
 * table hides lines by. Whether the column panel is open is kept in the page alone and not in the
 * simulation, so a redraw neither opens nor closes it.
 */
import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { search, showColumn, showColumns, toggleOther } from "../actions";
import { COLUMNS, USUAL_COLUMNS } from "../columns";
import { isRowShown } from "../rows";
import { act } from "../session";
import type { Simulation } from "../types";
import { group, showText, showValue } from "./parts";

/** What decides which lines and columns of the table are seen. */
export function createTools() {
  const box = element("input", {
    id: "sim-search",
    type: "search",
    placeholder: "氏名・続柄表記",
    "aria-label": "人物検索（氏名・続柄表記）",
    autocomplete: "off",
  });
  // The search is stored without outer spaces. `showValue` compares in the same way, so a space
  // typed between two words is not taken away at once.
  box.addEventListener("input", () => act((simulation) => search(simulation, box.value.trim())));
  const clear = button("解除", { id: "sim-search-clear", class: "small-btn" });
  clear.addEventListener("click", () => {
    // Emptied by hand, because `showValue` would leave a field that holds only spaces: trimmed, it
    // already equals the empty search.
    box.value = "";
    act((simulation) => search(simulation, ""));
    box.focus();
  });
  // The role `status` lets screen readers announce a new count without moving the focus.
  const count = element("span", { id: "sim-search-count", role: "status" });

  // Made without words; `show` sets them with each redraw.
  const other = button("", { id: "sim-toggle-other", class: "small-btn" });
  other.addEventListener("click", () => act(toggleOther));

  const columns = createColumnPanel();
  return {
    tools: element(
      "div",
      { class: "sim-tools" },
      group(element("label", { for: box.id }, "人物検索"), box, clear, count),
      group(element("span", {}, "区分「その他」"), other),
      group(columns.toggle, element("span", { class: "hint" }, "表示する列を選択できます。")),
    ),
    columnPanel: columns.panel,
    show(simulation: Simulation) {
      const { rows, otherVisible } = simulation;
      showValue(box, simulation.search);
      // An empty search counts as 0 without going through the rows, since no count is shown then
      // anyway.
      const hits = simulation.search === "" ? 0 : rows.filter((row) => isRowShown(simulation, row)).length;
      // With 3 hits among 12 persons the text begins 該当 3 / 全 12 件; with none it is 該当なし（全 12 件）.
      const found =
        hits > 0 ? `該当 ${hits} / 全 ${rows.length} 件（計算は全員が対象）` : `該当なし（全 ${rows.length} 件）`;
      showText(count, simulation.search === "" ? "" : found);
      // The words name what a press will do, while `ariaPressed` tells the present state: with the
      // category visible the button reads 非表示 and counts as pressed.
      showText(other, otherVisible ? "非表示" : "表示");
      other.ariaPressed = String(otherVisible);
      columns.show(simulation);
    },
  };
}

function createColumnPanel() {
  // Box, key and label stay together, so `show` can set each box by its key without searching the
  // page.
  const boxes = COLUMNS.map(({ key, label }) => {
    const box = element("input", { type: "checkbox" });
    box.addEventListener("change", () => {
      act((simulation) => showColumn(simulation, key, box.checked));
    });
    return { key, box, label: element("label", { class: "check" }, box, label) };
  });
  // Replaces the whole choice of columns at once, whereas a checkbox changes only its own.
  const choice = (label: string, columns: Simulation["columns"]) => {
    const created = button(label, { class: "small-btn" });
    created.addEventListener("click", () => act((simulation) => showColumns(simulation, columns)));
    return created;
  };
  const panel = element(
    "div",
    { id: "sim-column-panel", class: "sim-panel", hidden: true },
    element("div", { class: "sim-columns" }, ...boxes.map(({ label }) => label)),
    group(
      choice("おすすめ表示", USUAL_COLUMNS),
      choice(
        "すべて表示",
        COLUMNS.map(({ key }) => key),
      ),
      element("span", { class: "hint" }, "列を非表示にしても、入力内容は消えず、計算対象にも含まれます。"),
    ),
  );
  const toggle = button("列の表示切替", {
    id: "sim-toggle-columns",
    class: "small-btn",
    "aria-expanded": "false",
    "aria-controls": panel.id,
  });
  // The panel itself is the only record of being open, and the expanded state of the button is
  // derived from it after each press.
  toggle.addEventListener("click", () => {
    panel.hidden = !panel.hidden;
    toggle.ariaExpanded = String(!panel.hidden);
  });
  return {
    toggle,
    panel,
    show({ columns }: Simulation) {
      // Follows the simulation also after one of the two preset buttons. Setting `checked` from
      // code sends no change event, so this does not lead back into `act`.
      for (const { key, box } of boxes) box.checked = columns.includes(key);
    },
  };
}
