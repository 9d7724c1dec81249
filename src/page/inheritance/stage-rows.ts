import type { ProjectDocument } from "../document/types";
import type { BuildOptions, Form2Row } from "../heirs/law/types";
import { buildForm2RowsForQuickCalculation } from "../heirs/quick-calculation";
import { relationsOf } from "../persons/relations";
import { acceptedNewLaw, type ChainStage, shownCalculation } from "./calculation";

type Inheritance = Pick<ChainStage, "ledgerId" | "estateBasis" | "order">;

/** One row for every person about one inheritance. Asked again, it answers from memory, as long as no person changes. */
export function stageRows(
  document: ProjectDocument,
  { ledgerId, estateBasis, order }: Inheritance,
  options: Omit<BuildOptions, "estateBasis" | "deferJudgment"> = {},
): readonly Form2Row[] {
  return buildForm2RowsForQuickCalculation(relationsOf(document), ledgerId, order, {
    estateBasis,
    newLawFor: acceptedNewLaw(document),
    ...options,
  });
}

/** The same for a stage on the way: only the orders of the inheritances that follow are told, not who inherits there. */
export function chainRows(
  document: ProjectDocument,
  stage: Inheritance,
  newLawFor = acceptedNewLaw(document),
): readonly Form2Row[] {
  return stageRows(document, stage, { newLawFor, skipNextSuccessionDepth: true });
}

/** The same for a stage on display, with the names of the heirs of all inheritances that follow. */
export function displayedRows(
  document: ProjectDocument,
  stage: Inheritance,
  newLawFor = acceptedNewLaw(document),
): readonly Form2Row[] {
  return stageRows(document, stage, { newLawFor, forceDeepSuccessionInfo: true });
}

/** What form 2 shows now. Without a calculation nobody is judged. */
export function shownRows(document: ProjectDocument): readonly Form2Row[] {
  const stage = shownCalculation()?.shown;
  return stage === undefined
    ? buildForm2RowsForQuickCalculation(relationsOf(document), "", 1, { deferJudgment: true })
    : displayedRows(document, stage);
}
