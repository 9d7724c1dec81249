import { errorText } from "#shared/errors";
import { runningDrag, startDrag } from "../../base/drag";
import { byId, element } from "../../base/elements";
import { showAlert } from "../../base/messages";
import { painted } from "../../base/painted";
import type { Box } from "../../base/paper-geometry";
import { canvasPoint, setCanvasMode } from "../../canvas/surface";
import { clearSelection } from "../../document/selection";
import { changeDocument, currentDocument, onDocumentChange } from "../../document/store";
import { isLightweightModeActive } from "../../lines/lightweight";
import { boxStyle } from "../bounds";
import { firstFrame, getNearestPaperRect, HANDLES, type Handle, moveCaptureFrame, resizeCaptureFrame } from "./frame";
import { addImage, RASTERIZED_IMAGE_LIMIT } from "./image-item";
import { selectImage } from "./image-objects";
import { createRasterizedPng } from "./picture";

/** What is to be in the picture, while the user chooses it and while the picture is made. */
interface Capture {
  frame: Box;
  isBusy: boolean;
}

let capture: Capture | undefined;
let frameElement: HTMLElement;

/** Puts the frame on the canvas, hidden. Another project, or another state of this one, ends a capture. */
export function installCapture(): void {
  const handles = HANDLES.map((handle) => element("div", { class: "imageize-resize-handle", "data-handle": handle }));
  frameElement = element("div", { class: "imageize-capture-frame" }, ...handles);
  byId("mainCanvas").append(frameElement);
  show();
  onDocumentChange((_now, _before, why) => {
    if (why !== "edit") cancelImageizeCapture();
  });
}

/** Also true while the picture is made. */
export function isCapturing(): boolean {
  return capture !== undefined;
}

/** 画像化 shows the frame; pressed again, now as 撮影, it takes the picture. */
export async function startOrTakePicture(): Promise<void> {
  if (capture === undefined) startCapture();
  else await takePicture(capture);
}

/** False when there was nothing to end. */
export function cancelImageizeCapture(): boolean {
  if (capture === undefined) return false;
  capture = undefined;
  show();
  return true;
}

/** Lets the pointer that pressed the frame move or resize it. True when the press was for the frame. */
export function pressFrame(press: PointerEvent): boolean {
  const now = capture;
  if (now === undefined || press.button !== 0 || !frameElement.contains(press.target as Node)) return false;
  if (now.isBusy || runningDrag() !== undefined) return true;
  const handle = (press.target as HTMLElement).dataset.handle as Handle | undefined;
  const { frame } = now;
  const start = canvasPoint(press.clientX, press.clientY);
  startDrag(press, {
    kind: "capture frame",
    threshold: 0,
    move({ clientX, clientY }) {
      const { x, y } = canvasPoint(clientX, clientY);
      const [dx, dy, pages] = [x - start.x, y - start.y, currentDocument().paper];
      now.frame =
        handle === undefined
          ? moveCaptureFrame(frame, dx, dy, pages)
          : resizeCaptureFrame(handle, frame, dx, dy, pages);
      show();
    },
    cancel() {
      now.frame = frame;
      show();
    },
  });
  return true;
}

const LIMIT_MESSAGE = "画像は2枚まで作成できます。不要な画像を削除してから、もう一度お試しください。";

function startCapture(): void {
  if (isFull()) {
    void showAlert(LIMIT_MESSAGE);
    return;
  }
  if (isLightweightModeActive()) {
    void showAlert("画像化する場合は、軽量モードを解除してください。");
    return;
  }
  setCanvasMode("");
  clearSelection();
  const { left, top, width, height } = byId("canvasViewport").getBoundingClientRect();
  const middle = canvasPoint(left + width / 2, top + height / 2);
  capture = { frame: firstFrame(getNearestPaperRect(middle, currentDocument().paper)), isBusy: false };
  show();
}

async function takePicture(now: Capture): Promise<void> {
  if (now.isBusy) return;
  if (isFull()) {
    cancelImageizeCapture();
    void showAlert(LIMIT_MESSAGE);
    return;
  }
  now.isBusy = true;
  show();
  await painted();
  // Escape or another project may have come in between.
  if (capture !== now) return;
  try {
    const { frame } = now;
    const src = createRasterizedPng(frame);
    const id = `zk-image-${currentDocument().rasterizedImages.nextId}`;
    const box = { ...frame, left: frame.left + SHIFT, top: frame.top + SHIFT };
    changeDocument((project) => addImage(project, { src, box }, new Date()));
    cancelImageizeCapture();
    selectImage(id);
  } catch (error) {
    console.error("[画像化]", error);
    now.isBusy = false;
    show();
    void showAlert(["画像化できませんでした。", errorText(error)].join("\n").trim());
  }
}

/** So far right and down from its frame, so that the picture is seen beside what it shows. */
const SHIFT = 24;

function isFull(): boolean {
  return currentDocument().rasterizedImages.items.length >= RASTERIZED_IMAGE_LIMIT;
}

function show(): void {
  frameElement.hidden = capture === undefined;
  if (capture !== undefined) Object.assign(frameElement.style, boxStyle(capture.frame));
  showButton(capture === undefined ? "idle" : capture.isBusy ? "busy" : "framing");
}

const BUTTON = {
  idle: {
    label: "画像化",
    title:
      "画像化する範囲を指定します。開始後は撮影範囲枠を調整し、再度このボタンで撮影します。Escキーで中止できます。",
  },
  framing: { label: "撮影", title: "撮影範囲枠の内容を画像化します。Escキーで中止できます。" },
  busy: { label: "画像化中…", title: "画像を作成しています。" },
};

function showButton(state: keyof typeof BUTTON): void {
  const button = byId("zkImageizeButton", HTMLButtonElement);
  button.textContent = BUTTON[state].label;
  button.title = BUTTON[state].title;
  button.disabled = state === "busy";
  button.ariaPressed = String(state !== "idle");
  button.classList.toggle("active", state !== "idle");
  button.classList.toggle("zk-imageize-capture-active", state === "framing");
}
