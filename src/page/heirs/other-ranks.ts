/*
 * Finds who could inherit in the second and the third rank: living ascendants with their
 * generation, and siblings or their representatives with the branches they stand on. Both builders
 * use the links of the stage and return a map by person. While they work they also write into the
 * `notes` passed in by the caller, to record why somebody is left out or a line does not count.
 * Choosing the nearest generation of ascendants is left to the caller.
 */
import { generationsFrom } from "../persons/kinship";
import type { Relations } from "../persons/model";
import { getLinkState } from "./adoptions";
import { isDisinherited, isRenounced, isSameDeathPresumed } from "./flags";
import { linksInStage } from "./legal-links";
import { isAliveAtReference, isBornTooLate, isDeadBeforeReference, isSameDeathDateAsReference } from "./life";
import {
  type AdoptionNotes,
  followLine,
  type Line,
  markAdoptionDissolvedBranchNote,
  setAdoptionRepresentationNote,
} from "./representation";
import {
  computeSiblingShareWeightAgainstDecedent,
  getSiblingBranchLinkStatus,
  getSiblingRepresentationDepth,
} from "./siblings";
import type { AscendantPlace, SiblingBranch, SiblingPlace, Stage } from "./types";

/** All living ascendants. Only those of the nearest generation inherit. */
export function buildAscendantCandidateInfoMap(
  relations: Relations,
  stage: Stage,
  notes: AdoptionNotes,
): ReadonlyMap<string, AscendantPlace> {
  const { day, decedentId } = stage;
  const links = linksInStage(relations, stage);
  // Runs for each person reached on the way up, and only links in force lead further. An adoption
  // that takes effect later is noted here, as a side effect of the walk.
  const parentsOnDay = (childId: string) =>
    links.parentsOf(childId).filter(({ personId }) => {
      const linkState = getLinkState(relations, personId, childId, day);
      if (linkState === "notYetEffective") setAdoptionRepresentationNote(notes, personId, "out.adoptionLater");
      return linkState === "inForce";
    });
  const inherits = (id: string) =>
    id !== decedentId &&
    isAliveAtReference(relations, id, day) &&
    !isRenounced(relations, stage, id) &&
    !isDisinherited(relations, stage, id);
  // The filter comes after the walk, so a dead or disinherited parent is removed himself but does
  // not hide the grandparents behind him.
  const ascendants = [...generationsFrom(decedentId, parentsOnDay)].filter(([id]) => inherits(id));
  return new Map(ascendants.map(([id, generation]) => [id, { generation }]));
}

