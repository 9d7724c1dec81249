import { type Box, isTouching, type Point, type Size } from "../base/paper-geometry";
import { isInFill, pointsBox } from "../base/polygon";
import { findCard, isCardHidden, personIdOf, placeOf } from "../document/cards";
import type { Card, OpenRecord, ProjectDocument } from "../document/types";
import { numberOf, pointsOf } from "../document/values";
import { isSameLook } from "./card-elements";
import { hides } from "./covered-text";
import { lettersToHide } from "./letters-to-hide";
import { moveAnnotations } from "./linked-annotations";

/**
 * The step by which no change uncovers what masks hide: each mask has gone with the card of which it covers most, as long as
 * it hides there what it hid. Where text moves within a card or several cards part, each card has a mask of its own over those
 * characters. `before` is the project before the change, with the sizes that its cards had. A mask that the change itself
 * touched stays as it is, and so does one on no card that changed. Not for cards that the user drags: he sees what he uncovers.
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
  const cards = before.cards
    .filter((card) => findCard(now, personIdOf(card)) !== undefined)
    .map((card) => ({ card, box: { ...placeOf(card), ...sizeOf(personIdOf(card)) } }));
  const shown = cards.filter(({ card }) => !isCardHidden(card));
  const isChanged = ({ card }: PlacedCard) => isOtherLook || findCard(now, personIdOf(card)) !== card;
  return masks.reduce((project, mask) => {
    const points = pointsOf(mask.points);
    const bounds = pointsBox(points);
    if (!cards.some((each) => isTouching(bounds, each.box) && isChanged(each))) return project;
    const card = mostCovered(shown, points) ?? mostCovered(cards, points);
    if (card === undefined) return project;
    const [from, to] = [placeOf(card), placeOf(findCard(now, personIdOf(card))!)];
    const [dx, dy] = [Math.round(to.left - from.left), Math.round(to.top - from.top)];
    const moved = points.map(({ x, y }) => ({ x: x + dx, y: y + dy }));
    const hidden = shown
      .filter(({ box }) => isTouching(bounds, box))
      .map((each) => lettersToHide(each.card, points, before, now))
      .filter(({ length }) => length > 0);
    const isStillHidden = hidden.flat().every((letter) => hides(moved, letter));
    if (!isStillHidden) return replaceMask(project, mask, hidden.map(outlineOf));
    return dx === 0 && dy === 0 ? project : moveAnnotations(project, [mask], dx, dy);
  }, now);
}

interface PlacedCard {
  readonly card: Card;
  readonly box: Box;
}

/** Of cards that lie on each other it is the upper one. */
function mostCovered(cards: readonly PlacedCard[], mask: readonly Point[]): Card | undefined {
  const bounds = pointsBox(mask);
  let most: { readonly card: Card; readonly area: number } | undefined;
  for (const { card, box } of cards) {
    const area = coveredArea(box, mask, bounds);
    if (area > 0 && area >= (most?.area ?? 0)) most = { card, area };
  }
  return most?.card;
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
  return { ...project, annotations: { ...annotations, items, nextId: nextId + masks.length - 1 } };
}

/** An outline around characters and nothing else, in whole px: down their right side, line by line, and up the left one. */
function outlineOf(characters: readonly Box[]): readonly Point[] {
  const lines: { left: number; top: number; right: number; bottom: number }[] = [];
  for (const { left, top, width, height } of characters) {
    const line = lines.at(-1);
    const right = Math.ceil(left + width);
    if (line !== undefined && top < (line.top + line.bottom) / 2) line.right = right;
    else lines.push({ left: Math.floor(left), top: Math.floor(top), right, bottom: Math.ceil(top + height) });
  }
  return [
    ...lines.flatMap(({ top, right, bottom }) => [top, bottom].map((y) => ({ x: right, y }))),
    ...lines.toReversed().flatMap(({ left, top, bottom }) => [bottom, top].map((y) => ({ x: left, y }))),
  ];
}
