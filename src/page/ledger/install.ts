import { command } from "../base/commands";
import { finalizePendingImport } from "../canvas/pending-group";
import { installLedgerDialog, openLedger } from "./dialog";
import type { FormName, LedgerForm } from "./forms";

/** The button 台帳管理 and what it opens. */
export function installLedger(forms: Readonly<Record<FormName, LedgerForm>>): void {
  installLedgerDialog(forms);
  command("btnLedgerManage", () => {
    finalizePendingImport();
    openLedger();
  });
}
