import { byId } from "../base/elements";
import { changeSelection, clearSelection, selectCard, selection } from "../document/selection";
import { dragCards } from "./drag";
import { regroupPending, rightPressPending } from "./pending-group";
import { isDrawingOnCanvas } from "./surface";

export interface CanvasPresses {
  /** Is asked first, and tells whether the press was for something that lies on the chart beside cards and lines. */
  readonly pressAnnotation: (press: PointerEvent) => boolean;
  /** Is asked next, and tells whether the press was for a line. */
  readonly pressLine: (press: PointerEvent) => boolean;
  readonly openEditor: (personId: string) => void;
}

/**
 * Decides for whom a press on the canvas is. Cards are selected and moved with the pointer, but not while it draws on
 * the canvas.
 */
export function installPresses({ pressAnnotation, pressLine, openEditor }: CanvasPresses): void {
  const [canvas, viewport] = [byId("mainCanvas"), byId("canvasViewport")];
  let beganBeside = false;
  // Also beside the paper. A scroll bar gets no click.
  viewport.addEventListener("pointerdown", (event) => {
    const isTaken = pressAnnotation(event) || pressLine(event);
    beganBeside = !isTaken && isEmptyPlace(event);
    const personId = personUnder(event);
    if (!isTaken && personId !== undefined) pressCard(event, personId);
  });
  viewport.addEventListener("click", (event) => {
    if (beganBeside && isEmptyPlace(event)) clearSelection();
  });
  canvas.addEventListener("dblclick", (event) => {
    const personId = personUnder(event);
    if (personId === undefined) return;
    selectCard(personId);
    openEditor(personId);
  });
  canvas.addEventListener("contextmenu", (event) => {
    if ((event.target as Element).closest(".imported-card-pending") !== null) event.preventDefault();
  });
}

function pressCard(press: PointerEvent, personId: string): void {
  const isPending = regroupPending(personId);
  if (isPending && press.button === 2) rightPressPending(personId, press.timeStamp);
  if (press.button !== 0) return;

  const isInGroup = selection().cards.includes(personId);
  if (isInGroup) changeSelection((now) => ({ ...now, focus: personId, line: "" }));
  else selectCard(personId);

  if ((press.target as Element).closest('[data-no-card-drag="true"]') !== null) return;
  const moving = isInGroup ? selection().cards : [personId];
  dragCards(press, personId, moving, (moved) => {
    if (!moved) selectCard(personId);
  });
}

/** On the paper or the grey area beside it, but on no card, and in no window that floats there. */
function isEmptyPlace(event: MouseEvent): boolean {
  const place = event.target as Element;
  const isOnPaper = place.closest("#mainCanvas") !== null && place.closest(".person") === null;
  return !isDrawingOnCanvas() && (isOnPaper || place.matches("#canvasViewport, #canvasStage"));
}

/** Nobody while the pointer draws on the canvas. */
export function personUnder(event: MouseEvent): string | undefined {
  if (isDrawingOnCanvas()) return undefined;
  return (event.target as Element).closest<HTMLElement>(".person")?.dataset.ledgerId;
}
