/*
 * Times the building and masking of a report for each chart. The chart goes into the document
 * store beforehand, because `buildReportObject` is handed only the tester's own entries.
 */
import { buildReportObject } from "../page/diagnostics/report/collect";
import { maskedFile } from "../page/diagnostics/report/download";
import { replaceDocument } from "../page/document/store";
import { time } from "./timing";

const NOTHING = { category: "", summary: "", steps: "", expected: "", actual: "", severity: "", freeNote: "" };

/** Prints how long a tester waits for his report. */
export async function benchReport(): Promise<void> {
  await time({
    "build and mask a report": (chart) => {
      replaceDocument(chart);
      return () => maskedFile(buildReportObject({ ...NOTHING, tester: "山田" }));
    },
  });
}
