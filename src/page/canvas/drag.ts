import { runningDrag, startDrag } from "../base/drag";
import { byId } from "../base/elements";
import { canvasSize, clampCanvasCard, type Place, type Size, snapCanvasCardToGrid } from "../base/paper-geometry";
import { pointsBox } from "../base/polygon";
import { findCard, placeOf, placeStyle, updateCards } from "../document/cards";
import { createListeners } from "../document/listeners";
import { changeDocument, currentDocument, endUndoStep } from "../document/store";
import type { ProjectDocument } from "../document/types";
import { cardSize, markCards } from "./card-elements";
import { annotationsLinkedTo, moveAnnotations, wholeShift } from "./linked-annotations";
import { isPending } from "./pending-group";
import { canvasPoint } from "./surface";

/** "dropped" after a movement, "released" without one. */
type CardDragNews = "pressed" | "dropped" | "released";

const dragListeners = createListeners<[news: CardDragNews, personId: string]>();

/** Hears of each press on a card that could become a drag, and of its end, with all that the drag changed. */
export function onCardDrag(listener: (news: CardDragNews, personId: string) => void): () => void {
  return dragListeners.add(listener);
}

/** For who moves cards together with something else that the pointer pressed. */
export const tellCardDrag = dragListeners.tell;

/**
 * Moves cards, and the annotations linked to them, with the pointer that pressed one of them. With annotations they keep their
 * distances, as a block of added persons does; else each goes as far as the paper reaches. A drag is one undo step; Escape
 * calls it off. `release` hears whether the pointer moved at all. A pointer that pulls the card's corner moves none.
 */
export function dragCards(
  press: PointerEvent,
  pressed: string,
  personIds: readonly string[],
  release: (moved: boolean) => void,
): void {
  if (runningDrag() !== undefined) return;
  const start = canvasPoint(press.clientX, press.clientY);
  const cards = personIds.map(cardAtPress);
  const lead = personIds.indexOf(pressed);
  const annotations = annotationsLinkedTo(pressed);
  const isBlock = annotations.length > 0 || isPending(pressed);
  const snapsAlways = byId("snapDuringDragInput", HTMLInputElement).checked;
  let [dx, dy] = [0, 0];
  let before: ProjectDocument | undefined;

  const put = (placeFor: typeof snapCanvasCardToGrid) => {
    const project = currentDocument();
    const canvas = canvasSize(project.paper);
    const placeAlone = ({ from: { left, top }, size }: CardAtPress) =>
      placeFor({ left: left + dx, top: top + dy }, size, canvas);
    const places = isBlock ? placesInBlock(cards, lead, placeAlone(cards[lead]!), canvas) : cards.map(placeAlone);
    const moves = cards.map(({ personId }, index) => ({ personId, style: placeStyle(places[index]!) }));
    const shift = wholeShift(cards[lead]!.from, places[lead]!);
    changeDocument((now) => moveAnnotations(updateCards(now, moves), annotations, shift.dx, shift.dy), JOINED);
    if (currentDocument() !== project) before ??= project;
  };

  startDrag(press, {
    kind: "card",
    // In canvas px it is 3 at every zoom.
    threshold: 3 * currentDocument().display.zoomScale,
    move({ clientX, clientY }) {
      markCards("dragging", personIds);
      const { x, y } = canvasPoint(clientX, clientY);
      [dx, dy] = [x - start.x, y - start.y];
      put(snapsAlways ? snapCanvasCardToGrid : clampCanvasCard);
    },
    end(moved) {
      if (moved && !snapsAlways) put(snapCanvasCardToGrid);
      markCards("dragging", []);
      endUndoStep();
      dragListeners.tell(moved ? "dropped" : "released", pressed);
      release(moved);
    },
    cancel() {
      const project = before;
      if (project !== undefined) changeDocument(() => project, JOINED);
      markCards("dragging", []);
      dragListeners.tell(project === undefined ? "released" : "dropped", pressed);
    },
  });
  dragListeners.tell("pressed", pressed);
}

const JOINED = { joins: "drag cards", byPointer: true };

interface CardAtPress {
  readonly personId: string;
  readonly from: Place;
  readonly size: Size;
}

/** Where all cards stand when one of them goes to a place: each as far from its own, until the first is at the paper's edge. */
function placesInBlock(cards: readonly CardAtPress[], lead: number, to: Place, canvas: Size): readonly Place[] {
  const block = pointsBox(
    cards.flatMap(({ from: { left, top }, size: { width, height } }) => [
      { x: left, y: top },
      { x: left + width, y: top + height },
    ]),
  );
  const { from } = cards[lead]!;
  const wanted = { left: block.left + to.left - from.left, top: block.top + to.top - from.top };
  const { left, top } = clampCanvasCard(wanted, block, canvas);
  return cards.map((card) => ({
    left: card.from.left + left - block.left,
    top: card.from.top + top - block.top,
  }));
}

function cardAtPress(personId: string): CardAtPress {
  return { personId, from: placeOf(findCard(currentDocument(), personId)!), size: cardSize(personId) };
}
