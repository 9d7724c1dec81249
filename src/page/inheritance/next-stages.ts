import { compareJapanese } from "../base/japanese-order";
import type { ProjectDocument } from "../document/types";
import { getForm2RowsInheritanceReferenceSort } from "../heirs/law/life";
import type { Form2Row, LegalShareText } from "../heirs/law/types";
import {
  chooseEstateBasis,
  getNextSuccessionSourceSortValue,
  isNextSuccessionStepRow,
} from "../heirs/next-inheritance";
import { relationsOf } from "../persons/relations";
import { type ChainStage, stageKey, type TreeStage } from "./calculation";

/** An heir's own inheritance, and what he received in the stage before. */
export interface NextStage {
  readonly stage: TreeStage;
  readonly share: LegalShareText;
}

/** The inheritances that follow from one stage, whose rows are given: the first death first, deaths on one day by name. */
export function nextStages(
  document: ProjectDocument,
  stage: ChainStage,
  rows: readonly Form2Row[],
): readonly NextStage[] {
  const relations = relationsOf(document);
  const day = getForm2RowsInheritanceReferenceSort(relations, rows, stage.ledgerId);
  const sortValue = (row: Form2Row) => getNextSuccessionSourceSortValue(relations, row.ledgerId);
  return rows
    .filter((row) => isNextSuccessionStepRow(relations, row, day))
    .toSorted((a, b) => sortValue(a) - sortValue(b) || compareJapanese(a.name, b.name))
    .map((row, place, { length }) => ({
      stage: {
        ledgerId: row.ledgerId,
        estateBasis: chooseEstateBasis(relations, row.ledgerId, day).estateBasis,
        order: stage.order + 1,
        subOrder: length > 1 ? place + 1 : 0,
        parentKey: stageKey(stage),
      },
      share: row.legalShare,
    }));
}
