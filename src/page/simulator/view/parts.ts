import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
import { rememberFor } from "../../base/remember";
import type { Options } from "../options";
import { act, type SimulatorAction } from "../session";

/** A button that changes the simulation. */
export function action(label: string, id: string, run: SimulatorAction, look = "btn"): HTMLButtonElement {
  const created = button(label, { id, class: look });
  created.addEventListener("click", () => act(run));
  return created;
}

/** Controls and words that belong together, in one row. */
export function group(...content: readonly HTMLElement[]): HTMLElement {
  return element("div", { class: "sim-group" }, ...content);
}

const shown = new WeakMap<HTMLSelectElement, Options>();

/** Writes only what differs, so that a list that the user has open or just changed stays as it is. */
export function showOptions(select: HTMLSelectElement, options: Options, value: string): void {
  const before = shown.get(select);
  if (before !== options && !isSame(before, options)) {
    select.replaceChildren(optionElements(options).cloneNode(true));
  }
  shown.set(select, options);
  if (select.value !== value) select.value = value;
}

/** Hundreds of lists offer the same; copies are made quicker than elements. */
const optionElements = rememberFor((options: Options) => {
  const elements = document.createDocumentFragment();
  elements.append(...options.map(([value, label]) => element("option", { value }, label)));
  return elements;
});

export function showText(target: HTMLElement, text: string): void {
  if (target.textContent !== text) target.textContent = text;
}

/** A field keeps what is being typed as long as it means the same. */
export function showValue(input: HTMLInputElement, value: string): void {
  if (input.value.trim() !== value) input.value = value;
}

function isSame(a: Options | undefined, b: Options): boolean {
  return a?.length === b.length && b.every(([value, label], place) => a[place]![0] === value && a[place]![1] === label);
}
