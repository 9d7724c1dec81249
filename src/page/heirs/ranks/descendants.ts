import type { Relations } from "../../persons/model";
import { iezukiStatusesForParent } from "../descent/house-born-stepchild";
import { linksInStage } from "../descent/legal-links";
import { biologicalChildrenOf, specialAppliedDescendantIds } from "../descent/special-relations";
import { isDisinherited, isRenounced, isSameDeathPresumed } from "../law/flags";
import { isAliveAtReference, isDeadBeforeReference, isSameDeathDateAsReference } from "../law/life";
import type { DescendantPath, DescendantPlace, Stage } from "../law/types";
import { type AdoptionNotes, followLine, type Line } from "./representation";

interface Descendants {
  readonly places: ReadonlyMap<string, DescendantPlace>;
  /** Who died on the day of the decedent, without a presumption, so that nobody knows whether his children represent him. */
  readonly diedSameDay: ReadonlySet<string>;
}

/**
 * The descendants who inherit in the first rank since 1947: living children, and whoever represents a child that died before or
 * was disinherited.
 */
export function buildRank1CandidateInfoMap(relations: Relations, stage: Stage, notes: AdoptionNotes): Descendants {
  const { day, decedentId } = stage;
  const links = linksInStage(relations, stage);
  const places = new Map<string, DescendantPlace>();
  const diedSameDay = new Set<string>();

  /** `pendingName` is that of the lowest person on the line who died on the decedent's day. */
  const visitChildren = (line: Line, pendingName: string | undefined): void => {
    for (const { personId } of links.childrenOf(line.path.at(-1) ?? decedentId)) {
      const next = followLine(relations, stage, notes, line, personId);
      if (next !== undefined) visit(personId, next, pendingName);
    }
  };

  const visit = (id: string, line: Line, pendingName: string | undefined): void => {
    if (isDisinherited(relations, stage, id) || isDeadBeforeReference(relations, id, day)) {
      visitChildren(line, pendingName);
    } else if (isAliveAtReference(relations, id, day)) {
      addPath(places, id, pathOf(relations, line, pendingName));
    } else if (isSameDeathDateAsReference(relations, id, day)) {
      const isPending = !isSameDeathPresumed(relations, id);
      if (isPending) diedSameDay.add(id);
      visitChildren(line, isPending ? nameOf(relations, id) : pendingName);
    }
  };

  /** 家附の継子 inherit like children. Of their children, those represent them whom the user has designated. */
  const visitStepchild = (id: string, designated: ReadonlySet<string>): void => {
    const isOut = isDisinherited(relations, stage, id);
    if (!isOut && isAliveAtReference(relations, id, day)) {
      addPath(places, id, pathOf(relations, { path: [id] }, undefined));
      return;
    }
    const isPending = isSameDeathDateAsReference(relations, id, day) && !isSameDeathPresumed(relations, id);
    if (isPending) diedSameDay.add(id);
    const others = new Set(places.keys());
    for (const childId of biologicalChildrenOf(relations, id)) {
      if (!designated.has(childId) || isRenounced(relations, stage, childId)) continue;
      visit(childId, { path: [id, childId] }, isPending ? nameOf(relations, id) : undefined);
    }
    for (const [heirId, place] of places) {
      if (!others.has(heirId)) places.set(heirId, { ...place, iezukiRepresentationOf: nameOf(relations, id) });
    }
  };

  visitChildren({ path: [] }, undefined);
  for (const { row, mode } of iezukiStatusesForParent(relations, decedentId, day)) {
    const { childId } = row;
    if (mode !== "heir" || places.has(childId) || isRenounced(relations, stage, childId)) continue;
    visitStepchild(childId, specialAppliedDescendantIds(row, childId));
  }
  return { places, diedSameDay };
}

function pathOf(relations: Relations, { path }: Line, pendingName: string | undefined): DescendantPath {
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
