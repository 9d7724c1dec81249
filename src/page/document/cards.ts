import { derived } from "./derived";
import type { Card, CardData, CardStyle, ProjectDocument } from "./types";

/** What changes on one person's card: null becomes empty text, undefined removes the attribute. */
export interface CardPatch {
  readonly personId: string;
  readonly dataset?: Readonly<Record<string, string | null | undefined>>;
  readonly style?: Partial<Omit<CardStyle, "height">>;
  readonly className?: string;
}

const cardsById = derived(
  (document) => document.cards,
  (cards) => {
    const found = new Map<string, Card>();
    for (const card of cards) {
      const id = card.dataset.ledgerId ?? "";
      if (id !== "" && !found.has(id)) found.set(id, card);
    }
    return found as ReadonlyMap<string, Card>;
  },
);

/** The card of a person, found at once. */
export function findCard(document: ProjectDocument, personId: string): Card | undefined {
  return cardsById(document).get(personId);
}

const dataOfCards = new WeakMap<readonly Card[], readonly CardData[]>();
let latestData: readonly CardData[] = [];

/** The data of all cards in order. It stays the same array while only positions, widths or classes change. */
export function personData(document: ProjectDocument): readonly CardData[] {
  const { cards } = document;
  let data = dataOfCards.get(cards);
  if (data === undefined) {
    const same = latestData.length === cards.length && cards.every((card, index) => card.dataset === latestData[index]);
    data = same ? latestData : cards.map((card) => card.dataset);
    dataOfCards.set(cards, data);
  }
  latestData = data;
  return data;
}

/** The document with changed cards. A changed card counts as a patch too; one that changes nothing keeps card and document as they are. */
export function updateCards(document: ProjectDocument, patches: Iterable<CardPatch | Card>): ProjectDocument {
  const changed = new Map<string, Card>();
  for (const patch of patches) {
    const personId = "stateId" in patch ? (patch.dataset.ledgerId ?? "") : patch.personId;
    const card = findCard(document, personId);
    if (card === undefined) continue;
    const before = changed.get(card.stateId) ?? card;
    changed.set(card.stateId, patchCard(before, patch));
  }
  let different = false;
  const cards = document.cards.map((card) => {
    const next = changed.get(card.stateId) ?? card;
    different ||= next !== card;
    return next;
  });
  return different ? { ...document, cards } : document;
}

export function addCards(document: ProjectDocument, cards: readonly Card[]): ProjectDocument {
  return cards.length === 0 ? document : { ...document, cards: [...document.cards, ...cards] };
}

/** Takes the cards away, not what names their persons elsewhere. */
export function removeCards(document: ProjectDocument, personIds: ReadonlySet<string>): ProjectDocument {
  const cards = document.cards.filter((card) => !personIds.has(card.dataset.ledgerId ?? ""));
  return cards.length === document.cards.length ? document : { ...document, cards };
}

function patchCard(card: Card, patch: CardPatch | Card): Card {
  const whole = "stateId" in patch;
  const dataset = patchData(card.dataset, patch.dataset ?? {}, whole);
  const style = { ...card.style, ...patch.style, height: "" as const };
  const className = patch.className ?? card.className;
  const sameStyle = style.left === card.style.left && style.top === card.style.top && style.width === card.style.width;
  if (dataset === card.dataset && sameStyle && className === card.className) return card;
  return { stateId: card.stateId, className, style: sameStyle ? card.style : style, dataset };
}

function patchData(
  data: CardData,
  patch: Readonly<Record<string, string | null | undefined>>,
  whole: boolean,
): CardData {
  if (patch === data) return data;
  const result: Record<string, string> = whole ? {} : { ...data };
  for (const [key, value] of Object.entries(patch)) {
    if (value === undefined) delete result[key];
    else result[key] = value ?? "";
  }
  delete result.spouse;
  if (data.cardStateId !== undefined) result.cardStateId = data.cardStateId;
  const keys = Object.keys(result);
  const same = keys.length === Object.keys(data).length && keys.every((key) => result[key] === data[key]);
  return same ? data : result;
}
