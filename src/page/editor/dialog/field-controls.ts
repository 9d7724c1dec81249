/*
 * Makes text fields, tick boxes and date rows that are tied to the basic fields of the draft in
 * both directions. Each maker adds a listener that writes the input through changeFields, and a
 * view that fills the control from the fields. show() runs all views, so a control made here needs
 * no further wiring.
 */
import { createDateRow, dateRowText } from "../../base/date-row";
import { element } from "../../base/elements";
import type { BasicField, BasicFields } from "../fields";
import { changeDraft } from "../session";
import { showDate, showText } from "./show-fields";

/** The controls of the basic fields. Each shows its field and writes into the draft what the user enters. */
export function createFieldControls() {
  const views: ((fields: BasicFields) => void)[] = [];
  return {
    text<Control extends HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement>(
      field: BasicField,
      control: Control,
    ): Control {
      control.addEventListener("input", () => changeFields({ [field]: control.value }));
      views.push((fields) => showText(control, fields[field]));
      return control;
    },
    /** `more` is what else the tick changes. */
    flag(field: BasicField, id: string, more?: (isTicked: boolean) => Partial<BasicFields>): HTMLInputElement {
      const box = element("input", { type: "checkbox", id });
      // A tick is stored as "1" and no tick as empty text. What `more` returns is spread last, so
      // it goes into the same change and wins over the field itself.
      box.addEventListener("change", () => changeFields({ [field]: box.checked ? "1" : "", ...more?.(box.checked) }));
      views.push((fields) => {
        box.checked = fields[field] === "1";
      });
      return box;
    },
    date(field: BasicField, id: string): HTMLElement {
      const row = createDateRow({ id });
      // Input events bubble, so one listener on the row hears its inner fields; the text of the
      // whole row is stored each time.
      row.addEventListener("input", () => changeFields({ [field]: dateRowText(row) }));
      views.push((fields) => showDate(row, fields[field]));
      return row;
    },
    show(fields: BasicFields): void {
      for (const view of views) view(fields);
    },
  };
}

export type FieldControls = ReturnType<typeof createFieldControls>;

/**
 * Merges into copies, so fields that are not named keep their values and the previous draft object
 * stays as it was.
 */
export function changeFields(change: Partial<BasicFields>): void {
  changeDraft((draft) => ({ ...draft, fields: { ...draft.fields, ...change } }));
}
