import { performUndo } from "../document/store";
import { isDrawingOnCanvas, setCanvasMode } from "./surface";

/** What 元に戻す does: it ends an outline that is being drawn, else it takes the last step back. */
export function undo(): void {
  if (isDrawingOnCanvas()) setCanvasMode("");
  else performUndo();
}

/** Ctrl+Z is 元に戻す, but not in a text field, where the field's own undo works. Shift and Caps Lock make it another key. */
export function handleUndoKey(event: KeyboardEvent): void {
  if (event.key !== "z" || !(event.ctrlKey || event.metaKey)) return;
  const focused = document.activeElement;
  if (focused instanceof HTMLElement && (focused.matches("input, textarea") || focused.isContentEditable)) return;
  event.preventDefault();
  undo();
}
