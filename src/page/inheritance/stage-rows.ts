import { rememberFor } from "#shared/remember";
import type { ProjectDocument } from "../document/types";
import type { BuildOptions, Form2Row } from "../heirs/law/types";
import { openHeirs } from "../heirs/open-heirs";
import { rememberedForm2Rows } from "../heirs/quick-calculation";
import { openStage } from "../heirs/stage";
import { relationsOf } from "../persons/relations";
import { acceptedNewLaw, type ChainStage, shownCalculation } from "./calculation";

type Inheritance = Pick<ChainStage, "ledgerId" | "estateBasis" | "order">;

/** One row for every person about one inheritance. Asked again, it answers from memory, as long as no person changes. */
export function stageRows(
  document: ProjectDocument,
  { ledgerId, estateBasis, order }: Inheritance,
  options: Omit<BuildOptions, "estateBasis" | "deferJudgment"> = {},
): readonly Form2Row[] {
  return rememberedForm2Rows(relationsOf(document), ledgerId, order, {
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

/** Of these only those who inherit, or are left to the user. */
export function heirRows(
  document: ProjectDocument,
  stage: Inheritance,
  newLawFor = acceptedNewLaw(document),
): readonly Form2Row[] {
  return heirsAmong(chainRows(document, stage, newLawFor));
}

/** A chain is followed in several passes, and most rows are about others. */
const heirsAmong = rememberFor((rows: readonly Form2Row[]) => rows.filter((row) => row.candidate !== "対象外"));

/** The same for a stage on display, with the names of the heirs of all inheritances that follow. */
export function displayedRows(
  document: ProjectDocument,
  stage: Inheritance,
  newLawFor = acceptedNewLaw(document),
): readonly Form2Row[] {
  return stageRows(document, stage, { newLawFor, forceDeepSuccessionInfo: true });
}

/** Whether it is open who inherits in a stage, or how much. Rows are those of the stage, where they are known. */
export function isOpen(
  document: ProjectDocument,
  stage: Inheritance,
  newLawFor = acceptedNewLaw(document),
  rows?: readonly Form2Row[],
): boolean {
  return openRows(document, stage, newLawFor, rows) !== undefined;
}

/** The rows of those who may inherit while that is open; undefined for a settled stage. */
export function openRows(
  document: ProjectDocument,
  stage: Inheritance,
  newLawFor = acceptedNewLaw(document),
  rows = heirRows(document, stage, newLawFor),
): readonly Form2Row[] | undefined {
  const { ledgerId, order, estateBasis } = stage;
  const relations = relationsOf(document);
  return openHeirs(relations, openStage(relations, ledgerId, order, { estateBasis, newLawFor }), rows);
}

/** What form 2 shows now. Without a calculation nobody is judged. */
export function shownRows(document: ProjectDocument): readonly Form2Row[] {
  const stage = shownCalculation()?.shown;
  return stage === undefined
    ? rememberedForm2Rows(relationsOf(document), "", 1, { deferJudgment: true })
    : displayedRows(document, stage);
}
