/** One of the ledger's forms. It is built anew when one of its inputs is another object than before. */
export interface LedgerForm {
  readonly inputs: () => readonly unknown[];
  readonly build: () => HTMLElement;
}

export type FormName = "form1" | "form2" | "form3" | "form4";
