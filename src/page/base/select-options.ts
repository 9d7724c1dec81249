import { rememberFor } from "#shared/remember";
import { element } from "./elements";

export interface SelectOption {
  readonly value: string;
  readonly label: string;
}

/** Shows what a select offers and what is chosen. Only what differs is written, which leaves an open list alone. */
export function showOptions(select: HTMLSelectElement, options: readonly SelectOption[], value: string): void {
  const shown = shownOptions.get(select);
  if (shown !== options) {
    if (!areSame(shown, options)) select.replaceChildren(elementsOf(options).cloneNode(true));
    shownOptions.set(select, options);
  }
  if (select.value !== value) select.value = value;
}

const shownOptions = new WeakMap<HTMLSelectElement, readonly SelectOption[]>();

/** Many selects offer the same, and copies are made faster than elements. */
const elementsOf = rememberFor((options: readonly SelectOption[]) => {
  const elements = document.createDocumentFragment();
  elements.append(...options.map(({ value, label }) => element("option", { value }, label)));
  return elements;
});

function areSame(shown: readonly SelectOption[] = [], options: readonly SelectOption[]): boolean {
  return (
    shown.length === options.length &&
    options.every(({ value, label }, index) => value === shown[index]!.value && label === shown[index]!.label)
  );
}
