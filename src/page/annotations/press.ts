import { runningDrag } from "../base/drag";
import { type Box, canvasSize } from "../base/paper-geometry";
import { pointsBox } from "../base/polygon";
import { cardSize } from "../canvas/card-elements";
import { tellCardDrag } from "../canvas/drag";
import { moveAnnotations } from "../canvas/linked-annotations";
import { isDrawingOnCanvas } from "../canvas/surface";
import { findCard, placeOf, placeStyle, updateCards } from "../document/cards";
import { selection } from "../document/selection";
import { currentDocument } from "../document/store";
import { clampItemToCanvas, clampPointsOffset, commonLimit, defaultSize, limitShift, turnedBox } from "./bounds";
import { type EditDrag, startEditDrag } from "./edit-drag";
import type { AnnotationItem, LineItem, MaskItem, TextItem } from "./item";
import { selectObject, toggleObject } from "./select";
import { annotationItems, annotationsOf, updateItems, withFields } from "./state";
import { sizeOnCanvas } from "./view";
import { pullWidth } from "./width-handle";

/** Selects the object that a press on the canvas means, and moves it with the pointer. True when the press was for an object. */
export function pressObject(press: PointerEvent): boolean {
  const item = press.button === 0 ? itemUnder(press) : undefined;
  if (item === undefined) return false;
  if (runningDrag() !== undefined) return true;
  if (isOnHandle(press) && item.kind !== "mask" && item.kind !== "line") pullWidth(press, item);
  else if (item.kind === "mask") pressMask(press, item);
  else pressItem(press, item.id);
  return true;
}

/** The object under the pointer, but none while it draws on the canvas. */
export function itemUnder({ target }: MouseEvent): AnnotationItem | undefined {
  if (isDrawingOnCanvas() || !(target instanceof Element)) return undefined;
  const id = target.closest(".annotation-item, .mask-shape")?.getAttribute("data-id");
  return annotationItems(currentDocument()).find((item) => item.id === id);
}

export function isOnHandle({ target }: MouseEvent): boolean {
  return target instanceof Element && target.matches(".annotation-resize-handle");
}

/** Members of a selection that holds cards and objects move together, else the selected objects without their masks. */
function pressItem(press: PointerEvent, id: string): void {
  const isSelected = selection().annotations.includes(id);
  if (!press.shiftKey && !isSelected) selectObject(id);
  const { linked, cards } = selection();
  if (isSelected && linked && cards.length > 0) dragLinked(press, id);
  else dragObjects(press, id);
}

/** A mask is always moved alone. It is then for what it comes to lie on, and forgets what it hid before. */
function pressMask(press: PointerEvent, { id, points }: MaskItem): void {
  if (!press.shiftKey) selectObject(id);
  const records = annotationsOf(currentDocument()).items.filter((item) => item.id === id);
  const masks = records.map(({ hides, ...mask }) => mask);
  drag(press, id, (project, shift) => {
    const { dx, dy } = clampPointsOffset(points, shift, canvasSize(project.paper));
    return moveAnnotations(project, masks, dx, dy);
  });
}

function dragObjects(press: PointerEvent, id: string): void {
  const boxes = new Map<string, { readonly box: Box; readonly rotation: number }>();
  for (const item of selectedItems()) {
    if (item.kind !== "mask") boxes.set(item.id, { box: boxOf(item), rotation: rotationOf(item) });
  }
  drag(press, id, (project, { dx, dy }) =>
    updateItems(project, [...boxes.keys()], (record) => {
      const { box, rotation } = boxes.get(String(record.id))!;
      const moved = { ...box, left: Math.round(box.left + dx), top: Math.round(box.top + dy) };
      const { left, top } = clampItemToCanvas(moved, rotation, canvasSize(project.paper));
      return withFields(record, { x: left, y: top });
    }),
  );
}

/** All keep their distances, as far as one of them reaches the edge of the paper. */
function dragLinked(press: PointerEvent, id: string): void {
  const project = currentDocument();
  const items = selectedItems();
  const ids = new Set<unknown>(items.map((item) => item.id));
  const records = annotationsOf(project).items.filter((record) => ids.has(record.id));
  const cards = selection().cards.map((personId) => {
    const from = placeOf(findCard(project, personId)!);
    return { personId, from, box: { ...from, ...cardSize(personId) } };
  });
  const limit = commonLimit([...cards.map(({ box }) => box), ...items.flatMap(seenBox)], canvasSize(project.paper));
  const lead = selection().focus;
  drag(
    press,
    id,
    (now, shift) => {
      const { dx, dy } = limitShift(shift, limit);
      const moved = cards.map(({ personId, from: { left, top } }) => ({
        personId,
        style: placeStyle({ left: Math.round(left + Math.round(dx)), top: Math.round(top + Math.round(dy)) }),
      }));
      return moveAnnotations(updateCards(now, moved), records, dx, dy);
    },
    lead,
  );
}

/** With `lead`, one of the cards that move as well, lines follow as in a drag of cards. A release without a movement selects. */
function drag(press: PointerEvent, id: string, change: EditDrag["change"], lead?: string): void {
  startEditDrag(press, {
    kind: lead === undefined ? "object" : "card",
    begins: 3,
    change,
    end(moved, released) {
      if (lead !== undefined) tellCardDrag(moved ? "dropped" : "released", lead);
      if (moved || !released) return;
      if (press.shiftKey) toggleObject(id);
      else selectObject(id);
    },
  });
  if (lead !== undefined) tellCardDrag("pressed", lead);
}

function selectedItems(): readonly AnnotationItem[] {
  const selected = new Set(selection().annotations);
  return annotationItems(currentDocument()).filter((item) => selected.has(item.id));
}

function boxOf(item: TextItem | LineItem): Box {
  return { left: item.left, top: item.top, ...(sizeOnCanvas(item.id) ?? defaultSize(item)) };
}

function rotationOf(item: TextItem | LineItem): number {
  return item.kind === "line" ? item.rotation : 0;
}

function seenBox(item: AnnotationItem): readonly Box[] {
  if (item.kind !== "mask") return [turnedBox(boxOf(item), rotationOf(item))];
  return item.points.length === 0 ? [] : [pointsBox(item.points)];
}
