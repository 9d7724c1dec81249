import { pointsBox, turnedBox } from "../annotations/bounds";
import { annotationsInDrawingOrder, type DrawnAnnotation } from "../annotations/drawn";
import { type Box, isTouching, type PageCounts, type Point } from "../base/paper-geometry";
import { cardElement, cardSize } from "../canvas/card-elements";
import { isCardHidden, personIdOf, placeOf } from "../document/cards";
import { currentDocument } from "../document/store";
import type { Card } from "../document/types";
import type { RelationshipLine } from "../lines/line";
import { type CoveredTexts, coveredTexts } from "./covered-text";
import { usedPages } from "./used-pages";

/** What every output shows. Hidden persons, lines and objects are left out. Places are canvas px. */
export interface ChartPicture {
  /** The used ones, from the top left. */
  readonly pages: PageCounts;
  /** In canvas order. */
  readonly cards: readonly PicturedCard[];
  readonly lines: readonly RelationshipLine[];
  readonly objects: readonly DrawnAnnotation[];
}

export interface PicturedCard {
  readonly card: Card;
  readonly box: Box;
  /** Empty when no mask touches the card. */
  readonly covered: CoveredTexts;
}

/** The chart as it is now, with the lines that were prepared for it. */
export function pictureChart(lines: readonly RelationshipLine[]): ChartPicture {
  const { cards, paper } = currentDocument();
  const objects = annotationsInDrawingOrder();
  const masks = objects.flatMap((object) => (object.kind === "mask" ? [object.points] : []));
  const pictured = cards.filter((card) => !isCardHidden(card)).map((card) => pictureCard(card, masks));
  const boxes = objects.flatMap((object) => (object.kind === "mask" ? [] : [seenBox(object)]));
  return {
    pages: usedPages([...pictured.map(({ box }) => box), ...boxes], paper),
    cards: pictured,
    lines: lines.filter(({ hidden }) => !hidden),
    objects,
  };
}

/** What an object covers as it is seen. */
export function seenBox(object: DrawnAnnotation): Box {
  if (object.kind === "mask") return pointsBox(object.points);
  return object.kind === "line" ? turnedBox(object.box, object.rotation) : object.box;
}

function pictureCard(card: Card, masks: readonly (readonly Point[])[]): PicturedCard {
  const personId = personIdOf(card);
  const box = { ...placeOf(card), ...cardSize(personId) };
  const near = masks.filter((mask) => isTouching(pointsBox(mask), box));
  return { card, box, covered: near.length === 0 ? [] : coveredTexts(cardElement(personId)!, box, near) };
}