/** The decedent's siblings, and whoever represents a dead one. Nobody can disinherit them. */
export function buildRank3CandidateInfoMap(
  relations: Relations,
  stage: Stage,
  notes: AdoptionNotes,
): ReadonlyMap<string, SiblingPlace> {
  const { day } = stage;
  const links = linksInStage(relations, stage);
  const depth = getSiblingRepresentationDepth(stage.period);
  const places = new Map<string, SiblingPlace>();
  // Siblings by a link that is not in force. Their notes wait until all branches are walked,
  // because such a person may still get a place by representing somebody else.
  const formerSiblings = new Map<string, "out.siblingAdoptionEnded" | "out.siblingAdoptionLater">();

  const visitChildren = (line: Line, branch: SiblingBranch): void => {
    for (const { personId } of links.childrenOf(line.path.at(-1)!)) {
      const next = followLine(relations, stage, notes, line, personId, true);
      if (next === undefined) continue;
      // The path starts with the sibling, so he is generation 1 and his child 2. With a depth of 1
      // a living nephew is added, but below a dead one the walk stops, as 2 is more than 1. With a
      // depth of 2 it goes on to his children.
      const generation = next.path.length;
      // The representative keeps the key, name and weight of the sibling's branch; only the
      // generation is his own.
      if (isAliveAtReference(relations, personId, day)) addBranch(places, personId, { ...branch, generation });
      else if (isDeadBeforeReference(relations, personId, day) && generation <= depth) visitChildren(next, branch);
    }
  };

  for (const id of siblingsOf(relations, stage)) {
    const { state, adoptionSort } = getSiblingBranchLinkStatus(relations, stage, id)!;
    if (state !== "inForce") {
      formerSiblings.set(id, state === "dissolved" ? "out.siblingAdoptionEnded" : "out.siblingAdoptionLater");
      continue;
    }
    if (isBornTooLate(relations, id, day)) notes.set(id, { ...notes.get(id), isBornTooLate: true });
    // Ends the whole branch: the children of somebody who renounced or was born too late are not
    // visited.
    if (isRenounced(relations, stage, id) || isBornTooLate(relations, id, day)) continue;
    const branch: SiblingBranch = {
      branchKey: id,
      branchName: relations.person(id)?.name || id,
      weight: computeSiblingShareWeightAgainstDecedent(relations, stage, id),
      generation: 1,
      pendingSameDeath: false,
      pendingSameDeathName: "",
    };
    const diedSameDay = isSameDeathDateAsReference(relations, id, day);
    // Death on the decedent's day leaves open who died first, unless the user's data presumes it.
    // The branch is then followed all the same, but marked with the sibling's name.
    const isPending = diedSameDay && !isSameDeathPresumed(relations, id);
    if (isAliveAtReference(relations, id, day)) addBranch(places, id, branch);
    else if (depth > 0 && (diedSameDay || isDeadBeforeReference(relations, id, day))) {
      // `adoptionSort` is left out altogether when there is none, instead of being passed as
      // undefined.
      visitChildren(
        { path: [id], ...(adoptionSort !== undefined && { adoptionSort }) },
        isPending ? { ...branch, pendingSameDeath: true, pendingSameDeathName: branch.branchName } : branch,
      );
    }
  }

  // Must come after the loop above, when `places` is complete.
  for (const [id, reason] of formerSiblings) {
    if (places.has(id)) continue;
    if (reason === "out.siblingAdoptionEnded") markAdoptionDissolvedBranchNote(relations, stage, notes, id, reason);
    else setAdoptionRepresentationNote(notes, id, reason);
  }
  return places;
}

/** Everybody who has a parent in common with the decedent, in canvas order, whatever else he is to him. */
function siblingsOf(relations: Relations, stage: Stage): readonly string[] {
  const links = linksInStage(relations, stage);
  // A full sibling turns up below both parents; the set keeps him once. Filtering the list of
  // persons, and not the set, is what gives the canvas order.
  const siblings = new Set(
    links.parentsOf(stage.decedentId).flatMap((parent) => links.childrenOf(parent.personId).map((row) => row.personId)),
  );
  return relations.persons.map(({ id }) => id).filter((id) => id !== stage.decedentId && siblings.has(id));
}

/** The nearest line gives the fields of the place. */
function addBranch(places: Map<string, SiblingPlace>, id: string, branch: SiblingBranch): void {
  const known = places.get(id);
  if (known === undefined) {
    places.set(id, { ...branch, branches: [branch] });
    return;
  }
  // A second line in the same branch is not another claim: the shorter one is kept. A line in a
  // different branch is added beside it.
  const same = known.branches.find(({ branchKey }) => branchKey === branch.branchKey);
  const branches =
    same === undefined
      ? [...known.branches, branch]
      : known.branches.map((other) => (other === same && branch.generation < other.generation ? branch : other));
  // Once one line is pending the place stays pending, with the name found first, even if a later
  // line is certain.
  const { pendingSameDeath, pendingSameDeathName } = known.pendingSameDeath ? known : branch;
  // Only a strictly shorter line takes over. Somebody known as a sibling, generation 1, keeps
  // those fields when he also represents another sibling in generation 2, and has two branches.
  const nearest = branch.generation < known.generation ? branch : known;
  places.set(id, { ...nearest, pendingSameDeath, pendingSameDeathName, branches });
}
