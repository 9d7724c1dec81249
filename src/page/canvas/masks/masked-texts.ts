import { rememberFor } from "#shared/remember";
import { isTouching, type Point, type Size } from "../../base/paper-geometry";
import { pointsBox } from "../../base/polygon";
import { findCard, personIdOf, placeOf } from "../../document/cards";
import type { Card, OpenRecord, ProjectDocument } from "../../document/types";
import { pointsOf, textOf } from "../../document/values";
import { boxWithText, type FaceText, textsOn } from "../face-texts";
import { ALL_POINTS, coveredPoints, hides } from "./covered-text";

/** A mask as the file keeps it, and what it is for. */
export interface Mask {
  readonly item: OpenRecord;
  /** None while its cards show nothing that it is for. */
  readonly points: readonly Point[];
  /** The texts that it remembers, each as `textKey` names it. */
  readonly hides: readonly string[];
}

export function textKey(card: Card, kind: FaceText["kind"]): string {
  return `${personIdOf(card)} ${kind}`;
}

function keysOf(card: Card, texts: readonly FaceText[]): readonly string[] {
  return texts.map(({ kind }) => textKey(card, kind));
}

/** The card of a text that a mask remembers. */
export function cardOfText(project: ProjectDocument, key: string): Card | undefined {
  return findCard(project, key.slice(0, key.indexOf(" ")));
}

/** Reads from a chart whose cards have these sizes what masks hide there. */
export function readMaskedTexts(project: ProjectDocument, sizeOf: (personId: string) => Size) {
  const texts = rememberFor((card: Card) => textsOn(card, project));
  const boxOf = rememberFor((card: Card) => boxWithText(card, { ...placeOf(card), ...sizeOf(personIdOf(card)) }));

  const cardsNear = (points: readonly Point[], cards = project.cards) => {
    const bounds = pointsBox(points);
    return cards.filter((card) => isTouching(bounds, boxOf(card)));
  };
  const textsUnder = (points: readonly Point[], card: Card) =>
    texts(card).filter(({ characters }) => characters.some((each) => each.width > 0 && hides(points, each)));
  const keysUnder = (points: readonly Point[]) =>
    cardsNear(points).flatMap((card) => keysOf(card, textsUnder(points, card)));
  const isWhollyUnder = (points: readonly Point[], card: Card) =>
    coveredPoints(points, boxOf(card)) === ALL_POINTS &&
    texts(card).every(({ characters }) => characters.every((each) => each.width === 0 || hides(points, each)));
  const cardsOf = (keys: readonly string[]) => [...new Set(keys.flatMap((key) => cardOfText(project, key) ?? []))];

  return {
    texts,
    boxOf,
    cardsNear,
    cardsOf,
    textsUnder,
    keysUnder,

    /** One that was just drawn, that the user moved or that an older file holds is for all that lies under it. */
    readMask(item: OpenRecord): Mask {
      const points = pointsOf(item.points);
      return { item, points, hides: Array.isArray(item.hides) ? item.hides.map(textOf) : keysUnder(points) };
    },

    /** The cards of which a mask hides something, and all that it is for. `remembered` is what any mask is for. */
    targetsOf({ points, hides }: Mask, remembered: ReadonlySet<string>) {
      const own = cardsOf(hides).filter((card) => points.length === 0 || textsUnder(points, card).length > 0);
      if (own.length > 0) {
        // Whoever drags a card under a mask until nothing of it is seen wants it hidden.
        const others = cardsNear(points).filter(
          (card) =>
            !own.includes(card) &&
            texts(card).some(({ kind }) => !remembered.has(textKey(card, kind))) &&
            isWhollyUnder(points, card),
        );
        // What the user uncovered of its cards is free to be read.
        const free =
          points.length === 0
            ? []
            : own.flatMap((card) => keysOf(card, without(texts(card), textsUnder(points, card))));
        return { cards: [...own, ...others], hides: without(hides, free) };
      }
      // The user moved its cards, or an older program the mask. On empty paper it waits for them.
      const keys = keysUnder(points);
      return { cards: cardsOf(keys), hides: keys.length > 0 ? keys : hides };
    },
  };
}

function without<Item>(items: readonly Item[], others: readonly Item[]): readonly Item[] {
  return items.filter((item) => !others.includes(item));
}
