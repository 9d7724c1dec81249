/*
 * Finds the living ascendants of a decedent, and his siblings with those who represent them.
 * Ascendants come from one walk upwards over links in force. Siblings come from the parents they
 * share with him; each opens a branch that is followed down past the dead until somebody alive
 * takes the place, and a person reached through two siblings keeps both branches. Reasons for
 * leaving somebody out go into the notes map that the caller passes in.
 */
import { generationsFrom } from "../../persons/kinship";
import type { Day, Relations } from "../../persons/model";
import { getLinkState } from "../descent/adoptions";
import { linksInStage } from "../descent/legal-links";
import { isDisinherited, isRenounced, isSameDeathPresumed } from "../law/flags";
import { isAliveAtReference, isSameDeathDateAsReference } from "../law/life";
import type { AscendantPlace, SiblingBranch, SiblingPlace, Stage } from "../law/types";
import {
  type AdoptionNotes,
  addNote,
  followLine,
  isLeftOut,
  type Line,
  markAdoptionDissolvedBranchNote,
} from "./representation";
import {
  computeSiblingShareWeightAgainstDecedent,
  getSiblingBranchLinkStatus,
  getSiblingRepresentationDepth,
  type SiblingBranchLinkStatus,
} from "./siblings";

/** All living ascendants. Only those of the nearest generation inherit. */
export function buildAscendantCandidateInfoMap(
  relations: Relations,
  stage: Stage,
  notes: AdoptionNotes,
): ReadonlyMap<string, AscendantPlace> {
  const { day, decedentId } = stage;
  const links = linksInStage(relations, stage);
  // A link that is not in force closes the way, so nobody above it is reached through it. The note
  // is written as a side effect of the walk.
  const parentsOnDay = (childId: string) =>
    links.parentsOf(childId).filter(({ personId }) => {
      const linkState = getLinkState(relations, personId, childId, day);
      if (linkState === "notYetEffective") addNote(notes, personId, { out: "out.adoptionLater" });
      return linkState === "inForce";
    });
  const inherits = (id: string) =>
    id !== decedentId &&
    isAliveAtReference(relations, id, day) &&
    !isRenounced(relations, stage, id) &&
    !isDisinherited(relations, stage, id);
  // The walk also yields the decedent himself at generation 0, hence the first test in inherits.
  // Filtering comes after the walk, so a living grandparent is still found above a dead parent, at
  // generation 2.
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

  /** Whoever is alive takes the place; for a dead person his children do, as far down as the law of the day goes. */
  const visit = (line: Line, branch: SiblingBranch): void => {
    const id = line.path.at(-1)!;
    const generation = line.path.length;
    // Nobody below a living person is looked at. With a depth of 1, a dead sibling (generation 1)
    // passes the place to his children, but a dead child of his (generation 2) passes it to
    // nobody. A day of Infinity rules out representation altogether.
    if (isAliveAtReference(relations, id, day)) addBranch(places, id, { ...branch, generation });
    else if (day !== Infinity && generation <= depth) {
      // When both died on the same day and no simultaneous death is presumed, the children carry
      // the dead person's name as pending. The mark goes on to everybody further down; a second
      // such death there replaces the name.
      const isPending = isSameDeathDateAsReference(relations, id, day) && !isSameDeathPresumed(relations, id);
      const pending = { pendingSameDeath: true, pendingSameDeathName: relations.person(id)?.name || id };
      for (const { personId } of links.childrenOf(id)) {
        // The last argument denies those below a sibling the way in through another line.
        // followLine also refuses anybody already in the path, which keeps the recursion finite.
        const next = followLine(relations, stage, notes, line, personId, true);
        if (next !== undefined) visit(next, isPending ? { ...branch, ...pending } : branch);
      }
    }
  };

  const visitSibling = (id: string, adoptionSort: Day | undefined): void => {
    // Whoever is left out here opens no branch, so his children cannot represent him either.
    if (isLeftOut(relations, stage, notes, id)) return;
    const weight = computeSiblingShareWeightAgainstDecedent(relations, stage, id);
    const branchName = relations.person(id)?.name || id;
    const notPending = { pendingSameDeath: false, pendingSameDeathName: "" };
    visit({ path: [id], adoptionSort }, { branchKey: id, branchName, weight, generation: 1, ...notPending });
  };

  const siblings = siblingsOf(relations, stage);
  for (const [id, { state, adoptionSort }] of siblings) if (state === "inForce") visitSibling(id, adoptionSort);
  // Has to run after all branches are placed: somebody whose own link is not in force may still
  // hold a place through another line, and then no reason against him may be noted.
  for (const [id, { state }] of siblings) {
    if (state === "inForce" || places.has(id)) continue;
    if (state === "notYetEffective") addNote(notes, id, { out: "out.siblingAdoptionLater" });
    else markAdoptionDissolvedBranchNote(relations, stage, notes, id, "out.siblingAdoptionEnded");
  }
  return places;
}

/** Everybody who has, or had, a parent in common with the decedent, in canvas order, whatever else he is to him. */
function siblingsOf(relations: Relations, stage: Stage): ReadonlyMap<string, SiblingBranchLinkStatus> {
  const links = linksInStage(relations, stage);
  const siblings = new Set(
    links.parentsOf(stage.decedentId).flatMap((parent) => links.childrenOf(parent.personId).map((row) => row.personId)),
  );
  const statuses = new Map<string, SiblingBranchLinkStatus>();
  // Walking the persons gives the canvas order; the set only answers who belongs, once each even
  // with two shared parents.
  for (const { id } of relations.persons) {
    if (id === stage.decedentId || !siblings.has(id)) continue;
    const status = getSiblingBranchLinkStatus(relations, stage, id);
    if (status !== undefined) statuses.set(id, status);
  }
  return statuses;
}

/** The nearest line gives the fields of the place. */
function addBranch(places: Map<string, SiblingPlace>, id: string, branch: SiblingBranch): void {
  const known = places.get(id);
  if (known === undefined) {
    places.set(id, { ...branch, branches: [branch] });
    return;
  }
  // One sibling makes one branch, however many ways lead down from him, and the shorter way wins.
  // Somebody reached through A at generation 3 and then at 2 keeps the second; reached through A
  // and B, he keeps both.
  const same = known.branches.find(({ branchKey }) => branchKey === branch.branchKey);
  const branches =
    same === undefined
      ? [...known.branches, branch]
      : known.branches.map((other) => (other === same && branch.generation < other.generation ? branch : other));
  // One pending branch leaves the whole place pending, even if the nearest line is not. At equal
  // distance the fields known first stay.
  const { pendingSameDeath, pendingSameDeathName } = known.pendingSameDeath ? known : branch;
  const nearest = branch.generation < known.generation ? branch : known;
  places.set(id, { ...nearest, pendingSameDeath, pendingSameDeathName, branches });
}
