import type { Size } from "../base/paper-geometry";
import { type CardBox, isCloserThan, MINIMUM_CARD_GAP } from "./boxes";

/**
 * The top at which a card joins a partner who has a place already: right above or right below, where fewer cards are in
 * the way, and past those. Never above `highest`.
 */
export function findOpenSpouseTop(
  card: Size,
  partner: CardBox,
  gap: number,
  others: readonly CardBox[],
  highest: number,
): number {
  const at = (top: number): CardBox => ({ ...card, left: partner.left, top, isPinned: false });
  const inTheWay = (top: number) => others.filter((other) => isCloserThan(MINIMUM_CARD_GAP, at(top), other));
  const cost = (top: number) =>
    top < highest ? Infinity : inTheWay(top).reduce((sum, other) => sum + overlap(at(top), other), 0);

  const below = partner.top + partner.height + gap;
  const above = partner.top - gap - card.height;
  let isUpward = cost(above) < cost(below);
  let top = isUpward ? above : below;
  for (let push = 0; push < 4; push += 1) {
    const obstacles = inTheWay(top);
    if (obstacles.length === 0) break;
    if (isUpward) {
      top = Math.min(...obstacles.map((other) => other.top)) - MINIMUM_CARD_GAP - card.height;
      if (top >= highest) continue;
      isUpward = false;
      top = below;
    } else {
      top = Math.max(...obstacles.map((other) => other.top + other.height)) + MINIMUM_CARD_GAP;
    }
  }
  return Math.max(highest, Math.round(top));
}

function overlap(a: CardBox, b: CardBox): number {
  const height = Math.min(a.top + a.height, b.top + b.height) - Math.max(a.top, b.top);
  return Math.max(1, height + MINIMUM_CARD_GAP);
}
