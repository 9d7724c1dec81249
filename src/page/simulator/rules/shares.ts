import { rememberFor } from "#shared/remember";
import { groupBy } from "../../base/group-by";
import { divideDownLines, type Part } from "../../heirs/law/division";
import { WHOLE } from "../../heirs/law/fractions";
import { isHalfShareDay, portionsUnder } from "../../heirs/law/law-periods";
import type { ShareFraction } from "../../heirs/law/types";
import { dayOf } from "../dates";
import { LAWS } from "../laws";
import { isAlsoRepresentative, isAlsoSibling } from "../options";
import { kindOf, type Relation, type RelationKind, relationGroup } from "../relations";
import type { SimulatorCase, SimulatorRow } from "../types";
import {
  hasRequiredRight,
  isHeir,
  mayRepresent,
  type QualificationKind,
  qualificationOnLine,
  standingOf,
} from "./qualification";

/** The lines that begin with the decedent's child, parent or sibling, each by the IDs from him down to an heir. */
export interface Branch {
  readonly lines: readonly Line[];
  readonly weight: bigint;
}

type Line = readonly string[];

/** Everybody who may represent a person, in the order of the table. */
export type Representatives = (simulation: SimulatorCase, person: SimulatorRow) => readonly SimulatorRow[];

/** A child is represented by its children, everybody further down by those who stand below him. */
export const representativesOfDescendant: Representatives = (simulation, person) => {
  const wanted: Relation = kindOf(person) === "child" ? "grandchild" : "great-grandchild";
  return representativesWhere(simulation, person, (row) => row.relation === wanted);
};

/** Siblings are represented since 1948, nephews and nieces in their turn only until 1980. */
export const representativesOfSibling: Representatives = (simulation, person) => {
  const { law } = simulation.settings;
  if (kindOf(person) === "sibling") {
    return law === "emergency"
      ? []
      : representativesWhere(simulation, person, (row) => row.relation === "nephew-niece");
  }
  if (law !== "pre1962" && law !== "post1962") return [];
  return namedBy(simulation, person).filter(
    (row) => row.relation === "collateral-descendant" && mayRepresent(simulation, person, row),
  );
};

function representativesWhere(
  simulation: SimulatorCase,
  person: SimulatorRow,
  isOnLine: (row: SimulatorRow) => boolean,
): readonly SimulatorRow[] {
  const { settings } = simulation;
  return namedBy(simulation, person).filter(
    (row) => (isOnLine(row) || isAlsoRepresentative(settings, row)) && mayRepresent(simulation, person, row),
  );
}

/** Those who name a person as the one whom they represent. */
function namedBy({ rows }: SimulatorCase, { id }: SimulatorRow): readonly SimulatorRow[] {
  return (bySubject(rows).get(id) ?? []).filter((row) => row.id !== id);
}

const bySubject = rememberFor((rows: readonly SimulatorRow[]) =>
  groupBy(
    rows.filter(({ subject }) => subject !== ""),
    ({ subject }) => subject,
  ),
);

/** Down to everybody who inherits what comes to a person. Only an heir needs the right, not whom he represents. */
function linesFrom(
  simulation: SimulatorCase,
  person: SimulatorRow,
  representativesOf: Representatives,
  qualification?: QualificationKind,
  above: Line = [],
): readonly Line[] {
  if (above.includes(person.id)) return [];
  const line = [...above, person.id];
  const state = standingOf(simulation, person, qualification);
  if (state === "heir") return hasRequiredRight(simulation, person) ? [line] : [];
  if (state === "out") return [];
  return representativesOf(simulation, person).flatMap((row) =>
    linesFrom(simulation, row, representativesOf, qualificationOnLine(simulation, person, row), line),
  );
}

/** Whether somebody inherits what comes to a person: he himself, or whoever represents him. */
export function hasHeirOnLine(simulation: SimulatorCase, person: SimulatorRow): boolean {
  const isCollateral = relationGroup(person.relation) === "sibling";
  const representativesOf = isCollateral ? representativesOfSibling : representativesOfDescendant;
  return linesFrom(simulation, person, representativesOf).length > 0;
}

export function descendantBranches(simulation: SimulatorCase): readonly Branch[] {
  return simulation.rows
    .filter((row) => kindOf(row) === "child")
    .map((row) => ({
      lines: linesFrom(simulation, row, representativesOfDescendant),
      weight: hasHalfShare(simulation, row) ? 1n : 2n,
    }))
    .filter(hasHeir);
}

function hasHeir({ lines }: Branch): boolean {
  return lines.length > 0;
}

