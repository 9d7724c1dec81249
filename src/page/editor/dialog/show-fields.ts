import { dateRowText, setDateRowParts } from "../../base/date-row";
import { element } from "../../base/elements";
import { rememberFor } from "../../base/remember";
import type { WordOption } from "../../persons/vocabulary";

// The draft is shown again after every key press. Writing only what differs leaves the caret and an open list alone.

export function showText(field: HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement, text: string): void {
  if (field.value !== text) field.value = text;
}

/** A date text of the draft. */
export function showDate(row: HTMLElement, text: string): void {
  if (dateRowText(row) !== text) setDateRowParts(row, text);
}

export function showOptions(select: HTMLSelectElement, options: readonly WordOption[], value: string): void {
  const shown = shownOptions.get(select);
  if (shown !== options) {
    if (!areSame(shown, options)) select.replaceChildren(elementsOf(options).cloneNode(true));
    shownOptions.set(select, options);
  }
  if (select.value !== value) select.value = value;
}

const shownOptions = new WeakMap<HTMLSelectElement, readonly WordOption[]>();

/** Many selects offer the same persons, and copies are made faster than elements. */
const elementsOf = rememberFor((options: readonly WordOption[]) => {
  const elements = document.createDocumentFragment();
  elements.append(...options.map(({ value, label }) => element("option", { value }, label)));
  return elements;
});

function areSame(shown: readonly WordOption[] = [], options: readonly WordOption[]): boolean {
  return (
    shown.length === options.length &&
    options.every(({ value, label }, index) => value === shown[index]!.value && label === shown[index]!.label)
  );
}
