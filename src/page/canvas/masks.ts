import { element } from "../base/elements";
import type { Box, Point, Size } from "../base/paper-geometry";
import { isInFill, pointsBox } from "../base/polygon";
import { findCard, isCardHidden, personIdOf, placeOf } from "../document/cards";
import type { Card, OpenRecord, ProjectDocument } from "../document/types";
import { numberOf, pointsOf, recordsOf } from "../document/values";
import { cardFace } from "./card-face-view";
import { fittedSpacing } from "./fit";
import { moveAnnotations } from "./linked-annotations";

/**
 * The project after the program has moved its cards: each mask has gone with the card of which it covers most, and hides
 * what it hid there. `before` is the project before that, with the sizes that its cards had.
 */
export function withMasksOnCards(
  now: ProjectDocument,
  before: ProjectDocument,
  sizeOf: (personId: string) => Size,
): ProjectDocument {
  const masks = (before.annotations?.items ?? []).filter(({ type }) => type === "mask");
  if (masks.length === 0 || now.cards === before.cards) return now;
  const cards = before.cards.map((card) => ({ card, box: { ...placeOf(card), ...sizeOf(personIdOf(card)) } }));
  const shown = cards.filter(({ card }) => !isCardHidden(card));
  return masks.reduce((project, mask) => {
    const points = pointsOf(mask.points);
    const card = mostCovered(shown, points) ?? mostCovered(cards, points);
    if (card === undefined) return project;
    const moved = findCard(now, personIdOf(card))!;
    const [from, to] = [placeOf(card), placeOf(moved)];
    const isSameWidth = moved.style.width === card.style.width;
    const onText = isSameWidth ? mask : followText(mask, card, moved, now.display.inlineRelationName);
    return moveAnnotations(project, [onText], to.left - from.left, to.top - from.top);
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

/**
 * The mask of a card that was made narrower. Where a line of its text breaks anew, all below it stands lower, and each
 * point of the mask with it.
 */
function followText(mask: OpenRecord, before: Card, now: Card, inlineRelationName: boolean): OpenRecord {
  const [edges, newEdges] = [before, now].map((card) => lineEdges(card, inlineRelationName)) as [number[], number[]];
  const { top } = placeOf(before);
  const points = recordsOf(mask.points).map((point) => {
    const y = numberOf(point.y) ?? 0;
    const distances = edges.map((edge) => Math.abs(top + edge - y));
    const nearest = distances.indexOf(Math.min(...distances));
    return { ...point, y: y + newEdges[nearest]! - newEdges[0]! - (edges[nearest]! - edges[0]!) };
  });
  return { ...mask, points };
}

/** How far below a card's upper edge each line of its text begins, and the last one ends. */
function lineEdges({ style, dataset }: Card, inlineRelationName: boolean): number[] {
  const face = cardFace(dataset, inlineRelationName);
  const copy = element("div", { class: "person" }, face);
  Object.assign(copy.style, {
    width: style.width || "var(--person-card-width, 210px)",
    padding: fittedSpacing(dataset),
  });
  const measure = element("div", { class: "card-measure", "aria-hidden": "true" }, copy);
  document.body.append(measure);
  const edges = [...(face.children as HTMLCollectionOf<HTMLElement>)].map((line) => line.offsetTop);
  edges.push(face.offsetTop + face.offsetHeight);
  measure.remove();
  return edges;
}
