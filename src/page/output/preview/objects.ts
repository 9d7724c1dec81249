import type { DrawnAnnotation } from "../../annotations/drawn";
import { shapeClass, wavePath } from "../../annotations/line-shapes";
import { createSvg, pointsText } from "../../annotations/svg";
import { fontSizeCss } from "../../base/card-font";
import { element } from "../../base/elements";
import { type Box, PAGE_HEIGHT, PAGE_WIDTH, type Place, pxToMmX, pxToMmY } from "../../base/paper-geometry";
import { pointsBox } from "../../base/polygon";
import type { RelationshipLine } from "../../lines/line";

/** The box of a line, with the 2 px around it in which a page edge may cut its stroke. Places of lines are whole numbers. */
export function reachOf({ points }: RelationshipLine): Box {
  const { left, top, width, height } = pointsBox(points);
  return { left: left - 2.5, top: top - 2.5, width: width + 5, height: height + 5 };
}

/** The relationship lines of a page, under everything else. */
export function drawLines(lines: readonly RelationshipLine[], page: Place): SVGElement {
  const drawing = drawingOf(page, "preview-relationship-overlay");
  drawing.append(
    ...lines.map(({ points, classes }) =>
      createSvg("path", { class: ["relationship-visible", ...classes].join(" "), d: wavePath(points) }),
    ),
  );
  return drawing;
}

/** Something that the user put on the chart beside the cards, as a page shows it. */
export function drawObject(object: DrawnAnnotation, page: Place): Element {
  if (object.kind === "line") return drawLine(object, page);
  if (object.kind === "mask") {
    const drawing = drawingOf(page, "preview-mask");
    drawing.append(createSvg("polygon", { points: pointsText(object.points) }));
    return drawing;
  }
  if (object.kind === "image") {
    const { box, src } = object;
    const picture = element("img", { class: "preview-rasterized-image", src, alt: "画像化した相続関係図" });
    Object.assign(picture.style, placeOn(page, box), {
      width: `${pxToMmX(box.width)}mm`,
      height: `${pxToMmY(box.height)}mm`,
    });
    return picture;
  }
  return drawText(object, page);
}

type Drawn<Kind> = Extract<DrawnAnnotation, { readonly kind: Kind }>;

function drawLine({ id, lineType, box, rotation, whiteBackground, strokes }: Drawn<"line">, page: Place): SVGElement {
  const drawing = drawingOf(page, `annotation-line preview-annotation-line ${shapeClass(lineType)}`);
  drawing.dataset.sourceId = id;
  if (whiteBackground) {
    const { left, top, width, height } = box;
    const transform = `rotate(${rotation} ${left + width / 2} ${top + height / 2})`;
    drawing.append(createSvg("rect", { x: left, y: top, width, height, transform }));
  }
  drawing.append(
    ...strokes.map(({ points }) => createSvg("path", { class: "preview-annotation-line-seg", d: wavePath(points) })),
  );
  return drawing;
}

function drawText(object: Drawn<"title" | "text" | "okugaki" | "sticky">, page: Place): HTMLElement {
  const { id, kind, box, text, stamp, fontSizePt, bold, whiteBackground } = object;
  const classes = ["annotation-item", "preview-annotation-item", `annotation-${kind}`];
  if (whiteBackground) classes.push("white-background");
  if (stamp !== "") classes.push("annotation-text-with-stamp");
  const content =
    stamp === ""
      ? [text]
      : [
          element("span", { class: "annotation-stamp" }, stamp),
          element("span", { class: "annotation-stamp-text" }, text),
        ];
  const drawn = element("div", { class: classes.join(" "), "data-source-id": id }, ...content);
  Object.assign(drawn.style, placeOn(page, box), {
    // In px, so that lines break where they do on the canvas. Only a sticky note is as wide as its text: in whole px,
    // as it was measured, the text could be too wide for it.
    width: `${kind === "sticky" ? box.width + 0.5 : box.width}px`,
    minHeight: `${box.height}px`,
    fontSize: fontSizeCss(fontSizePt),
    fontWeight: bold ? "700" : "400",
  });
  return drawn;
}

/** A drawing as large as the sheet, in canvas px. */
function drawingOf({ left, top }: Place, className: string): SVGElement {
  const viewBox = `${left} ${top} ${PAGE_WIDTH} ${PAGE_HEIGHT}`;
  return createSvg("svg", { class: `preview-drawing ${className}`, viewBox, preserveAspectRatio: "none" });
}

/** Where something stands on its sheet, as the style of its element. */
export function placeOn(page: Place, { left, top }: Place) {
  return { left: `${pxToMmX(left - page.left)}mm`, top: `${pxToMmY(top - page.top)}mm` };
}
