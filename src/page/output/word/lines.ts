import type { DrawnAnnotation } from "../../annotations/drawn";
import type { Point } from "../../base/paper-geometry";
import type { RelationshipLine } from "../../lines/line";
import { type Markup, write } from "./markup";
import { shapeStyle } from "./page";

/** "stable-shape" draws level and upright lines as thin bars, which Word cannot tilt; "editable-line" lets the user drag their ends. */
export type LineMode = "stable-shape" | "editable-line";

/** A straight piece of a line. */
export interface Segment {
  readonly from: Point;
  readonly to: Point;
  readonly dashed: boolean;
  /** In points. */
  readonly weight: number;
  readonly level: number;
}

const COLOR = "#374151";

export function relationshipSegments({ points, classes }: RelationshipLine): readonly Segment[] {
  const weight = classes.includes("sibling-trunk") ? 1.4 : 1.15;
  return segmentsThrough(points, { dashed: classes.includes("adoption"), weight, level: 8 });
}

/** A wave is so fine that every second of its points is enough. */
export function annotationSegments({
  lineType,
  strokes,
}: Extract<DrawnAnnotation, { readonly kind: "line" }>): readonly Segment[] {
  const weight = lineType === "spouse" ? 1.1 : 1.15;
  return strokes.flatMap(({ points, dashed }) => {
    const kept = points.filter((_, index) => lineType !== "wave" || index % 2 === 0 || index === points.length - 1);
    return segmentsThrough(kept, { dashed, weight, level: 18 });
  });
}

/** One shape for a segment whose ends are points of its page. Its number is its own in the whole document. */
export function lineShape(segment: Segment, number: number, mode: LineMode): Markup {
  const { weight, dashed, level } = segment;
  const { from, to } = straightened(segment);
  const [left, top] = [Math.min(from.x, to.x), Math.min(from.y, to.y)];
  const [width, height] = [Math.abs(to.x - from.x), Math.abs(to.y - from.y)];
  const id = `wordLine${number}`;
  const isLevel = height < 0.01 && width > 0.01;
  const isUpright = width < 0.01 && height > 0.01;
  if (mode === "stable-shape" && !dashed && (isLevel || isUpright)) {
    const bar = isLevel
      ? { left, top: top - weight / 2, width: Math.max(SHORTEST, width), height: weight }
      : { left: left - weight / 2, top, width: weight, height: Math.max(SHORTEST, height) };
    return write(
      "v:rect",
      { id, style: shapeStyle(bar, level), fillcolor: COLOR, filled: "t", stroked: "f", "o:allowincell": "f" },
      write("v:fill", { type: "solid", color: COLOR }),
      write("v:stroke", { on: "f" }),
    );
  }
  const box = { left, top, width: Math.max(SHORTEST, width), height: Math.max(SHORTEST, height) };
  const end = ({ x, y }: Point) => `${(x - left).toFixed(2)}pt,${(y - top).toFixed(2)}pt`;
  return write(
    "v:line",
    { id, style: shapeStyle(box, level), from: end(from), to: end(to), strokecolor: COLOR, strokeweight: weight },
    write("v:stroke", { weight, dashstyle: dashed ? "dash" : undefined }),
  );
}

/** No shape is thinner than this, in points. */
const SHORTEST = 0.75;

function segmentsThrough(points: readonly Point[], look: Omit<Segment, "from" | "to">): readonly Segment[] {
  return points.slice(1).map((to, index) => ({ from: points[index]!, to, ...look }));
}

/** A line that is almost level or upright becomes so; a piece of a wave keeps its slant. */
function straightened({ from, to }: Segment): Pick<Segment, "from" | "to"> {
  const [width, height] = [Math.abs(to.x - from.x), Math.abs(to.y - from.y)];
  if (width > 0 && height <= Math.max(0.35, 0.01 * width)) {
    const y = (from.y + to.y) / 2;
    return { from: { x: from.x, y }, to: { x: to.x, y } };
  }
  if (height > 0 && width <= Math.max(0.35, 0.01 * height)) {
    const x = (from.x + to.x) / 2;
    return { from: { x, y: from.y }, to: { x, y: to.y } };
  }
  return { from, to };
}
