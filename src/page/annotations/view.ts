/*
 * Keeps one element on the canvas for each known object and brings it up to date when the project,
 * the card font or the selection changes. A map by ID remembers element, item and font size of the
 * last drawing; each new drawing compares against it, reuses what still fits and then puts the
 * elements in order within their layers. The size and text lookups read from the same map, so they
 * know only what was last drawn.
 */
import "./annotations.css";
import { fontSizeCss } from "../base/card-font";
import { byId, element, textsIn } from "../base/elements";
import type { Size } from "../base/paper-geometry";
import { followDisplay } from "../canvas/card-style";
import { placeStyle } from "../document/cards";
import { onSelectionChange, selection } from "../document/selection";
import { currentDocument, onDocumentChange } from "../document/store";
import type { DisplaySettings } from "../document/types";
import { boxStyle } from "./bounds";
import { type AnnotationItem, type LineItem, type MaskItem, STAMPS, type TextItem } from "./item";
import { lineSize, lineStrokes, shapeClass, wavePath } from "./line-shapes";
import { annotationItems } from "./state";
import { createSvg, pointsText } from "./svg";
import { effectiveFontSize, smallestSize } from "./text-box";

interface Drawn {
  readonly element: HTMLElement | SVGElement;
  readonly item: AnnotationItem;
  /** In points; a new one has a text drawn again. */
  readonly fontSize: number;
}

/** By ID. */
let drawn: ReadonlyMap<string, Drawn> = new Map();

/** Shows the objects of the project on the canvas, in three layers, and follows project and selection. Only what changed is touched. */
export function showAnnotations(): void {
  const masks = createSvg("svg");
  const layers = {
    lines: element("div", { class: "annotation-line-layer" }),
    masks,
    texts: element("div", { class: "annotation-layer" }),
  };
  // Later siblings lie in front unless the style sheet says otherwise: lines at the back, then
  // masks, then texts.
  byId("mainCanvas").append(layers.lines, element("div", { class: "mask-layer" }, masks), layers.texts);
  const draw = () => drawAll(layers, annotationItems(currentDocument()), currentDocument().display);
  draw();
  followDisplay(({ zoomScale }) => layers.lines.style.setProperty("--zoom", String(zoomScale)));
  onDocumentChange((now, before) => {
    // Objects that follow the paper take their size from the cards, so a new card font redraws
    // them although no annotation changed.
    const isSameFont = now.display.personCardFontSizePt === before.display.personCardFontSizePt;
    if (now.annotations !== before.annotations || !isSameFont) draw();
  });
  onSelectionChange((now, before) => {
    if (now.annotations !== before.annotations) markSelected();
  });
}

/** The size of an object as it is drawn, before anything turns it; none for a mask and for what is not drawn. */
export function sizeOnCanvas(id: string): Size | undefined {
  const shown = drawn.get(id)?.element;
  // Masks are SVG and have no offset size. A width of 0 means that the element is not laid out,
  // for instance because it is hidden. Offset sizes ignore transforms, so a turned line gives its
  // unturned box.
  if (!(shown instanceof HTMLElement) || shown.offsetWidth === 0) return undefined;
  return { width: shown.offsetWidth, height: shown.offsetHeight };
}

/** The text that an object shows; none for what has no text or is not drawn. */
export function textOnCanvas(id: string): Text | undefined {
  const shown = drawn.get(id)?.element;
  // With a stamp there are two texts, and the stamp comes first; the last one is what the user
  // wrote.
  return shown && textsIn(shown).at(-1);
}

type Layers = Readonly<Record<"lines" | "masks" | "texts", Element>>;

function drawAll(layers: Layers, items: readonly AnnotationItem[], display: DisplaySettings): void {
  const before = drawn;
  drawn = new Map(items.map((item) => [item.id, drawItem(item, before.get(item.id), display)]));
  // Removes the elements of objects that are gone, and also an old element whose ID now belongs to
  // an object of another kind and so got a new element.
  for (const [id, { element }] of before) if (drawn.get(id)?.element !== element) element.remove();
  const next: Record<keyof Layers, Element | null> = { lines: null, masks: null, texts: null };
  // Runs from the frontmost object to the rearmost, so that the right neighbour already stands in
  // its place. For texts A, B, C: C goes to the end, B before C, A before B. Each layer keeps its
  // own neighbour in `next`.
  for (const { element, item } of [...drawn.values()].reverse()) {
    const name = item.kind === "line" ? "lines" : item.kind === "mask" ? "masks" : "texts";
    const layer = layers[name];
    // Elements already in their place are not inserted again.
    if (element.parentNode !== layer || element.nextElementSibling !== next[name]) {
      layer.insertBefore(element, next[name]);
    }
    next[name] = element;
  }
  // New elements do not have the class yet, and the selection may not change after a drawing, so
  // it is marked here as well.
  markSelected();
}

