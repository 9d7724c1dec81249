import { isDialogOpen } from "../base/dialogs";
import { runningDrag } from "../base/drag";
import { isTypingTarget } from "../base/elements";
import { chord } from "../base/keys";
import { clearCanvasSelection } from "../document/selection";
import { addCardAtPointer } from "./add-card";
import { setPageCenterGuidesVisible } from "./surface";

/** B, then N: the centre lines of the pages, as long as both are held. */
export const centerGuides = chord({
  first: "b",
  second: { n: () => setPageCenterGuidesVisible(true) },
  end: () => setPageCenterGuidesVisible(false),
});

/** Z, then X: a new person under the pointer. */
export const addPerson = chord({ first: "z", second: { x: addCardAtPointer } });

/** While something is dragged, the keys after this one change nothing: an undo would only last until the next movement. */
export function waitForDrag(event: KeyboardEvent): void {
  if (runningDrag() !== undefined) event.preventDefault();
}

/** Deselects cards and line, but not while the focus is in a field or a dialog is open. Tells whether it did. */
export function deselectByKey(): boolean {
  return !isTypingTarget(document.activeElement) && !isDialogOpen() && clearCanvasSelection();
}
