import type { Box, Point, Size } from "../base/paper-geometry";
import { currentDocument } from "../document/store";
import type { ProjectDocument } from "../document/types";
import { defaultSize } from "./bounds";
import { imageItems } from "./images/image-item";
import { type LineItem, type LineType, STAMPS, type Stamp, type TextItem, type TextKind } from "./item";
import { lineSize, type Stroke, strokesOnChart } from "./line-shapes";
import { annotationItems } from "./state";
import { effectiveFontSize } from "./text-box";
import { sizeOnCanvas } from "./view";

/** What stands on the chart beside cards and relationship lines, as plain data. A box is as large as on the canvas, before anything turns it. */
export type DrawnAnnotation =
  | {
      readonly kind: "line";
      readonly id: string;
      readonly lineType: LineType;
      readonly box: Box;
      /** Degrees about the middle of the box, by which the white background is turned. */
      readonly rotation: number;
      readonly whiteBackground: boolean;
      /** Turned and placed on the chart already. */
      readonly strokes: readonly Stroke[];
    }
  | { readonly kind: "mask"; readonly id: string; readonly points: readonly Point[] }
  | {
      readonly kind: TextKind;
      readonly id: string;
      readonly box: Box;
      readonly text: string;
      readonly stamp: Stamp;
      readonly fontSizePt: number;
      readonly fontFamily: string;
      readonly bold: boolean;
      readonly whiteBackground: boolean;
    }
  | { readonly kind: "image"; readonly id: string; readonly box: Box; readonly src: string };

/**
 * Everything visible beside cards and relationship lines, rearmost first, in canvas px: lines, masks, text boxes,
 * images. Cards lie between lines and masks. Hidden objects are left out.
 */
export function annotationsInDrawingOrder(): readonly DrawnAnnotation[] {
  return drawnAnnotations(currentDocument(), sizeOnCanvas);
}

/** The same for any project. `sizeOf` knows the size of what is on the canvas. */
export function drawnAnnotations(
  project: ProjectDocument,
  sizeOf: (id: string) => Size | undefined,
): readonly DrawnAnnotation[] {
  const lines: DrawnAnnotation[] = [];
  const masks: DrawnAnnotation[] = [];
  const texts: DrawnAnnotation[] = [];
  for (const item of annotationItems(project)) {
    if (item.hidden) continue;
    if (item.kind === "line") lines.push(drawnLine(item));
    else if (item.kind === "mask") masks.push({ kind: "mask", id: item.id, points: item.points });
    else texts.push(drawnText(item, sizeOf(item.id) ?? defaultSize(item), project));
  }
  const images = imageItems(project).map((image): DrawnAnnotation => ({ kind: "image", ...image }));
  return [...lines, ...masks, ...texts, ...images];
}

function drawnLine(line: LineItem): DrawnAnnotation {
  const { id, left, top, rotation, whiteBackground } = line;
  return {
    kind: "line",
    id,
    lineType: line.lineType ?? "parent-child",
    box: { left, top, ...lineSize(line) },
    rotation,
    whiteBackground,
    strokes: strokesOnChart(line),
  };
}

function drawnText(item: TextItem, size: Size, { display }: ProjectDocument): DrawnAnnotation {
  const { kind, id, left, top, text, bold, whiteBackground } = item;
  return {
    kind,
    id,
    box: { left, top, ...size },
    text,
    stamp: STAMPS[item.stampType],
    fontSizePt: effectiveFontSize(item, display),
    fontFamily: display.personCardFontFamily,
    bold,
    whiteBackground,
  };
}