function markSelected(): void {
  const selected = new Set(selection().annotations);
  for (const [id, { element }] of drawn) element.classList.toggle("selected", selected.has(id));
}

function drawItem(item: AnnotationItem, known: Drawn | undefined, display: DisplaySettings): Drawn {
  // Tag and class depend on the kind and are set only at creation, so an element is never reused
  // for another kind.
  const before = known?.item.kind === item.kind ? known : undefined;
  // Lines and masks have no font. The constant 0 keeps a new card font from redrawing them.
  const fontSize = item.kind === "line" || item.kind === "mask" ? 0 : effectiveFontSize(item, display);
  // Items are compared by identity: one that was read anew is drawn again even if its values are
  // equal.
  if (before?.item === item && before.fontSize === fontSize) return before;
  const target = before?.element ?? createElement(item);
  target.classList.toggle("item-hidden", item.hidden);
  if (item.kind === "mask") drawMask(target, item);
  else if (item.kind === "line") drawLine(target as HTMLElement, item, before?.item as LineItem | undefined);
  else drawText(target as HTMLElement, item, before?.item as TextItem | undefined, fontSize);
  return { element: target, item, fontSize };
}

function createElement({ kind, id }: AnnotationItem): HTMLElement | SVGElement {
  if (kind === "mask") return createSvg("polygon", { class: "mask-shape", "data-id": id });
  return element("div", { class: `annotation-item annotation-${kind}`, "data-id": id });
}

function drawMask(target: Element, { points }: MaskItem): void {
  target.setAttribute("points", pointsText(points));
}

function drawLine(target: HTMLElement, item: LineItem, before: LineItem | undefined): void {
  const { width, height } = lineSize(item);
  const box = boxStyle({ left: item.left, top: item.top, width, height });
  // The turn is only a transform, so left, top, width and height stay those of the unturned line.
  Object.assign(target.style, box, { transform: `rotate(${item.rotation}deg)` });
  target.classList.toggle("white-background", item.whiteBackground);
  // Moving, turning or a new background needs only the styles above. The strokes are built again
  // when type, width or height differ, or when there was no drawing before.
  const isSameShape =
    item.lineType === before?.lineType && item.width === before?.width && item.height === before.height;
  if (isSameShape && before !== undefined) return;
  // Without this the class of the former line type would stay beside the new one.
  if (before?.lineType !== undefined) target.classList.remove(shapeClass(before.lineType));
  if (item.lineType !== undefined) target.classList.add(shapeClass(item.lineType));
  const strokes = lineStrokes(item.lineType, item).map(({ points }) => createSvg("path", { d: wavePath(points) }));
  const drawing = createSvg("svg", { width, height });
  drawing.append(...strokes);
  target.replaceChildren(drawing);
}

function drawText(target: HTMLElement, item: TextItem, before: TextItem | undefined, fontSize: number): void {
  const smallest = smallestSize(item);
  // A sticky has no size and no handle of its own. For it, and where the stored size is 0, the
  // empty text removes the inline value, so the style sheet decides. Otherwise the smallest size
  // is the lower limit: a title stored 100 wide is drawn 140 wide. The height is only a minimum,
  // so longer text can make the box grow.
  const hasOwnSize = item.kind !== "sticky";
  Object.assign(target.style, {
    ...placeStyle(item),
    width: hasOwnSize && item.width > 0 ? `${Math.max(smallest.width, item.width)}px` : "",
    minHeight: hasOwnSize && item.height > 0 ? `${Math.max(smallest.height, item.height)}px` : "",
    fontSize: fontSizeCss(fontSize),
    fontWeight: item.bold ? "700" : "400",
  });
  target.classList.toggle("white-background", item.whiteBackground);
  target.classList.toggle("annotation-text-with-stamp", item.stampType !== "none");
  // The content is replaced only for a new text or stamp. While a box is moved or its width
  // changes, the handle stays the same element.
  if (before !== undefined && item.text === before.text && item.stampType === before.stampType) return;
  const content = item.stampType === "none" ? [item.text] : stampedText(item);
  target.replaceChildren(...content, ...(hasOwnSize ? [widthHandle()] : []));
  target.classList.toggle("resizable", hasOwnSize);
}

function stampedText({ stampType, text }: TextItem): readonly HTMLElement[] {
  // The stamp is hidden from screen readers, which then read only the text.
  return [
    element("span", { class: "annotation-stamp", "aria-hidden": "true" }, STAMPS[stampType]),
    element("span", { class: "annotation-stamp-text" }, text),
  ];
}

function widthHandle(): HTMLElement {
  return element("div", { class: "annotation-resize-handle", "data-role": "resize-width" });
}
