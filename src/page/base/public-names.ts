import { refreshAllDateRows } from "./date-row";
import {
  beginHeavyOperation,
  endHeavyOperation,
  heavyOperationState,
  isHeavyOperationActive,
} from "./heavy-operations";
import { showAppAlert, showAppConfirm, showAppModalAlert, showAppModalConfirm, showEditorAlert } from "./messages";

export const baseNames = {
  showAppModalAlert,
  showAppModalConfirm,
  showEditorAlert,
  showAppAlert,
  showAppConfirm,
  refreshAllDateRows,

  __zkHeavyOperationState: heavyOperationState,
  __zkBeginHeavyOperation: beginHeavyOperation,
  __zkEndHeavyOperation: endHeavyOperation,
  __zkIsHeavyOperationActive: isHeavyOperationActive,
};
