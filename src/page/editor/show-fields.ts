import { dateRowText, setDateRowParts } from "../base/date-row";
import { element } from "../base/elements";
import type { WordOption } from "../persons/vocabulary";

// The draft is shown again after every key press. Writing only what differs leaves the caret and an open list alone.

export function showText(field: HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement, text: string): void {
  if (field.value !== text) field.value = text;
}

/** A date text of the draft. */
export function showDate(row: HTMLElement, text: string): void {
  if (dateRowText(row) !== text) setDateRowParts(row, text);
}

export function showOptions(select: HTMLSelectElement, options: readonly WordOption[], value: string): void {
  const shown = [...select.options];
  const isSame =
    shown.length === options.length &&
    options.every((option, index) => option.value === shown[index]!.value && option.label === shown[index]!.text);
  if (!isSame) select.replaceChildren(...options.map(({ value, label }) => element("option", { value }, label)));
  if (select.value !== value) select.value = value;
}
