import { clamp } from "../../base/numbers";
import { type Box, isTouching, type Point, type Size } from "../../base/paper-geometry";
import { isInFill, pointsBox } from "../../base/polygon";
import { findCard, isCardHidden, personIdOf, placeOf } from "../../document/cards";
import type { Card, OpenRecord, ProjectDocument } from "../../document/types";
import { numberOf } from "../../document/values";
import { isSameLook } from "../card-elements";
import { futureCardSizes, standardCardSize } from "../card-size";
import { wholeShift } from "../linked-annotations";
import { coveredPoints } from "./covered-text";
import { type Letter, lettersUnder } from "./letters-to-hide";
import { cardOfText, type Mask, readMaskedTexts, textKey } from "./masked-texts";

/**
 * The step by which no change uncovers what masks hide, or hides anything else. Each mask remembers its texts, and goes with the
 * card of which it covers most, as long as it hides there what it hid, and nothing else. Where text moves within a card or
 * several cards part, new masks lie on just those letters. With the last of its cards it is gone. `before` is the project before
 * the change, with the sizes that its cards had. A mask that the change itself touched stays where it is, and so does one on no
 * card that changed. Not for cards that the user drags: he sees what he uncovers.
 */
export function withMasksOnCards(
  now: ProjectDocument,
  before: ProjectDocument,
  sizeOf: (personId: string) => Size,
): ProjectDocument {
  const isOtherLook = !isSameLook(now.display, before.display);
  const isOtherChart = isOtherLook || now.cards !== before.cards;
  const old = new Set(before.annotations?.items);
  const items = (now.annotations?.items ?? []).filter(
    (item) => item.type === "mask" && (old.has(item) ? isOtherChart : !Array.isArray(item.hides)),
  );
  if (items.length === 0) return now;
  const chart = readMaskedTexts(before, sizeOf);
  const masks = items.map(chart.readMask);
  const remembered = new Set(masks.flatMap(({ hides }) => hides));
  const chartNow = readMaskedTexts(now, sizeOf);
  const cardNow = (card: Card) => findCard(now, personIdOf(card));
  const placed = (card: Card): readonly PlacedCard[] => {
    const changed = cardNow(card);
    const box = { ...placeOf(card), ...sizeOf(personIdOf(card)) };
    return changed === undefined ? [] : [{ card, cardNow: changed, box }];
  };
  const changed = new Set(before.cards.filter((card) => cardNow(card) !== card));
  const changedNow = now.cards.filter((card) => findCard(before, personIdOf(card)) !== card);
  const isOnChanged = ({ points, hides }: Mask) =>
    isOtherLook ||
    chart.cardsOf(hides).some((card) => changed.has(card)) ||
    chart.cardsNear(points, [...changed]).length > 0 ||
    chartNow.cardsNear(points, changedNow).length > 0;

  /**
   * Where a mask hides what it has to, and nothing that is free to be read: as it went with its card, or else cut to that card.
   * As long as it can, it also hides what lies beside the card, such as the lines to the person.
   */
  const placeOn = (
    carrier: PlacedCard | undefined,
    { points, hides }: Mask,
    targets: readonly Target[],
  ): readonly Point[] | undefined => {
    const isRight = (outline: readonly Point[]) => targets.every(({ letters }) => isEnough(outline, letters));
    if (carrier === undefined) return isRight(points) ? points : undefined;
    if (isTooWide(points, carrier, now)) return undefined;
    // Also those that the user dragged away, and that come back now.
    const own = [...targets.map((target) => target.cardNow), ...chartNow.cardsOf(hides)];
    const wasLegible = (card: Card) => chart.textsUnder(points, card).length === 0;
    const legible = chart.cardsNear(points).filter(wasLegible).map(cardNow);
    // One that comes to lie on the mask's card, as a copy does, is on its way.
    const isFree = (card: Card) =>
      !own.includes(card) &&
      (legible.includes(card) || !isTouching(chartNow.boxOf(card), chartNow.boxOf(carrier.cardNow)));
    const canLie = (outline: readonly Point[]) =>
      isRight(outline) && !chartNow.cardsOf(chartNow.keysUnder(outline)).some(isFree);
    const moved = movedWith(carrier, points);
    if (canLie(moved)) return moved;
    const cut = within(carrier.cardNow, moved, now);
    return canLie(cut) ? cut : undefined;
  };

  /** What stands in a mask's place now. */
  const followed = (mask: Mask): readonly MaskFields[] => {
    const { item, points } = mask;
    if (!old.has(item) || !isOnChanged(mask)) return [{ points: item.points, hides: mask.hides }];

    const { cards, hides } = chart.targetsOf(mask, remembered);
    const isRemembered = (card: Card) => (kind: string) => hides.includes(textKey(card, kind));
    const targets = cards.flatMap(placed).map((each): Target => {
      const [texts, textsNow] = [chart.texts(each.card), chartNow.texts(each.cardNow)];
      return { ...each, letters: lettersUnder(points, texts, textsNow, isRemembered(each.card)) };
    });
    if (cards.length > 0 && targets.length === 0) return [];
    const left = hides.filter((key) => cardOfText(now, key) !== undefined);
    const onCards = cards.length > 0 ? targets : chart.cardsNear(points).flatMap(placed);
    const carrier = mostCovered(onCards.filter(isShown), points) ?? mostCovered(onCards, points);
    if (targets.length === 0) {
      // One that hides nothing goes along as it is.
      const moved = carrier ? movedWith(carrier, points) : points;
      return [{ points: moved === points ? item.points : moved, hides: left }];
    }
    const place = placeOn(carrier, mask, targets);
    if (place === undefined) return targets.flatMap((target) => masksOn(target, left));
    return [
      {
        points: place === points ? item.points : place,
        hides: [...new Set([...left, ...targets.flatMap(({ card, letters }) => keysOfHidden(card, letters))])],
      },
    ];
  };
  return masks.reduce((project, mask) => replaceMask(project, mask.item, followed(mask)), now);
}

