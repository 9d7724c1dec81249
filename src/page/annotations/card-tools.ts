/*
 * Changes where the text of the focused card stands and whether the selected cards are pinned. A
 * shift is added to the stored offsets, and `writeOffsets` puts both of them into the document in
 * one change. The action of the pin button and its label take the same decision from the list of
 * `pinTargets`, so they agree.
 */
import { showAlert } from "../base/messages";
import { isCardPinned, setCardPinned } from "../canvas/pins";
import { findCard, updateCards } from "../document/cards";
import { selection } from "../document/selection";
import { changeDocument, currentDocument } from "../document/store";
import { numberOf } from "../document/values";

/** Shifts the text on the selected card, in px. */
export function moveCardText(dx: number, dy: number): void {
  const { focus } = selection();
  const data = findCard(currentDocument(), focus)?.dataset ?? {};
  // A missing offset counts as 0. A stored "6" moved by -6 gives "0", which `writeOffsets` passes
  // on as undefined.
  const shifted = (stored: string | undefined, by: number) => String((numberOf(stored) ?? 0) + by);
  writeOffsets(shifted(data.textOffsetLeft, dx), shifted(data.textOffsetTop, dy));
}

export function resetCardText(): void {
  writeOffsets("0", "0");
}

/** 📌: pins all selected cards, or releases them if all are pinned. */
export function togglePins(): void {
  const targets = pinTargets();
  if (targets.length === 0) void showAlert("ピン止めするカードを選択してください。");
  else setCardPinned(targets, !areAllPinned(targets));
}

/** What the button 📌 would do now. */
export function pinButtonText(): { readonly label: string; readonly title: string } {
  const targets = pinTargets();
  if (targets.length === 0) return { label: PIN, title: "ピン止めするカードを選択してください" };
  return areAllPinned(targets)
    ? { label: "📌 ピン解除", title: "選択カードのピン止めを解除します" }
    : { label: PIN, title: "選択カードを整列から保護します" };
}

const PIN = "📌 ピン止め";

function writeOffsets(left: string, top: string): void {
  const { focus } = selection();
  const stored = (offset: string) => (offset === "0" ? undefined : offset);
  const dataset = { textOffsetLeft: stored(left), textOffsetTop: stored(top) };
  changeDocument((project) => updateCards(project, [{ personId: focus, dataset }]));
}

function pinTargets(): readonly string[] {
  const { focus, cards } = selection();
  // The selected cards go before the focus, which counts only when that list is empty.
  if (cards.length > 0) return cards;
  return focus === "" ? [] : [focus];
}

function areAllPinned(personIds: readonly string[]): boolean {
  // True for an empty list, so both callers deal with that case first. Each id must have a card in
  // the document.
  return personIds.every((personId) => isCardPinned(findCard(currentDocument(), personId)!));
}
