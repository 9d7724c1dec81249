/*
 * Builds a labelled group of four selects for one date and fills them from bounds and a pick. A
 * choice in a list is only reported to `choose`, as the part and its raw text; the caller has to
 * store it and call `show` again before the other lists can follow.
 */
import { type Attributes, element } from "../../base/elements";
import { showOptions } from "../../base/select-options";
import { type DateBounds, type DatePart, type DatePick, dateLists } from "../dates";
import { type Options, option } from "../options";

const PARTS: Readonly<Record<DatePart, string>> = { era: "元号", year: "年", month: "月", day: "日" };

export interface DateListsView {
  readonly group: HTMLElement;
  readonly era: HTMLSelectElement;
  show(bounds: DateBounds, pick: DatePick): void;
}

/** The four lists of a date. Where there may be none, the eras begin with ―. */
export function createDateLists(
  attributes: Attributes,
  choose: (part: DatePart, value: string) => void,
  { idPrefix, isRequired = false }: { readonly idPrefix?: string; readonly isRequired?: boolean } = {},
): DateListsView {
  const list = (part: DatePart) => {
    // The prefix `sim-start` gives ids such as `sim-start-era`. Without a prefix no id is made, so
    // several date groups can stand in one page without a clash.
    const id = idPrefix === undefined ? undefined : `${idPrefix}-${part}`;
    const select = element("select", { id, "aria-label": PARTS[part] });
    select.addEventListener("change", () => choose(part, select.value));
    return select;
  };
  const lists = { era: list("era"), year: list("year"), month: list("month"), day: list("day") };
  const group = element("div", { role: "group", ...attributes, class: "sim-date" }, ...Object.values(lists));
  return {
    group,
    era: lists.era,
    show(bounds, pick) {
      const { eras, shown } = dateLists(bounds, pick);
      const none = isRequired ? [] : [option("", "―")];
      showOptions(lists.era, [...none, ...eras.map(({ key, name }) => option(key, name))], shown?.era.key ?? "");
      for (const part of ["year", "month", "day"] as const) {
        const numbers = shown?.[part];
        const unit = PARTS[part];
        // A part without a range cannot be chosen: its list is locked and shows the bare unit,
        // such as 月, as its single entry.
        lists[part].disabled = numbers === undefined;
        if (numbers === undefined) showOptions(lists[part], [option("", unit)], "");
        else showOptions(lists[part], numberOptions(numbers.first, numbers.last, unit), String(numbers.value));
      }
    },
  };
}

function numberOptions(first: number, last: number, unit: string): Options {
  // Both ends count, hence the + 1: from 28 to 31 the length is 4, and the entries read 28日, 29日,
  // 30日 and 31日.
  return Array.from({ length: last - first + 1 }, (_, place) =>
    option(String(first + place), `${first + place}${unit}`),
  );
}
