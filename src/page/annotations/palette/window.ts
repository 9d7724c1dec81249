import "./palette.css";
import { startDrag } from "../../base/drag";
import { byId } from "../../base/elements";
import type { Place, Size } from "../../base/paper-geometry";
import { placeStyle } from "../../document/cards";
import { changeDocument, currentDocument, onDocumentChange } from "../../document/store";
import { type Annotations, annotationsOf, withAnnotations } from "../state";
import { createPalette } from "./markup";

/**
 * Builds the palette: a window over the chart that can be folded, put into the head of the side panel, laid out across
 * and moved. Where it stands belongs to the project, but is no edit of it.
 */
export function installPalette(): HTMLElement {
  parts = { ...createPalette(), dock: document.querySelector<HTMLElement>(".panel > .panel-head")! };
  const { palette, layout, fold } = parts;
  show();
  showLayout(false);
  onDocumentChange((now, before, why) => {
    if (now.annotations !== before.annotations) show();
    if (why === "edit") return;
    showLayout(false);
    // Who opens a project then brings one of its cards into view.
    requestAnimationFrame(keepInView);
  });

  fold.addEventListener("click", () => {
    changePalette(({ paletteMin }) => ({ paletteMin: !paletteMin, paletteDocked: false }));
    keepInView();
  });
  layout.addEventListener("click", () => {
    showLayout(!palette.classList.contains("palette-horizontal"));
    keepInView();
  });
  palette.addEventListener("pointerdown", pressPalette);
  palette.addEventListener("click", (event) => {
    // Elsewhere a click beside the paper deselects.
    event.stopPropagation();
    if (isControl(event) || !state().paletteDocked) return;
    changePalette(() => ({ paletteDocked: false }));
    keepInView();
  });
  // Elsewhere the wheel zooms.
  palette.addEventListener("wheel", (event) => event.stopPropagation(), { passive: true });
  return palette;
}

/** Brings the palette to the middle of what is seen of the chart, unless it is in the side panel. */
export function restorePaletteToVisibleCenter(): true {
  if (state().paletteDocked) return true;
  const { view, size } = geometry();
  moveTo({
    left: Math.round(view.left + Math.max(MARGIN, (view.width - size.width) / 2)),
    top: Math.round(view.top + Math.max(MARGIN, (view.height - size.height) / 2)),
  });
  return true;
}

let parts: ReturnType<typeof createPalette> & { readonly dock: HTMLElement };

/** Between the palette and the edges of the view. */
const MARGIN = 8;

/** Where the style sheet puts a palette that was never moved. */
const FIRST_PLACE: Place = { left: 22, top: 30 };

function state(): Annotations {
  return annotationsOf(currentDocument());
}

function changePalette(change: (now: Annotations) => Partial<Annotations>): void {
  changeDocument((project) => withAnnotations(project, change), { undo: false });
}

function show(): void {
  const { palette, head, fold, dock } = parts;
  const { paletteMin, paletteDocked, paletteLeft, paletteTop } = state();
  Object.assign(palette.style, { left: paletteLeft, top: paletteTop });
  palette.classList.toggle("minimized", paletteMin);
  palette.classList.toggle("palette-docked", paletteDocked);
  dock.classList.toggle("palette-dock-active", paletteDocked);
  const home = paletteDocked ? dock : byId("canvasViewport");
  if (palette.parentElement !== home) home.append(palette);
  fold.textContent = paletteMin ? "+" : "−";
  fold.title = paletteMin ? "補助パレットを開く" : "補助パレットをたたむ";
  fold.ariaLabel = fold.title;
  head.title = paletteDocked ? "クリックして補助パレットを取り出す" : "";
}

function showLayout(isHorizontal: boolean): void {
  const { palette, layout } = parts;
  palette.classList.toggle("palette-horizontal", isHorizontal);
  layout.ariaPressed = String(isHorizontal);
  layout.title = `縦横切替（現在：${isHorizontal ? "横" : "縦"}型）`;
}

function pressPalette(press: PointerEvent): void {
  const { palette, dock } = parts;
  const { paletteMin, paletteDocked } = state();
  if (press.button !== 0 || paletteDocked || isControl(press)) return;
  const from = placeNow();
  let place = from;
  const isOverDock = ({ clientX, clientY }: { readonly clientX: number; readonly clientY: number }) => {
    const { left, right, top, bottom } = dock.getBoundingClientRect();
    return paletteMin && clientX >= left && clientX <= right && clientY >= top && clientY <= bottom;
  };
  let isDropped = false;
  const finish = () => {
    palette.classList.remove("dragging");
    dock.classList.remove("palette-dock-target", "palette-dock-hover");
  };
  startDrag(press, {
    kind: "palette",
    threshold: 0,
    move(at) {
      const { view, size } = geometry();
      palette.classList.add("dragging");
      dock.classList.toggle("palette-dock-target", paletteMin);
      isDropped = isOverDock(at);
      dock.classList.toggle("palette-dock-hover", isDropped);
      place = {
        left: Math.min(Math.max(MARGIN, from.left + at.dx), view.left + view.width - size.width - MARGIN),
        top: Math.min(Math.max(MARGIN, from.top + at.dy), view.top + view.height - size.height - MARGIN),
      };
      Object.assign(palette.style, placeStyle(place));
    },
    end(moved) {
      finish();
      if (moved) changePalette(() => ({ ...stored(place), paletteDocked: isDropped }));
    },
    cancel() {
      finish();
      show();
    },
  });
}

function isControl({ target }: Event): boolean {
  return (target as Element).closest("button, input, textarea, select") !== null;
}

/** Moves a palette that is not wholly in the view back into it. Where it is too large, its head stays there. */
function keepInView(): void {
  if (state().paletteDocked) return;
  const { view, size } = geometry();
  const { left, top } = placeNow();
  moveTo({
    left: Math.max(view.left + MARGIN, Math.min(left, view.left + view.width - size.width - MARGIN)),
    top: Math.max(view.top + MARGIN, Math.min(top, view.top + view.height - size.height - MARGIN)),
  });
}

function moveTo(place: Place): void {
  const { left, top } = placeNow();
  if (place.left !== left || place.top !== top) changePalette(() => stored(place));
}

function placeNow(): Place {
  const { paletteLeft, paletteTop } = state();
  const [left, top] = [Number.parseFloat(paletteLeft), Number.parseFloat(paletteTop)];
  return { left: Number.isNaN(left) ? FIRST_PLACE.left : left, top: Number.isNaN(top) ? FIRST_PLACE.top : top };
}

function stored(place: Place): Pick<Annotations, "paletteLeft" | "paletteTop"> {
  const { left, top } = placeStyle(place);
  return { paletteLeft: left, paletteTop: top };
}

/** What is seen of the scrolled chart, and how large the palette is. */
function geometry(): { readonly view: Place & Size; readonly size: Size } {
  const { scrollLeft, scrollTop, clientWidth, clientHeight } = byId("canvasViewport");
  const { offsetWidth, offsetHeight } = parts.palette;
  return {
    view: { left: scrollLeft, top: scrollTop, width: clientWidth, height: clientHeight },
    size: { width: offsetWidth, height: offsetHeight },
  };
}
