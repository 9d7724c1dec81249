import { zkParseFontSizePt } from "../base/card-font";
import { clamp } from "../base/numbers";
import type { Size } from "../base/paper-geometry";
import type { DisplaySettings } from "../document/types";
import type { TextItem, TextKind } from "./item";

/** The font size in which an object is shown: its own or, where it follows the paper, that of the cards. */
export function effectiveFontSize(
  { kind, fontSize, followsPaper }: Pick<TextItem, "kind" | "fontSize" | "followsPaper">,
  display: DisplaySettings,
): number {
  return zkParseFontSizePt(followsPaper ? paperFontSize(display) : fontSize, STANDARD_SIZE[kind]);
}

/** The font size of the cards, as far as objects follow it. */
export function paperFontSize({ personCardFontSizePt }: DisplaySettings): number {
  return clamp(personCardFontSizePt, 8, 26);
}

/** The box that a new or edited text gets. It is estimated from its longest line, not measured. */
export function estimateAnnotationBox({ kind, text, fontSize, stamp }: Estimated): Size {
  const size = (zkParseFontSizePt(fontSize, STANDARD_SIZE[kind]) * 96) / 72;
  const lines = text.split(/\r?\n/);
  const longest = Math.max(...lines.map((line) => line.length));
  const { beside, above, lineHeight, letterWidth, widest } = estimates[stamp === "" ? kind : "stamped"];
  const { width, height } = smallestSize({ kind, stamp });
  return {
    width: Math.max(width, Math.min(widest, Math.ceil(longest * size * letterWidth + beside))),
    height: Math.max(height, Math.ceil(lines.length * Math.ceil(size * lineHeight) + above)),
  };
}

/** No text box is drawn smaller, whatever is stored. */
export function smallestSize({ kind, stamp }: Pick<TextItem, "kind" | "stamp">): Size {
  if (stamp !== "") return { width: 72, height: 44 };
  return SMALLEST[kind];
}

type Estimated = Pick<TextItem, "text" | "fontSize" | "stamp"> & { readonly kind: Exclude<TextKind, "sticky"> };

const STANDARD_SIZE: Readonly<Record<TextKind, number>> = { title: 18, text: 12, okugaki: 12, sticky: 12 };

const SMALLEST: Readonly<Record<TextKind, Size>> = {
  title: { width: 140, height: 42 },
  text: { width: 24, height: 44 },
  okugaki: { width: 220, height: 72 },
  sticky: { width: 120, height: 72 },
};

const estimates = {
  title: { beside: 20, above: 12, lineHeight: 1.35, letterWidth: 0.95, widest: 1400 },
  okugaki: { beside: 24, above: 20, lineHeight: 1.7, letterWidth: 1.05, widest: 1800 },
  stamped: { beside: 84, above: 12, lineHeight: 1.5, letterWidth: 0.95, widest: 1800 },
  text: { beside: 16, above: 12, lineHeight: 1.5, letterWidth: 0.95, widest: 1800 },
};
