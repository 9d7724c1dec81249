import { pointsBox } from "../../annotations/bounds";
import type { DrawnAnnotation } from "../../annotations/drawn";
import type { Box, Place, Point } from "../../base/paper-geometry";
import { lineBreak, type Markup, styleOf, write } from "./markup";
import { boxOn, shapeStyle } from "./page";
import { type TextBox, textBox } from "./text-box";

type DrawnText = Extract<DrawnAnnotation, { readonly text: string }>;

/** A title, a text, 奥書き or a sticky note in this box of a page. */
export function textShape(object: DrawnText, box: Box): Markup {
  const classes = `word-annotation-shape word-${object.kind}`;
  return textBox({ box, level: 24, classes, ...lookOf(object) }, ...contentOf(object));
}

/** What lies under a mask is not in the file. The mask also hides lines and cards' edges, as it does on the canvas. */
export function maskShape(points: readonly Point[], page: Place): Markup {
  const { left, top, width, height } = pointsBox(points);
  const box = { left, top, width: Math.max(1, width), height: Math.max(1, height) };
  const corners = points.map(({ x, y }) =>
    [(x - left) / box.width, (y - top) / box.height].map((part) => Math.round(part * 21600)).join(","),
  );
  const [first, ...others] = corners;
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
    write("v:path", { v: `m ${first} l ${others.join(" ")} x e` }),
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

function lookOf({ kind, whiteBackground }: DrawnText): Pick<TextBox, "fill" | "frame" | "inset"> {
  if (kind === "sticky") return { fill: "#fff3a6", inset: [0, 0, 0, 0] };
  if (kind === "okugaki") return { fill: "#ffffff", frame: 1.2, inset: [6, 4, 6, 4] };
  return whiteBackground ? { fill: "#ffffff", inset: [2, 2, 2, 2] } : { inset: [0, 0, 0, 0] };
}

function contentOf({ kind, text, stamp, fontSizePt, bold }: DrawnText): readonly Markup[] {
  const font = { "font-size": fontSizePt, "font-weight": bold ? "700" : "400" };
  const lines = text.split(/\r\n|\r|\n/);
  if (stamp === "") {
    const style = styleOf({ ...font, "white-space": "nowrap" });
    return lines.map((line) => write("div", { class: `word-annotation-${kind}`, style }, line || "\u00a0"));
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
