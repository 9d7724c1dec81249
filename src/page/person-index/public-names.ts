/*
 * Gathers the two functions that open the dialogs of the person index in one object.
 */
import { openPersonIndexCaseListDialog } from "./case-list-dialog";
import { openPersonIndexRegisterDialog } from "./register-dialog";

export const personIndexNames = { openPersonIndexRegisterDialog, openPersonIndexCaseListDialog };
