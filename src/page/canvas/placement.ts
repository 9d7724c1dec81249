import { byId } from "../base/elements";
import {
  canvasSize,
  clampCanvasCard,
  PAGE_HEIGHT,
  PAGE_WIDTH,
  type Place,
  pageOrigins,
  type Size,
  snapCanvasCardToGrid,
} from "../base/paper-geometry";
import { isCardHidden, personIdOf, placeOf } from "../document/cards";
import type { Card, ProjectDocument } from "../document/types";
import { cardSize } from "./card-elements";
import { canvasPoint } from "./surface";

export interface Area {
  readonly left: number;
  readonly top: number;
  readonly right: number;
  readonly bottom: number;
}

/**
 * Where a new card overlaps no other: first in what the user sees, then anywhere on the paper. When the paper is full, its
 * number alone decides, be it over others or beyond the paper.
 */
export function placeForNewCard(project: ProjectDocument, card: Size): Place {
  const canvas = canvasSize(project.paper);
  const others = project.cards.filter((card) => !isCardHidden(card)).map(areaOf);
  const paper = { left: 0, top: 0, right: canvas.width, bottom: canvas.height };
  const count = project.cards.length;
  const usual = { left: 80 + (count % 4) * 170, top: 120 + Math.floor(count / 4) * 110 };
  return (
    findFreeSpot(common(visibleArea(), paper), others, card, canvas) ??
    findFreeSpot(paper, others, card, canvas) ??
    snapCanvasCardToGrid(usual, card, { width: Infinity, height: Infinity })
  );
}

/** What the user sees of a page: the first one of which he sees at least half as much as of any other. */
export function seenPage({ paper }: ProjectDocument): Area {
  const view = visibleArea();
  const parts = pageOrigins(paper).map(({ left, top }) =>
    common(view, { left, top, right: left + PAGE_WIDTH, bottom: top + PAGE_HEIGHT }),
  );
  const sizeOf = ({ left, top, right, bottom }: Area) => Math.max(0, right - left) * Math.max(0, bottom - top);
  const largest = Math.max(...parts.map(sizeOf));
  return parts.find((part) => 2 * sizeOf(part) >= largest)!;
}

/** The first place on the grid, row by row, where a card keeps its distance from all others. Only every tenth px is tried. */
export function findFreeSpot(area: Area, others: readonly Area[], card: Size, canvas: Size): Place | undefined {
  const isInside = (start: number, size: number, from: number, to: number) =>
    start >= from - TOLERANCE && start + size <= to + TOLERANCE;
  for (let y = area.top; y + card.height <= area.bottom + TOLERANCE; y += STEP) {
    const { top } = snapCanvasCardToGrid({ left: 0, top: y }, card, canvas);
    if (!isInside(top, card.height, area.top, area.bottom)) continue;
    const beside = others.filter((other) => top < other.bottom + DISTANCE && other.top < top + card.height + DISTANCE);
    let x = area.left;
    while (x + card.width <= area.right + TOLERANCE) {
      const { left } = snapCanvasCardToGrid({ left: x, top: y }, card, canvas);
      const blocking = beside.find(
        (other) => left < other.right + DISTANCE && other.left < left + card.width + DISTANCE,
      );
      if (blocking === undefined && isInside(left, card.width, area.left, area.right)) return { left, top };
      // Until the grid could bring the card behind the one in the way, there is no need to look.
      const behind = blocking === undefined ? x : blocking.right + DISTANCE - LONGEST_SNAP;
      x += STEP * Math.max(1, Math.ceil((behind - x) / STEP));
    }
  }
  return undefined;
}

/** Follows the pointer, so that a card added by keys can stand where it is. */
export function followPointer(): void {
  const remember = ({ clientX, clientY }: PointerEvent) => {
    pointer = { clientX, clientY };
  };
  window.addEventListener("pointermove", remember, true);
  window.addEventListener("pointerdown", remember, true);
  // Coming back from another program, the pointer is somewhere else.
  window.addEventListener("blur", () => {
    pointer = undefined;
  });
}

/** Where a card has its middle under the pointer or, when that is not over the canvas, below the middle of the view. */
export function placeAtPointer(project: ProjectDocument, card: Size, shift: number): Place {
  const { left, top, right, bottom } = viewOnPage();
  const isOver =
    pointer !== undefined &&
    pointer.clientX >= left &&
    pointer.clientX <= right &&
    pointer.clientY >= top &&
    pointer.clientY <= bottom;
  const middle = canvasPoint((left + right) / 2, (top + bottom) / 2);
  const { x, y } = isOver ? canvasPoint(pointer!.clientX, pointer!.clientY) : { x: middle.x, y: middle.y + 80 };
  const wanted = { left: x - card.width / 2 + shift, top: y - card.height / 2 + shift };
  const place = clampCanvasCard(wanted, card, canvasSize(project.paper));
  return { left: Math.round(place.left), top: Math.round(place.top) };
}

const STEP = 10;
const DISTANCE = 12;
const TOLERANCE = 0.5;
/** The grid moves a card by half a millimetre at most. */
const LONGEST_SNAP = 2;

let pointer: { readonly clientX: number; readonly clientY: number } | undefined;

function areaOf(card: Card): Area {
  const { left, top } = placeOf(card);
  const { width, height } = cardSize(personIdOf(card));
  return { left, top, right: left + width, bottom: top + height };
}

function common(a: Area, b: Area): Area {
  return {
    left: Math.max(a.left, b.left),
    top: Math.max(a.top, b.top),
    right: Math.min(a.right, b.right),
    bottom: Math.min(a.bottom, b.bottom),
  };
}

function visibleArea(): Area {
  const view = viewOnPage();
  const start = canvasPoint(view.left, view.top);
  const end = canvasPoint(view.right, view.bottom);
  return { left: start.x, top: start.y, right: end.x, bottom: end.y };
}

/** The part of the window in which the canvas is seen, without the scroll bars. */
function viewOnPage(): Area {
  const viewport = byId("canvasViewport");
  const { left, top } = viewport.getBoundingClientRect();
  return { left, top, right: left + viewport.clientWidth, bottom: top + viewport.clientHeight };
}
