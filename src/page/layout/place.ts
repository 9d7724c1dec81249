import type { Place } from "../base/paper-geometry";
import type { Relations } from "../persons/model";
import type { CardBox } from "./boxes";
import { childrenOf, coupleOf, familiesOf, fromChildren, type Relative, rootsOf } from "./family";
import { separateFromPinnedCards, spaceColumns } from "./spacing";
import { findOpenSpouseTop } from "./spouse-slot";
import {
  type Board,
  boxOf,
  hasNoOtherPlace,
  heightAbove,
  membersOf,
  partnerGap,
  type Unit,
  unitHeight,
  unitOf,
} from "./unit";

/**
 * Arranges all cards, given by person ID: each generation in the column to the right of its parents, partners one under
 * another, children by age, one family below the other. The first generation and the first family begin at `start`, and
 * the paper has no end.
 */
export function placePersons(
  relations: Relations,
  cards: ReadonlyMap<string, Readonly<CardBox>>,
  start: Place,
): ReadonlyMap<string, CardBox> {
  const boxes = new Map([...cards].map(([id, card]) => [id, { ...card }]));
  const run = startRun(boxes, start);
  let { top } = start;
  for (const family of familiesOf(relations)) top = placeFamily(run, family, top) + FAMILY_GAP;

  const all = [...boxes.values()];
  for (const box of all) Object.assign(box, { left: Math.round(box.left), top: Math.round(box.top) });
  separateFromPinnedCards(all);
  spaceColumns(all);
  return boxes;
}

const COLUMN_GAP = 55;
const SIBLING_GAP = 44;
const FAMILY_GAP = 110;
const LEAST_COLUMN_WIDTH = 180;

interface Run extends Board {
  readonly placed: Set<Relative>;
  readonly start: Place;
  /** From one column to the next, at least. */
  readonly pitch: number;
  /** The height that a person takes with partners and descendants. */
  readonly blockHeight: (person: Relative) => number;
}

function startRun(boxes: ReadonlyMap<string, CardBox>, start: Place): Run {
  const board = { boxes, placed: new Set<Relative>() };
  const widths = [...boxes.values()].map((box) => box.width);
  return {
    ...board,
    start,
    pitch: Math.max(LEAST_COLUMN_WIDTH, ...widths) + COLUMN_GAP,
    blockHeight: fromChildren<number>(
      (person) => membersOf(unitOf(board, person)),
      (person, heights) => Math.max(unitHeight(board, unitOf(board, person)), stacked(heights)),
    ),
  };
}

function placeFamily(run: Run, family: readonly Relative[], start: number): number {
  let [top, bottom] = [start, start];
  const place = (person: Relative, height: number) => {
    if (run.placed.has(person)) return;
    bottom = Math.max(bottom, placeBlock(run, person, leftFor(run, person), top), top + height);
    top = bottom + SIBLING_GAP;
  };
  for (const root of rootsOf(family)) place(root, run.blockHeight(root));
  // Who descends from no root: the grandparents of the decedent, a further spouse.
  for (const person of family.toSorted((a, b) => a.order - b.order)) place(person, 0);
  return bottom;
}

/** A couple of whom one was married to somebody on the chart belongs to that column: no double line leads to another. */
function leftFor(run: Run, person: Relative): number {
  const former = coupleOf(person)
    .flatMap(({ spouses }) => [...spouses.keys()])
    .find((spouse) => run.placed.has(spouse));
  return former === undefined ? run.start.left : boxOf(run, former).left;
}

/** Places a person with partners and descendants in the area that begins at `left` and `top`. Gives its lower end. */
function placeBlock(run: Run, person: Relative, left: number, top: number): number {
  const { placed } = run;
  if (placed.has(person)) return top;
  const [head, partner] = headAndPartner(run, person);
  const joined = partner !== undefined && placed.has(partner) ? partner : undefined;
  const unit = joined === undefined ? unitOf(run, head, partner) : { head, above: [], below: [] };
  const members = membersOf(unit);
  const parents = joined === undefined ? members : [head, joined];
  for (const member of members) placed.add(member);

  const children = childrenOf(parents).filter((child) => !placed.has(child));
  const childrenHeight = stacked(children.map(run.blockHeight));
  const height = Math.max(unitHeight(run, unit), childrenHeight);
  const centred = (part: number) => Math.round(top + (height - part) / 2);
  const start = placeByOthers(run, unit, joined) ?? {
    left,
    top: centred(unitHeight(run, unit)) + heightAbove(run, unit),
  };
  putUnit(run, unit, start);

  const rightEdges = parents.map((parent) => boxOf(run, parent)).map((box) => box.left + box.width);
  const childrenLeft = Math.max(start.left + run.pitch, Math.max(...rightEdges) + COLUMN_GAP);
  let childTop = topForOnlyChild(run, parents, children) ?? centred(childrenHeight);
  for (const child of children) {
    placeBlock(run, child, childrenLeft, childTop);
    childTop += run.blockHeight(child) + SIBLING_GAP;
  }
  return Math.max(top + height, start.top + boxOf(run, head).height);
}

