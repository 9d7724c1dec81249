import { currentDocument } from "../../document/store";
import { acceptedNewLaw, type ChainStage, onCalculationChange } from "../../inheritance/calculation";
import { inheritanceAuditLog } from "./log";

/** Milliseconds since 1970, with the fractions that it takes to time a calculation. */
export const now = () => performance.timeOrigin + performance.now();

/** What comparisons of calculations found. */
export const calculationLog = inheritanceAuditLog(now);

/** Every run notes the inheritance that it shows. It is compared when somebody asks for the result. */
export function recordCalculations(): void {
  let noted: ChainStage | undefined;
  onCalculationChange((calculation) => {
    // The same stage again: only what is left of the chain was given up.
    if (calculation === undefined || calculation.shown === noted) return;
    const { shown, durationMs = 0 } = calculation;
    noted = shown;
    const options = { estateBasis: shown.estateBasis, newLawFor: acceptedNewLaw(), skipNextSuccessionDepth: true };
    const document = currentDocument();
    calculationLog.noteCalculation({ document, decedentId: shown.ledgerId, order: shown.order, options, durationMs });
  });
}
