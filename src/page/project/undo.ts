import { runningDrag } from "../base/drag";
import { byId } from "../base/elements";
import { undo } from "../canvas/undo";
import { endUndoStep, onUndoChange } from "../document/store";

export function installUndoButton(): void {
  const button = byId("undoBtn", HTMLButtonElement);
  button.addEventListener("click", undo);
  onUndoChange((possible) => {
    button.disabled = !possible;
  });
}

/**
 * Ends a joined step at each change of the focus and each release of the pointer, after all who answer to it. A drag is
 * one step, wherever the focus goes meanwhile.
 */
export function installUndoSteps(): void {
  const end = () => {
    if (runningDrag() === undefined) endUndoStep();
  };
  for (const type of ["focusin", "focusout", "pointerup", "pointercancel"]) {
    window.addEventListener(type, () => setTimeout(end), true);
  }
}
