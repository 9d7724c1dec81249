import { runningDrag } from "./base/drag";
import { chord } from "./base/keys";
import { personIdOf } from "./document/cards";
import { setGroupedCards } from "./document/selection";
import { currentDocument } from "./document/store";

/** While something is dragged, the keys after this one change nothing: an undo would only last until the next movement. */
export function waitForDrag(event: KeyboardEvent): void {
  if (runningDrag() !== undefined) event.preventDefault();
}

/** A, then S: the annotation palette comes back to the middle. */
export const paletteToMiddle = chord({ first: "a", second: {} });

/** Q, then W: every person. */
export const selectAll = chord({
  first: "q",
  second: {
    w: () => {
      const { cards } = currentDocument();
      if (cards.length > 0) setGroupedCards(cards.map(personIdOf));
    },
  },
});
