import type { Day, Relations } from "../../persons/model";
import { getLinkState, getParentChildAdoptionEdgeInfo, type LinkState } from "../descent/adoptions";
import { linksInStage } from "../descent/legal-links";
import type { BloodDoubt, PeriodKey, Stage } from "../law/types";

type Start = Pick<Stage, "decedentId" | "day" | "admitsDoubtful">;

interface SiblingBloodJudgement {
  /** 2 for full blood, 1 for half blood. */
  readonly weight: 1 | 2;
  readonly doubt: BloodDoubt;
}

/**
 * By the parents whom a sibling shares with the decedent on the day. Either may have a parent who is not registered, so one
 * shared parent alone does not prove half blood.
 */
export function getSiblingBloodJudgementInfo(relations: Relations, start: Start, id: string): SiblingBloodJudgement {
  const parentsOnDay = (child: string) =>
    legalParents(relations, start, child).filter(
      (parent) => getLinkState(relations, parent, child, start.day) === "inForce",
    );
  const decedentsParents = parentsOnDay(start.decedentId);
  const shared = parentsOnDay(id).filter((parent) => decedentsParents.includes(parent));
  if (shared.length !== 1) return { weight: 2, doubt: shared.length === 0 ? "noSharedParent" : "" };
  const areBothKnown = [id, start.decedentId].every((child) => legalParents(relations, start, child).length > 1);
  return { weight: 1, doubt: areBothKnown ? "" : "unregisteredParent" };
}

/** What a sibling's line counts beside the others. */
export function computeSiblingShareWeightAgainstDecedent(relations: Relations, stage: Stage, id: string): 1 | 2 {
  return shouldApplyHalfBloodSiblingHalfShare(stage.period)
    ? getSiblingBloodJudgementInfo(relations, stage, id).weight
    : 2;
}

export function shouldApplyHalfBloodSiblingHalfShare(period: PeriodKey): boolean {
  return period === "postwar_1948_1980" || period === "current";
}

/** How many generations below a dead sibling can represent him. */
export function getSiblingRepresentationDepth(period: PeriodKey): number {
  if (period === "postwar_1948_1980") return Infinity;
  return period === "current" ? 1 : 0;
}

/** What makes a person the decedent's sibling. */
export interface SiblingBranchLinkStatus {
  /** One link in force is enough; with none the person is no sibling on the day. */
  readonly state: LinkState;
  /** The day of the adoption to which alone he owes it; undefined for a sibling by blood. */
  readonly adoptionSort?: Day;
}

/** Undefined for somebody who never was a sibling. Only the person's own adoptions are looked at, not the decedent's. */
export function getSiblingBranchLinkStatus(
  relations: Relations,
  start: Start,
  id: string,
): SiblingBranchLinkStatus | undefined {
  const own = legalParents(relations, start, id);
  const shared = legalParents(relations, start, start.decedentId).filter((parent) => own.includes(parent));
  if (shared.length === 0) return undefined;
  const states = shared.map((parent) => getLinkState(relations, parent, id, start.day));
  if (!states.includes("inForce")) return { state: states.includes("dissolved") ? "dissolved" : "notYetEffective" };
  const adoptions = shared
    .filter((_, place) => states[place] === "inForce")
    .map((parent) => getParentChildAdoptionEdgeInfo(relations, parent, id));
  if (!adoptions.every((adoption) => adoption.isAdoptive)) return { state: "inForce" };
  return { state: "inForce", adoptionSort: Math.min(...adoptions.map((adoption) => adoption.adoptionSort)) };
}

function legalParents(relations: Relations, start: Start, id: string): readonly string[] {
  const parents = linksInStage(relations, start).parentsOf(id);
  return parents.map((row) => row.personId).filter((parent) => relations.person(parent) !== undefined);
}