/** Whether a mask hides at least as much of a letter as it has to, and nothing of one that is free to be read. */
function isAsBefore(mask: readonly Point[], letter: Letter): boolean {
  const points = coveredPoints(mask, letter);
  return letter.hidden === 0 ? points === 0 : points >= letter.hidden;
}

/** Whether a mask is enough for a card. Once it has no points, it is as long as it has nothing to hide. */
function isEnough(mask: readonly Point[], letters: readonly Letter[]): boolean {
  return letters.every((letter) => isAsBefore(mask, letter)) && (mask.length === 0 || letters.some(isHidden));
}

function isHidden({ hidden }: Letter): boolean {
  return hidden > 0;
}

function keysOfHidden(card: Card, letters: readonly Letter[]): readonly string[] {
  return [...new Set(letters.filter(isHidden).map(({ kind }) => textKey(card, kind)))];
}

/**
 * What takes a mask's place on one card. The first remembers also what the card does not show now; where that is all, it has no
 * points.
 */
function masksOn({ card, letters }: Target, remembered: readonly string[]): readonly MaskFields[] {
  const parts = partsOf(letters);
  const shown = keysOfHidden(card, letters);
  const others = remembered.filter((key) => key.startsWith(textKey(card, "")) && !shown.includes(key));
  if (parts.length === 0) return others.length === 0 ? [] : [{ points: [], hides: others }];
  return parts.map((part, index) => ({
    points: outlineOf(part),
    hides: [...keysOfHidden(card, part), ...(index === 0 ? others : [])],
  }));
}

/** The hidden letters of a card together or, where others stand between them, in parts. */
function partsOf(letters: readonly Letter[]): readonly (readonly Letter[])[] {
  const hidden = letters.filter(isHidden);
  if (hidden.length === 0) return [];
  const whole = outlineOf(hidden);
  if (letters.every((letter) => isAsBefore(whole, letter))) return [hidden];
  const parts: Letter[][] = [[]];
  for (const letter of letters) {
    if (isHidden(letter)) parts.at(-1)!.push(letter);
    else if (parts.at(-1)!.length > 0) parts.push([]);
  }
  return parts.filter(({ length }) => length > 0);
}

interface PlacedCard {
  readonly card: Card;
  readonly cardNow: Card;
  readonly box: Box;
}

/** A card of which a mask has something to hide. */
interface Target extends PlacedCard {
  readonly letters: readonly Letter[];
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

/** In whole px, as its card went. */
function movedWith({ card, cardNow }: PlacedCard, mask: readonly Point[]): readonly Point[] {
  const { dx, dy } = wholeShift(placeOf(card), placeOf(cardNow));
  return dx === 0 && dy === 0 ? mask : mask.map(({ x, y }) => ({ x: x + dx, y: y + dy }));
}

/** As much of a mask as lies on a card, in whole px: 整列 puts cards at fractions of one. */
function within(card: Card, mask: readonly Point[], now: ProjectDocument): readonly Point[] {
  const { left, top } = placeOf(card);
  const { width, height } = futureCardSizes(now, [card])[0]!;
  return mask.map(({ x, y }) => ({
    x: clamp(x, Math.floor(left), Math.ceil(left + width)),
    y: clamp(y, Math.floor(top), Math.ceil(top + height)),
  }));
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

interface MaskFields {
  readonly points: unknown;
  readonly hides: readonly string[];
}

/** Puts masks with these fields in the place of one. */
function replaceMask(project: ProjectDocument, mask: OpenRecord, fields: readonly MaskFields[]): ProjectDocument {
  const [first, ...others] = fields;
  const isSame = first?.points === mask.points && String(first?.hides) === String(mask.hides ?? []);
  if (isSame && others.length === 0) return project;
  const annotations = project.annotations!;
  const nextId = numberOf(annotations.nextId) ?? 1;
  const masks = fields.map((each, index) => ({
    ...mask,
    ...each,
    id: index === 0 ? mask.id : `ann-${nextId + index - 1}`,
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
