import { groupBy } from "../../base/group-by";
import { rememberFor } from "../../base/remember";
import { type Part, partOf, sum } from "../../heirs/law/division";
import { WHOLE } from "../../heirs/law/fractions";
import { getForm2ShareRuleForPeriod, isForm2NonMaritalChildHalfShareDate } from "../../heirs/law/law-periods";
import type { ShareFraction } from "../../heirs/law/types";
import { dayOf } from "../dates";
import { LAWS } from "../laws";
import { hasSecondSibling, hasSecondSubstitute } from "../options";
import { kindOf, type Relation } from "../relations";
import type { SimulatorCase, SimulatorRow } from "../types";
import {
  canSubstituteFor,
  hasRequiredRight,
  isHeir,
  type QualificationKind,
  type QualificationOptions,
  qualificationState,
  successorQualification,
} from "./qualification";

/** Who inherits what comes to a person: an heir, by his ID, or the lines of those who represent him. */
type Line = string | readonly Line[];

/** A line from the decedent's child, parent or sibling down to its heirs. */
export interface SimulatorBranch {
  readonly line: Line;
  readonly weight: bigint;
}

type Counting = Pick<QualificationOptions, "countsRenouncers">;

/** Everybody who may represent a person, in the order of the table. */
export type Successors = (simulation: SimulatorCase, person: SimulatorRow) => readonly SimulatorRow[];

/** A child is represented by its children, everybody further down by those who stand below him. */
export const descendantSuccessors: Successors = (simulation, person) => {
  const wanted: Relation = kindOf(person) === "child" ? "grandchild" : "great-grandchild";
  return successors(simulation, person, (row) => row.relation === wanted);
};

/** Siblings are represented since 1948, nephews and nieces in their turn only until 1980. */
export const collateralSuccessors: Successors = (simulation, person) => {
  const { law } = simulation.settings;
  if (kindOf(person) === "sibling") {
    return law === "emergency" ? [] : successors(simulation, person, (row) => row.relation === "nephew-niece");
  }
  if (law !== "pre1962" && law !== "post1962") return [];
  return namedBy(simulation, person).filter(
    (row) => row.relation === "collateral-descendant" && canSubstituteFor(simulation, person, row),
  );
};

