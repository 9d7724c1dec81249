import { button } from "../base/dialog-parts";
import { element } from "../base/elements";

/** A control under its label. Beside the label stands what concerns the whole field: 表示, 非表示, 補足. */
export function formField(label: string, control: HTMLElement, ...beside: readonly HTMLElement[]): HTMLElement {
  const isNamedByLabel = control.id !== "" && control.matches("input, select, textarea");
  if (!isNamedByLabel) control.ariaLabel ??= label;
  return element(
    "div",
    { class: "field" },
    element(
      "div",
      { class: "field-head" },
      isNamedByLabel ? element("label", { for: control.id }, label) : element("span", {}, label),
      ...beside,
    ),
    control,
  );
}

/** The button 補足, which opens and closes a note. */
export function noteToggle(note: HTMLElement): HTMLButtonElement {
  const toggle = button("補足", {
    class: "field-note-toggle",
    "aria-expanded": "false",
    "aria-controls": note.id || undefined,
  });
  note.classList.add("field-note");
  note.hidden = true;
  toggle.addEventListener("click", () => {
    note.hidden = !note.hidden;
    toggle.ariaExpanded = String(!note.hidden);
  });
  return toggle;
}
