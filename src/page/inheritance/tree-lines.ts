import { groupBy } from "../base/group-by";
import { compareJapanese } from "../base/japanese-order";
import type { ProjectDocument } from "../document/types";
import { isEstateAtDeath } from "../heirs/old-law/estate";
import { scopedFlags } from "../persons/references";
import { relationsOf } from "../persons/relations";
import { NO_NAME } from "../persons/rows";
import { type Calculation, type ChainStage, stageKey, type TreeStage } from "./calculation";

/** A line of 数次相続の順. */
export interface TreeLine {
  readonly key: string;
  /** To go there: the `jump` of `calculateInheritance`. */
  readonly stage: ChainStage;
  readonly name: string;
  readonly isEstateAtDeath: boolean;
  /** "2次相続". */
  readonly label: string;
  /** Drawn in front of the line, in a face with a fixed width. */
  readonly indent: string;
  readonly current: boolean;
  /** 廃除 is recorded for this inheritance. */
  readonly configured: boolean;
}

/** All inheritances that were calculated or found so far, each under the one from which it follows. */
export function treeLines(document: ProjectDocument, { stages, waiting, shown }: Calculation): readonly TreeLine[] {
  const tree = [...stages, ...waiting];
  const relations = relationsOf(document);
  const nameOf = ({ ledgerId }: TreeStage) => relations.person(ledgerId)?.name ?? "";
  const keys = new Set(tree.map(stageKey));
  const sorted = tree.toSorted(
    (a, b) => a.order - b.order || a.subOrder - b.subOrder || compareJapanese(nameOf(a), nameOf(b)),
  );
  const following = groupBy(sorted, ({ parentKey }) => (keys.has(parentKey) ? parentKey : ""));
  const configured = new Set(
    relations.persons.flatMap(({ data }) =>
      Object.entries(scopedFlags(data.disinheritanceScoped)).flatMap(([key, value]) => (value === "1" ? [key] : [])),
    ),
  );

  const linesUnder = (parentKey: string, before: string): readonly TreeLine[] =>
    (following.get(parentKey) ?? []).flatMap((stage, place, all) => {
      const isRoot = parentKey === "";
      const isLast = place === all.length - 1;
      const key = stageKey(stage);
      const line = {
        key,
        stage,
        name: nameOf(stage) || NO_NAME,
        isEstateAtDeath: isEstateAtDeath(relations, stage.ledgerId, stage.estateBasis),
        label: `${stage.order}次相続`,
        indent: isRoot ? "" : `${before}${isLast ? "└ " : "├ "}`,
        current: key === stageKey(shown),
        configured: configured.has(key),
      };
      return [line, ...linesUnder(key, isRoot ? "" : `${before}${isLast ? "　　" : "│ "}`)];
    });
  return linesUnder("", "");
}
