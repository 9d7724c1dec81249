import { compareJapanese } from "../base/japanese-order";
import type { ProjectDocument } from "../document/types";
import { possibleDeath, startOfInheritance } from "../heirs/law/life";
import type { Form2Row, LegalShareText } from "../heirs/law/types";
import { chooseEstateBasis, dayOfNextInheritance, opensNextInheritance } from "../heirs/next-inheritance";
import type { Day, Relations } from "../persons/model";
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
  const day = startOfInheritance(relations, rows, stage.ledgerId);
  const sortValue = (row: Form2Row) => dayOfNextInheritance(relations, row.ledgerId);
  return rows
    .filter((row) => opensNextInheritance(relations, row, day))
    .toSorted((a, b) => sortValue(a) - sortValue(b) || compareJapanese(a.name, b.name))
    .map(({ ledgerId, legalShare }, place, { length }) => ({
      stage: stageAfter(relations, stage, day, ledgerId, length > 1 ? place + 1 : 0),
      share: legalShare,
    }));
}

/**
 * The same for those who may have received something in an open stage, whose rows are given: also for whoever died on its day.
 * Their inheritances are not calculated for that alone.
 */
export function possibleStages(
  document: ProjectDocument,
  stage: ChainStage,
  openRows: readonly Form2Row[],
): readonly NextStage[] {
  const relations = relationsOf(document);
  const day = startOfInheritance(relations, openRows, stage.ledgerId);
  const begin = day === Infinity ? possibleDeath(relations, stage.ledgerId).first : day;
  const mayPassOn = (id: string) => {
    const { last } = possibleDeath(relations, id);
    return last === Infinity
      ? opensNextInheritance(relations, { ledgerId: id, candidate: "候補" }, day)
      : last >= begin;
  };
  return openRows
    .filter(({ ledgerId, candidate }) => candidate !== "候補" && mayPassOn(ledgerId))
    .map(({ ledgerId }) => ({ stage: stageAfter(relations, stage, day, ledgerId, 0), share: "要確認" }));
}

function stageAfter(relations: Relations, stage: ChainStage, day: Day, ledgerId: string, subOrder: number): TreeStage {
  const { estateBasis } = chooseEstateBasis(relations, ledgerId, day);
  return { ledgerId, estateBasis, order: stage.order + 1, subOrder, parentKey: stageKey(stage) };
}
