import type { CardBox } from "../card-box";
import { pixelAlignCoordinate } from "../shifts";
import { CHILD_CLEARANCE, type Family, LEFT_CLEARANCE, type Leaf, leafStart, movedLeaf } from "./family";
import type { Area, Field } from "./field";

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
  for (const family of families) if (!family.isFixed) standBeforeCards(family, cards, marriages);
  const levels: Level[] = [];
  for (const family of families) {
    for (const leaf of family.leaves) {
      if (!isBlocked(family, leaf, cards, marriages)) continue;
      if (levels.length === 0) levels.push(...families.flatMap(levelsOf));
      const usualX = pixelAlignCoordinate(leaf.box.left - CHILD_CLEARANCE);
      const y = freeHeight(family, leaf, usualX, cards, marriages, levels);
      const { y: toY } = movedLeaf(leaf);
      const x = beforeMarriages(usualX, Math.min(y, toY), Math.max(y, toY), marriages);
      leaf.detour = { x, y };
      levels.push({ family, y, from: family.x, to: x });
    }
  }
}

/** Where the stem or the upright would run into cards, the upright stands before them. */
function standBeforeCards(family: Family, cards: Field<CardBox>, marriages: Field<Barrier>): void {
  const { stem, parentsRight, marriageKey } = family;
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
    const inTheWay = cards.in({ left: family.x, right: family.x, top, bottom });
    if (inTheWay.length === 0) return;
    const besideParents = inTheWay.filter((card) => !isForeign(card));
    family.x = pixelAlignCoordinate(
      besideParents.length > 0 && family.x > stem.x
        ? Math.max(...besideParents.map(({ right }) => right)) + LEFT_CLEARANCE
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

/** A part of a line that runs from left to right. */
interface Level {
  readonly family: Family;
  readonly y: number;
  readonly from: number;
  readonly to: number;
}

function levelsOf(family: Family): readonly Level[] {
  const { stem, x, leaves } = family;
  return [
    { family, y: stem.y, from: Math.min(stem.x, x), to: Math.max(stem.x, x) },
    ...leaves.map((leaf) => ({ family, y: movedLeaf(leaf).y, from: x, to: leaf.box.left })),
  ];
}

/** The height nearest to the leaf's at which nothing stands in its way to `toX`. */
function freeHeight(
  family: Family,
  leaf: Leaf,
  toX: number,
  cards: Field<CardBox>,
  marriages: Field<Barrier>,
  levels: readonly Level[],
): number {
  const { x } = family;
  const wanted = movedLeaf(leaf).y;
  for (const reach of [600, 2400, 12_000]) {
    const around = { left: x, right: toX, top: wanted - reach, bottom: wanted + reach };
    const taken = [
      ...cards.in(around).map(({ top, bottom }) => [top - CARD_CLEARANCE, bottom + CARD_CLEARANCE] as const),
      ...marriages.in(around).map(({ top, bottom }) => [top, bottom] as const),
      ...levels
        .filter((level) => level.family !== family && level.from < leaf.box.left && level.to > x)
        .map(({ y }) => [y - LINE_SPACING, y + LINE_SPACING] as const),
    ];
    const isFree = (y: number) => taken.every(([from, to]) => y <= from || y >= to);
    const free = taken
      .flatMap(([from, to]) => [Math.floor(from), Math.ceil(to)])
      .filter((y) => Math.abs(y - wanted) <= reach && isFree(y))
      .sort((a, b) => Math.abs(a - wanted) - Math.abs(b - wanted));
    if (free[0] !== undefined) return free[0];
  }
  return wanted;
}
