import { canvasSize, snapCanvasCardToGrid } from "../base/paper-geometry";
import { findCard, personIdOf, placeOf, placeStyle, updateCards, withClass } from "../document/cards";
import { changeDocument } from "../document/store";
import type { ProjectDocument } from "../document/types";
import { cardSize } from "./card-elements";

/** A pinned card keeps its place when all cards are snapped or laid out. The user can still drag it. */
export function isCardPinned(card: { readonly dataset: Readonly<Record<string, string | undefined>> }): boolean {
  return card.dataset.zkPinned === "1";
}

/** One undo step, however many cards are pinned or released. */
export function setCardPinned(personIds: readonly string[], isPinned: boolean): void {
  changeDocument((project) =>
    updateCards(
      project,
      personIds.flatMap((personId) => {
        const card = findCard(project, personId);
        if (card === undefined) return [];
        return {
          personId,
          className: withClass(card, PINNED, isPinned),
          dataset: { zkPinned: isPinned ? "1" : undefined },
        };
      }),
    ),
  );
}

/** The project with every card that is not pinned on the grid of its nearest page. */
export function snapAllCanvasCardsToGrid(project: ProjectDocument): ProjectDocument {
  const canvas = canvasSize(project.paper);
  return updateCards(
    project,
    project.cards
      .filter((card) => !isCardPinned(card))
      .map((card) => {
        const personId = personIdOf(card);
        return { personId, style: placeStyle(snapCanvasCardToGrid(placeOf(card), cardSize(personId), canvas)) };
      }),
  );
}

/** The class of a pinned card. */
export const PINNED = "zk-card-pinned";
