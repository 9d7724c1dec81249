import { findCard } from "../document/cards";
import { currentDocument } from "../document/store";
import type { Card } from "../document/types";
import { editedPerson } from "../editor/session";

// What the dialog 戸籍情報 shows of the persons: the one in the editor as he would be saved now.

export function presentCards(): readonly Card[] {
  const { cards } = currentDocument();
  const edited = editedPerson()?.card;
  return edited === undefined ? cards : cards.map((card) => (card.stateId === edited.stateId ? edited : card));
}

export function presentCard(personId: string): Card | undefined {
  const edited = editedPerson();
  return edited?.id === personId ? edited.card : findCard(currentDocument(), personId);
}
