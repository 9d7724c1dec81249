/*
 * Measures the opening of the ledger, the building of its forms and a tick in one of them. Most
 * operations need a finished calculation, so after() calculates and opens the ledger once for a
 * project, and its runs then repeat the operation alone. The ledger is closed before another
 * project is loaded, and once more at the end.
 */
import { byId } from "../page/base/elements";
import { currentDocument, replaceDocument } from "../page/document/store";
import type { ProjectDocument } from "../page/document/types";
import { calculateInheritance } from "../page/inheritance/calculate";
import { followWholeChain } from "../page/inheritance/calculate-chain";
import { shownCalculation } from "../page/inheritance/calculation";
import { firstStage } from "../page/inheritance/chain";
import { closeLedger, openLedger, showForm } from "../page/ledger/dialog";
import { form2 } from "../page/ledger/form2/view";
import { form3Blocks } from "../page/ledger/form3/blocks";
import { form3 } from "../page/ledger/form3/view";
import { form4 } from "../page/ledger/form4/view";
import type { LedgerForm } from "../page/ledger/forms";
import { changeCard, onPage } from "./on-page";
import { time } from "./timing";

/** Prints how long the user waits for the forms of the ledger. */
export async function benchLedger(): Promise<void> {
  await time({
    "open the ledger with form 1": onPage((run) => {
      // Closed first, so that each run opens the ledger anew, with a reading that has just
      // changed.
      closeLedger();
      changeCard({ dataset: { kana: `ハナコ${run}` } });
      openLedger();
    }),
    "show form 2": after(showFirst, () => show(form2)),
    "tick 廃除 in form 2": after(showFirst, () => {
      showForm("form2");
      byId("廃除-L0003").click();
    }),
    "show form 3 after a chain": after(followWholeChain, () => {
      countAnew();
      show(form3);
    }),
    "show form 4 after a chain": after(followWholeChain, () => {
      countAnew();
      show(form4);
    }),
  });
  closeLedger();
}

const showFirst = () => calculateInheritance({ fromLedger: true, jump: firstStage("L0001") });

/** An operation in the open ledger, when the calculation is done. */
function after(calculate: () => Promise<unknown>, operation: () => void) {
  return (project: ProjectDocument) => {
    closeLedger();
    replaceDocument(project);
    // The calculation starts once, during the preparation. Later runs await the same settled
    // promise, which costs next to nothing.
    const isCalculated = calculate().then(openLedger);
    return async () => {
      await isCalculated;
      operation();
      document.body.getBoundingClientRect();
    };
  };
}

/** What forms 3 and 4 are made of is known from the run before. */
function countAnew(): void {
  // The copy is a new object with the same content, so a result remembered for the shown
  // calculation itself is not found for it. A calculation must be on display here, which is why
  // this runs only after a chain.
  form3Blocks(currentDocument(), { ...shownCalculation()! });
}

function show(form: LedgerForm): void {
  // The form of the run before is replaced, so forms do not pile up in the host.
  byId("ledgerContentHost").replaceChildren(form.build());
}
