import type { Box } from "../../base/paper-geometry";
import { type CardFaceLine, cardFaceLines } from "../../persons/card-face";
import type { PicturedCard } from "../chart-picture";
import type { CoveredCharacter } from "../covered-text";
import { type Markup, styleOf, write } from "./markup";
import { textBox } from "./text-box";

const NO_BREAK_SPACE = "\u00a0";
const WIDE_SPACE = "\u3000";

/** A person in this box of a page. */
export function cardShape(card: PicturedCard, box: Box, inlineRelationName: boolean): Markup {
  const width = Math.max(16, box.width - 12.25);
  const lines = readableLines(card, inlineRelationName).flatMap((line) => drawLine(line, width));
  const style = styleOf({ width, "max-width": width });
  return textBox(
    { box, level: 20, inset: [6, 4.5, 6, 4.5], fill: "#ffffff", classes: "word-person-shape" },
    write("div", { class: "word-person-card", style }, ...lines),
  );
}

/** The lines of a card in their final texts: trimmed, and with blanks in place of what lies under a mask. */
function readableLines({ card, covered }: PicturedCard, inlineRelationName: boolean): readonly CardFaceLine[] {
  let drawn = 0;
  return cardFaceLines(card.dataset, inlineRelationName).map((line) => {
    // The blanks of a memo hold it in its column.
    const isTrimmed = line.part !== "memo";
    const read = (text: string) => readable(text, covered[drawn++] ?? [], isTrimmed);
    const label = line.form === "name-only" ? "" : read(line.label);
    // The card shows a blank between label and value.
    if (line.form === "inline" || line.form === "split-inline") drawn += 1;
    return { ...line, label, values: line.values.map(read) };
  });
}

function readable(text: string, covered: readonly CoveredCharacter[], isTrimmed: boolean): string {
  const start = isTrimmed ? text.length - text.trimStart().length : 0;
  const end = isTrimmed ? text.trimEnd().length : text.length;
  let [result, done] = ["", start];
  for (const { from, to, isWide } of covered) {
    result += text.slice(done, from) + (isWide ? WIDE_SPACE : NO_BREAK_SPACE);
    done = to;
  }
  return result + text.slice(done, end);
}

/** Word lays lines out well only when each is a division of its own, of fixed width. */
function drawLine({ form, part, label, values }: CardFaceLine, width: number): readonly Markup[] {
  const division = (classes: string, wraps: boolean, ...content: readonly (Markup | string)[]) => {
    const white = wraps ? "normal" : "nowrap";
    const style = styleOf({ width, "max-width": width, overflow: "hidden", "white-space": white });
    return write("div", { class: `word-card-line${classes}`, style }, ...content);
  };
  const [first = "", second = ""] = values;
  const value = (text: string) => write("span", { class: "word-card-value" }, text);
  const labelled = () =>
    division(
      "",
      false,
      write("span", { class: "word-card-label" }, label),
      write("span", { class: "word-card-spacer" }, WIDE_SPACE),
      value(first),
    );

  switch (form) {
    case "inline":
      return [labelled()];
    case "label-only":
      return [division("", false, label)];
    case "name-only":
      if (part !== "memo") return [division(" word-card-name-line", true, first)];
      return first
        .split(/\r\n|\r|\n/)
        .map((text) => division(" word-card-name-line word-card-memo-line", true, text || NO_BREAK_SPACE));
    case "split-inline": {
      // As wide as label and blank above it.
      const indent = styleOf({ display: "inline-block", width: `${[...label].length + 1}em` });
      const blank = write("span", { style: indent }, NO_BREAK_SPACE);
      const rest = second === "" ? [] : [division(" word-card-address-continuation", false, blank, value(second))];
      return [...(first === "" ? [] : [labelled()]), ...rest];
    }
    case "stacked":
    case "split-stacked": {
      const stacked = (classes: string, text: string) =>
        text === "" ? [] : [division(` word-card-line-stacked ${classes}`, false, text)];
      return [
        ...stacked("word-card-stacked-label", label),
        ...stacked("word-card-stacked-value", first),
        ...stacked("word-card-stacked-value word-card-address-continuation", second),
      ];
    }
  }
}
