import "./outline.css";
import { button } from "../../base/dialog-parts";
import { startDrag } from "../../base/drag";
import { placeInside } from "../../base/drag-by-head";
import { byId, element } from "../../base/elements";
import type { Point } from "../../base/paper-geometry";
import { type CanvasMode, canvasPoint, onCanvasMode, setCanvasMode, windowPoint } from "../../canvas/surface";
import { onDocumentChange } from "../../document/store";
import { createSvg, pointsText } from "../svg";

export interface OutlineTool {
  /** Also the first part of its class names; the style sheet has the colours. */
  readonly mode: Exclude<CanvasMode, "">;
  readonly hint: string;
  /** Gets an outline of three or more points once the user has closed it. */
  readonly done: (points: readonly Point[]) => void;
}

/** There is at most one at a time, whichever tool draws it. */
let points: readonly Point[] = [];

/** What the user has drawn of the present outline. */
export function outlineInProgress(): readonly Point[] {
  return points;
}

/**
 * Lets the user draw an outline on the canvas, point by point, as long as the canvas is in the tool's mode. A double
 * click or YES beside a point closes it; with fewer than three points nothing comes of it.
 */
export function installOutlineTool({ mode, hint, done }: OutlineTool): void {
  const drawing = createSvg("svg");
  const overlay = element("div", { class: `outline-overlay ${mode}-overlay`, hidden: true }, drawing);
  const hintBox = element("div", { class: `outline-hint ${mode}-hint`, role: "status", hidden: true }, hint);
  const yes = button("YES", { class: "small-btn yes" });
  const no = button("NO", { class: "small-btn no" });
  const confirm = element("div", { class: `outline-confirm ${mode}-confirm`, hidden: true }, yes, no);
  byId("mainCanvas").append(overlay);
  document.querySelector(".workspace")!.append(hintBox);
  document.body.append(confirm);

  let pointer: Point | undefined;
  /** The point at which the pointer is, and the one beside which YES and NO stand; −1 for none. */
  let hot = -1;
  let asked = -1;
  /** Whether the last click set a point: the second one of a double click then sets another at the same place. */
  let hasSetPoint = false;

  const show = () => {
    drawing.replaceChildren(...drawOutline(mode, points, pointer, hot));
    overlay.classList.toggle("on-point", hot >= 0);
    placeConfirm();
  };
  const placeConfirm = () => {
    const point = points[asked];
    confirm.hidden = point === undefined;
    if (point === undefined) return;
    const { x, y } = windowPoint(point);
    placeInside(confirm, x + 14, y - 18);
  };
  const finish = () => {
    const outline = points;
    setCanvasMode("");
    if (outline.length >= 3) done(outline);
  };

  onCanvasMode((now) => {
    const isOn = now === mode;
    [points, pointer, hot, asked] = [[], undefined, -1, -1];
    overlay.hidden = !isOn;
    hintBox.hidden = !isOn;
    show();
  });
  onDocumentChange((now, before) => {
    if (now.display.zoomScale !== before.display.zoomScale) placeConfirm();
  });
  byId("canvasViewport").addEventListener("scroll", placeConfirm);

  overlay.addEventListener("pointermove", (event) => {
    pointer = canvasPoint(event.clientX, event.clientY);
    hot = pointAt(points, pointer);
    show();
  });
  overlay.addEventListener("pointerleave", () => {
    [pointer, hot] = [undefined, -1];
    show();
  });
  overlay.addEventListener("pointerdown", (press) => {
    const moving = pointAt(points, canvasPoint(press.clientX, press.clientY));
    if (press.button !== 0 || moving < 0) return;
    const before = points;
    const moveTo = (place: Point) => {
      [points, pointer, hot] = [before.with(moving, wholePoint(place)), place, moving];
      show();
    };
    startDrag(press, {
      kind: "outline point",
      threshold: 0,
      move: ({ clientX, clientY }) => moveTo(canvasPoint(clientX, clientY)),
      cancel: () => moveTo(before[moving]!),
    });
  });
  overlay.addEventListener("click", ({ clientX, clientY, detail }) => {
    const place = canvasPoint(clientX, clientY);
    hasSetPoint = pointAt(points, place) < 0 || (detail === 2 && hasSetPoint);
    if (!hasSetPoint) return;
    [points, pointer, hot, asked] = [[...points, wholePoint(place)], place, -1, -1];
    show();
  });
  overlay.addEventListener("dblclick", ({ clientX, clientY }) => {
    points = withoutDoubleClick(points, wholePoint(canvasPoint(clientX, clientY)));
    finish();
  });
  overlay.addEventListener("contextmenu", (event) => {
    event.preventDefault();
    asked = pointAt(points, canvasPoint(event.clientX, event.clientY));
    hot = asked;
    show();
  });
  yes.addEventListener("click", finish);
  no.addEventListener("click", () => {
    asked = -1;
    show();
  });
}

/** An outline without the points that the two clicks of a double click have just added to it. */
function withoutDoubleClick(points: readonly Point[], { x, y }: Point): readonly Point[] {
  const isThere = (point: Point) => Math.abs(point.x - x) <= 3 && Math.abs(point.y - y) <= 3;
  let count = points.length;
  while (count > 3 && count > points.length - 2 && isThere(points[count - 1]!)) count -= 1;
  return points.slice(0, count);
}

/** In canvas px. */
const RADIUS = 12;

function pointAt(points: readonly Point[], { x, y }: Point): number {
  return points.findLastIndex((point) => Math.hypot(point.x - x, point.y - y) <= RADIUS);
}

function wholePoint({ x, y }: Point): Point {
  return { x: Math.round(x), y: Math.round(y) };
}

function drawOutline(
  mode: string,
  points: readonly Point[],
  pointer: Point | undefined,
  hot: number,
): readonly SVGElement[] {
  const line = (name: string, from: Point | undefined, to: Point | undefined) =>
    from === undefined || to === undefined
      ? []
      : [createSvg("line", { class: name, x1: from.x, y1: from.y, x2: to.x, y2: to.y })];
  const path = createSvg("polyline", { class: `${mode}-path`, points: pointsText(points) });
  return [
    ...(points.length > 1 ? [path] : []),
    ...line(`${mode}-preview`, points.at(-1), pointer),
    ...line(`${mode}-preview ${mode}-preview-close`, points.length > 1 ? points[0] : undefined, pointer),
    ...points.map(({ x, y }, index) =>
      createSvg("circle", {
        class: index === hot ? `${mode}-point hot` : `${mode}-point`,
        "data-index": index,
        cx: x,
        cy: y,
        r: RADIUS,
      }),
    ),
  ];
}
