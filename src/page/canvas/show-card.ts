import { findCard } from "../document/cards";
import { selectCard } from "../document/selection";
import { currentDocument } from "../document/store";
import { cardElement } from "./card-elements";

/** Selects a card and brings it to the middle of the view. False when nobody on the chart has this ID. */
export function selectCardByLedgerId(personId: string): boolean {
  const wanted = personId.trim();
  if (findCard(currentDocument(), wanted) === undefined) return false;
  selectCard(wanted);
  scrollToCard(wanted, "center");
  return true;
}

/** "nearest" moves the canvas no further than the card needs to be seen. */
export function scrollToCard(
  personId: string,
  where: "center" | "nearest",
  behavior: "smooth" | "instant" = "smooth",
): void {
  cardElement(personId)?.scrollIntoView({ behavior, block: where, inline: where });
}
