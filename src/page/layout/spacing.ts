import { groupBy } from "../base/group-by";
import { type CardBox, isCloserThan, MINIMUM_CARD_GAP } from "./boxes";

/**
 * Moves cards up or down, whichever is shorter, until they are clear of the pinned ones. What is still in the way after
 * eight rounds stays there.
 */
export function separateFromPinnedCards(cards: readonly CardBox[]): void {
  const pinned = cards.filter((card) => card.isPinned);
  for (let round = 0; round < 8; round += 1) {
    let isMoved = false;
    for (const card of cards) {
      if (card.isPinned) continue;
      for (const obstacle of pinned) {
        if (!isCloserThan(PINNED_GAP, card, obstacle)) continue;
        const above = obstacle.top - card.height - PINNED_GAP;
        const below = obstacle.top + obstacle.height + PINNED_GAP;
        card.top = card.top - above < below - card.top ? above : below;
        isMoved = true;
      }
    }
    if (!isMoved) return;
    spaceColumns(cards, PINNED_GAP);
  }
}

/** Moves cards down until so much lies between those of one generation. Nobody gets between partners. Pinned cards are not looked at. */
export function spaceColumns(cards: readonly CardBox[], gap = MINIMUM_CARD_GAP): void {
  const movable = cards.filter((card) => !card.isPinned);
  for (const column of groupBy(movable, ({ left }) => Math.round(left / 10)).values()) {
    let top = -Infinity;
    for (const card of column.toSorted((a, b) => (a.head ?? a).top - (b.head ?? b).top || a.top - b.top)) {
      card.top = Math.max(card.top, top);
      top = card.top + card.height + gap;
    }
  }
}

const PINNED_GAP = 22;
