import { dateRowText, setDateRowParts } from "../../base/date-row";

// The draft is shown again after every key press. Writing only what differs leaves the caret and an open list alone.

export function showText(field: HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement, text: string): void {
  if (field.value !== text) field.value = text;
}

/** A date text of the draft. */
export function showDate(row: HTMLElement, text: string): void {
  if (dateRowText(row) !== text) setDateRowParts(row, text);
}
