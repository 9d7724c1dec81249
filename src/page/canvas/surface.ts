import { byId, element } from "../base/elements";
import {
  canvasSize,
  MM_TO_PX_X,
  MM_TO_PX_Y,
  PAGE_HEIGHT,
  PAGE_WIDTH,
  type Point,
  pageOrigins,
} from "../base/paper-geometry";
import { createListeners } from "../document/listeners";
import { currentDocument, onDocumentChange } from "../document/store";
import type { PaperMargins, ProjectDocument } from "../document/types";

/** "range" and "mask": the pointer draws an outline on the canvas, and presses on cards do nothing. */
export type CanvasMode = "range" | "mask" | "";

/** Draws the paper of the project and follows it. */
export function showSurface(): void {
  document.head.append(element("style", { id: "dynamicPrintStyle" }));
  drawPaper(currentDocument());
  onDocumentChange((now, before) => {
    // A new zoom is for the view to draw, which starts from the one before.
    if (now.paper !== before.paper) drawPaper({ ...now, display: before.display });
  });
}

const modeListeners = createListeners<[mode: CanvasMode]>();

export function setCanvasMode(mode: CanvasMode): void {
  byId("mainCanvas").dataset.mode = mode;
  modeListeners.tell(mode);
}

/** Hears each mode that is set, also the one that there was before. */
export function onCanvasMode(listener: (mode: CanvasMode) => void): () => void {
  return modeListeners.add(listener);
}

export function isDrawingOnCanvas(): boolean {
  return (byId("mainCanvas").dataset.mode ?? "") !== "";
}

/** The canvas point that is under this point of the window. */
export function canvasPoint(clientX: number, clientY: number): Point {
  // The canvas itself still grows towards its size for a moment after a zoom; the stage has it at once.
  const { left, top } = byId("canvasStage").getBoundingClientRect();
  const { zoomScale } = currentDocument().display;
  return { x: (clientX - left) / zoomScale, y: (clientY - top) / zoomScale };
}

/** The point of the window at which this canvas point is seen. */
export function windowPoint({ x, y }: Point): Point {
  const { left, top } = byId("canvasStage").getBoundingClientRect();
  const { zoomScale } = currentDocument().display;
  return { x: left + x * zoomScale, y: top + y * zoomScale };
}

/** Shows the centre line of each page for exactly true. Gives the new state. */
export function setPageCenterGuidesVisible(visible: unknown): boolean {
  return byId("pageCenterGuideLayer").classList.toggle("is-visible", visible === true);
}

/** The stage is as large as the canvas is seen, so that the scroll bars fit it. */
export function drawZoom({ paper, display: { zoomScale } }: ProjectDocument): void {
  const { width, height } = canvasSize(paper);
  Object.assign(byId("canvasStage").style, { width: `${width * zoomScale}px`, height: `${height * zoomScale}px` });
  byId("mainCanvas").style.transform = `scale(${zoomScale})`;
  for (const layer of [byId("paperPages"), byId("relationshipLayer", SVGElement)]) {
    layer.style.setProperty("--zoom", String(zoomScale));
  }
}

function drawPaper(project: ProjectDocument): void {
  const { paper } = project;
  const { width, height } = canvasSize(paper);
  Object.assign(byId("mainCanvas").style, { width: `${width}px`, height: `${height}px` });
  drawZoom(project);

  const pages = pageOrigins(paper);
  byId("paperPages").replaceChildren(
    ...pages.map(({ left, top }) =>
      element("div", { class: "paper-page", style: `left: ${left}px; top: ${top}px` }, marginFrame(paper.margins)),
    ),
  );
  byId("pageCenterGuideLayer").replaceChildren(
    ...pages.map(({ left, top }) =>
      element("div", { class: "page-center-guide", style: `left: ${left + PAGE_WIDTH / 2}px; top: ${top}px` }),
    ),
  );
  byId("dynamicPrintStyle").textContent = printRule(paper.margins);
}

/** Without margins it would only repeat the edge of the page, and without room between them there is nothing to frame. */
function marginFrame({ top, bottom, left, right }: PaperMargins): HTMLElement {
  const width = PAGE_WIDTH - (left + right) * MM_TO_PX_X;
  const height = PAGE_HEIGHT - (top + bottom) * MM_TO_PX_Y;
  const place = `left: ${left * MM_TO_PX_X}px; top: ${top * MM_TO_PX_Y}px`;
  return element("div", {
    class: "margin-guide",
    style: `${place}; width: ${width}px; height: ${height}px`,
    hidden: width <= 0 || height <= 0 || (width === PAGE_WIDTH && height === PAGE_HEIGHT),
  });
}

function printRule(margins: PaperMargins): string {
  const sides = (["top", "right", "bottom", "left"] as const).map(
    (side) => `--print-${side}-margin: ${margins[side]}mm;`,
  );
  return `@media print { :root { ${sides.join(" ")} } }`;
}
