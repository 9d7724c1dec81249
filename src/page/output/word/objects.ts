import type { Box, Place, Point } from "../../base/paper-geometry";
import { pointsBox } from "../../base/polygon";
import type { PicturedText } from "../chart-picture";
import { lineBreak, type Markup, styleOf, write } from "./markup";
import { boxOn, shapeStyle } from "./page";
import { LINE_HEIGHT, STAMP_SIZE } from "./style-sheet";
import { type TextBox, textBox } from "./text-box";
import { linesOf, NO_BREAK_SPACE, withAllBlanks } from "./text-lines";

/** A title, a text, 奥書き or a sticky note in this box of a page. */
export function textShape(object: PicturedText, box: Box): Markup {
  const { kind, text, lineStarts, stamp, fontSizePt } = object;
  const lines = linesOf(text, lineStarts).map(withAllBlanks);
  // Word makes the line with the stamp as high as the stamp needs.
  const firstSize = stamp === "" ? fontSizePt : Math.max(STAMP_SIZE, fontSizePt);
  const textHeight = LINE_HEIGHT[kind] * (firstSize + (lines.length - 1) * fontSizePt);
  const classes = `word-annotation-shape word-${kind}`;
  return textBox({ box, textHeight, level: 24, classes, ...lookOf(object) }, ...contentOf(object, lines));
}

/** What lies under a mask is not in the file. The mask also hides lines and cards' edges, as it does on the canvas. */
export function maskShape(points: readonly Point[], page: Place): Markup {
  const { left, top, width, height } = pointsBox(points);
  const box = { left, top, width: Math.max(1, width), height: Math.max(1, height) };
  const corners = points.map(({ x, y }) =>
    [(x - left) / box.width, (y - top) / box.height].map((part) => Math.round(part * 21600)).join(","),
  );
  return write(
    "v:shape",
    {
      style: shapeStyle(boxOn(page, box), 22),
      coordsize: "21600,21600",
      fillcolor: "#ffffff",
      filled: "t",
      stroked: "f",
      "o:allowincell": "f",
    },
    write("v:path", { v: `m ${corners.join(" l ")} x e` }),
    write("v:fill", { type: "solid", color: "#ffffff" }),
    write("v:stroke", { on: "f" }),
  );
}

/** A picture that lies beside the text of the file, under this name. */
export function imageShape(contentId: string, box: Box): Markup {
  return write(
    "v:rect",
    { style: shapeStyle(box, 60), filled: "f", stroked: "f", "o:allowincell": "f" },
    write("v:imagedata", { src: `cid:${contentId}`, "o:title": "画像化" }),
  );
}

function lookOf({ kind, whiteBackground }: PicturedText): Pick<TextBox, "fill" | "frame" | "inset"> {
  if (kind === "sticky") return { fill: "#fff3a6", inset: [0, 0, 0, 0] };
  if (kind === "okugaki") return { fill: "#ffffff", frame: 1.2, inset: [6, 4, 6, 4] };
  return whiteBackground ? { fill: "#ffffff", inset: [2, 2, 2, 2] } : { inset: [0, 0, 0, 0] };
}

function contentOf({ kind, stamp, fontSizePt, bold }: PicturedText, lines: readonly string[]): readonly Markup[] {
  const font = { "font-size": fontSizePt, "font-weight": bold ? "700" : "400" };
  if (stamp === "") {
    const style = styleOf({ ...font, "white-space": "nowrap" });
    return lines.map((line) => write("div", { class: `word-annotation-${kind}`, style }, line || NO_BREAK_SPACE));
  }
  const broken = lines.flatMap((line, index) => (index === 0 ? [line] : [lineBreak, line]));
  return [
    write(
      "div",
      { class: "word-annotation-text", style: styleOf(font) },
      write("span", { class: "word-annotation-stamp" }, stamp),
      write("span", { class: "word-annotation-stamp-text" }, ...broken),
    ),
  ];
}
