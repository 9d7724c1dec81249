import { findCard, updateCards, withClass } from "../document/cards";
import { changeDocument } from "../document/store";

/** A pinned card keeps its place when all cards are laid out. The user can still drag it. */
export function isCardPinned(card: { readonly dataset: Readonly<Record<string, string | undefined>> }): boolean {
  return card.dataset.zkPinned === "1";
}

/** One undo step, however many cards are pinned or released. */
export function setCardPinned(personIds: readonly string[], isPinned: boolean): void {
  changeDocument((project) =>
    updateCards(
      project,
      personIds.flatMap((personId) => {
        const card = findCard(project, personId);
        if (card === undefined) return [];
        return {
          personId,
          className: withClass(card, PINNED, isPinned),
          dataset: { zkPinned: isPinned ? "1" : undefined },
        };
      }),
    ),
  );
}

/** The class of a pinned card. */
export const PINNED = "zk-card-pinned";
