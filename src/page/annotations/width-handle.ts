/*
 * Makes a sideways drag change the width of one item that is not a sticky. The starting width is
 * fixed at the press; each change adds `dx` to it, not to the previous result, and writes width,
 * height and position together.
 */
import { clamp } from "../base/numbers";
import { canvasSize } from "../base/paper-geometry";
import { clampItemToCanvas, defaultSize } from "./bounds";
import { startEditDrag } from "./edit-drag";
import type { TextItem } from "./item";
import { updateItems, withFields } from "./state";
import { estimateHeight, smallestSize } from "./text-box";
import { sizeOnCanvas } from "./view";

/** Lets the right edge of a title, text or 奥書き follow the pointer. Its left edge stays, and it gets the height that the text then needs. */
export function pullWidth(press: PointerEvent, item: TextItem): void {
  const { kind } = item;
  if (kind === "sticky") return;
  const smallest = smallestSize(item).width;
  // A width of 0 counts as none: then the size on the canvas is taken, or else the default size.
  const from = Math.max(smallest, item.width || (sizeOnCanvas(item.id) ?? defaultSize(item)).width);
  startEditDrag(press, {
    kind: "object width",
    begins: 1,
    change(project, { dx }) {
      const canvas = canvasSize(project.paper);
      const wanted = clamp(Math.round(from + dx), smallest, WIDEST[kind]);
      // The smallest width wins over the canvas edge: with 30 left and a smallest width of 40 it
      // is 40.
      const width = Math.max(smallest, Math.min(wanted, canvas.width - item.left));
      const height = estimateHeight({ ...item, kind }, width);
      const { left, top } = clampItemToCanvas({ left: item.left, top: item.top, width, height }, 0, canvas);
      const fields = { w: width, h: height, x: left, y: top };
      return updateItems(project, [item.id], (record) => withFields(record, fields));
    },
  });
}

const WIDEST = { title: 1200, text: 1600, okugaki: 1600 };
