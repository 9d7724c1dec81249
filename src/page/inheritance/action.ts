import { heavyOperationState, withHeavyOperation } from "../base/heavy-operations";
import { shownCalculation } from "./calculation";

const ACTION = "inheritance-action";
const PROCESSING = "ledger-processing";

/** Runs a calculation or its end alone, with every question that it asks on the way. A second one is refused: "busy". */
export async function asOnlyAction<Result>(work: () => Result | Promise<Result>): Promise<Result | "busy"> {
  return isHeld(ACTION) ? "busy" : await withoutButtons(ACTION, work);
}

/** Runs work that shows the overlay. */
export async function asProcessing<Result>(work: () => Result | Promise<Result>): Promise<Result> {
  return await withoutButtons(PROCESSING, work);
}

/**
 * Disables what must not be pressed now. The functions here do it by themselves; a form that is put back into the page needs it
 * too.
 */
export function syncActionButtons(): void {
  const isBusy = isHeld(ACTION) || isHeld(PROCESSING);
  const isWithoutResult = shownCalculation() === undefined;
  for (const id of [...BUTTONS, ...RESULT_BUTTONS]) {
    const button = document.getElementById(id);
    if (!(button instanceof HTMLButtonElement)) continue;
    button.disabled = isBusy || (isWithoutResult && RESULT_BUTTONS.includes(id));
  }
}

const BUTTONS = [
  "btnQuickInheritance",
  "btnQuickInheritanceClear",
  "btnLedgerForm1",
  "btnLedgerForm2",
  "btnLedgerForm3",
  "btnLedgerForm4",
  "btnForm1Reload",
  "btnForm1ConsistencyCheck",
  "btnBuildForm2",
  "btnRunInheritance",
  "btnRebuildForm2",
  "btnRebuildForm3",
  "btnForm4Reload",
];
const RESULT_BUTTONS = ["btnRetroInheritance", "btnClearInheritanceFromLedger"];

async function withoutButtons<Result>(tag: string, work: () => Result | Promise<Result>): Promise<Result> {
  const focused = document.activeElement;
  try {
    return await withHeavyOperation(tag, () => {
      syncActionButtons();
      return work();
    });
  } finally {
    syncActionButtons();
    // A disabled button has lost the focus, and one in a form can have been built anew.
    if (document.activeElement === document.body && focused instanceof HTMLElement) {
      (document.getElementById(focused.id) ?? focused).focus({ preventScroll: true });
    }
  }
}

function isHeld(tag: string): boolean {
  return heavyOperationState.tags.has(tag);
}
