import { isTypingTarget } from "../../base/elements";
import { isDrawingOnCanvas, setCanvasMode } from "../../canvas/surface";
import { changeSelection, selection } from "../../document/selection";
import { cancelImageizeCapture, isCapturing } from "../images/capture";
import { deleteSelection } from "../selection-commands";

/**
 * Escape ends a capture; else it deselects a picture; else it deselects cards and line, through `deselectCards`, and ends
 * the outline that is being drawn or deselects the objects.
 */
export function escapeKey(deselectCards: () => boolean): (event: KeyboardEvent) => void {
  return (event) => {
    if (event.key === "Escape" && (cancelImageizeCapture() || deselectImage() || deselect(deselectCards))) {
      event.preventDefault();
    }
  };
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

function deselectImage(): boolean {
  if (selection().image === "") return false;
  changeSelection((now) => ({ ...now, image: "" }));
  return true;
}

function deselect(deselectCards: () => boolean): boolean {
  const wereCards = deselectCards();
  const isDrawing = isDrawingOnCanvas();
  const { annotations } = selection();
  if (isDrawing) setCanvasMode("");
  else changeSelection((now) => ({ ...now, annotations: [], linked: false }));
  return wereCards || isDrawing || annotations.length > 0;
}
