import { clamp } from "../base/numbers";
import { canvasSize, type Point, type Size } from "../base/paper-geometry";
import type { LineItem, LineType } from "./item";

export interface Stroke {
  readonly points: readonly Point[];
  readonly dashed: boolean;
}

/** The size in which a line is drawn: never thinner or shorter than 12 px, and no longer than the largest paper. */
export function lineSize({ width, height }: Size): Size {
  return { width: clamp(width, 12, LONGEST), height: clamp(height, 12, LONGEST) };
}

/** The class by which style sheets know a type of line. */
export function shapeClass(lineType: LineType): string {
  return lineType === "spouse" ? "double" : lineType;
}

/** What a line is drawn from, within its box and not turned. */
export function lineStrokes(lineType: LineItem["lineType"], box: Size): readonly Stroke[] {
  const { width, height } = lineSize(box);
  const dashed = lineType === "adoption";
  return outlines(lineType, width, height).map((points) => ({ points, dashed }));
}

/** The strokes where they run on the chart. */
export function strokesOnChart(line: LineItem): readonly Stroke[] {
  const { width, height } = lineSize(line);
  const [middleX, middleY] = [width / 2, height / 2];
  const angle = (line.rotation * Math.PI) / 180;
  const [sin, cos] = [Math.sin(angle), Math.cos(angle)];
  const place = ({ x, y }: Point): Point => {
    const [dx, dy] = [x - middleX, y - middleY];
    return { x: line.left + middleX + dx * cos - dy * sin, y: line.top + middleY + dx * sin + dy * cos };
  };
  return lineStrokes(line.lineType, line).map((stroke) => ({ ...stroke, points: stroke.points.map(place) }));
}

/** A wave along the middle of a box: the one shape for canvas and outputs. */
export function wavePoints(width: unknown, height: unknown): readonly Point[] {
  const [w, h] = [Math.max(1, Number(width) || 0), Math.max(1, Number(height) || 0)];
  const amplitude = Math.min(6, Math.max(3, 0.28 * h));
  const at = (x: number): Point => ({ x, y: h / 2 + amplitude * Math.sin((2 * Math.PI * x) / PERIOD) });
  const points = Array.from({ length: Math.floor(w / STEP) + 1 }, (_, index) => at(index * STEP));
  return points.at(-1)!.x === w ? points : [...points, at(w)];
}

/** A path through points, with one decimal each. */
export function wavePath(points: readonly Point[]): string {
  return points.length === 0 ? "" : `M${points.map(({ x, y }) => `${x.toFixed(1)},${y.toFixed(1)}`).join(" L")}`;
}

const LONGEST = canvasSize({ cols: 10, rows: 10 }).height;
const PERIOD = 16;
const STEP = 2;

function outlines(lineType: LineItem["lineType"], width: number, height: number): readonly (readonly Point[])[] {
  if (lineType === "spouse") return [upright(6, 0, height), upright(Math.max(10, width - 6), 0, height)];
  if (lineType === "wave") return [wavePoints(width, height)];
  if (lineType === "sibling") {
    const y = Math.round(0.35 * height);
    const foot = Math.max(y + 18, height - 8);
    const drops = [0.22, 0.5, 0.78].map((part) => upright(Math.round(part * width), y, foot));
    return [level(10, y, Math.max(20, width - 10)), ...drops];
  }
  return [level(0, Math.round(height / 2), width)];
}

function upright(x: number, from: number, to: number): readonly Point[] {
  return [
    { x, y: from },
    { x, y: to },
  ];
}

function level(from: number, y: number, to: number): readonly Point[] {
  return [
    { x: from, y },
    { x: to, y },
  ];
}
