import "./rows.css";
import { createDateRow, dateRowText } from "../../base/date-row";
import { button, field } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import type { Draft } from "../draft";
import { changeRow, isFixedRow, removeRow } from "../draft-changes";
import type { DraftList, DraftRows, PersonList } from "../draft-rows";
import { changeDraft } from "../session";
import type { RowView } from "./row-list";
import { showDate, showText } from "./show-fields";

/** The fields of one row. Each shows what the draft has for it, and writes there what the user enters. */
export function createRowFields<List extends DraftList>(list: List, key: string) {
  type Row = DraftRows[List];
  type Field = keyof Row & string;
  const views: ((row: Row, draft: Draft) => void)[] = [];
  const write = (name: Field, value: string | boolean) =>
    changeDraft((draft) => changeRow(draft, list, key, { [name]: value } as Partial<Row>));

  const input = (name: Field, placeholder?: string) => {
    const control = element("input", { type: "text", placeholder, autocomplete: "off" });
    control.addEventListener("input", () => write(name, control.value));
    views.push((row) => showText(control, String(row[name])));
    return control;
  };

  return {
    list,
    key,
    /** Adds something that shows more than one field. */
    onShow(view: (row: Row, draft: Draft) => void): void {
      views.push(view);
    },
    text(name: Field, label: string, placeholder?: string): HTMLElement {
      return field(label, input(name, placeholder));
    },
    /** `printed` is the field that says whether the person's card shows the date. */
    date(name: Field, label: string, printed?: Field): HTMLElement {
      const control = createDateRow();
      control.addEventListener("input", () => write(name, dateRowText(control)));
      views.push((row) => showDate(control, String(row[name])));
      if (printed === undefined) return field(label, control);
      const box = element("input", { type: "checkbox", class: "label-toggle" });
      box.addEventListener("change", () => write(printed, box.checked));
      views.push((row) => {
        box.checked = row[printed] === true;
      });
      return field(label, control, element("label", { class: "check" }, box, "表示"));
    },
    /** 本籍 and 戸主・筆頭者 of one register, on a line of their own. */
    register(label: string, honseki: Field, headName: Field): HTMLElement {
      const inputs = [input(honseki, "戸籍 本籍地"), input(headName, "戸主・筆頭者")];
      for (const control of inputs) control.ariaLabel = `${label} ${control.placeholder}`;
      return element("div", { class: "koseki-inline" }, element("span", {}, label), ...inputs);
    },
    /** The finished row, with its number and the button 削除. */
    view(...content: readonly HTMLElement[]): RowView<List> {
      const number = element("span", { class: "row-number" });
      const remove = button("削除", { class: "small-btn delete-row-btn" });
      remove.addEventListener("click", () => changeDraft((draft) => removeRow(draft, list, key)));
      return {
        element: element("div", { class: "repeat-row" }, number, ...content, remove),
        show(row, place, draft): void {
          number.textContent = numberOf(place);
          remove.hidden = isFixedRow(list, place);
          for (const view of views) view(row, draft);
        },
      };
    },
  };
}

type RowFields<List extends DraftList> = ReturnType<typeof createRowFields<List>>;

/** The fields of a row that names a person. */
export type PersonRowFields = { [List in PersonList]: RowFields<List> }[PersonList];

/** "①" to "⑳", then "21". */
function numberOf(place: number): string {
  return place < 20 ? String.fromCodePoint("①".codePointAt(0)! + place) : String(place + 1);
}
