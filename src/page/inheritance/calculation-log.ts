import type { ProjectDocument } from "../document/types";
import { inheritanceAuditLog } from "../heirs/audit/log";
import type { ChainStage } from "./calculation";

/** Milliseconds since 1970, with the fractions that it takes to time a calculation. */
export const now = () => performance.timeOrigin + performance.now();

/** What comparisons of calculations found. */
export const calculationLog = inheritanceAuditLog(now);

/** Every run notes the inheritance that it shows. It is compared when somebody asks for the result. */
export function noteCalculation(
  document: ProjectDocument,
  { ledgerId, order, estateBasis }: ChainStage,
  newLawFor: ReadonlySet<string>,
  durationMs: number,
): void {
  const options = { estateBasis, newLawFor, skipNextSuccessionDepth: true };
  calculationLog.noteCalculation({ document, decedentId: ledgerId, order, options, durationMs });
}
