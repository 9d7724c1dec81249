/*
 * Translates between card elements and person IDs on the way in and out, and leaves the work to
 * the functions for selection, import, pinning and deletion. It keeps no state of its own.
 */
import { selectCard, selection, setGroupedCards } from "../document/selection";
import { importPersonFromIndexRecord } from "./add-card";
import { cardElement } from "./card-elements";
import { deletePersonCardsFromCanvas } from "./delete-cards";
import { setCardPinned } from "./pins";

// Other programs know a person as the card's element; this program only as an ID.

export function selectedCardElement(): HTMLElement | null {
  return cardElement(selection().focus) ?? null;
}

export function deselectCard(): true {
  selectCard("");
  return true;
}

export function groupedCardElements(): readonly HTMLElement[] {
  // Relies on an element being there for each grouped person.
  return selection().cards.map((personId) => cardElement(personId)!);
}

export function groupCardElements(cards: readonly HTMLElement[]): number {
  return setGroupedCards(cards.map(personIdOn));
}

export function pinCardElement(card: HTMLElement, isPinned: boolean): void {
  setCardPinned([personIdOn(card)], isPinned);
}

/**
 * The options pass through unchanged, so the user is asked unless `skipConfirm` is set.
 */
export function deleteCardElements(
  cards: readonly HTMLElement[],
  options?: Parameters<typeof deletePersonCardsFromCanvas>[1],
): Promise<boolean> {
  return deletePersonCardsFromCanvas(cards.map(personIdOn), options);
}

export function importedCardElement(record: unknown): HTMLElement | null {
  // An import without a person ends as null, like a person without an element.
  return cardElement(importPersonFromIndexRecord(record) ?? "") ?? null;
}

function personIdOn(card: HTMLElement): string {
  return card.dataset.ledgerId ?? "";
}
