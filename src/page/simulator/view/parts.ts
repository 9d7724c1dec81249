import { button } from "../../base/dialog-parts";
import { element } from "../../base/elements";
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

export function showText(target: HTMLElement, text: string): void {
  if (target.textContent !== text) target.textContent = text;
}

/** A field keeps what is being typed as long as it means the same. */
export function showValue(input: HTMLInputElement, value: string): void {
  if (input.value.trim() !== value) input.value = value;
}
