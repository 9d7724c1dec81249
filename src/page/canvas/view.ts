/*
 * Moves and zooms the view of the canvas. The wheel only changes the zoom in the document;
 * followZoom hears of that change, draws it and scrolls so that one point stays in place. An undo
 * that changes the zoom therefore takes the same path. Dragging with the middle button scrolls
 * directly and leaves the document alone.
 */
import { startDrag } from "../base/drag";
import { byId } from "../base/elements";
import { limitZoom } from "../document/sections";
import { changeDocument, onDocumentChange } from "../document/store";
import type { ProjectDocument } from "../document/types";
import { withDisplay } from "./card-style";
import { drawZoom } from "./surface";

/** Lets the wheel zoom about the pointer and the middle button move the view. */
export function installView(): void {
  const viewport = byId("canvasViewport");
  // A passive listener could not call preventDefault, and the view would scroll while it zooms.
  viewport.addEventListener("wheel", zoomByWheel, { passive: false });
  viewport.addEventListener("pointerdown", moveView);
  // Else the browser scrolls by itself as long as the middle button is held.
  viewport.addEventListener("mousedown", (event) => event.button === 1 && event.preventDefault());
  onDocumentChange((now, before) => {
    if (now.display.zoomScale !== before.display.zoomScale) followZoom(now, before);
  });
}

const GLIDE_MS = 80;

/** The point of the window whose canvas point stays there when the zoom changes; without one it is the middle of the view. */
let fixedPoint: { readonly clientX: number; readonly clientY: number } | undefined;

function zoomByWheel(event: WheelEvent): void {
  if (event.ctrlKey || event.altKey || event.metaKey) return;
  event.preventDefault();
  // Set only for the length of the change: followZoom runs inside changeDocument and reads it
  // there. Left set, it would also steer later zooms that have no pointer.
  fixedPoint = event;
  changeDocument(
    (project) => {
      // The exponent makes equal turns equal factors: -100 gives e^0.045, about 1.046, and +100
      // takes exactly that back.
      const zoomScale = limitZoom(project.display.zoomScale * Math.exp(-event.deltaY * 0.00045));
      return withDisplay(project, { zoomScale });
    },
    { undo: false },
  );
  fixedPoint = undefined;
}

function followZoom(now: ProjectDocument, before: ProjectDocument): void {
  const [viewport, stage, canvas] = [byId("canvasViewport"), byId("canvasStage"), byId("mainCanvas")];
  const view = viewport.getBoundingClientRect();
  const { clientX, clientY } = fixedPoint ?? {
    clientX: view.left + viewport.clientWidth / 2,
    clientY: view.top + viewport.clientHeight / 2,
  };
  // Both places must be measured before drawZoom changes them.
  const stageBefore = stage.getBoundingClientRect();
  const seen = canvas.getBoundingClientRect();
  drawZoom(now);

  const growth = now.display.zoomScale / before.display.zoomScale;
  const resized = stage.getBoundingClientRect();
  // With the stage at 100, the pointer at 300 and a growth of 2, the point would land at 100 + 200
  // × 2 = 500, so the view scrolls by 200. Using the new left edge also covers a stage that is
  // centred anew.
  viewport.scrollBy({
    left: resized.left + (clientX - stageBefore.left) * growth - clientX,
    top: resized.top + (clientY - stageBefore.top) * growth - clientY,
    behavior: "instant",
  });

  const { left, top } = stage.getBoundingClientRect();
  // Starts the glide from where the canvas was last seen, even in the middle of an earlier glide.
  // offsetWidth ignores transforms, so the quotient is the scale that was visible.
  const from = `translate(${seen.left - left}px, ${seen.top - top}px) scale(${seen.width / canvas.offsetWidth})`;
  canvas.animate({ transform: [from, canvas.style.transform] }, GLIDE_MS);
}

function moveView(press: PointerEvent): void {
  if (press.button !== 1) return;
  const viewport = byId("canvasViewport");
  const { scrollLeft, scrollTop } = viewport;
  const stop = () => viewport.classList.remove("panning");
  viewport.classList.add("panning");
  startDrag(press, {
    kind: "view",
    threshold: 0,
    // Counts from the scroll position at the press, since dx and dy are the whole way since then.
    move: ({ dx, dy }) => viewport.scrollTo({ left: scrollLeft - dx, top: scrollTop - dy, behavior: "instant" }),
    end: stop,
    cancel: stop,
  });
}
