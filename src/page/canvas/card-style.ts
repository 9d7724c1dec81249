import { fontSizeCss } from "../base/card-font";
import { currentDocument, onDocumentChange } from "../document/store";
import type { DisplaySettings, ProjectDocument } from "../document/types";
import { letterWidth, lineRoom, onLetterWidthChange } from "./letter-width";

/** Keeps the card size and font of the project in the style variables from which all cards take them. */
export function followDisplaySettings(): void {
  followDisplay(applyDisplayState);
  onLetterWidthChange(() => applyDisplayState(currentDocument().display));
}

/** Shows the display settings now and after each change. */
export function followDisplay(show: (display: DisplaySettings) => void): void {
  show(currentDocument().display);
  onDocumentChange((now, before) => {
    if (now.display !== before.display) show(now.display);
  });
}

/** The font size of all cards. Points are its unit everywhere. */
function zkGetPaperFontSizePt(): number {
  return currentDocument().display.personCardFontSizePt;
}

/** The font of all cards, for what is handed outside this program. */
export function paperFontSettings() {
  const fontSizePt = zkGetPaperFontSizePt();
  const fontFamily = currentDocument().display.personCardFontFamily;
  return { fontFamily, fontSize: fontSizeCss(fontSizePt), fontSizePt, unit: "pt" };
}

/** The project with other display settings; the same project when it has them already. */
export function withDisplay(project: ProjectDocument, changes: Partial<DisplaySettings>): ProjectDocument {
  const { display } = project;
  const settings = Object.keys(changes) as (keyof DisplaySettings)[];
  if (settings.every((setting) => changes[setting] === display[setting])) return project;
  return { ...project, display: { ...display, ...changes } };
}

/**
 * The step by which a chart notes how wide its letters are where it gets its first mask, or with masks another font. As long
 * as it has masks, its lines then begin in the same places on every screen.
 */
export function withLetterWidth(now: ProjectDocument, before: ProjectDocument): ProjectDocument {
  if (!hasMasks(now)) return withDisplay(now, { personCardLetterWidth: undefined });
  const isSameFont =
    now.display.personCardFontFamily === before.display.personCardFontFamily &&
    now.display.personCardFontSizePt === before.display.personCardFontSizePt;
  if (isSameFont && hasMasks(before)) return now;
  return withDisplay(now, { personCardLetterWidth: letterWidth(now.display) });
}

function hasMasks({ annotations }: ProjectDocument): boolean {
  return annotations?.items.some(({ type }) => type === "mask") ?? false;
}

/** An empty size removes its variable; the style sheet then holds the standard one. */
function applyDisplayState(display: DisplaySettings): void {
  const { style } = document.documentElement;
  // First, since it can measure: after the others all cards would be laid out for that.
  style.setProperty("--person-card-line-room", String(lineRoom(display)));
  style.setProperty("--person-card-font-family", display.personCardFontFamily);
  style.setProperty("--person-card-font-size", fontSizeCss(display.personCardFontSizePt));
  style.setProperty("--person-card-width", display.personCardWidth);
  style.setProperty("--person-card-height", display.personCardHeight);
}
