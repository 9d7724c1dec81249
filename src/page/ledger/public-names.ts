import { exportXlsx, xlsxStyle } from "../base/spreadsheet";
import { ledgerPerformance } from "./performance-status";
import { collectInheritanceReportSnapshot } from "./report-snapshot";

export const ledgerNames = {
  __zkCollectInheritanceReportSnapshot: collectInheritanceReportSnapshot,
  __zkStage4A8LedgerPerformance: ledgerPerformance,
  __exportXlsx: exportXlsx,
  __xlsxStyle: xlsxStyle,
};