function successors(
  simulation: SimulatorCase,
  person: SimulatorRow,
  isBelow: (row: SimulatorRow) => boolean,
): readonly SimulatorRow[] {
  const { settings } = simulation;
  return namedBy(simulation, person).filter(
    (row) => (isBelow(row) || hasSecondSubstitute(settings, row)) && canSubstituteFor(simulation, person, row),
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

/** Undefined when no line below a person ends in an heir. Only an heir needs the right, not whom he represents. */
function lineOf(
  simulation: SimulatorCase,
  person: SimulatorRow,
  successorsOf: Successors,
  options: QualificationOptions,
  visited: ReadonlySet<string> = new Set(),
): Line | undefined {
  if (visited.has(person.id)) return undefined;
  const state = qualificationState(simulation, person, options);
  if (state === "heir") return hasRequiredRight(simulation, person) ? person.id : undefined;
  if (state === "out") return undefined;
  const walked = new Set([...visited, person.id]);
  const lines = successorsOf(simulation, person)
    .map((row) => {
      const qualification = successorQualification(simulation, person, row);
      return lineOf(simulation, row, successorsOf, { ...options, qualification }, walked);
    })
    .filter((line) => line !== undefined);
  return lines.length === 0 ? undefined : lines;
}

export function descendantBranches(simulation: SimulatorCase, counting: Counting = {}): readonly SimulatorBranch[] {
  return simulation.rows.flatMap((row) => {
    if (kindOf(row) !== "child") return [];
    const line = lineOf(simulation, row, descendantSuccessors, counting);
    return line === undefined ? [] : { line, weight: hasHalfShare(simulation, row) ? 1n : 2n };
  });
}

function hasHalfShare({ settings }: SimulatorCase, { relation }: SimulatorRow): boolean {
  if (relation === "old-shoshi") return settings.law === "old";
  const isEqual = settings.law === "current" && !isForm2NonMaritalChildHalfShareDate(dayOf(settings.start));
  return relation === "nonmarital-child" && !isEqual;
}

/** The parents; only where none of them inherits, those further up. */
export function nearestAscendants(simulation: SimulatorCase, counting: Counting = {}): readonly SimulatorRow[] {
  const heirs = (kind: string) =>
    simulation.rows.filter((row) => kindOf(row) === kind && isHeir(simulation, row, counting));
  const parents = heirs("parent");
  return parents.length > 0 ? parents : heirs("grandparent");
}

/** Somebody can stand here twice: as a nephew and, by a second qualification, as a sibling. */
export function siblingBranches(simulation: SimulatorCase, counting: Counting = {}): readonly SimulatorBranch[] {
  const { rows, settings } = simulation;
  const branch = (row: SimulatorRow, relation: string, qualification: QualificationKind) => {
    const line = lineOf(simulation, row, collateralSuccessors, { ...counting, qualification });
    const isHalf = relation === "sibling-half" && settings.law !== "emergency";
    return line === undefined ? [] : [{ line, weight: isHalf ? 1n : 2n }];
  };
  return rows.flatMap((row) => [
    ...(kindOf(row) === "sibling" ? branch(row, row.relation, "primary") : []),
    ...(hasSecondSibling(settings, row) && !primaryQualificationPreemptsSibling(simulation, row, counting)
      ? branch(row, row.secondRelation, "secondary")
      : []),
  ]);
}

/** Who inherits as spouse or child takes nothing as a sibling besides. */
export function primaryQualificationPreemptsSibling(
  simulation: SimulatorCase,
  row: SimulatorRow,
  counting: Counting = {},
): boolean {
  if (kindOf(row) === "spouse") return isHeir(simulation, row, counting);
  return kindOf(row) === "child" && lineOf(simulation, row, descendantSuccessors, counting) !== undefined;
}

/** The blood relatives of the first rank that has an heir; rank 0: there are none. */
export function bloodRelatives(
  simulation: SimulatorCase,
  counting: Counting = {},
): { readonly rank: 0 | 1 | 2 | 3; readonly branches: readonly SimulatorBranch[] } {
  const descendants = descendantBranches(simulation, counting);
  if (descendants.length > 0) return { rank: 1, branches: descendants };
  const ascendants = nearestAscendants(simulation, counting);
  if (ascendants.length > 0) return { rank: 2, branches: ascendants.map(({ id }) => ({ line: id, weight: 1n })) };
  const siblings = siblingBranches(simulation, counting);
  return { rank: siblings.length > 0 ? 3 : 0, branches: siblings };
}

/** The statutory parts of spouse and blood relatives; none when there is nobody. */
export function legalParts(simulation: SimulatorCase, counting: Counting = {}): readonly Part[] {
  const spouse = simulation.rows.find((row) => kindOf(row) === "spouse" && isHeir(simulation, row, counting));
  const { rank, branches } = bloodRelatives(simulation, counting);
  const portions = getForm2ShareRuleForPeriod(LAWS[simulation.settings.law].period, rank);
  const parts = distributeBranches(branches, spouse === undefined ? WHOLE : portions.blood);
  return spouse === undefined ? parts : [[spouse.id, portions.spouse], ...parts];
}

/** By the weights of the branches; within one, each generation divides equally among the lines that end in an heir. */
export function distributeBranches(branches: readonly SimulatorBranch[], pool: ShareFraction): readonly Part[] {
  const total = sum(branches.map(({ weight }) => weight));
  return branches.flatMap(({ line, weight }) => divide(line, partOf(pool, weight, total)));
}

function divide(line: Line, pool: ShareFraction): readonly Part[] {
  if (typeof line === "string") return [[line, pool]];
  return line.flatMap((below) => divide(below, partOf(pool, 1n, BigInt(line.length))));
}
