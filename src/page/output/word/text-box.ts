import type { Box } from "../../base/paper-geometry";
import { type Markup, styleOf, write } from "./markup";
import { shapeStyle } from "./page";

export interface TextBox {
  /** On its page, in points. */
  readonly box: Box;
  /** What its lines need, in points. A box that is too low for them becomes higher, or Word would cut the last one. */
  readonly textHeight: number;
  readonly level: number;
  /** Left, top, right and bottom, in points. */
  readonly inset: readonly [number, number, number, number];
  /** Nothing lies behind the text when it is missing. */
  readonly fill?: string;
  /** The weight of a black frame, in points. */
  readonly frame?: number;
  readonly classes: string;
}

/**
 * A box of fixed size with text in it. Word makes it as wide as the page unless its content has a width of its own, and
 * keeps a frame that is not switched off in all three places.
 */
export function textBox(
  { box, textHeight, level, inset, fill, frame, classes }: TextBox,
  ...content: readonly Markup[]
): Markup {
  const [left, top, right, bottom] = inset;
  const { width } = box;
  const contentWidth = Math.max(6, width - left - right - 0.25);
  const noFrame = { "mso-line-color": "transparent", "mso-line-width-alt": "0" };
  const height = Math.max(8, box.height, top + textHeight + bottom);
  const sized = { ...box, width: Math.max(8, width), height };
  const style = { overflow: "hidden", "mso-fit-shape-to-text": "f", ...(frame === undefined && noFrame) };
  return write(
    "v:rect",
    {
      style: shapeStyle(sized, level) + styleOf(style),
      fillcolor: fill ?? "#ffffff",
      strokecolor: frame === undefined ? "none" : "#000000",
      strokeweight: frame ?? "0pt",
      filled: fill === undefined ? "f" : "t",
      stroked: frame === undefined ? "f" : "t",
      "o:allowincell": "f",
    },
    frame === undefined
      ? write("v:stroke", { on: "f", weight: "0pt", opacity: "0", color: "none" })
      : write("v:stroke", { on: "t", weight: frame, opacity: "1", color: "#000000" }),
    write(
      "v:textbox",
      { inset: inset.map((side) => `${side}pt`).join(","), style: "mso-fit-shape-to-text:f;overflow:hidden;" },
      write(
        "div",
        {
          class: `word-shape-box ${classes}`,
          style: styleOf({ width: contentWidth, "max-width": contentWidth, overflow: "hidden" }),
        },
        ...content,
      ),
    ),
  );
}
