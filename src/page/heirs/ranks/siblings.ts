import type { Relations } from "../../persons/model";
import { hadAdoptionEnded } from "../descent/adoptions";
import { childrenOnLine, type Kin, kinOf, linkedOnDay, type Moment, type Start } from "../descent/descent";
import { linksInStage } from "../descent/legal-links";
import { isSameDeathPresumed } from "../law/flags";
import { diedOnDay, isBornTooLate, outlived } from "../law/life";
import type { BloodDoubt, LostSibling, PeriodKey, SiblingBranch, SiblingPlace, Stage } from "../law/types";

/** The decedent's siblings, and whoever represents a dead one. Nobody can disinherit them. */
export function findSiblings(relations: Relations, stage: Stage): ReadonlyMap<string, SiblingPlace> {
  const { day } = stage;
  const depth = getSiblingRepresentationDepth(stage.period);
  const places = new Map<string, SiblingPlace>();

  /** Whoever is alive takes the place; for a dead person his children do, as far down as the law of the day goes. */
  const visit = (ancestors: readonly string[], line: readonly string[], branch: SiblingBranch): void => {
    const id = line.at(-1)!;
    const generation = line.length;
    if (isBornTooLate(relations, id, stage.day)) return;
    if (outlived(relations, id, day) && !stage.passesOver?.has(id)) addLine(places, line, { ...branch, generation });
    else if (generation <= depth) {
      const isPending = diedOnDay(relations, id, day) && !isSameDeathPresumed(relations, id);
      const pending = { pendingSameDeath: true, pendingSameDeathName: relations.person(id)?.name || id };
      for (const childId of childrenOnLine(relations, stage, ancestors, line)) {
        visit(ancestors, [...line, childId], isPending ? { ...branch, ...pending } : branch);
      }
    }
  };

  const parentsOfDecedent = linkedOnDay(relations, stage, stage.decedentId, "up");
  const siblings = new Set(parentsOfDecedent.flatMap((parent) => linkedOnDay(relations, stage, parent, "down")));
  for (const { id, name } of relations.persons) {
    if (id === stage.decedentId || !siblings.has(id)) continue;
    const parents = commonParents(relations, stage, id);
    const weight = weightOfSibling(relations, stage, id);
    const notPending = { pendingSameDeath: false, pendingSameDeathName: "" };
    visit(parents, [id], { branchKey: id, branchName: name || id, weight, generation: 1, ...notPending });
  }
  return places;
}

/** The parents whom a person has in common with the decedent on the day. Whoever has one is his sibling. */
export function commonParents(relations: Relations, start: Start, id: string): readonly string[] {
  if (id === start.decedentId) return [];
  const own = linkedOnDay(relations, start, id, "up");
  return linkedOnDay(relations, start, start.decedentId, "up").filter((parent) => own.includes(parent));
}

/** The descendants of each of the decedent's parents. */
export function kinBelowParents(relations: Relations, moment: Moment): readonly ReadonlyMap<string, Kin>[] {
  const parents = linkedOnDay(relations, moment, moment.decedentId, "up");
  return parents.map((id) => kinOf(relations, moment, id, "down"));
}

/** Why somebody who has a recorded parent in common with the decedent is no sibling on the day. */
export function whyNoSibling(relations: Relations, start: Start, id: string): LostSibling | undefined {
  const { day, decedentId } = start;
  const own = legalParents(relations, start, id);
  const shared = legalParents(relations, start, decedentId).filter((parent) => own.includes(parent));
  if (shared.length === 0 || commonParents(relations, start, id).length > 0) return undefined;
  const hadLeft = (childId: string) => shared.some((parent) => hadAdoptionEnded(relations, parent, childId, day));
  if (hadLeft(id)) return "out.siblingAdoptionEnded";
  return hadLeft(decedentId) ? "out.decedentsAdoptionEnded" : "out.siblingAdoptionLater";
}

interface SiblingBloodJudgement {
  /** 2 for full blood, 1 for half blood. */
  readonly weight: 1 | 2;
  readonly doubt: BloodDoubt;
}

/**
 * By the parents whom a sibling shares with the decedent on the day. Either may have a parent who is not registered, so one
 * shared parent alone does not prove half blood.
 */
export function siblingBlood(relations: Relations, start: Start, id: string): SiblingBloodJudgement {
  const shared = commonParents(relations, start, id);
  if (shared.length !== 1) return { weight: 2, doubt: shared.length === 0 ? "noSharedParent" : "" };
  const areBothKnown = [id, start.decedentId].every((child) => legalParents(relations, start, child).length > 1);
  return { weight: 1, doubt: areBothKnown ? "" : "unregisteredParent" };
}

/** What a sibling's line counts beside the others. */
export function weightOfSibling(relations: Relations, stage: Stage, id: string): 1 | 2 {
  return halvesHalfBlood(stage.period) ? siblingBlood(relations, stage, id).weight : 2;
}

export function halvesHalfBlood(period: PeriodKey): boolean {
  return period === "postwar_1948_1980" || period === "current";
}

/** How many generations below a dead sibling can represent him. */
function getSiblingRepresentationDepth(period: PeriodKey): number {
  if (period === "postwar_1948_1980") return Infinity;
  return period === "current" ? 1 : 0;
}

/** The nearest line gives the fields of the place. */
function addLine(places: Map<string, SiblingPlace>, line: readonly string[], branch: SiblingBranch): void {
  const id = line.at(-1)!;
  const known = places.get(id);
  if (known === undefined) {
    places.set(id, { ...branch, branches: [branch], lines: [line] });
    return;
  }
  const same = known.branches.find(({ branchKey }) => branchKey === branch.branchKey);
  const branches =
    same === undefined
      ? [...known.branches, branch]
      : known.branches.map((other) => (other === same && branch.generation < other.generation ? branch : other));
  const { pendingSameDeath, pendingSameDeathName } = known.pendingSameDeath ? known : branch;
  const nearest = branch.generation < known.generation ? branch : known;
  places.set(id, { ...nearest, pendingSameDeath, pendingSameDeathName, branches, lines: [...known.lines, line] });
}

function legalParents(relations: Relations, start: Start, id: string): readonly string[] {
  const parents = linksInStage(relations, start).parentsOf(id);
  return parents.map((row) => row.personId).filter((parent) => relations.person(parent) !== undefined);
}
