import { textsIn } from "../base/elements";
import { charactersOf } from "../canvas/covered-text";

/** Where the canvas begins a new line within a text because the one before is full. The text's own line breaks do not count. */
export function lineStarts(text: Text): readonly number[] {
  const range = document.createRange();
  range.selectNodeContents(text);
  if (range.getClientRects().length < 2) return [];
  const characters = charactersOf(text);
  return characters.flatMap(({ from, rect }, index) => {
    const before = characters[index - 1];
    const isLower = before !== undefined && rect.top > before.rect.top + rect.height / 2;
    return isLower && !/[\r\n]/.test(text.data.slice(before.to, from)) ? [from] : [];
  });
}

/**
 * The same for each text of these cards, in the order in which `cardFace` draws them. A card that is only as high as its
 * lines has none.
 */
export function lineStartsOnCards(cards: readonly HTMLElement[]): readonly (readonly (readonly number[])[])[] {
  // All cards have one font size. To ask each of them takes longer than all else here.
  const lineHeight = cards[0] === undefined ? 0 : Number.parseFloat(getComputedStyle(cards[0]).lineHeight);
  return cards.map((card) => {
    const face = card.firstElementChild as HTMLElement;
    return face.offsetHeight < (face.childElementCount + 0.5) * lineHeight ? [] : textsIn(card).map(lineStarts);
  });
}
