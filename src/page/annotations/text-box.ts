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

/** The box that a new or edited text gets. It is estimated from its longest line, not measured. */
export function estimateAnnotationBox(item: Estimated): Size {
  const { beside, letterWidth, widest } = estimates[item.stampType === "none" ? item.kind : "stamped"];
  const lines = linesOf(item);
  const longest = Math.max(...lines.map((line) => line.length));
  const width = Math.min(widest, Math.ceil(longest * lettersPx(item) * letterWidth + beside));
  return { width: Math.max(smallestSize(item).width, width), height: heightOf(item, lines.length) };
}

/** The height that a text needs when its box gets another width. */
export function estimateHeight(item: Estimated, width: number): number {
  const { beside, letterWidth } = estimates[item.kind];
  const fitting = Math.max(1, Math.floor((width - beside) / (lettersPx(item) * letterWidth)));
  const wrapped = linesOf(item).map((line) => Math.max(1, Math.ceil(line.length / fitting)));
  return heightOf(
    item,
    wrapped.reduce((sum, count) => sum + count),
  );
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

/** Room beside and above the text in px, and what a line and a letter take in parts of the font size. */
const estimates = {
  title: { beside: 20, above: 12, lineHeight: 1.35, letterWidth: 0.95, widest: 1400 },
  okugaki: { beside: 24, above: 20, lineHeight: 1.7, letterWidth: 1.05, widest: 1800 },
  text: { beside: 16, above: 12, lineHeight: 1.5, letterWidth: 0.95, widest: 1800 },
  stamped: { beside: 84, above: 12, lineHeight: 1.5, letterWidth: 0.95, widest: 1800 },
};

function linesOf({ text }: Estimated): readonly string[] {
  return text.split(/\r?\n/);
}

/** From the stored size, also where the object follows the paper. */
function lettersPx({ kind, fontSize }: Estimated): number {
  return (parseFontSize(fontSize, STANDARD_SIZE[kind]) * 96) / 72;
}

function heightOf(item: Estimated, lines: number): number {
  const { above, lineHeight } = estimates[item.kind];
  return Math.max(smallestSize(item).height, Math.ceil(lines * Math.ceil(lettersPx(item) * lineHeight) + above));
}
