/*
 * Gathers functions of the base modules in one object under the names by which others may call
 * them. Several names share one function, so a change to showAlert reaches three of them.
 */
import { refreshAllDateRows } from "./date-row";
import {
  beginHeavyOperation,
  endHeavyOperation,
  heavyOperationState,
  isHeavyOperationActive,
} from "./heavy-operations";
import { showAlert, showConfirm } from "./messages";

export const baseNames = {
  showAppModalAlert: showAlert,
  showAppModalConfirm: showConfirm,
  showEditorAlert: showAlert,
  showAppAlert: showAlert,
  showAppConfirm: showConfirm,
  refreshAllDateRows,

  __zkHeavyOperationState: heavyOperationState,
  __zkBeginHeavyOperation: beginHeavyOperation,
  __zkEndHeavyOperation: endHeavyOperation,
  __zkIsHeavyOperationActive: isHeavyOperationActive,
};
