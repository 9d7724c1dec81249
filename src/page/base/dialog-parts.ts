import { type Attributes, element } from "./elements";

/** A closed dialog, named by its title, at the end of the page. `openDialog` shows it. */
export function createDialog(id: string, title: HTMLElement, ...content: readonly HTMLElement[]) {
  title.id ||= `${id}Title`;
  const box = element(
    "div",
    { class: "modal", role: "dialog", "aria-modal": "true", "aria-labelledby": title.id },
    ...content,
  );
  const backdrop = element("div", { id, class: "modal-backdrop", "aria-hidden": "true" }, box);
  document.body.append(backdrop);
  return { backdrop, box };
}

export function button(label: string, attributes: Attributes = {}): HTMLButtonElement {
  return element("button", { type: "button", class: "btn", ...attributes }, label);
}

/** A control under its label. Beside the label stands what concerns the whole field: 表示, 非表示, 補足. */
export function field(label: string, control: HTMLElement, ...beside: readonly HTMLElement[]): HTMLElement {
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
