/*
 * Makes a button that flips a note between hidden and shown and keeps `ariaExpanded` in step; the
 * note starts closed, and the caller places both elements.
 */
import { button } from "../../base/dialog-parts";

/** The button 補足, which opens and closes a note. */
export function noteToggle(note: HTMLElement): HTMLButtonElement {
  const toggle = button("補足", {
    class: "link-btn field-note-toggle",
    "aria-expanded": "false",
    "aria-controls": note.id || undefined,
  });
  note.classList.add("field-note");
  note.hidden = true;
  toggle.addEventListener("click", () => {
    note.hidden = !note.hidden;
    toggle.ariaExpanded = String(!note.hidden);
  });
  return toggle;
}
