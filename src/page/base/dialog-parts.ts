import { dragByHead, noteSize } from "./drag-by-head";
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

export interface WindowParts {
  /** Under the title. */
  readonly subtitle?: HTMLElement;
  /** Between the title and 閉じる. */
  readonly head?: readonly HTMLElement[];
  readonly body: readonly HTMLElement[];
  readonly foot?: readonly HTMLElement[];
  /** In place of the usual 閉じる. */
  readonly closeButton?: HTMLButtonElement;
  /** Whether the user can move the window by its head; true when not given. */
  readonly moves?: boolean;
}

/** A closed dialog with a head that bears its title and 閉じる. The caller gives the button its action when he opens it. */
export function createWindow(id: string, title: string | HTMLElement, parts: WindowParts) {
  const heading = typeof title === "string" ? element("h2", {}, title) : title;
  const closeButton = parts.closeButton ?? button("閉じる");
  const titles = parts.subtitle === undefined ? heading : element("div", {}, heading, parts.subtitle);
  const head = element("div", { class: "modal-head" }, titles, ...(parts.head ?? []), closeButton);
  const body = element("div", { class: "modal-body" }, ...parts.body);
  const foot = parts.foot && element("div", { class: "modal-foot button-row" }, ...parts.foot);
  const { backdrop, box } = createDialog(id, heading, head, body, ...(foot ? [foot] : []));
  if (parts.moves !== false) {
    dragByHead(box, head);
    new ResizeObserver(() => noteSize(box)).observe(box);
  }
  return { backdrop, box, head, body, closeButton };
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
