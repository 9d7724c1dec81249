import { isAlsoSibling } from "../options";
import { kindOf, type RelationKind } from "../relations";
import type { SimulatorCase, SimulatorRow } from "../types";
import { isEligibleSpouse, isUnselectedHeir, standingOf } from "./qualification";
import { withRenouncersAsHeirs } from "./renunciation";
import {
  type Representatives,
  representativesOfDescendant,
  representativesOfSibling,
  takesNothingAsSibling,
} from "./shares";

/** Those of one kind who could inherit and have no right yet. All lists here follow the table. */
export type Candidates = (simulation: SimulatorCase) => readonly SimulatorRow[];

const childCandidates = candidatesOf("child");
export const houseHeadCandidates = candidatesOf("houseHead");

/** Nobody has two spouses. */
export const spouseCandidates: Candidates = (simulation) =>
  simulation.rows.some((row) => isEligibleSpouse(simulation, row)) ? [] : candidatesOf("spouse")(simulation);

export const representativeCandidates: Candidates = (simulation) => {
  const represented = simulation.rows.filter(
    (row) => kindOf(row) === "child" && standingOf(simulation, row) === "represented",
  );
  return inTableOrder(simulation, unselectedBelow(simulation, represented, representativesOfDescendant));
};

/** Children, and beside them those who represent dead ones. Without a child, the latter are asked for by themselves. */
export const descendantCandidates: Candidates = (simulation) => {
  const children = childCandidates(simulation);
  if (children.length === 0) return [];
  return inTableOrder(simulation, new Set([...children, ...representativeCandidates(simulation)]));
};

/** As with heirs, those further up count only where no parent does. */
export const ascendantCandidates: Candidates = (simulation) => {
  const { rows } = withRenouncersAsHeirs(simulation);
  const hasParent = rows.some((row) => kindOf(row) === "parent" && standingOf(simulation, row) === "heir");
  return candidatesOf(hasParent ? "parent" : "grandparent")(simulation);
};

export const siblingCandidates: Candidates = (simulation) => {
  const { rows, settings } = simulation;
  const siblings = rows.filter((row) => kindOf(row) === "sibling");
  const represented = siblings.filter((row) => standingOf(simulation, row) === "represented");
  const found = new Set([
    ...siblings.filter((row) => isUnselectedHeir(simulation, row)),
    ...unselectedBelow(simulation, represented, representativesOfSibling),
    ...rows.filter(
      (row) =>
        isAlsoSibling(settings, row) &&
        !takesNothingAsSibling(simulation, row) &&
        isUnselectedHeir(simulation, row, "secondary"),
    ),
  ]);
  return inTableOrder(simulation, found);
};

function candidatesOf(kind: RelationKind): Candidates {
  return (simulation) => simulation.rows.filter((row) => kindOf(row) === kind && isUnselectedHeir(simulation, row));
}

/** The first down each line who could inherit himself, where he has no right yet. */
function unselectedBelow(
  simulation: SimulatorCase,
  represented: readonly SimulatorRow[],
  representativesOf: Representatives,
): ReadonlySet<SimulatorRow> {
  const found = new Set<SimulatorRow>();
  const waiting = [...represented];
  const visited = new Set(represented);
  for (const person of waiting) {
    for (const row of representativesOf(simulation, person)) {
      if (visited.has(row)) continue;
      visited.add(row);
      if (isUnselectedHeir(simulation, row)) found.add(row);
      else if (standingOf(simulation, row) === "represented") waiting.push(row);
    }
  }
  return found;
}

function inTableOrder({ rows }: SimulatorCase, found: ReadonlySet<SimulatorRow>): readonly SimulatorRow[] {
  return rows.filter((row) => found.has(row));
}
