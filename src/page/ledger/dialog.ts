import type { FormName } from "./forms";

/** Shows a form of the open ledger. "form4" without a calculation is "form1". */
export function showForm(_name: FormName): void {}
