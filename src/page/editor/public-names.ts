import { operationPerformance } from "../lines/performance-status";
import { lastLoadStatus } from "../project/session";
import { savePersonFromButton, summaryRecord } from "./dialog/dialog";
import { inputRecoveryLog, recoverEditorInput } from "./dialog/input-recovery";
import { lastPersonSave } from "./session";

export const editorNames = {
  __savePersonFromButton: savePersonFromButton,
  __zelkoraRecoverEditorInput: recoverEditorInput,
  __zelkoraInputRecoveryLog: inputRecoveryLog,
  __zkStage3AEnsureStatus: () => lastPersonSave().comparison,
  __zkStage3A2EnsureStatus: () => lastPersonSave().parentChild,
  __zkStage3A3EnsureStatus: () => lastPersonSave().adoption,
  __zkStage3A4EnsureStatus: () => lastPersonSave().spouse,
  __zkStage4A4OperationPerformance: operationPerformance(summaryRecord.read),

  get __zkStage4A5SaveTransactionStatus() {
    return lastPersonSave(lastLoadStatus()).transaction;
  },
  get __zelkoraStage2BRelationSummaryStatus() {
    return summaryRecord.read().status;
  },
  get __zelkoraStage2BRelationSummaryTally() {
    return summaryRecord.read().tally;
  },
};
