/*
 * Connects the palette buttons to the commands of the program through a table keyed by each
 * button's data-action. One listener on the palette serves all the buttons, while the look of the
 * outline and pin buttons is driven the other way, by changes of canvas mode, selection and cards.
 * The palette must already be built when this is installed, since the pin button is labelled at
 * once.
 */
import { onCanvasMode, setCanvasMode } from "../../canvas/surface";
import { onSelectionChange } from "../../document/selection";
import { onDocumentChange } from "../../document/store";
import { moveCardText, pinButtonText, resetCardText, togglePins } from "../card-tools";
import { createLine, createText } from "../create";
import { cancelImageizeCapture, startOrTakePicture } from "../images/capture";
import { toggleAllSelected } from "../select-all";
import { deleteSelection, duplicateSelection, toggleVisibilityOfSelection } from "../selection-commands";
import { openGaijiApp } from "./gaiji";
import { paletteButton } from "./markup";

/** What the buttons do, by their action. 線削除 and 軽量 belong to the lines, which give them theirs. */
const ACTIONS: Readonly<Record<string, () => unknown>> = {
  "add-title": () => createText("title"),
  "add-text": () => createText("text"),
  "add-okugaki": () => createText("okugaki"),
  "add-sticky": () => createText("sticky"),
  "mask-add": () => setCanvasMode("mask"),
  "add-spouse": () => createLine("spouse"),
  "add-parent-child": () => createLine("parent-child"),
  "add-adoption": () => createLine("adoption"),
  "add-wave": () => createLine("wave"),
  "toggle-visibility": toggleVisibilityOfSelection,
  duplicate: duplicateSelection,
  delete: deleteSelection,
  lightweight: cancelImageizeCapture,
  imageize: startOrTakePicture,
  "text-up": () => moveCardText(0, -2),
  "text-down": () => moveCardText(0, 2),
  "text-left": () => moveCardText(-2, 0),
  "text-right": () => moveCardText(2, 0),
  "text-reset": resetCardText,
  "select-all-objects": toggleAllSelected,
  "range-move": () => setCanvasMode("range"),
  "pin-toggle": togglePins,
  "gaiji-app": openGaijiApp,
};

/** Gives the buttons their actions, and marks the outline that is being drawn. */
export function installPaletteActions(palette: HTMLElement): void {
  palette.addEventListener(
    "click",
    ({ target }) => {
      // The click may land on something inside a button, so the button is looked for upwards; a
      // click between buttons gives undefined.
      const action = (target as Element).closest<HTMLElement>(".palette-btn")?.dataset.action;
      // An action without an entry in the table does nothing here.
      if (action !== undefined) void ACTIONS[action]?.();
    },
    // 軽量 ends a capture before the lines hear of the click.
    true,
  );
  // The marks follow the mode and not the click, so they also go when Escape, an undo or a closed
  // outline ends the drawing.
  onCanvasMode((mode) => {
    paletteButton("range-move").classList.toggle("active", mode === "range");
    paletteButton("mask-add").classList.toggle("active", mode === "mask");
  });
  showPinButton();
  onSelectionChange(showPinButton);
  onDocumentChange((now, before) => {
    // Compares the list of cards by identity, so a change that keeps the same list, such as one of
    // zoom, does not touch the button.
    if (now.cards !== before.cards) showPinButton();
  });
}

function showPinButton(): void {
  const { label, title } = pinButtonText();
  const button = paletteButton("pin-toggle");
  // Runs at each change of selection, so the text is replaced only when it differs.
  if (button.textContent !== label) button.textContent = label;
  button.title = title;
}
