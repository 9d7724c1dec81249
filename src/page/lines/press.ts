import "./press.css";
import { runningDrag, startDrag } from "../base/drag";
import { byId } from "../base/elements";
import { canvasPoint, isDrawingOnCanvas } from "../canvas/surface";
import { changeSelection, selection } from "../document/selection";
import { changeDocument, currentDocument } from "../document/store";
import { relationshipLines } from "./chart-lines";
import { dragDirection, draggedLayout } from "./drag";
import { findLineEnd, findLineNear, type LineHit } from "./hit-test";
import { drawLines, drawnLine, drawnLines, markLine } from "./layer";
import { isLightweightModeActive } from "./lightweight";

/**
 * Selects the line that a press on the canvas means, and moves it with the pointer. True when the press was for a line,
 * so that cards and canvas do not get it.
 */
export function pressLine(press: PointerEvent): boolean {
  if (press.button !== 0) return false;
  if (runningDrag() !== undefined) return runningDrag() === "line";
  const hit = lineAt(press);
  if (hit === undefined) return false;
  changeSelection((now) => ({ ...now, annotations: [], linked: false, line: hit.line.key }));
  if (dragDirection(hit) !== undefined) dragLine(press, hit);
  return true;
}

/** Shows beforehand which line a press would take, and how it could be moved. */
export function followPointerOverLines(): void {
  const canvas = byId("mainCanvas");
  let pointed: HTMLElement | SVGElement | undefined;
  const show = (hit?: LineHit, target?: HTMLElement | SVGElement) => {
    markLine("relationship-hovered", hit?.line.key ?? "");
    // The cursor is not the canvas's: all cards would have to inherit it.
    pointed?.style.removeProperty("cursor");
    pointed = target;
    if (hit !== undefined) pointed?.style.setProperty("cursor", CURSORS[dragDirection(hit) ?? "none"]);
  };
  canvas.addEventListener("pointermove", (event) => {
    show(event.buttons === 0 ? lineAt(event) : undefined, event.target as HTMLElement | SVGElement);
  });
  canvas.addEventListener("pointerleave", () => show());
}

const CURSORS = { sideways: "ew-resize", "up-and-down": "ns-resize", none: "pointer" };

/** The end of a line can be reached through the card at which it ends; otherwise lines are only taken beside the cards. */
function lineAt({ target, clientX, clientY }: PointerEvent): LineHit | undefined {
  if (isLightweightModeActive() || isDrawingOnCanvas() || !(target instanceof Element)) return undefined;
  const isOnCard = target.closest(".person") !== null;
  const isBeside = target.matches("#mainCanvas, #paperPages *, #relationshipLayer, #relationshipLayer *");
  if (!isOnCard && !isBeside) return undefined;
  const lines = drawnLines();
  const place = {
    point: canvasPoint(clientX, clientY),
    zoom: currentDocument().display.zoomScale,
    under: drawnLine(target.getAttribute("data-relationship-key") ?? ""),
    selected: drawnLine(selection().line),
  };
  return findLineEnd(lines, place) ?? (isBeside ? findLineNear(lines, place) : undefined);
}

/** Until the release only the lines move. The project then changes once, or not at all. */
function dragLine(press: PointerEvent, hit: LineHit): void {
  const start = canvasPoint(press.clientX, press.clientY);
  const { relationshipLayout: before, display } = currentDocument();
  let after = before;
  const finish = () => {
    document.body.classList.remove("relationship-line-dragging");
    drawLines(relationshipLines());
  };

  startDrag(press, {
    kind: "line",
    threshold: THRESHOLD * display.zoomScale,
    move({ clientX, clientY }) {
      document.body.classList.add("relationship-line-dragging");
      const { x, y } = canvasPoint(clientX, clientY);
      after = draggedLayout(before, hit, { dx: x - start.x, dy: y - start.y });
      drawLines(relationshipLines(after));
    },
    end() {
      // Another project may have been opened meanwhile.
      const isSameChart = currentDocument().relationshipLayout === before;
      if (isSameChart && after !== before) changeDocument((now) => ({ ...now, relationshipLayout: after }));
      finish();
    },
    cancel: finish,
  });
}

/** In canvas px. */
const THRESHOLD = 0.35;
