import { performUndo } from "./store";

/** Ctrl+Z takes the last step back, but not in a text field, where the field's own undo works. Shift and Caps Lock make it another key. */
export function handleUndoKey(event: KeyboardEvent): void {
  if (event.key !== "z" || !(event.ctrlKey || event.metaKey)) return;
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && (focused.matches("input, textarea") || focused.isContentEditable)) return;
  event.preventDefault();
  performUndo();
}
