import type { Relations } from "../../persons/model";
import { childrenOnLine } from "../descent/descent";
import { iezukiStatusesForParent } from "../descent/house-born-stepchild";
import { biologicalChildrenOf, specialAppliedDescendantIds } from "../descent/special-relations";
import { isDisinherited, isSameDeathPresumed } from "../law/flags";
import { diedOnDay, hadDiedBefore, isBornTooLate, outlived } from "../law/life";
import type { DescendantPath, DescendantPlace, Stage } from "../law/types";

interface Descendants {
  readonly places: ReadonlyMap<string, DescendantPlace>;
  /** Who died on the day of the decedent, without a presumption, so that nobody knows whether his children represent him. */
  readonly diedSameDay: ReadonlySet<string>;
}

/**
 * The descendants who inherit in the first rank since 1947: living children, and whoever represents a child that died before or
 * was disinherited.
 */
export function findDescendants(relations: Relations, stage: Stage): Descendants {
  const { day, decedentId } = stage;
  const places = new Map<string, DescendantPlace>();
  const diedSameDay = new Set<string>();

  /** Who stands on the line descends from `top`. `pendingName` is that of the lowest person on it who died on the decedent's day. */
  const visitChildren = (top: string, line: readonly string[], pendingName?: string): void => {
    for (const id of childrenOnLine(relations, stage, [top], line)) {
      if (!isBornTooLate(relations, id, stage.day)) visit(top, [...line, id], pendingName);
    }
  };

  const visit = (top: string, line: readonly string[], pendingName?: string): void => {
    const id = line.at(-1)!;
    if (isDisinherited(relations, stage, id) || hadDiedBefore(relations, id, day)) {
      visitChildren(top, line, pendingName);
    } else if (outlived(relations, id, day)) {
      addPath(places, id, pathOf(relations, line, pendingName));
    } else if (diedOnDay(relations, id, day)) {
      const isPending = !isSameDeathPresumed(relations, id);
      if (isPending) diedSameDay.add(id);
      visitChildren(top, line, isPending ? nameOf(relations, id) : pendingName);
    }
  };

  /** 家附の継子 inherit like children. Of their children, those represent them whom the user has designated. */
  const visitStepchild = (id: string, designated: ReadonlySet<string>): void => {
    const isOut = isDisinherited(relations, stage, id);
    if (!isOut && outlived(relations, id, day)) {
      addPath(places, id, pathOf(relations, [id]));
      return;
    }
    const isPending = diedOnDay(relations, id, day) && !isSameDeathPresumed(relations, id);
    if (isPending) diedSameDay.add(id);
    const others = new Set(places.keys());
    for (const childId of biologicalChildrenOf(relations, id)) {
      if (!designated.has(childId)) continue;
      visit(id, [id, childId], isPending ? nameOf(relations, id) : undefined);
    }
    for (const [heirId, place] of places) {
      if (!others.has(heirId)) places.set(heirId, { ...place, iezukiRepresentationOf: nameOf(relations, id) });
    }
  };

  visitChildren(decedentId, []);
  for (const { row, mode } of iezukiStatusesForParent(relations, decedentId, day)) {
    const { childId } = row;
    if (mode !== "heir" || places.has(childId)) continue;
    visitStepchild(childId, specialAppliedDescendantIds(row, childId));
  }
  return { places, diedSameDay };
}

function pathOf(relations: Relations, path: readonly string[], pendingName?: string): DescendantPath {
  const branchKey = path[0]!;
  return {
    branchKey,
    branchName: nameOf(relations, branchKey),
    generation: path.length,
    path,
    pendingSameDeath: pendingName !== undefined,
    pendingSameDeathName: pendingName ?? "",
  };
}

/** The same head of line twice is one claim, another one a second. */
function addPath(places: Map<string, DescendantPlace>, id: string, path: DescendantPath): void {
  const known = places.get(id);
  const lines = [...(known?.lines ?? []), path.path];
  if (known === undefined) places.set(id, { ...path, paths: [path], lines });
  else if (known.paths.some(({ branchKey }) => branchKey === path.branchKey)) places.set(id, { ...known, lines });
  else {
    const { pendingSameDeath, pendingSameDeathName } = known.pendingSameDeath ? known : path;
    places.set(id, { ...known, pendingSameDeath, pendingSameDeathName, paths: [...known.paths, path], lines });
  }
}

function nameOf(relations: Relations, id: string): string {
  return relations.person(id)?.name || id;
}