function hasHalfShare({ settings }: SimulatorCase, { relation }: SimulatorRow): boolean {
  if (relation === "old-shoshi") return settings.law === "old";
  const isEqual = settings.law === "current" && !isHalfShareDay(dayOf(settings.start));
  return relation === "nonmarital-child" && !isEqual;
}

/** The parents; only where none of them inherits, those further up. */
export function nearestAscendants(simulation: SimulatorCase): readonly SimulatorRow[] {
  const heirs = (kind: RelationKind) =>
    simulation.rows.filter((row) => kindOf(row) === kind && isHeir(simulation, row));
  const parents = heirs("parent");
  return parents.length > 0 ? parents : heirs("grandparent");
}

/** Somebody can stand here twice: as a nephew and, by a second qualification, as a sibling. */
export function siblingBranches(simulation: SimulatorCase): readonly Branch[] {
  const { rows, settings } = simulation;
  const branch = (row: SimulatorRow, relation: string, qualification: QualificationKind) => ({
    lines: linesFrom(simulation, row, representativesOfSibling, qualification),
    weight: relation === "sibling-half" && settings.law !== "emergency" ? 1n : 2n,
  });
  return rows
    .flatMap((row) => [
      ...(kindOf(row) === "sibling" ? [branch(row, row.relation, "primary")] : []),
      ...(isAlsoSibling(settings, row) && !takesNothingAsSibling(simulation, row)
        ? [branch(row, row.secondRelation, "secondary")]
        : []),
    ])
    .filter(hasHeir);
}

/** Who inherits as spouse or child takes nothing as a sibling besides. */
export function takesNothingAsSibling(simulation: SimulatorCase, row: SimulatorRow): boolean {
  if (kindOf(row) === "spouse") return isHeir(simulation, row);
  return kindOf(row) === "child" && hasHeirOnLine(simulation, row);
}

/** The blood relatives of the first rank that has an heir; rank 0: there are none. */
export function bloodRelatives(simulation: SimulatorCase): {
  readonly rank: 0 | 1 | 2 | 3;
  readonly branches: readonly Branch[];
} {
  const descendants = descendantBranches(simulation);
  if (descendants.length > 0) return { rank: 1, branches: descendants };
  const ascendants = nearestAscendants(simulation);
  if (ascendants.length > 0) return { rank: 2, branches: ascendants.map(alone) };
  const siblings = siblingBranches(simulation);
  return { rank: siblings.length > 0 ? 3 : 0, branches: siblings };
}

/** Under the old law each rank inherits an estate alone: descendants, the spouse, ascendants, the house head; rank 0: nobody. */
export function estateHeirs(simulation: SimulatorCase): {
  readonly rank: number;
  readonly branches: readonly Branch[];
} {
  const heirs = (kind: RelationKind) =>
    simulation.rows.filter((row) => kindOf(row) === kind && isHeir(simulation, row)).map(alone);
  const ranks = [
    descendantBranches(simulation),
    heirs("spouse"),
    nearestAscendants(simulation).map(alone),
    heirs("houseHead"),
  ];
  const place = ranks.findIndex((branches) => branches.length > 0);
  return { rank: place + 1, branches: ranks[place] ?? [] };
}

/** The statutory parts of spouse and blood relatives; none when there is nobody. */
export function legalParts(simulation: SimulatorCase): readonly Part[] {
  const spouse = simulation.rows.find((row) => kindOf(row) === "spouse" && isHeir(simulation, row));
  const { rank, branches } = bloodRelatives(simulation);
  const portions = portionsUnder(LAWS[simulation.settings.law].period, rank);
  const parts = distributeBranches(branches, spouse === undefined ? WHOLE : portions.blood);
  return spouse === undefined ? parts : [[spouse.id, portions.spouse], ...parts];
}

/** The branch of somebody whom nobody represents. */
export function alone({ id }: SimulatorRow): Branch {
  return { lines: [[id]], weight: 1n };
}

/** By the weights of the branches; within one, each generation divides equally among the lines that end in an heir. */
export function distributeBranches(branches: readonly Branch[], estate: ShareFraction): readonly Part[] {
  const weights = new Map(branches.map(({ lines, weight }) => [lines[0]![0]!, weight]));
  const lines = branches.flatMap((branch) => branch.lines);
  return divideDownLines(lines, estate, DECEDENT, (parentId, childId) =>
    parentId === DECEDENT ? weights.get(childId)! : 1n,
  );
}

/** No line of the table has this ID. */
const DECEDENT = "";
