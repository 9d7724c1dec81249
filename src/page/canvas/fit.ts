import { clamp } from "../base/numbers";
import { canvasSize, MM_TO_PX_X, MM_TO_PX_Y, PITCH_X, PITCH_Y, type Size } from "../base/paper-geometry";
import { personIdOf, placeOf, placeStyle, updateCards } from "../document/cards";
import type { Card, CardData, PaperSettings, ProjectDocument } from "../document/types";
import { numberOf } from "../document/values";

/**
 * The project with its whole chart within the margins. It moves no further than it must; what is too large is made smaller
 * and goes into their top left corner. Hidden and pinned cards count and move like all others.
 */
export function fitContentToMargins(project: ProjectDocument, sizeOf: (personId: string) => Size): ProjectDocument {
  if (project.cards.length === 0) return project;
  const cards = project.cards.map((card) => rectangleOf(card, sizeOf(personIdOf(card))));
  const minLeft = Math.min(...cards.map(({ left }) => left));
  const minTop = Math.min(...cards.map(({ top }) => top));
  const width = Math.max(1, ...cards.map((card) => card.left + card.width - minLeft));
  const height = Math.max(1, ...cards.map((card) => card.top + card.height - minTop));

  const box = marginBox(project.paper);
  // Up to the last decimals, so that a chart that was made to fit before does not change again.
  const scale = settled(1, Math.min(1, box.width / width, box.height / height));
  const { cols, rows } = project.paper;
  const maxLeft = Math.max(...cards.map((card) => card.left));
  const maxTop = Math.max(...cards.map((card) => card.top));
  const wantedLeft = onRemainingSheets(minLeft, maxLeft, cols, PITCH_X);
  const wantedTop = onRemainingSheets(minTop, maxTop, rows, PITCH_Y);
  const left = scale < 1 ? box.left : clamp(wantedLeft, box.left, box.left + Math.max(0, box.width - width));
  const top = scale < 1 ? box.top : clamp(wantedTop, box.top, box.top + Math.max(0, box.height - height));
  const dx = settled(0, left - minLeft * scale);
  const dy = settled(0, top - minTop * scale);
  // A width of its own for each card of a chart that stays as it is would be an undo step that nobody sees.
  const isChanged = scale < 1 || dx !== 0 || dy !== 0;
  return updateCards(
    project,
    cards.map((card) => ({
      personId: card.personId,
      style: {
        ...placeStyle({ left: card.left * scale + dx, top: card.top * scale + dy }),
        ...(isChanged && { width: `${card.width * scale}px` }),
      },
      dataset:
        scale < 1
          ? { cardMinHeight: String(Math.round(card.height * scale)), cardFitScale: String(scale) }
          : { cardFitScale: undefined },
    })),
  );
}

/** The inner spacing of a card that was made smaller; empty for all others, which have the standard one. */
export function fittedSpacing({ cardFitScale }: CardData): string {
  const scale = numberOf(cardFitScale);
  return scale === undefined ? "" : `${Math.max(4, 10 * scale)}px ${Math.max(5, 12 * scale)}px`;
}

/** Where the first card goes: from sheets that are gone by whole ones if it can, so that no card comes to lie across two. */
function onRemainingSheets(first: number, last: number, sheets: number, pitch: number): number {
  const gone = Math.max(0, Math.floor(last / pitch) + 1 - sheets) * pitch;
  return first < gone ? first : first - gone;
}

function settled(goal: number, value: number): number {
  return Math.abs(value - goal) < 1e-6 ? goal : value;
}

/** A card's own width is more exact than its measured one. */
function rectangleOf(card: Card, { width, height }: Size) {
  return { personId: personIdOf(card), ...placeOf(card), width: Number.parseFloat(card.style.width) || width, height };
}

/** The margins count only at the outer edges of the whole block of pages. */
function marginBox({ margins, ...pages }: PaperSettings) {
  const { width, height } = canvasSize(pages);
  return {
    left: margins.left * MM_TO_PX_X,
    top: margins.top * MM_TO_PX_Y,
    width: Math.max(1, width - (margins.left + margins.right) * MM_TO_PX_X),
    height: Math.max(1, height - (margins.top + margins.bottom) * MM_TO_PX_Y),
  };
}
