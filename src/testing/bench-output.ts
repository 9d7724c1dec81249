import { byId } from "../page/base/elements";
import { replaceDocument } from "../page/document/store";
import { relationshipLines } from "../page/lines/chart-lines";
import { pictureChart } from "../page/output/chart-picture";
import { printDocument } from "../page/output/pdf/print-document";
import { closePrintPreview, openPrintPreview } from "../page/output/preview/dialog";
import { wordDocument } from "../page/output/word/document";
import { time } from "./timing";

/** Prints how long the user waits for the preview, and then for what is made of the chart before it is saved. */
export async function benchOutput(): Promise<void> {
  const openPreview = async () => {
    await openPrintPreview();
    document.body.getBoundingClientRect();
  };
  await time({
    "open the print preview": (chart) => {
      replaceDocument(chart);
      return openPreview;
    },
    "write the text that is printed": (chart) => {
      replaceDocument(chart);
      const isOpen = openPreview();
      return async () => {
        await isOpen;
        printDocument([...byId("printPreviewSheets").children]);
      };
    },
    "write the Word document": (chart) => {
      replaceDocument(chart);
      // They are there before the user is asked how Word is to draw them.
      const lines = relationshipLines();
      return () => wordDocument(pictureChart(lines), [], chart.display, "stable-shape");
    },
  });
  closePrintPreview();
}
