/*
 * Lets the user sort one column of form 4 or tick which of its values are shown, in a dialog
 * placed at the column head. The buttons end it through close: sorting, clearing and OK hand over
 * a new choice, cancelling hands over nothing. Only after that answer is the backdrop removed and
 * the result returned.
 */
import { button, createDialog } from "../../base/dialog-parts";
import { openDialog } from "../../base/dialogs";
import { element } from "../../base/elements";
import { levels } from "../../base/levels";
import { type Column, FILTER_COLUMNS, type Form4Choice, withFilter } from "./filters";

/** Opens below the head of a column, where it is sorted and filtered. Gives the new choice, or nothing. */
export async function askForFilter(
  head: HTMLElement,
  column: Column,
  values: readonly string[],
  choice: Form4Choice,
): Promise<Form4Choice | undefined> {
  const filter = choice.filters[column];
  // Without a filter every value is shown, so every box starts ticked.
  const boxes = values.map((value) =>
    element("input", { type: "checkbox", class: "form4-dd-val", value, checked: filter?.has(value) ?? true }),
  );
  const all = element("input", { type: "checkbox", id: "form4DdAll" });
  // Two of three boxes ticked leave this one unticked but indeterminate. With no values at all 0
  // equals 0, and it is ticked.
  const showAll = () => {
    const count = boxes.filter((box) => box.checked).length;
    all.checked = count === boxes.length;
    all.indeterminate = count > 0 && count < boxes.length;
  };
  showAll();
  // Setting checked from code fires no change event, so showAll does not run for these boxes.
  all.addEventListener("change", () => {
    for (const box of boxes) box.checked = all.checked;
  });

  const sortButton = (label: string, ascending: boolean) => {
    const isCurrent = choice.sort?.column === column && choice.sort.ascending === ascending;
    const each = button(isCurrent ? `${label} ✓` : label, { class: isCurrent ? "btn form4-sorted" : "btn" });
    // close is declared further down, which works because a click can come only after openDialog
    // has run. Ticks not yet confirmed by OK are lost here: the old filters are kept.
    each.onclick = () => close({ ...choice, sort: { column, ascending } });
    return each;
  };
  const clear = button("フィルタークリア", { hidden: filter === undefined });
  const cancel = button("キャンセル");
  const ok = button("OK", { class: "btn primary" });
  const title = element("h3", {}, `${FILTER_COLUMNS[column]} のフィルター`);
  const check = (box: HTMLElement, text: string) => element("label", { class: "check" }, box, text);
  const list = element("div", { class: "form4-values" }, ...boxes.map((box) => check(box, box.value)));
  // Changes of the boxes bubble up to the list, so one listener is enough.
  list.addEventListener("change", showAll);
  const { backdrop, box } = createDialog(
    "form4FilterBackdrop",
    title,
    title,
    sortButton("↑ 昇順で並べ替え", true),
    sortButton("↓ 降順で並べ替え", false),
    check(all, "（すべて選択）"),
    list,
    element("div", { class: "button-row" }, clear, cancel, ok),
  );
  box.id = "form4FilterDropdown";
  const { left, bottom } = head.getBoundingClientRect();
  // In a window 1000 wide, a head at 900 puts the box at 752. The outer limit wins in a very
  // narrow window, so the left edge stays visible.
  box.style.left = `${Math.max(4, Math.min(left, window.innerWidth - 248))}px`;
  box.style.top = `${bottom + 2}px`;

  const { answer, close } = openDialog<Form4Choice>(backdrop, { level: levels.tableFilter, focus: ok });
  clear.onclick = () => close(withFilter(choice, column, undefined));
  cancel.onclick = () => close();
  ok.onclick = () => {
    const chosen = boxes.filter((each) => each.checked).map((each) => each.value);
    // All ticked means no filter, so values that turn up later are shown too. None ticked gives an
    // empty set, which hides every row.
    close(withFilter(choice, column, chosen.length === boxes.length ? undefined : new Set(chosen)));
  };
  const next = await answer;
  backdrop.remove();
  return next;
}
