import type { CardBox } from "./boxes";
import { type Relative, unmarriedPartnersOf } from "./family";

/** Where the cards are on the way to their places. */
export interface Board {
  readonly boxes: ReadonlyMap<string, CardBox>;
  readonly placed: ReadonlySet<Relative>;
}

/** Persons whose cards stand one under another: a couple, and who has no place but beside one of the two. */
export interface Unit {
  readonly head: Relative;
  /** Further partners of the head, from its card upward. */
  readonly above: readonly Neighbour[];
  /** The partner and that one's further partners, from the head's card downward. */
  readonly below: readonly Neighbour[];
}

interface Neighbour {
  readonly person: Relative;
  /** Between this card and the one before. */
  readonly gap: number;
}

/** Beside a pinned card nobody but the partner belongs to the unit: the room there is not known. */
export function unitOf(board: Board, head: Relative, partner = head.partner): Unit {
  if (partner === undefined) return { head, above: [], below: [] };
  const isFree = !boxOf(board, head).isPinned && !boxOf(board, partner).isPinned;
  const furtherPartners = (person: Relative): readonly Neighbour[] =>
    [...new Set([...person.spouses.keys(), ...unmarriedPartnersOf(person)])]
      .filter((other) => other.partner === person && other !== head && other !== partner)
      .filter((other) => isFree && hasNoOtherPlace(board, other))
      .sort((a, b) => a.order - b.order)
      .map((other) => ({ person: other, gap: partnerGap(person, other) }));
  return {
    head,
    above: outermostLast(furtherPartners(head).toReversed()),
    below: [{ person: partner, gap: partnerGap(head, partner) }, ...outermostLast(furtherPartners(partner))],
  };
}

/** Who had other partners too stands at the end, where there is room for those. */
function outermostLast(neighbours: readonly Neighbour[]): readonly Neighbour[] {
  return neighbours.toSorted((a, b) => Number(a.person.spouses.size > 1) - Number(b.person.spouses.size > 1));
}

/** Whether a person belongs beside a partner even if that one forms a couple with somebody else. */
export function hasNoOtherPlace(board: Board, person: Relative): boolean {
  return person.parents.size === 0 && !boxOf(board, person).isPinned && !board.placed.has(person);
}

export function partnerGap(a: Relative, b: Relative): number {
  return a.spouses.get(b) === "former" ? 90 : 50;
}

/** The head and the partner come first. */
export function membersOf({ head, above, below }: Unit): readonly Relative[] {
  return [head, ...[...below, ...above].map(({ person }) => person)];
}

/** How far the unit reaches above its head's card. */
export function heightAbove(board: Board, { above }: Unit): number {
  return heightOf(board, above);
}

export function unitHeight(board: Board, { head, above, below }: Unit): number {
  return heightOf(board, above) + boxOf(board, head).height + heightOf(board, below);
}

export function boxOf({ boxes }: Board, person: Relative): CardBox {
  return boxes.get(person.id)!;
}

function heightOf(board: Board, neighbours: readonly Neighbour[]): number {
  return neighbours.reduce((height, { person, gap }) => height + gap + boxOf(board, person).height, 0);
}
