/*
 * Gathers opening, closing and exporting of the preview in one object.
 */
import { closePrintPreview, exportPdfUsingPreview, openPrintPreview } from "./preview/dialog";

export const outputNames = { openPrintPreview, closePrintPreview, exportPdfUsingPreview };
