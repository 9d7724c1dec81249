import { type Box, isTouching, PAGE_HEIGHT, PITCH_Y } from "../base/paper-geometry";
import { cardElement, cardSize } from "../canvas/card-elements";
import { futureCardSizes } from "../canvas/card-size";
import { isCardPinned } from "../canvas/pins";
import { findCard, isCardHidden, personIdOf, placeOf, placeStyle, updateCards } from "../document/cards";
import type { Card, PaperMargins, ProjectDocument } from "../document/types";
import { sheetsDown } from "./sheets";

/** The project with every card on its sheet that would have grown beyond it by the change from the open one. Pinned cards stay. */
export function keepGrownCardsOnSheets(now: ProjectDocument, before: ProjectDocument): ProjectDocument {
  const changed = now.cards.filter((card) => {
    const personId = personIdOf(card);
    const isOther = findCard(before, personId)?.dataset !== card.dataset;
    return isOther && !isCardPinned(card) && cardElement(personId) !== undefined && !isBeyondSheet(shownBox(card));
  });
  if (changed.length === 0) return now;
  const boxes = new Map(now.cards.map((card) => [card, shownBox(card)]));
  for (const [index, size] of futureCardSizes(now, changed).entries()) {
    const card = changed[index]!;
    boxes.set(card, { ...placeOf(card), ...size });
  }
  const grown = changed.filter((card) => isBeyondSheet(boxes.get(card)!));
  for (const card of grown) {
    const others = now.cards.filter((other) => other !== card && !isCardHidden(other));
    const box = boxes.get(card)!;
    const top = topOnSheet(
      box,
      others.map((other) => boxes.get(other)!),
      now.paper.margins,
    );
    boxes.set(card, { ...box, top });
  }
  return updateCards(
    now,
    grown.map((card) => ({ personId: personIdOf(card), style: placeStyle(boxes.get(card)!) })),
  );
}

/** In the size that it still has on the canvas. */
function shownBox(card: Card): Box {
  return { ...placeOf(card), ...cardSize(personIdOf(card)) };
}

function isBeyondSheet({ top, height }: Box): boolean {
  return top + height > sheetTop(top) + PAGE_HEIGHT;
}

/** Between two partners so much of their double line can still be seen. */
const LEAST_GAP = 12;

/** So high that the sheet holds the whole card and, as long as it comes near no other, up to where 整列 lets cards end. */
function topOnSheet(card: Box, others: readonly Box[], margins: PaperMargins): number {
  const { step, to } = sheetsDown(margins);
  const topAt = (line: number) => sheetTop(card.top) + line * step;
  const lineFor = (end: number) => Math.max(0, Math.floor((end - card.height) / step));
  const isFree = (line: number) => {
    const room = { ...card, top: topAt(line) - LEAST_GAP, height: card.height + LEAST_GAP };
    return !others.some((other) => isTouching(room, other));
  };
  let line = lineFor(PAGE_HEIGHT);
  while (line > lineFor(to) && isFree(line - 1)) line -= 1;
  return topAt(line);
}

function sheetTop(top: number): number {
  return Math.floor(top / PITCH_Y) * PITCH_Y;
}
