import { saveCsvFile } from "../base/csv-file";
import { currentDocument } from "../document/store";
import { openCardEditorFromLedgerId } from "../editor/open-person";
import { closeKosekiDialog, handleOpenPersonFromKosekiId, openKosekiDialog } from "./dialog";

export const kosekiMembers = {
  openKosekiInfoModal: () => openKosekiDialog("registers"),
  closeKosekiInfoModal: closeKosekiDialog,
  handleOpenPersonFromKosekiId,
  openCardEditorFromLedgerId,
  __exportCsvUtf16le: saveCsvFile,
};

/** What is found under these names is worked out anew each time. */
export const kosekiValues = {
  __kosekiInfoMemoMap: () => currentDocument().kosekiInfoMemos,
  __kosekiRequestRows: () => currentDocument().kosekiRequestRows,
};
