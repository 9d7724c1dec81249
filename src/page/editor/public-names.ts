/*
 * Lists the dialog's save and input recovery functions under the prefixed names for outside use.
 */
import { savePersonFromButton } from "./dialog/dialog";
import { inputRecoveryLog, recoverEditorInput } from "./dialog/input-recovery";

export const editorNames = {
  __savePersonFromButton: savePersonFromButton,
  __zelkoraRecoverEditorInput: recoverEditorInput,
  __zelkoraInputRecoveryLog: inputRecoveryLog,
};
