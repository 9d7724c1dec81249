import { fontSizeCss } from "../base/card-font";
import { element } from "../base/elements";
import { createListeners } from "../document/listeners";
import type { DisplaySettings } from "../document/types";

const LETTERS = 100;

/** By font, in px. */
const widths = new Map<string, number>();
const widthListeners = createListeners<[]>();

/** How wide a kanji of the cards is on this screen. Small ones take whole dots, so the scaling of Windows matters. */
export function letterWidth({ personCardFontFamily, personCardFontSizePt }: DisplaySettings): number {
  const fontSize = fontSizeCss(personCardFontSizePt);
  const font = `${fontSize} ${personCardFontFamily}`;
  return widths.get(font) ?? followWidth(font, { fontSize, fontFamily: personCardFontFamily });
}

/** Hears when letters have become wider or narrower, as on another screen, before the next frame is painted. */
export function onLetterWidthChange(listener: () => void): void {
  widthListeners.add(listener);
}

/** By how much lines need more room here than on the screen whose letter width was noted, to begin where they did there. */
export function lineRoom(display: DisplaySettings): number {
  const noted = display.personCardLetterWidth;
  const room = noted === undefined ? 1 : letterWidth(display) / noted;
  // The browser rounds widths. Without a little more, a line that was just full could lose its last letter.
  return room > 1 ? room + 0.0002 : room;
}

/** Keeps a sample of the font on the page, beside the canvas with its zoom. */
function followWidth(font: string, style: Partial<CSSStyleDeclaration>): number {
  const sample = element("div", { class: "letter-sample", "aria-hidden": "true" }, "国".repeat(LETTERS));
  Object.assign(sample.style, style);
  document.body.append(sample);
  const measure = () => {
    const width = sample.getBoundingClientRect().width / LETTERS;
    widths.set(font, width);
    return width;
  };
  new ResizeObserver(() => {
    if (widths.get(font) !== measure()) widthListeners.tell();
  }).observe(sample);
  return measure();
}
