import { rememberFor } from "#shared/remember";
import { type Box, isTouching, type Point, type Size } from "../base/paper-geometry";
import { isInFill, pointsBox } from "../base/polygon";
import { findCard, isCardHidden, personIdOf, placeOf } from "../document/cards";
import type { Card, OpenRecord, ProjectDocument } from "../document/types";
import { numberOf, pointsOf } from "../document/values";
import { isSameLook } from "./card-elements";
import { standardCardSize } from "./card-size";
import { coveredPoints, hides } from "./covered-text";
import { boxWithText, type FaceText, textsOn } from "./face-texts";
import { type Letter, lettersUnder } from "./letters-to-hide";
import { moveAnnotations, wholeShift } from "./linked-annotations";

/**
 * The step by which no change uncovers what masks hide: each mask has gone with the card of which it covers most, as long as
 * it hides there what it hid, and nothing else. Where text moves within a card or several cards part, new masks lie on just
 * those letters. One that hid letters of deleted cards alone has gone with them. `before` is the project before the change,
 * with the sizes that its cards had. A mask that the change itself touched stays as it is, and so does one on no card that
 * changed. Not for cards that the user drags: he sees what he uncovers.
 */
export function withMasksOnCards(
  now: ProjectDocument,
  before: ProjectDocument,
  sizeOf: (personId: string) => Size,
): ProjectDocument {
  const isOtherLook = !isSameLook(now.display, before.display);
  if (before.annotations === null || (now.cards === before.cards && !isOtherLook)) return now;
  const left = new Set(now.annotations?.items);
  const masks = before.annotations.items.filter((item) => item.type === "mask" && left.has(item));
  if (masks.length === 0) return now;
  const cards = before.cards.flatMap((card): readonly PlacedCard[] => {
    const cardNow = findCard(now, personIdOf(card));
    if (cardNow === undefined) return [];
    return [{ card, cardNow, box: { ...placeOf(card), ...sizeOf(personIdOf(card)) } }];
  });
  const texts = rememberFor((card: Card) => textsOn(card, before));
  const textsNow = rememberFor((card: Card) => textsOn(card, now));
  const boxOf = rememberFor((card: Card) => boxWithText(card, { ...placeOf(card), ...sizeOf(personIdOf(card)) }));
  const hidesLettersOf = (mask: readonly Point[], card: Card) =>
    isTouching(pointsBox(mask), boxOf(card)) &&
    texts(card).some(({ characters }) => characters.some((each) => each.width > 0 && hides(mask, each)));
  const deleted = before.cards.filter((card) => findCard(now, personIdOf(card)) === undefined);
  const done: (readonly Point[])[] = [];
  return masks.reduce((project, mask) => {
    const points = pointsOf(mask.points);
    const isOnDeleted = deleted.some((card) => hidesLettersOf(points, card));
    if (isOnDeleted && !cards.some(({ card }) => hidesLettersOf(points, card))) return replaceMask(project, mask, []);
    const bounds = pointsBox(points);
    const touched = cards
      .map((placed) => (isOtherLook || placed.card !== placed.cardNow ? withTextUnder(points, placed, texts) : placed))
      .filter(({ box }) => isTouching(bounds, box));
    if (!isOtherLook && touched.every(({ card, cardNow }) => card === cardNow)) return project;
    const carrier = mostCovered(touched.filter(isShown), points) ?? mostCovered(touched, points);
    if (carrier === undefined) return project;
    const { dx, dy } = wholeShift(placeOf(carrier.card), placeOf(carrier.cardNow));
    const moved = points.map(({ x, y }) => ({ x: x + dx, y: y + dy }));
    const letters = touched.map(({ card, cardNow }) => lettersUnder(points, texts(card), textsNow(cardNow)));
    // One that hides nothing would be gone.
    const isEmpty = letters.flat().every(({ hidden }) => hidden === 0);
    const isRight = letters.flat().every((letter) => isAsBefore(moved, letter)) && !isTooWide(points, carrier, now);
    if (!isEmpty && !isRight) {
      // What another mask hides needs no second one: on cards that lie on each other there would be more with every change.
      const isOpen = (letter: Letter) => letter.hidden === 0 || !done.some((other) => isAsBefore(other, letter));
      const outlines = letters.flatMap((onCard) => outlinesOf(onCard.filter(isOpen)));
      if (!mask.hidden) done.push(...outlines);
      return replaceMask(project, mask, outlines);
    }
    if (!mask.hidden) done.push(moved);
    return dx === 0 && dy === 0 ? project : moveAnnotations(project, [mask], dx, dy);
  }, now);
}

/** Whether a mask hides at least as much of a letter as it has to, and nothing of one that is free to be read. */
function isAsBefore(mask: readonly Point[], letter: Letter): boolean {
  const points = coveredPoints(mask, letter);
  return letter.hidden === 0 ? points === 0 : points >= letter.hidden;
}

