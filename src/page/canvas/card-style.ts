import { zkFontSizePtCss } from "../base/card-font";
import { currentDocument, onDocumentChange } from "../document/store";
import type { DisplaySettings } from "../document/types";

/** Keeps the card size and font of the project in the style variables from which all cards take them. */
export function followDisplaySettings(): void {
  applyDisplayState(currentDocument().display);
  onDocumentChange((now, before) => {
    if (now.display !== before.display) applyDisplayState(now.display);
  });
}

/** An empty size removes its variable; the style sheet then holds the standard one. */
function applyDisplayState(display: DisplaySettings): void {
  const { style } = document.documentElement;
  style.setProperty("--person-card-font-family", display.personCardFontFamily);
  style.setProperty("--person-card-font-size", zkFontSizePtCss(display.personCardFontSizePt));
  style.setProperty("--person-card-width", display.personCardWidth);
  style.setProperty("--person-card-height", display.personCardHeight);
}
