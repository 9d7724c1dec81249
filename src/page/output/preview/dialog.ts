import "./dialog.css";
import { button, createWindow } from "../../base/dialog-parts";
import { type DialogHandle, openDialog } from "../../base/dialogs";
import { element } from "../../base/elements";
import { clamp } from "../../base/numbers";
import { finalizePendingImport } from "../../canvas/pending-group";
import { prepareLinesForOutput } from "../../lines/lightweight";
import { pictureChart } from "../chart-picture";
import { exportPdf } from "../pdf/export";
import { buildSheets } from "./sheets";

const SMALLEST = 0.25;
const LARGEST = 1.5;
const STEP = 0.1;

let preview: ReturnType<typeof createPreview> | undefined;
let dialog: DialogHandle<never> | undefined;
let zoom = 1;

/** Shows the chart as the sheets that will be printed. */
export async function openPrintPreview(): Promise<void> {
  if (!(await drawSheets())) return;
  const { backdrop, body, sheets, print } = shownPreview();
  const opened = openDialog(backdrop, { focus: print });
  dialog = opened;
  applyPreviewZoom(1);
  body.scrollTo(0, 0);
  void opened.answer.then(() => {
    // Nobody may print a chart of earlier.
    if (dialog === opened) sheets.replaceChildren();
  });
}

export function closePrintPreview(): void {
  dialog?.close();
}

/** Prints the sheets of the preview, whatever its zoom, and tells the user how it went. */
export async function exportPdfUsingPreview(): Promise<void> {
  const { sheets } = shownPreview();
  if (sheets.childElementCount === 0) await drawSheets();
  await exportPdf(sheets);
}

/** False after a failure, of which the user has been told. */
async function drawSheets(): Promise<boolean> {
  finalizePendingImport();
  const lines = await prepareLinesForOutput();
  if (lines === undefined) return false;
  shownPreview().sheets.replaceChildren(...buildSheets(pictureChart(lines)));
  return true;
}

/** The frame is as large as the sheets are seen, so that the scroll bars fit them. Their layout never changes. */
function applyPreviewZoom(wanted: number): void {
  const { body, frame, sheets, label } = shownPreview();
  const before = zoom;
  zoom = clamp(wanted, SMALLEST, LARGEST);
  label.textContent = `${Math.round(zoom * 100)}%`;
  sheets.style.transform = `scale(${zoom})`;
  const middle = body.scrollTop + body.clientHeight / 2;
  Object.assign(frame.style, { width: `${sheets.offsetWidth * zoom}px`, height: `${sheets.offsetHeight * zoom}px` });
  body.scrollTop = (middle * zoom) / before - body.clientHeight / 2;
}

function shownPreview() {
  preview ??= createPreview();
  return preview;
}

function createPreview() {
  const zoomOut = button("−", { id: "previewZoomOut", title: "縮小" });
  const label = element("span", { id: "previewZoomLabel" }, "100%");
  const zoomIn = button("＋", { id: "previewZoomIn", title: "拡大" });
  const reset = button("リセット", { id: "previewZoomFit", title: "100％に戻す" });
  const close = button("閉じる", { id: "closePrintPreview" });
  const print = button("PDF作成", { id: "printFromPreview", class: "btn primary" });
  const summary = element("div", { id: "printPreviewSummary" });
  const sheets = element("div", { id: "printPreviewSheets", class: "preview-sheet-wrap" });
  const frame = element("div", { class: "preview-frame" }, sheets);
  const { backdrop, box, head, body } = createWindow(
    "printPreviewModal",
    element("h2", { id: "printPreviewTitle" }, "PDFプレビュー"),
    {
      head: [element("div", { class: "preview-zoom" }, zoomOut, label, zoomIn, reset)],
      closeButton: close,
      body: [frame],
      foot: [summary, print],
      moves: false,
    },
  );
  backdrop.classList.add("print-preview-backdrop");
  box.classList.add("print-preview-modal");
  head.classList.add("print-preview-head");
  body.classList.add("print-preview-body");
  box.lastElementChild!.classList.add("print-preview-foot");

  zoomOut.onclick = () => applyPreviewZoom(zoom - STEP);
  zoomIn.onclick = () => applyPreviewZoom(zoom + STEP);
  reset.onclick = () => applyPreviewZoom(1);
  close.onclick = closePrintPreview;
  print.onclick = () => void exportPdfUsingPreview();
  body.addEventListener(
    "wheel",
    (event) => {
      if (!event.ctrlKey && !event.metaKey) return;
      event.preventDefault();
      applyPreviewZoom(event.deltaY < 0 ? zoom + STEP : zoom - STEP);
    },
    { passive: false },
  );
  return { backdrop, body, frame, sheets, label, print };
}