/** One outline around the hidden letters of a card or, where others stand between them, one for each part. */
function outlinesOf(letters: readonly Letter[]): readonly (readonly Point[])[] {
  const hidden = letters.filter((letter) => letter.hidden > 0);
  if (hidden.length === 0) return [];
  const whole = outlineOf(hidden);
  if (letters.every((letter) => isAsBefore(whole, letter))) return [whole];
  const parts: Letter[][] = [[]];
  for (const letter of letters) {
    if (letter.hidden > 0) parts.at(-1)!.push(letter);
    else if (parts.at(-1)!.length > 0) parts.push([]);
  }
  return parts.filter(({ length }) => length > 0).map(outlineOf);
}

interface PlacedCard {
  readonly card: Card;
  readonly cardNow: Card;
  readonly box: Box;
}

/** A mask that went with text beyond the edge of its card is still one on this card. */
function withTextUnder(
  mask: readonly Point[],
  placed: PlacedCard,
  textsOf: (card: Card) => readonly FaceText[],
): PlacedCard {
  const box = boxWithText(placed.card, placed.box);
  const bounds = pointsBox(mask);
  if (!isTouching(bounds, box) || coveredArea(placed.box, mask, bounds) > 0) return placed;
  const characters = textsOf(placed.card).flatMap((text) => text.characters);
  return characters.some((character) => hides(mask, character)) ? { ...placed, box } : placed;
}

/** Half a letter that the card's edge cuts off. */
const OVER_EDGE = 10;

/**
 * Whether a mask that ended with its card reaches beyond it now that the card is narrower: it would cover lines there, and other
 * cards.
 */
function isTooWide(mask: readonly Point[], { cardNow, box }: PlacedCard, now: ProjectDocument): boolean {
  const bounds = pointsBox(mask);
  const end = bounds.left + bounds.width - box.left - OVER_EDGE;
  const widthNow = Number.parseFloat(cardNow.style.width) || standardCardSize(now).width;
  return end <= box.width && end > widthNow;
}

function isShown({ card }: PlacedCard): boolean {
  return !isCardHidden(card);
}

/** Of cards that lie on each other it is the upper one. */
function mostCovered(cards: readonly PlacedCard[], mask: readonly Point[]): PlacedCard | undefined {
  const bounds = pointsBox(mask);
  let most: { readonly placed: PlacedCard; readonly area: number } | undefined;
  for (const placed of cards) {
    const area = coveredArea(placed.box, mask, bounds);
    if (area > 0 && area >= (most?.area ?? 0)) most = { placed, area };
  }
  return most?.placed;
}

/** Canvas px between two points of the grid: no letter is smaller. */
const STEP = 4;

/** What a mask covers of a box, in points of a grid. */
function coveredArea({ left, top, width, height }: Box, mask: readonly Point[], bounds: Box): number {
  const right = Math.min(left + width, bounds.left + bounds.width);
  const bottom = Math.min(top + height, bounds.top + bounds.height);
  let count = 0;
  for (let y = Math.max(top, bounds.top) + STEP / 2; y < bottom; y += STEP) {
    for (let x = Math.max(left, bounds.left) + STEP / 2; x < right; x += STEP) {
      if (isInFill({ x, y }, mask)) count += 1;
    }
  }
  return count;
}

/** Puts masks with these outlines in the place of one. */
function replaceMask(
  project: ProjectDocument,
  mask: OpenRecord,
  outlines: readonly (readonly Point[])[],
): ProjectDocument {
  const annotations = project.annotations!;
  const nextId = numberOf(annotations.nextId) ?? 1;
  const masks = outlines.map((points, index) => ({
    ...mask,
    id: index === 0 ? mask.id : `ann-${nextId + index - 1}`,
    points,
  }));
  const items = annotations.items.flatMap((item) => (item.id === mask.id ? masks : [item]));
  return { ...project, annotations: { ...annotations, items, nextId: nextId + Math.max(0, masks.length - 1) } };
}

/** An outline around letters and nothing else, in whole px: down their right side, line by line, and up the left one. */
function outlineOf(letters: readonly Letter[]): readonly Point[] {
  const lines: { left: number; top: number; right: number; bottom: number }[] = [];
  for (const { left, top, width, height, overlap } of letters) {
    const line = lines.at(-1);
    const right = Math.ceil(left + width);
    if (line !== undefined && top < (line.top + line.bottom) / 2) line.right = right;
    else {
      const bottom = Math.ceil(top + height - overlap);
      lines.push({ left: Math.floor(left), top: Math.floor(top + overlap), right, bottom });
    }
  }
  return [
    ...lines.flatMap(({ top, right, bottom }) => [top, bottom].map((y) => ({ x: right, y }))),
    ...lines.toReversed().flatMap(({ left, top, bottom }) => [bottom, top].map((y) => ({ x: left, y }))),
  ];
}
