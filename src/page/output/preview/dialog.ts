/*
 * Shows the chart as sheets in a window, zooms them and passes them on for export. The window is
 * built at first need and kept, while its sheets are drawn anew for each opening and removed after
 * closing. Whether it holds sheets therefore decides if the export takes those or draws fresh
 * ones.
 */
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
/**
 * Stays set after a closing, so that a late answer can be told from that of a newer opening.
 */
let dialog: DialogHandle<never> | undefined;
let zoom = 1;

/** Shows the chart as the sheets that will be printed. */
export async function openPrintPreview(): Promise<void> {
  // Drawn before the window is touched: when drawing fails, nothing opens and nothing in it
  // changes.
  const drawn = await drawSheets();
  if (drawn.length === 0) return;
  const { backdrop, body, sheets, print } = shownPreview();
  sheets.replaceChildren(...drawn);
  const opened = openDialog(backdrop, { focus: print });
  dialog = opened;
  // Measures the sheets, so they must be in place by now. It also scrolls to keep the middle,
  // which is why the jump to the top left follows it.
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

/** Prints what the preview shows, whatever its zoom; while it is closed, the chart as it is now. */
export async function exportPdfUsingPreview(): Promise<void> {
  // The zoom is set on the wrapper and only its children are taken, so it does not reach the PDF.
  const shown = [...shownPreview().sheets.children];
  await exportPdf(shown.length > 0 ? shown : await drawSheets());
}

/** None after a failure, of which the user has been told. */
async function drawSheets(): Promise<readonly HTMLElement[]> {
  finalizePendingImport();
  const lines = await prepareLinesForOutput();
  return lines === undefined ? [] : buildSheets(pictureChart(lines));
}

/** What is in the middle stays there. The layout of the sheets never changes: it decides where lines break. */
function applyPreviewZoom(wanted: number): void {
  const { body, frame, sheets, label } = shownPreview();
  // The middle of the view as a share of the whole, taken before the scale changes. With
  // scrollLeft 300, clientWidth 800 and scrollWidth 1400 it is 700 / 1400 = 0.5; if scrollWidth
  // becomes 1600, the view scrolls to 0.5 * 1600 - 400 = 400.
  const across = (body.scrollLeft + body.clientWidth / 2) / body.scrollWidth;
  const down = (body.scrollTop + body.clientHeight / 2) / body.scrollHeight;
  // Callers may step past the ends: 0.3 - 0.1 becomes 0.25.
  zoom = clamp(wanted, SMALLEST, LARGEST);
  label.textContent = `${Math.round(zoom * 100)}%`;
  // A transform leaves offsetWidth and offsetHeight unscaled, hence the multiplication for the
  // frame: 800 px at zoom 0.5 make it 400 px wide.
  sheets.style.transform = `scale(${zoom})`;
  // The frame is as large as the sheets are seen, so that the scroll bars fit them.
  Object.assign(frame.style, { width: `${sheets.offsetWidth * zoom}px`, height: `${sheets.offsetHeight * zoom}px` });
  body.scrollTo(across * body.scrollWidth - body.clientWidth / 2, down * body.scrollHeight - body.clientHeight / 2);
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
  // Must not be passive, or preventDefault could not stop the browser's own zoom. Without Ctrl or
  // Meta the wheel scrolls as usual.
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
