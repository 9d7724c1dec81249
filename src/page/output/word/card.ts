import type { Box } from "../../base/paper-geometry";
import { fittedSpacing } from "../../canvas/fit";
import type { DisplaySettings } from "../../document/types";
import { type CardFaceLine, cardFaceLines } from "../../persons/card-face";
import type { PicturedCard } from "../chart-picture";
import { type Markup, styleOf, write } from "./markup";
import { LINE_HEIGHT } from "./style-sheet";
import { textBox } from "./text-box";
import { linesOf, NO_BREAK_SPACE, WIDE_SPACE, withAllBlanks } from "./text-lines";

/** A person in this box of a page. */
export function cardShape(card: PicturedCard, box: Box, display: DisplaySettings): Markup {
  // A card that was made smaller has less room beside its text on the canvas too.
  const beside = fittedSpacing(card.card.dataset) === "" ? 6 : 4;
  const width = Math.max(16, box.width - 2 * beside - 0.25);
  const lines = readableLines(card, display.inlineRelationName).flatMap((line) => drawLine(line, width));
  const style = styleOf({ width, "max-width": width });
  return textBox(
    {
      box,
      textHeight: lines.length * LINE_HEIGHT.card * display.personCardFontSizePt,
      level: 20,
      inset: [beside, 4.5, beside, 4.5],
      fill: "#ffffff",
      classes: "word-person-shape",
    },
    write("div", { class: "word-person-card", style }, ...lines),
  );
}

interface ReadableLine extends Pick<CardFaceLine, "form" | "part" | "label"> {
  /** On as many lines as the canvas has for them. */
  readonly values: readonly string[];
}

/** The lines of a card in their final texts: trimmed, and with blanks in place of what lies under a mask. */
function readableLines(
  { card, covered, lineStarts }: PicturedCard,
  inlineRelationName: boolean,
): readonly ReadableLine[] {
  let drawn = 0;
  return cardFaceLines(card.dataset, inlineRelationName).map((line) => {
    const read = (text: string) => {
      const [first = "", ...others] = linesOf(text.trimEnd(), lineStarts[drawn], covered[drawn]);
      drawn += 1;
      // The blanks of a memo hold it in its column.
      const blanks = line.part === "memo" ? 0 : text.length - text.trimStart().length;
      return [first.slice(blanks), ...others];
    };
    const label = line.form === "name-only" ? "" : read(line.label).join("");
    // The card shows a blank between label and value.
    if (line.form === "inline" || line.form === "split-inline") drawn += 1;
    return { ...line, label, values: line.values.flatMap(read) };
  });
}

/** Word lays lines out well only when each is a division of its own, of fixed width. */
function drawLine({ form, part, label, values }: ReadableLine, width: number): readonly Markup[] {
  const division = (classes: string, wraps: boolean, ...content: readonly (Markup | string)[]) => {
    const white = wraps ? "normal" : "nowrap";
    const style = styleOf({ width, "max-width": width, overflow: "hidden", "white-space": white });
    return write("div", { class: `word-card-line${classes}`, style }, ...content);
  };
  const value = (text: string) => write("span", { class: "word-card-value" }, text);

  switch (form) {
    case "label-only":
      return [division("", false, label)];
    case "name-only": {
      const classes = part === "memo" ? " word-card-name-line word-card-memo-line" : " word-card-name-line";
      const shown = part === "memo" ? values.map(withAllBlanks) : values;
      return shown.map((text) => division(classes, true, text || NO_BREAK_SPACE));
    }
    case "inline":
    case "split-inline": {
      return values.map((text, index) => {
        if (index === 0) {
          const spacer = write("span", { class: "word-card-spacer" }, WIDE_SPACE);
          return division("", false, write("span", { class: "word-card-label" }, label), spacer, value(text));
        }
        // As wide as label and blank above it.
        const indent = styleOf({ display: "inline-block", width: `${[...label].length + 1}em` });
        const blank = write("span", { style: indent }, NO_BREAK_SPACE);
        return division(" word-card-address-continuation", false, blank, value(text));
      });
    }
    case "stacked":
    case "split-stacked": {
      const stacked = (classes: string, text: string) => division(` word-card-line-stacked ${classes}`, false, text);
      const [first = "", ...others] = values;
      return [
        stacked("word-card-stacked-label", label),
        stacked("word-card-stacked-value", first),
        ...others.map((text) => stacked("word-card-stacked-value word-card-address-continuation", text)),
      ];
    }
  }
}
