/*
 * Keeps one element on the canvas for each picture of the document and lets the user select, move
 * and delete them. The document and the selection hold the truth: presses and deletions change
 * those, and the listeners set up by showImages then bring the elements into line. Elements are
 * kept by picture ID and used again, so a moved picture only gets new styles.
 */
import "./images.css";
import { runningDrag } from "../../base/drag";
import { byId, element } from "../../base/elements";
import { isDrawingOnCanvas } from "../../canvas/surface";
import { changeSelection, onSelectionChange, selection } from "../../document/selection";
import { changeDocument, currentDocument, onDocumentChange } from "../../document/store";
import { boxStyle } from "../bounds";
import { startEditDrag } from "../edit-drag";
import { type ImageItem, imageItems, moveImage, removeImage } from "./image-item";

interface Drawn {
  readonly element: HTMLElement;
  readonly picture: HTMLImageElement;
}

/** By ID. */
const drawn = new Map<string, Drawn>();

/** Shows the pictures of the project on the canvas, above everything else that stands there. */
export function showImages(): void {
  const layer = element("div", { class: "rasterized-image-layer" });
  byId("mainCanvas").append(layer);
  drawAll(layer);
  onDocumentChange((now, before) => {
    // Edits elsewhere keep the same rasterizedImages object, so comparing the references is enough
    // to skip them.
    if (now.rasterizedImages !== before.rasterizedImages) drawAll(layer);
  });
  onSelectionChange((now, before) => {
    if (now.image !== before.image) markSelected();
  });
}

/** Selects the picture that a press on the canvas means, and moves it with the pointer. True when the press was for a picture. */
export function pressImage(press: PointerEvent): boolean {
  const image = press.button === 0 && !isDrawingOnCanvas() ? imageUnder(press) : undefined;
  if (image === undefined) return false;
  // The press is still taken, so that nothing else handles it, but the selection stays as it is
  // during the other drag.
  if (runningDrag() !== undefined) return true;
  selectImage(image.id);
  const { left, top } = image.box;
  startEditDrag(press, {
    kind: "image",
    begins: 2,
    // The distance is added to the place at the time of the press, and moveImage keeps the result
    // on the paper.
    change: (project, { dx, dy }) => moveImage(project, image, { left: left + dx, top: top + dy }),
  });
  return true;
}

/** Selects a picture, and with it nothing else. */
export function selectImage(id: string): void {
  changeSelection((now) => ({ ...now, image: id }));
}

export function deleteSelectedImage(): void {
  // If no picture has this ID, removeImage returns the same project.
  const { image } = selection();
  changeDocument((project) => removeImage(project, image));
}

function imageUnder({ target }: MouseEvent): ImageItem | undefined {
  // A press beside the pictures gives undefined here, which matches no picture.
  const id = (target as Element).closest<HTMLElement>(".rasterized-image-object")?.dataset.rasterizedImageId;
  return imageItems(currentDocument()).find((image) => image.id === id);
}

function drawAll(layer: HTMLElement): void {
  const images = imageItems(currentDocument());
  for (const { id, src, box } of images) {
    // Two pictures with one ID would share an element; readImages prevents this by renaming the
    // second.
    const shown = drawn.get(id) ?? createObject(id);
    drawn.set(id, shown);
    Object.assign(shown.element.style, boxStyle(box));
    // Written again, it would be decoded again.
    if (shown.picture.getAttribute("src") !== src) shown.picture.src = src;
  }
  // Without this, an element would outlive its picture and be used again for a later one with the
  // same ID.
  for (const id of drawn.keys()) if (!images.some((image) => image.id === id)) drawn.delete(id);
  const elements = images.map(({ id }) => drawn.get(id)!.element);
  // The children are replaced only when their number or order differs, so a picture being dragged
  // stays attached to the page.
  if (elements.length !== layer.children.length || elements.some((each, index) => each !== layer.children[index])) {
    layer.replaceChildren(...elements);
  }
  // A new element has no mark yet, even if its ID is already selected.
  markSelected();
}

function createObject(id: string): Drawn {
  // The browser's own dragging of images would otherwise interfere with moving the picture by
  // pointer.
  const picture = element("img", { alt: "画像化した相続関係図", draggable: "false" });
  const attributes = { "data-rasterized-image-id": id, "data-rasterized-image-object": "1" };
  return { element: element("div", { class: "rasterized-image-object", ...attributes }, picture), picture };
}

function markSelected(): void {
  for (const [id, { element }] of drawn) element.classList.toggle("selected", id === selection().image);
}
