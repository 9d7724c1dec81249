import { byId } from "../base/elements";
import { registerChangeStep } from "../document/store";
import { editItem } from "./edit";
import { installCapture, pressFrame } from "./images/capture";
import { pressImage, showImages } from "./images/image-objects";
import { installOutlines } from "./outline/install";
import { installPaletteActions } from "./palette/actions";
import { followGaijiApp } from "./palette/gaiji";
import { installPalette } from "./palette/window";
import { isOnHandle, itemUnder, pressObject } from "./press";
import { withObjectsOnPaper } from "./smaller-paper";
import { showAnnotations } from "./view";

/** Shows what the user put on the chart beside the cards, and the palette with which he does it. */
export function installAnnotations(): void {
  registerChangeStep(withObjectsOnPaper);
  const palette = installPalette();
  showAnnotations();
  showImages();
  installCapture();
  installOutlines();
  installPaletteActions(palette);
  followGaijiApp();
  byId("mainCanvas").addEventListener("dblclick", (event) => {
    const item = itemUnder(event);
    if (item !== undefined && !isOnHandle(event)) void editItem(item);
  });
}

/** Whether a press on the canvas was for something of this room, which then follows the pointer. */
export function pressAnnotation(press: PointerEvent): boolean {
  return pressFrame(press) || pressImage(press) || pressObject(press);
}
