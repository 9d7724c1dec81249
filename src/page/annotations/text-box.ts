import { parseFontSize } from "../base/card-font";
import { clamp } from "../base/numbers";
import type { Size } from "../base/paper-geometry";
import type { DisplaySettings } from "../document/types";
import type { TextItem, TextKind } from "./item";

/** The font size in which an object is shown: its own or, where it follows the paper, that of the cards. */
export function effectiveFontSize(
  { kind, fontSize, followsPaper }: Pick<TextItem, "kind" | "fontSize" | "followsPaper">,
  display: DisplaySettings,
): number {
  return parseFontSize(followsPaper ? paperFontSize(display) : fontSize, STANDARD_SIZE[kind]);
}

/** The font size of the cards, as far as objects follow it. */
export function paperFontSize({ personCardFontSizePt }: DisplaySettings): number {
  return clamp(personCardFontSizePt, 8, 26);
}

/** The box that a new or edited text gets: its longest line has room, as far as the paper has. It is estimated, not measured. */
export function estimateAnnotationBox(item: Estimated, paperWidth: number): Size {
  const longest = Math.max(...lineLengths(item));
  const wanted = Math.ceil(longest * letterWidth(item) + roomBeside(item));
  const width = Math.max(smallestSize(item).width, Math.min(wanted, paperWidth));
  return { width, height: estimateHeight(item, width) };
}

/** The height that a text needs when its box gets another width. */
export function estimateHeight(item: Estimated, width: number): number {
  const { above, lineHeight } = ESTIMATES[item.kind];
  // What was rounded is no lack of room.
  const fitting = Math.max(1, Math.floor((width - roomBeside(item)) / letterWidth(item) + 0.001));
  const lines = lineLengths(item).reduce((sum, length) => sum + Math.max(1, Math.ceil(length / fitting)), 0);
  return Math.max(smallestSize(item).height, Math.ceil(lines * Math.ceil(fontPx(item) * lineHeight) + above));
}

/** No text box is drawn smaller, whatever is stored. */
export function smallestSize({ kind, stampType }: Pick<TextItem, "kind" | "stampType">): Size {
  return SMALLEST[stampType === "none" ? kind : "stamped"];
}

type Estimated = Pick<TextItem, "text" | "fontSize" | "stampType"> & { readonly kind: Exclude<TextKind, "sticky"> };

const STANDARD_SIZE: Readonly<Record<TextKind, number>> = { title: 18, text: 12, okugaki: 12, sticky: 12 };

const SMALLEST: Readonly<Record<TextKind | "stamped", Size>> = {
  title: { width: 140, height: 42 },
  text: { width: 24, height: 44 },
  stamped: { width: 72, height: 44 },
  okugaki: { width: 220, height: 72 },
  sticky: { width: 120, height: 72 },
};

/** Room beside and above the text in px, and what a letter and a line take in parts of the font size. */
const ESTIMATES = {
  title: { beside: 20, above: 12, letterWidth: 1, lineHeight: 1.35 },
  okugaki: { beside: 24, above: 20, letterWidth: 1.05, lineHeight: 1.7 },
  text: { beside: 16, above: 12, letterWidth: 1, lineHeight: 1.5 },
};

function letterWidth(item: Estimated): number {
  return fontPx(item) * ESTIMATES[item.kind].letterWidth;
}

/** A stamp is three times as large as the text, and at least 60 px wide. */
function roomBeside(item: Estimated): number {
  return item.stampType === "none" ? ESTIMATES[item.kind].beside : Math.max(60, 3 * fontPx(item)) + 24;
}

/** In letters. A tab is as wide as two of them. */
function lineLengths({ text }: Estimated): readonly number[] {
  return text.split(/\r?\n/).map((line) => line.replaceAll("\t", "  ").length);
}

/** From the stored size, also where the object follows the paper. */
function fontPx({ kind, fontSize }: Estimated): number {
  return (parseFontSize(fontSize, STANDARD_SIZE[kind]) * 96) / 72;
}
