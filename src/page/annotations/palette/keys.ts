import { isTypingTarget } from "../../base/elements";
import { chord } from "../../base/keys";
import { deselectByKey } from "../../canvas/shortcuts";
import { isDrawingOnCanvas, setCanvasMode } from "../../canvas/surface";
import { personIdOf } from "../../document/cards";
import { changeSelection, selection, setGroupedCards } from "../../document/selection";
import { currentDocument } from "../../document/store";
import { cancelImageizeCapture, isCapturing } from "../images/capture";
import { toggleAllSelected } from "../select-all";
import { deleteSelection } from "../selection-commands";
import { restorePaletteToVisibleCenter } from "./window";

/** A, then S: the palette comes back to the middle. */
export const paletteToMiddle = chord({ first: "a", second: { s: restorePaletteToVisibleCenter } });

/** Q, then W: every person; Q, then E: every object as well. */
export const selectAll = chord({ first: "q", second: { w: selectEveryPerson, e: toggleAllSelected } });

/**
 * Escape ends a capture; else it deselects a picture; else it deselects cards and line, and ends the outline that is being
 * drawn or deselects the objects.
 */
export function handleEscapeKey(event: KeyboardEvent): void {
  if (event.key !== "Escape") return;
  if (cancelImageizeCapture() || deselectImage() || deselect()) event.preventDefault();
}

/** Delete takes a selected picture, else the selected objects. Selected cards are asked about first, but for a group that only stayed marked. */
export function handleDeleteObjectsKey(event: KeyboardEvent): void {
  if (event.key !== "Delete" || isCapturing() || isTypingTarget(document.activeElement)) return;
  const { image, annotations, focus, cards, linked } = selection();
  const isForCards = focus !== "" && (cards.length === 0 || linked);
  if (image === "" && (annotations.length === 0 || isForCards)) return;
  event.preventDefault();
  void deleteSelection();
}

/** Both keys at once, for who asks once for the whole palette. */
export function handlePaletteKey(event: KeyboardEvent): void {
  handleDeleteObjectsKey(event);
  handleEscapeKey(event);
}

function selectEveryPerson(): void {
  const { cards } = currentDocument();
  if (cards.length > 0) setGroupedCards(cards.map(personIdOf));
}

/** Tells whether there was one. */
export function deselectImage(): boolean {
  if (selection().image === "") return false;
  changeSelection((now) => ({ ...now, image: "" }));
  return true;
}

function deselect(): boolean {
  const wereCards = deselectByKey();
  const isDrawing = isDrawingOnCanvas();
  const { annotations } = selection();
  if (isDrawing) setCanvasMode("");
  else changeSelection((now) => ({ ...now, annotations: [], linked: false }));
  return wereCards || isDrawing || annotations.length > 0;
}
