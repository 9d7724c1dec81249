import type { Place } from "../base/paper-geometry";
import { normalizePersistentCardClassName, normalizeStoredCardState, withOwnStateIds } from "./card-state";
import { derived } from "./derived";
import type { Card, CardData, CardStyle, ProjectDocument } from "./types";

/** What changes on one person's card: null becomes empty text, undefined removes the attribute. */
export interface CardPatch {
  readonly personId: string;
  readonly dataset?: Readonly<Record<string, string | null | undefined>>;
  readonly style?: Partial<Omit<CardStyle, "height">>;
  readonly className?: string;
}

export function personIdOf({ dataset }: Pick<Card, "dataset">): string {
  return (dataset.ledgerId ?? "").trim();
}

/** Whether the user hid a card: it is pale on the canvas, and in no output. */
export function isCardHidden({ className }: Pick<Card, "className">): boolean {
  return className.split(" ").includes(HIDDEN);
}

/** The class of a hidden card. */
export const HIDDEN = "card-hidden";

/** The classes of a card, with this one among them or not. */
export function withClass({ className }: Pick<Card, "className">, name: string, isThere: boolean): string {
  const others = className.split(" ").filter((other) => other !== name);
  return (isThere ? [...others, name] : others).join(" ");
}

/** Where a card stands. What is no number counts as 0. */
export function placeOf({ style }: Pick<Card, "style">): Place {
  return { left: Number.parseFloat(style.left) || 0, top: Number.parseFloat(style.top) || 0 };
}

/** A place as it stands in a card's style. */
export function placeStyle({ left, top }: Place): Pick<CardStyle, "left" | "top"> {
  return { left: `${left}px`, top: `${top}px` };
}

/** The card of a person, found at once. */
export function findCard(document: ProjectDocument, personId: string): Card | undefined {
  const place = placesByPerson(document).get(personId);
  return place === undefined ? undefined : document.cards[place];
}

const dataOfCards = new WeakMap<readonly Card[], readonly CardData[]>();

/** The data of all cards in order. It stays the same array while `updateCards` changes only positions, widths or classes. */
export function personData({ cards }: ProjectDocument): readonly CardData[] {
  let data = dataOfCards.get(cards);
  if (data === undefined) {
    data = cards.map((card) => card.dataset);
    dataOfCards.set(cards, data);
  }
  return data;
}

/**
 * The document with changed cards. A whole card counts as a patch too: it replaces the one with its state ID. What
 * changes nothing keeps card and document as they are; who is not on the chart is passed over.
 */
export function updateCards(document: ProjectDocument, patches: Iterable<CardPatch | Card>): ProjectDocument {
  const cards = [...document.cards];
  let isChanged = false;
  let isSameData = true;
  for (const patch of patches) {
    const place =
      "stateId" in patch ? placesByState(document).get(patch.stateId) : placesByPerson(document).get(patch.personId);
    if (place === undefined) continue;
    const before = cards[place]!;
    const after = patched(before, patch);
    cards[place] = after;
    isChanged ||= after !== before;
    isSameData &&= after.dataset === before.dataset;
  }
  if (!isChanged) return document;
  if (isSameData) dataOfCards.set(cards, personData(document));
  return { ...document, cards };
}

/** Puts cards on top of the others. A state ID that is empty or taken is replaced by a new one. */
export function addCards(document: ProjectDocument, cards: readonly Card[]): ProjectDocument {
  if (cards.length === 0) return document;
  return { ...document, cards: withOwnStateIds([...document.cards, ...cards.map(normalizeStoredCardState)]) };
}

/** Takes the cards away, not what names their persons elsewhere. */
export function removeCards(document: ProjectDocument, personIds: ReadonlySet<string>): ProjectDocument {
  const cards = document.cards.filter((card) => !personIds.has(personIdOf(card)));
  return cards.length === document.cards.length ? document : { ...document, cards };
}

/** Built from the data alone, so that a drag does not build it again. */
const placesByPerson = derived(personData, (data) => firstPlaces(data.map((dataset) => personIdOf({ dataset }))));

const placesByState = derived(
  ({ cards }) => cards,
  (cards) => firstPlaces(cards.map((card) => card.stateId)),
);

function firstPlaces(ids: readonly string[]): ReadonlyMap<string, number> {
  const places = new Map<string, number>();
  for (const [place, id] of ids.entries()) if (id !== "" && !places.has(id)) places.set(id, place);
  return places;
}

function patched(card: Card, patch: CardPatch | Card): Card {
  const dataset = patch.dataset === undefined ? card.dataset : patchedData(card, patch.dataset, "stateId" in patch);
  const { left = card.style.left, top = card.style.top, width = card.style.width } = patch.style ?? {};
  const isSameStyle = left === card.style.left && top === card.style.top && width === card.style.width;
  const className =
    patch.className === undefined || patch.className === card.className
      ? card.className
      : normalizePersistentCardClassName(patch.className);
  if (dataset === card.dataset && isSameStyle && className === card.className) return card;
  return {
    stateId: card.stateId,
    className,
    style: isSameStyle ? card.style : { left, top, width, height: "" },
    dataset,
  };
}

function patchedData(card: Card, changes: NonNullable<CardPatch["dataset"]>, isWhole: boolean): CardData {
  if (changes === card.dataset) return card.dataset;
  const wanted = { ...(isWhole ? {} : card.dataset), ...changes, cardStateId: card.stateId };
  const entries = Object.entries(wanted).filter(([, value]) => value !== undefined);
  const data: CardData = Object.fromEntries(entries.map(([key, value]) => [key, value ?? ""]));
  return isSameData(data, card.dataset) ? card.dataset : data;
}

function isSameData(a: CardData, b: CardData): boolean {
  const keys = Object.keys(a);
  return keys.length === Object.keys(b).length && keys.every((key) => a[key] === b[key]);
}
