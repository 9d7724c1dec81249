import { element } from "../base/elements";
import { yearDigits } from "./texts";

/** A field 年度: whatever is typed, only four digits stay. */
export function createYearField(id?: string): HTMLInputElement {
  const input = element("input", { id, maxlength: 4, inputmode: "numeric", placeholder: "2026", autocomplete: "off" });
  const tidy = (event: Event) => {
    // A text that the input method is still working on would be doubled.
    if (event instanceof InputEvent && event.isComposing) return;
    const digits = yearDigits(input.value);
    if (digits !== input.value) input.value = digits;
  };
  input.addEventListener("input", tidy);
  input.addEventListener("compositionend", tidy);
  return input;
}
