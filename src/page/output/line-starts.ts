import { segmenter } from "../base/characters";
import { textsIn } from "../base/elements";

/** Where the canvas begins a new line within a text because the one before is full. The text's own line breaks do not count. */
export function lineStarts(text: Text, range = document.createRange()): readonly number[] {
  range.selectNodeContents(text);
  if (range.getClientRects().length < 2) return [];
  const starts: number[] = [];
  let before: DOMRect | undefined;
  for (const { segment, index } of segmenter.segment(text.data)) {
    range.setStart(text, index);
    range.setEnd(text, index + segment.length);
    const place = range.getBoundingClientRect();
    if (before !== undefined && place.top > before.top + place.height / 2) starts.push(index);
    before = /[\r\n]/.test(segment) ? undefined : place;
  }
  return starts;
}

/**
 * The same for each text of these cards, in the order in which `cardFace` draws them. A card that is only as high as its
 * lines has none.
 */
export function lineStartsOnCards(cards: readonly HTMLElement[]): readonly (readonly (readonly number[])[])[] {
  // All cards have one font size. To ask each of them takes longer than all else here.
  const lineHeight = cards[0] === undefined ? 0 : Number.parseFloat(getComputedStyle(cards[0]).lineHeight);
  // Each range that there is makes every later change of a text slower.
  const range = document.createRange();
  return cards.map((card) => {
    const face = card.firstElementChild as HTMLElement;
    if (face.offsetHeight < (face.childElementCount + 0.5) * lineHeight) return [];
    return textsIn(card).map((text) => lineStarts(text, range));
  });
}
