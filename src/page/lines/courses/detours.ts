import { PITCH_Y } from "../../base/paper-geometry";
import type { CardBox } from "../card-box";
import { pixelAlignCoordinate } from "../shifts";
import {
  CHILD_CLEARANCE,
  type Family,
  LEAST_CLEARANCE,
  LEFT_CLEARANCE,
  type Leaf,
  leafStart,
  movedLeaf,
} from "./family";
import { type Area, type Field, fieldOf } from "./field";
import { gapsIn, PAPER_EDGE } from "./gaps";

/** Between a line and the cards that it passes. */
const CARD_CLEARANCE = 6;
/** Between two lines that run at almost the same height. */
const LINE_SPACING = 12;

/** The double line between two spouses, and the room across that their cards take. */
export interface Barrier extends Area {
  readonly key: string;
  readonly cardsLeft: number;
  readonly cardsRight: number;
}

/** Sees to it that no stem, upright or leaf runs behind a foreign card or across another marriage. */
export function passCards(families: readonly Family[], cards: Field<CardBox>, marriages: Field<Barrier>): void {
  for (const family of families) standBeforeCards(family, cards, marriages);
  let levels: Field<Level> | undefined;
  for (const family of families) {
    for (const leaf of family.leaves) {
      leaf.detour = undefined;
      if (!isBlocked(family, leaf, cards, marriages)) continue;
      levels ??= fieldOf(families.flatMap(levelsOf));
      const usualX = pixelAlignCoordinate(leaf.box.left - CHILD_CLEARANCE);
      const y = freeHeight(family, leaf, cards, marriages, levels);
      const { y: toY } = movedLeaf(leaf);
      const x = beforeMarriages(usualX, Math.min(y, toY), Math.max(y, toY), marriages);
      leaf.detour = { x, y };
      levels.add(levelOf(family, y, family.x, x));
    }
    // Up to a detour the upright passes more cards.
    if (family.leaves.some((leaf) => leaf.detour)) standBeforeCards(family, cards, marriages);
  }
}

/** Where the stem or the upright would run into cards, the upright stands before them. */
function standBeforeCards(family: Family, cards: Field<CardBox>, marriages: Field<Barrier>): void {
  const { stem, parentsRight, marriageKey, fixedX } = family;
  // What the user moved stays as near to where he put it as can be read.
  const leftClearance = fixedX === undefined ? LEFT_CLEARANCE : LEAST_CLEARANCE;
  const isForeign = ({ left }: Area) => left >= parentsRight;
  if (family.x > stem.x) {
    const way = { left: stem.x, right: family.x, top: stem.y, bottom: stem.y };
    const edges = [
      ...cards
        .in(way)
        .filter(isForeign)
        .map(({ left }) => left),
      ...marriages
        .in(way)
        .filter((line) => line.key !== marriageKey && isForeign(line))
        .map(({ cardsLeft }) => cardsLeft),
    ];
    if (edges.length > 0) family.x = Math.min(family.x, pixelAlignCoordinate(Math.min(...edges) - CHILD_CLEARANCE));
  }
  const heights = [stem.y, ...family.leaves.map(leafStart)];
  const [top, bottom] = [Math.min(...heights), Math.max(...heights)];
  family.x = beforeMarriages(family.x, top, bottom, marriages);
  for (let tries = 0; tries < 4; tries += 1) {
    const inTheWay = cards.in({
      left: family.x - CARD_CLEARANCE,
      right: family.x + CARD_CLEARANCE,
      top: top - CARD_CLEARANCE,
      bottom: bottom + CARD_CLEARANCE,
    });
    if (inTheWay.length === 0) return;
    const besideParents = inTheWay.filter((card) => !isForeign(card));
    family.x = pixelAlignCoordinate(
      besideParents.length > 0 && family.x > stem.x
        ? Math.max(...besideParents.map(({ right }) => right)) + leftClearance
        : Math.min(...inTheWay.map(({ left }) => left)) - CHILD_CLEARANCE,
    );
  }
}

/** Where a double line passes the child's column, the upright stands left of the whole column. */
function beforeMarriages(x: number, top: number, bottom: number, marriages: Field<Barrier>): number {
  const inTheWay = marriages.in({ left: x - LINE_SPACING, right: x + LINE_SPACING, top, bottom });
  return Math.min(x, ...inTheWay.map(({ cardsLeft }) => pixelAlignCoordinate(cardsLeft) - CHILD_CLEARANCE));
}

function isBlocked({ x, marriageKey }: Family, leaf: Leaf, cards: Field<CardBox>, marriages: Field<Barrier>): boolean {
  const { y } = movedLeaf(leaf);
  const way = { left: x, right: leaf.box.left, top: y - CARD_CLEARANCE + 1, bottom: y + CARD_CLEARANCE - 1 };
  // A marriage beside the child is crossed: no way leads around it.
  const isBetween = (left: number, right: number) => left >= x && right <= leaf.box.left;
  return (
    x < leaf.box.left &&
    (cards.in(way).some(({ left, right }) => isBetween(left, right)) ||
      marriages.in(way).some((line) => line.key !== marriageKey && isBetween(line.cardsLeft, line.cardsRight)))
  );
}

/** The room that a line needs which runs from left to right. */
interface Level extends Area {
  readonly family: Family;
}

function levelOf(family: Family, y: number, fromX: number, toX: number): Level {
  return {
    family,
    left: Math.min(fromX, toX) - LINE_SPACING,
    right: Math.max(fromX, toX) + LINE_SPACING,
    top: y - LINE_SPACING,
    bottom: y + LINE_SPACING,
  };
}

function levelsOf(family: Family): readonly Level[] {
  const { stem, x, leaves } = family;
  return [
    levelOf(family, stem.y, stem.x, x),
    ...leaves.map((leaf) => levelOf(family, movedLeaf(leaf).y, x, leaf.box.left)),
  ];
}

/** The height nearest to the leaf's at which nothing stands in its way. */
function freeHeight(
  family: Family,
  leaf: Leaf,
  cards: Field<CardBox>,
  marriages: Field<Barrier>,
  levels: Field<Level>,
): number {
  const wanted = movedLeaf(leaf).y;
  for (const reach of [150, 600, 2400, 12_000]) {
    const way = { left: family.x, right: leaf.box.left, top: wanted - reach, bottom: wanted + reach };
    const taken = [
      ...cards.in(way).map(({ top, bottom }) => ({ top: top - CARD_CLEARANCE, bottom: bottom + CARD_CLEARANCE })),
      ...marriages.in(way),
      ...levels.in(way).filter((level) => level.family !== family),
      ...gapsIn(way.top, way.bottom, PITCH_Y).map(({ before, behind }) => ({ top: before, bottom: behind })),
    ];
    const inTheWay = (y: number) => taken.find(({ top, bottom }) => y > top && y < bottom);
    let [above, below] = [wanted, wanted];
    for (let area = inTheWay(above); area !== undefined; area = inTheWay(above)) above = Math.floor(area.top);
    for (let area = inTheWay(below); area !== undefined; area = inTheWay(below)) below = Math.ceil(area.bottom);
    const isAboveNearer = above >= PAPER_EDGE && wanted - above <= below - wanted;
    const nearest = isAboveNearer ? above : below;
    if (Math.abs(nearest - wanted) < reach - LINE_SPACING) return nearest;
  }
  return wanted;
}
