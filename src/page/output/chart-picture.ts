import { turnedBox } from "../annotations/bounds";
import { annotationsInDrawingOrder, type DrawnAnnotation } from "../annotations/drawn";
import { textOnCanvas } from "../annotations/view";
import { type Box, isTouching, type PageCounts, type Point } from "../base/paper-geometry";
import { pointsBox } from "../base/polygon";
import { cardElement, cardSize } from "../canvas/card-elements";
import { boxWithText } from "../canvas/face-texts";
import { type CoveredTexts, coveredTexts } from "../canvas/masks/covered-text";
import { isCardHidden, personIdOf, placeOf } from "../document/cards";
import { currentDocument } from "../document/store";
import type { Card } from "../document/types";
import type { RelationshipLine } from "../lines/line";
import { lineStarts, lineStartsOnCards } from "./line-starts";
import { usedPages } from "./used-pages";

/** What every output shows. Hidden persons, lines and objects are left out. Places are canvas px. */
export interface ChartPicture {
  /** The used ones, from the top left. */
  readonly pages: PageCounts;
  /** In canvas order. */
  readonly cards: readonly PicturedCard[];
  readonly lines: readonly RelationshipLine[];
  readonly objects: readonly PicturedObject[];
}

export interface PicturedCard {
  readonly card: Card;
  readonly box: Box;
  /** Empty when no mask touches the card. */
  readonly covered: CoveredTexts;
  /** For each text of its face where the canvas begins a new line in it. Empty when no line is full. */
  readonly lineStarts: readonly (readonly number[])[];
}

type DrawnText = Extract<DrawnAnnotation, { readonly text: string }>;

export type PicturedText = DrawnText & { readonly lineStarts: readonly number[] };

export type PicturedObject = Exclude<DrawnAnnotation, DrawnText> | PicturedText;

/** The chart as it is now, with the lines that were prepared for it. */
export function pictureChart(lines: readonly RelationshipLine[]): ChartPicture {
  const { cards, paper } = currentDocument();
  const objects = annotationsInDrawingOrder().map(pictureObject);
  const masks = objects.flatMap((object) => (object.kind === "mask" ? [object.points] : []));
  const visible = cards.filter((card) => !isCardHidden(card));
  const starts = lineStartsOnCards(visible.map((card) => cardElement(personIdOf(card))!));
  const pictured = visible.map((card, index) => pictureCard(card, masks, starts[index]!));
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

function pictureCard(
  card: Card,
  masks: readonly (readonly Point[])[],
  lineStarts: PicturedCard["lineStarts"],
): PicturedCard {
  const personId = personIdOf(card);
  const box = { ...placeOf(card), ...cardSize(personId) };
  const near = masks.filter((mask) => isTouching(pointsBox(mask), boxWithText(card, box)));
  const covered = near.length === 0 ? [] : coveredTexts(cardElement(personId)!, box, near);
  return { card, box, covered, lineStarts };
}

function pictureObject(object: DrawnAnnotation): PicturedObject {
  if (!("text" in object)) return object;
  const text = textOnCanvas(object.id);
  return { ...object, lineStarts: text === undefined ? [] : lineStarts(text) };
}
