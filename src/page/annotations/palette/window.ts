import "./palette.css";
import { startDrag } from "../../base/drag";
import { byId } from "../../base/elements";
import type { Place, Size } from "../../base/paper-geometry";
import { placeStyle } from "../../document/cards";
import { changeDocument, currentDocument, onDocumentChange } from "../../document/store";
import { numberOf } from "../../document/values";
import { type Annotations, annotationsOf, withAnnotations } from "../state";
import { createPalette } from "./markup";

/**
 * Builds the palette: a window over the chart that can be folded, put into the head of the side panel, laid out across
 * and moved. Its place on the chart belongs to the project, but is no edit of it. While that is out of view, the palette
 * stands at the edge of the view.
 */
export function installPalette(): HTMLElement {
  parts = { ...createPalette(), dock: document.querySelector<HTMLElement>(".panel > .panel-head")! };
  const { palette, layout, fold } = parts;
  show();
  showLayout(false);
  onDocumentChange((now, before, why) => {
    if (now.annotations !== before.annotations) show();
    if (why !== "edit") showLayout(false);
  });
  const viewport = byId("canvasViewport");
  viewport.addEventListener("scroll", showPlace);
  new ResizeObserver(showPlace).observe(viewport);

  fold.addEventListener("click", () => {
    changePalette(({ paletteMin }) => ({ paletteMin: !paletteMin, paletteDocked: false }));
  });
  layout.addEventListener("click", () => {
    showLayout(!palette.classList.contains("palette-horizontal"));
  });
  palette.addEventListener("pointerdown", pressPalette);
  palette.addEventListener("click", (event) => {
    // Elsewhere a click beside the paper deselects.
    event.stopPropagation();
    if (isControl(event) || !state().paletteDocked) return;
    changePalette(() => ({ paletteDocked: false }));
  });
  // Elsewhere the wheel zooms.
  palette.addEventListener("wheel", (event) => event.stopPropagation(), { passive: true });
  return palette;
}

/** Brings the palette to the middle of what is seen of the chart, unless it is in the side panel. */
export function restorePaletteToVisibleCenter(): true {
  if (state().paletteDocked) return true;
  const { view, size } = geometry();
  const left = Math.round(view.left + Math.max(MARGIN, (view.width - size.width) / 2));
  const top = Math.round(view.top + Math.max(MARGIN, (view.height - size.height) / 2));
  changePalette(() => stored({ left, top }));
  return true;
}

let parts: ReturnType<typeof createPalette> & { readonly dock: HTMLElement };

/** Between the palette and the edges of the view. */
const MARGIN = 8;

/** Of a palette that was never moved. */
const FIRST_PLACE: Place = { left: 22, top: 30 };

function state(): Annotations {
  return annotationsOf(currentDocument());
}

function changePalette(change: (now: Annotations) => Partial<Annotations>): void {
  changeDocument((project) => withAnnotations(project, change), { undo: false });
}

function show(): void {
  const { palette, head, fold, dock } = parts;
  const { paletteMin, paletteDocked } = state();
  palette.classList.toggle("minimized", paletteMin);
  palette.classList.toggle("palette-docked", paletteDocked);
  dock.classList.toggle("palette-dock-active", paletteDocked);
  const home = paletteDocked ? dock : byId("canvasViewport");
  if (palette.parentElement !== home) home.append(palette);
  fold.textContent = paletteMin ? "+" : "−";
  fold.title = paletteMin ? "補助パレットを開く" : "補助パレットをたたむ";
  fold.ariaLabel = fold.title;
  head.title = paletteDocked ? "クリックして補助パレットを取り出す" : "";
  showPlace();
}

function showLayout(isHorizontal: boolean): void {
  const { palette, layout } = parts;
  palette.classList.toggle("palette-horizontal", isHorizontal);
  layout.ariaPressed = String(isHorizontal);
  layout.title = `縦横切替（現在：${isHorizontal ? "横" : "縦"}型）`;
  showPlace();
}

function pressPalette(press: PointerEvent): void {
  const { palette, dock } = parts;
  const { paletteMin, paletteDocked } = state();
  if (press.button !== 0 || paletteDocked || isControl(press)) return;
  const from = seenPlace();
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
      palette.classList.add("dragging");
      dock.classList.toggle("palette-dock-target", paletteMin);
      isDropped = isOverDock(at);
      dock.classList.toggle("palette-dock-hover", isDropped);
      place = heldInView({ left: from.left + at.dx, top: from.top + at.dy });
      showAt(place);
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

function showPlace(): void {
  if (state().paletteDocked) return;
  parts.palette.style.maxWidth = `${geometry().view.width - 2 * MARGIN}px`;
  showAt(seenPlace());
}

/** It does not stand on the chart itself, which would scroll as far as the palette reaches. */
function showAt({ left, top }: Place): void {
  const { view } = geometry();
  const corner = byId("canvasViewport").getBoundingClientRect();
  const place = { left: corner.left + left - view.left, top: corner.top + top - view.top };
  Object.assign(parts.palette.style, placeStyle(place));
}

function seenPlace(): Place {
  const { paletteLeft, paletteTop } = state();
  return heldInView({
    left: numberOf(Number.parseFloat(paletteLeft)) ?? FIRST_PLACE.left,
    top: numberOf(Number.parseFloat(paletteTop)) ?? FIRST_PLACE.top,
  });
}

/** Of a palette that is too large for the view, the head stays there. */
function heldInView({ left, top }: Place): Place {
  const { view, size } = geometry();
  return {
    left: Math.max(view.left + MARGIN, Math.min(left, view.left + view.width - size.width - MARGIN)),
    top: Math.max(view.top + MARGIN, Math.min(top, view.top + view.height - size.height - MARGIN)),
  };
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
