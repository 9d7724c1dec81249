/*
 * Offers the dialog's functions and the document's data under fixed names in one object.
 */
import { saveCsvFile } from "../base/csv-file";
import { currentDocument } from "../document/store";
import { openCardEditorFromLedgerId } from "../editor/open-person";
import { closeKosekiDialog, handleOpenPersonFromKosekiId, openKosekiDialog } from "./dialog";

export const kosekiNames = {
  openKosekiInfoModal: () => openKosekiDialog("registers"),
  closeKosekiInfoModal: closeKosekiDialog,
  handleOpenPersonFromKosekiId,
  openCardEditorFromLedgerId,
  __exportCsvUtf16le: saveCsvFile,

  // A getter, since a plain property would keep the memos of whichever document was current when
  // the object was built.
  get __kosekiInfoMemoMap() {
    return currentDocument().kosekiInfoMemos;
  },
  get __kosekiRequestRows() {
    return currentDocument().kosekiRequestRows;
  },
};
