import { element } from "../base/elements";
import { getCardIndividualMinHeight } from "../document/card-state";
import { findCard, personIdOf } from "../document/cards";
import { onSelectionChange, selection } from "../document/selection";
import { currentDocument, onDocumentChange } from "../document/store";
import type { Card, CardData } from "../document/types";

/** What a card shows of its person. */
export type CardFace = (card: Card) => Node;

interface Drawn {
  readonly element: HTMLElement;
  readonly card: Card;
}

/**
 * Draws the cards of the document into the canvas, in their order and in front of `behind`, and follows document and
 * selection. Nothing else writes on the card elements. Only what changed is touched.
 */
export function showCards(canvas: HTMLElement, behind: Element, face: CardFace): void {
  const drawn = new Map<string, Drawn>();

  const drawAll = (cards: readonly Card[]) => {
    const marks = selectionMarks();
    for (const card of cards) {
      const before = drawn.get(card.stateId);
      if (before?.card === card) continue;
      const target = before?.element ?? element("div");
      writeCard(target, card, before?.card, face);
      target.className = card.className + marks(card);
      drawn.set(card.stateId, { element: target, card });
    }
    if (drawn.size > cards.length) removeOthers(drawn, cards);
    let next = behind;
    for (const card of cards.toReversed()) {
      const target = drawn.get(card.stateId)!.element;
      if (target.nextElementSibling !== next) canvas.insertBefore(target, next);
      next = target;
    }
  };

  drawAll(currentDocument().cards);
  onDocumentChange((now, before) => {
    if (now.cards !== before.cards) drawAll(now.cards);
  });
  onSelectionChange((now, before) => {
    const marks = selectionMarks();
    for (const personId of new Set([before.focus, ...before.cards, now.focus, ...now.cards])) {
      const card = findCard(currentDocument(), personId);
      if (card !== undefined) drawn.get(card.stateId)!.element.className = card.className + marks(card);
    }
  });
}

function writeCard(target: HTMLElement, card: Card, before: Card | undefined, face: CardFace): void {
  if (card.style !== before?.style) {
    const { left, top, width } = card.style;
    Object.assign(target.style, { left, top, width });
  }
  if (card.dataset !== before?.dataset) {
    writeData(target, card.dataset, before?.dataset ?? {});
    target.style.minHeight = getCardIndividualMinHeight(card);
    target.replaceChildren(face(card));
  }
}

function writeData(target: HTMLElement, now: CardData, before: CardData): void {
  for (const key of Object.keys(before)) if (!Object.hasOwn(now, key)) delete target.dataset[key];
  for (const [key, value] of Object.entries(now)) {
    if (before[key] === value) continue;
    try {
      target.dataset[key] = value;
    } catch {
      // A name that cannot be an attribute. The document keeps it.
    }
  }
}

function removeOthers(drawn: Map<string, Drawn>, cards: readonly Card[]): void {
  const kept = new Set(cards.map((card) => card.stateId));
  for (const [stateId, { element }] of drawn) {
    if (kept.has(stateId)) continue;
    element.remove();
    drawn.delete(stateId);
  }
}

/** The classes that a card has only as long as it is selected. */
function selectionMarks(): (card: Card) => string {
  const { focus, cards } = selection();
  const group = new Set(cards);
  return (card) => {
    const personId = personIdOf(card);
    return (personId === focus ? " selected" : "") + (group.has(personId) ? " group-selected" : "");
  };
}
