import { fontSizeCss } from "../base/card-font";
import { element } from "../base/elements";
import { clamp } from "../base/numbers";
import type { Size } from "../base/paper-geometry";
import { ownMinHeight } from "../document/card-state";
import { type CardPatch, findCard, personIdOf, updateCards } from "../document/cards";
import type { CardData, CardStyle, ProjectDocument } from "../document/types";
import { cardFace } from "./card-face-view";
import { withDisplay } from "./card-style";
import { fittedSpacing } from "./fit";
import { lineRoom } from "./letter-width";

export const PERSON_CARD_WIDTH_MIN = 140;
export const PERSON_CARD_WIDTH_MAX = 600;
export const PERSON_CARD_HEIGHT_MIN = 40;
export const PERSON_CARD_HEIGHT_MAX = 720;

export const STANDARD_WIDTH = 210;
export const STANDARD_HEIGHT = 82;

/** The size that cards have unless they have their own. The height is a minimum. */
export function standardCardSize({ display }: ProjectDocument): Size {
  return {
    width: Number.parseFloat(display.personCardWidth) || STANDARD_WIDTH,
    height: Number.parseFloat(display.personCardHeight) || STANDARD_HEIGHT,
  };
}

/** Whole px within the limits; 0 and what is no number become the standard width. */
export function limitCardWidth(width: number): number {
  return Math.round(clamp(width || STANDARD_WIDTH, PERSON_CARD_WIDTH_MIN, PERSON_CARD_WIDTH_MAX));
}

/** Whole px within the limits; 0 and what is no number become the smallest height. */
export function limitCardHeight(height: number): number {
  return Math.round(clamp(height || 0, PERSON_CARD_HEIGHT_MIN, PERSON_CARD_HEIGHT_MAX));
}

/** Gives these persons' cards a width of their own. For nobody, it becomes everybody's and no card keeps its own. */
export function applyPersonCardWidth(
  project: ProjectDocument,
  personIds: readonly string[],
  width: number,
): ProjectDocument {
  const text = `${limitCardWidth(width)}px`;
  if (personIds.length > 0) return patchCards(project, personIds, ownWidth(text));
  return withDisplay(patchCards(project, everybodyIn(project), ownWidth("")), { personCardWidth: text });
}

/** The same with the minimum height. */
export function applyPersonCardHeight(
  project: ProjectDocument,
  personIds: readonly string[],
  height: number,
): ProjectDocument {
  const limited = limitCardHeight(height);
  if (personIds.length > 0) return patchCards(project, personIds, { dataset: { cardMinHeight: String(limited) } });
  const cards = patchCards(project, everybodyIn(project), { dataset: { cardMinHeight: undefined } });
  return withDisplay(cards, { personCardHeight: `${limited}px` });
}

/** Lets these persons' cards follow the standard again. For nobody, the program's own standard becomes everybody's. */
export function resetPersonCardSize(project: ProjectDocument, personIds: readonly string[]): ProjectDocument {
  if (personIds.length > 0) {
    return patchCards(project, personIds, {
      style: { width: "" },
      dataset: { cardFitScale: undefined, cardMinHeight: undefined },
    });
  }
  return applyPersonCardHeight(applyPersonCardWidth(project, [], STANDARD_WIDTH), [], STANDARD_HEIGHT);
}

/** How wide the cards of these persons would be if nothing had to wrap. All of them take one layout. */
export function measurePersonCardNaturalWidths(
  project: ProjectDocument,
  personIds: readonly string[],
): ReadonlyMap<string, number> {
  const copies = personIds.map((personId) => copyOfCard(project, findCard(project, personId)?.dataset ?? {}));
  const widths = measureCopies(copies).map(({ width }) => Math.ceil(width));
  return new Map(personIds.map((personId, index) => [personId, widths[index]!]));
}

/** The size that the card of a new person will have. The more is known of somebody, the higher it is. */
export function newCardSize(project: ProjectDocument, data: CardData): Size {
  return futureCardSizes(project, [{ dataset: data, style: { width: "" } }])[0]!;
}

/** The sizes that cards will have once the canvas shows them so. All of them take one layout. */
export function futureCardSizes(
  project: ProjectDocument,
  cards: readonly { readonly dataset: CardData; readonly style: Pick<CardStyle, "width"> }[],
): readonly Size[] {
  const copies = cards.map((card) => shownCopyOf(card, project));
  return measureCopies(copies).map(({ width, height }) => ({ width, height: Math.ceil(height) }));
}

/** A copy of a card, in the size and font that a project gives it. */
export function shownCopyOf(
  { dataset, style }: { readonly dataset: CardData; readonly style: Pick<CardStyle, "width"> },
  project: ProjectDocument,
): HTMLElement {
  const [copy, standard] = [copyOfCard(project, dataset), standardCardSize(project)];
  Object.assign(copy.style, {
    width: style.width || `${standard.width}px`,
    minHeight: ownMinHeight({ dataset }) || `${standard.height}px`,
    padding: fittedSpacing(dataset),
    fontFamily: project.display.personCardFontFamily,
    fontSize: fontSizeCss(project.display.personCardFontSizePt),
  });
  copy.style.setProperty("--person-card-line-room", String(lineRoom(project.display)));
  return copy;
}

/** Lays out copies of cards, where nobody sees them, for as long as something is read from them. */
export function whileLaidOut<Result>(copies: readonly HTMLElement[], read: () => Result): Result {
  const measure = element("div", { class: "card-measure", "aria-hidden": "true" }, ...copies);
  document.body.append(measure);
  const result = read();
  measure.remove();
  return result;
}

/** On a screen of another scaling letters can be a little wider. */
const ROOM_FOR_WIDER_LETTERS = 1.06;

/** Gives cards a little more than these natural widths, within the limits, and no more height than their text needs. */
export function fitCardsToText(project: ProjectDocument, widths: ReadonlyMap<string, number>): ProjectDocument {
  return updateCards(
    project,
    [...widths].map(([personId, width]) => ({
      personId,
      style: { width: `${limitCardWidth(ROOM_FOR_WIDER_LETTERS * width)}px` },
      dataset: { cardFitScale: undefined, cardMinHeight: String(PERSON_CARD_HEIGHT_MIN) },
    })),
  );
}

/** Inner spacing that was made smaller with a card belongs to that width only. */
export function ownWidth(width: string): Omit<CardPatch, "personId"> {
  return { style: { width }, dataset: { cardFitScale: undefined } };
}

function copyOfCard({ display }: ProjectDocument, data: CardData): HTMLElement {
  return element("div", { class: "person" }, cardFace(data, display.inlineRelationName));
}

function measureCopies(copies: readonly HTMLElement[]): readonly DOMRect[] {
  return whileLaidOut(copies, () => copies.map((copy) => copy.getBoundingClientRect()));
}

function patchCards(project: ProjectDocument, personIds: readonly string[], patch: Omit<CardPatch, "personId">) {
  return updateCards(
    project,
    personIds.map((personId) => ({ ...patch, personId })),
  );
}

function everybodyIn({ cards }: ProjectDocument): readonly string[] {
  return cards.map(personIdOf);
}