/** The decedent heads the couple, also when a spouse is reached first. That may be a former one, who belongs beside it. */
function headAndPartner(run: Run, person: Relative): readonly [Relative, Relative | undefined] {
  const { partner } = person;
  if (!partner?.isDecedent || person.isDecedent || run.placed.has(partner)) return [person, partner];
  return [partner, hasNoOtherPlace(run, person) ? partner.partner : person];
}

/** Where the head's card must stand because of a pinned card, or of a partner who has a place already. */
function placeByOthers(run: Run, { head, below }: Unit, joined: Relative | undefined): Place | undefined {
  const card = boxOf(run, head);
  if (card.isPinned) return { left: card.left, top: card.top };
  if (joined !== undefined) {
    const partner = boxOf(run, joined);
    const standing = new Set([...run.placed].map((person) => boxOf(run, person)));
    const others = [...run.boxes.values()].filter((box) => box.isPinned || standing.has(box));
    const inTheWay = others.filter((box) => box !== card && box !== partner);
    const top = findOpenSpouseTop(card, partner, partnerGap(head, joined), inTheWay, run.start.top);
    return { left: partner.left, top };
  }
  const [next] = below;
  const partner = next && boxOf(run, next.person);
  return partner?.isPinned ? { left: partner.left, top: partner.top - next!.gap - card.height } : undefined;
}

function putUnit(run: Run, { head, above, below }: Unit, { left, top }: Place): void {
  put(run, head, left, top);
  for (const { person } of [...above, ...below]) boxOf(run, person).head = boxOf(run, head);
  let upper = top;
  for (const { person, gap } of above) {
    upper -= gap + boxOf(run, person).height;
    put(run, person, left, upper);
  }
  let lower = top + boxOf(run, head).height;
  for (const { person, gap } of below) {
    put(run, person, left, lower + gap);
    lower += gap + boxOf(run, person).height;
  }
}

function put(run: Run, person: Relative, left: number, top: number): void {
  const box = boxOf(run, person);
  if (!box.isPinned) Object.assign(box, { left: Math.round(left), top: Math.round(top) });
}

/**
 * An only child is level with the point where the line from the parents begins. Others keep to the middle of the block,
 * and so does an only child whose partner has further partners below: they would reach into the next family.
 */
function topForOnlyChild(
  run: Run,
  [head, partner, ...further]: readonly Relative[],
  children: readonly Relative[],
): number | undefined {
  const [child, another] = children;
  if (child === undefined || another !== undefined) return undefined;
  const unit = unitOf(run, child);
  const isHeld = (person: Relative) => boxOf(run, person).isPinned || run.placed.has(person);
  if (coupleOf(child).some(isHeld) || unit.below.length > 1) return undefined;

  const other = further.find((person) => child.parents.has(person));
  const parents = other === undefined ? [head!, partner] : [other, other.partner];
  const toCentre =
    (run.blockHeight(child) - unitHeight(run, unit)) / 2 + heightAbove(run, unit) + boxOf(run, child).height / 2;
  return Math.max(run.start.top, Math.round(lineStart(run, parents) - toCentre));
}

/** In the middle of a single parent's card, or of the gap between two. */
function lineStart(run: Run, parents: readonly (Relative | undefined)[]): number {
  const [upper, lower] = parents
    .flatMap((parent) => (parent === undefined ? [] : boxOf(run, parent)))
    .sort((a, b) => a.top + a.height / 2 - (b.top + b.height / 2));
  return Math.round(
    lower === undefined ? upper!.top + upper!.height / 2 : (upper!.top + upper!.height + lower.top) / 2,
  );
}

/** The height of blocks one under another. */
function stacked(heights: readonly number[]): number {
  return heights.reduce((sum, height) => sum + height + SIBLING_GAP, -SIBLING_GAP);
}
