/*
 * Registers the four forms with the ledger dialog, resets three of them when a document is
 * restored, and ties the opening of the ledger to its button.
 */
import { command } from "../base/commands";
import { finalizePendingImport } from "../canvas/pending-group";
import { onDocumentChange } from "../document/store";
import { installLedgerDialog, openLedger } from "./dialog";
import { createForm1, type PersonIndexActions, resetForm1 } from "./form1/view";
import { form2, resetForm2 } from "./form2/view";
import { form3 } from "./form3/view";
import { form4, resetForm4 } from "./form4/view";

/** The button 台帳管理 and what it opens. */
export function installLedger(personIndex: PersonIndexActions): void {
  installLedgerDialog({ form1: createForm1(personIndex), form2, form3, form4 });
  onDocumentChange((_now, _before, why) => {
    // Ordinary edits must keep the pages and filters that the user has set.
    if (why !== "restore") return;
    resetForm1();
    resetForm2();
    resetForm4();
  });
  command("btnLedgerManage", () => {
    finalizePendingImport();
    openLedger();
  });
}
