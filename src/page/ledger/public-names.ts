/*
 * Gathers the ledger's timings and the spreadsheet helpers under their public names.
 */
import { exportXlsx, xlsxStyle } from "../base/spreadsheet";
import { ledgerPerformance } from "./performance-status";

export const ledgerNames = {
  __zkStage4A8LedgerPerformance: ledgerPerformance,
  __exportXlsx: exportXlsx,
  __xlsxStyle: xlsxStyle,
};
