import { groupBy } from "../../base/group-by";
import type { Relations } from "../../persons/model";
import { childrenOnLine, leftDescendantsBehind } from "../descent/descent";
import { linkWeight } from "../descent/link-weight";
import {
  biologicalChildrenOf,
  type SpecialRelation,
  specialAppliedDescendantIds,
  specialRelationsAt,
} from "../descent/special-relations";
import { addUp, divideDownLines } from "../law/division";
import { isDisinherited } from "../law/flags";
import { WHOLE } from "../law/fractions";
import { hadDiedBefore, isBornTooLate, outlived } from "../law/life";
import type { EstateHeirs, Stage } from "../law/types";

/**
 * The descendants who inherit an estate under the old law. Who died before the decedent, or is disinherited, is represented by
 * his own descendants; who died on the same day neither inherits nor is represented. 継子 and 庶子 count as children.
 */
export function estateDescendants(relations: Relations, stage: Stage): EstateHeirs {
  const { decedentId } = stage;
  const representedAdoptees = new Set<string>();
  const special = specialLines(relations, stage);
  const lines = [...ordinaryLines(relations, stage, representedAdoptees), ...special.lines];
  const weigh = (parentId: string, childId: string) =>
    (parentId === decedentId ? special.weights.get(childId) : undefined) ?? linkWeight(relations, parentId, childId);
  const shares = addUp(divideDownLines(lines, WHOLE, decedentId, weigh));
  const linesTo = groupBy(lines, (line) => line.at(-1)!);
  const places = [...shares].map(([id, share]) => [id, { rank: 1, share, lines: linesTo.get(id) }] as const);
  return { estate: new Map(places), representedAdoptees };
}

/** From the decedent's child down to an heir. */
type Line = readonly string[];

function ordinaryLines(relations: Relations, stage: Stage, representedAdoptees: Set<string>): readonly Line[] {
  const { decedentId } = stage;
  const linesBelow = (line: Line): readonly Line[] => {
    const children = childrenOnLine(relations, stage, [decedentId], line).filter(
      (id) => !isBornTooLate(relations, id, stage.day),
    );
    const adoptees = leftDescendantsBehind(relations, stage, line.at(-1) ?? decedentId).filter(
      (id) => id !== decedentId && !line.includes(id),
    );
    for (const id of adoptees) representedAdoptees.add(id);
    return [
      ...children.map((id) => [...line, id]).flatMap((next) => heirsOn(relations, stage, next, () => linesBelow(next))),
      ...adoptees.flatMap((id) => linesBelow([...line, id])),
    ];
  };
  return linesBelow([]);
}

/** The lines that begin with a 継子 or 庶子, and what he weighs beside the other children. */
function specialLines(relations: Relations, stage: Stage) {
  const { decedentId, day } = stage;
  const lines: Line[] = [];
  const weights = new Map<string, bigint>();

  /** Only those represent him whom the user has named, down to the great-grandchildren of the decedent. */
  const designatedLines = (relation: SpecialRelation, line: Line): readonly Line[] => {
    const parentId = line.at(-1)!;
    const designated = specialAppliedDescendantIds(relation, parentId);
    if (line.length === 3) return [];
    return biologicalChildrenOf(relations, parentId)
      .filter((id) => designated.has(id) && id !== decedentId && !line.includes(id))
      .map((id) => [...line, id])
      .flatMap((next) => heirsOn(relations, stage, next, () => designatedLines(relation, next)));
  };

  for (const relation of specialRelationsAt(relations, day)) {
    const { type, childId, specialParentId, connectingParentId } = relation;
    if (specialParentId !== decedentId || weights.has(childId) || isBornTooLate(relations, childId, stage.day))
      continue;
    const found = heirsOn(relations, stage, [childId], () => designatedLines(relation, [childId]));
    if (found.length === 0) continue;
    lines.push(...found);
    weights.set(childId, type === "step" ? linkWeight(relations, connectingParentId, childId) : 1n);
  }
  return { lines, weights };
}

/** The line itself when the person at its end inherits, or the lines below him when he is represented. */
function heirsOn(relations: Relations, stage: Stage, line: Line, below: () => readonly Line[]): readonly Line[] {
  const id = line.at(-1)!;
  if (isDisinherited(relations, stage, id) || hadDiedBefore(relations, id, stage.day)) return below();
  return outlived(relations, id, stage.day) ? [line] : [];
}
