import { escapeKey } from "./annotations/palette/keys";
import { restorePaletteToVisibleCenter } from "./annotations/palette/window";
import { toggleAllSelected } from "./annotations/select-all";
import { isDialogOpen } from "./base/dialogs";
import { runningDrag } from "./base/drag";
import { isTypingTarget } from "./base/elements";
import { chord } from "./base/keys";
import { addCardAtPointer } from "./canvas/add-card";
import { setPageCenterGuidesVisible } from "./canvas/surface";
import { personIdOf } from "./document/cards";
import { clearCanvasSelection, setGroupedCards } from "./document/selection";
import { currentDocument } from "./document/store";

/** B, then N: the centre lines of the pages, as long as both are held. */
export const centerGuides = chord({
  first: "b",
  second: { n: () => setPageCenterGuidesVisible(true) },
  end: () => setPageCenterGuidesVisible(false),
});

/** While something is dragged, the keys after this one change nothing: an undo would only last until the next movement. */
export function waitForDrag(event: KeyboardEvent): void {
  if (runningDrag() !== undefined) event.preventDefault();
}

/** A, then S: the annotation palette comes back to the middle. */
export const paletteToMiddle = chord({ first: "a", second: { s: restorePaletteToVisibleCenter } });

/** Q, then W: every person; Q, then E: every object on the chart as well. */
export const selectAll = chord({
  first: "q",
  second: {
    w: () => {
      const { cards } = currentDocument();
      if (cards.length > 0) setGroupedCards(cards.map(personIdOf));
    },
    e: toggleAllSelected,
  },
});

/** Z, then X: a new person under the pointer. */
export const addPerson = chord({ first: "z", second: { x: addCardAtPointer } });

export const handleEscapeKey = escapeKey(deselectByKey);

/** Deselects cards and line, but not while the focus is in a field or a dialog is open. Tells whether it did. */
export function deselectByKey(): boolean {
  return !isTypingTarget(document.activeElement) && !isDialogOpen() && clearCanvasSelection();
}
