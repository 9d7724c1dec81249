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

/** A control under its label. */
export function field(label: string, control: HTMLElement): HTMLElement {
  return element("div", { class: "field" }, element("label", { for: control.id }, label), control);
}
