import { charactersOf } from "../../base/characters";
import { textsIn } from "../../base/elements";
import type { Box, Point } from "../../base/paper-geometry";
import { isInFill } from "../../base/polygon";

/** For each text of a card's face, in the order in which `cardFace` draws them, the characters that no reader may find. */
export type CoveredTexts = readonly (readonly CoveredCharacter[])[];

export interface CoveredCharacter {
  /** Its place in the text. A character can be several code units long. */
  readonly from: number;
  readonly to: number;
  /** As wide as a kanji, not as a digit. */
  readonly isWide: boolean;
}

/**
 * What lies under masks of a card that stands in this box of the canvas. A character that a mask cuts counts as a whole.
 * Of a text that a mask touches, the part that the card's edge cuts off counts too.
 */
export function coveredTexts(card: HTMLElement, box: Box, masks: readonly (readonly Point[])[]): CoveredTexts {
  // The canvas may be zoomed, and after a zoom it is still on its way to the new size.
  const seen = card.getBoundingClientRect();
  const scale = seen.width / card.offsetWidth;
  return textsIn(card).map((text) => {
    const characters = charactersOf(text).map(({ rect, ...character }) => ({
      ...character,
      left: box.left + (rect.left - seen.left) / scale,
      top: box.top + (rect.top - seen.top) / scale,
      width: rect.width / scale,
      height: rect.height / scale,
    }));
    const isCovered = (character: Box) => masks.some((mask) => hides(mask, character));
    if (!characters.some(isCovered)) return [];
    const fontSize = Number.parseFloat(getComputedStyle(text.parentElement!).fontSize);
    return characters
      .filter((character) => isCovered(character) || isCutOff(character, box))
      .map(({ from, to, width }) => ({ from, to, isWide: width >= 0.75 * fontSize }));
  });
}

const PARTS = [1 / 4, 1 / 2, 3 / 4];
/** So many points of a character are looked at. */
export const ALL_POINTS = PARTS.length ** 2;

/** Whether a mask covers enough of a character for the rest to be unreadable; one that grazes a line leaves it alone. */
export function hides(mask: readonly Point[], character: Box): boolean {
  return coveredPoints(mask, character) > 0;
}

/** How many points of a character lie under a mask. */
export function coveredPoints(mask: readonly Point[], { left, top, width, height }: Box): number {
  const points = PARTS.flatMap((down) => PARTS.map((across) => ({ x: left + across * width, y: top + down * height })));
  return points.filter((point) => isInFill(point, mask)).length;
}

function isCutOff({ left, top, width, height }: Box, card: Box): boolean {
  return left + width / 2 > card.left + card.width || top + height / 2 > card.top + card.height;
}
