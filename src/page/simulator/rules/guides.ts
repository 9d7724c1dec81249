import { hasSecondQualification, hasSecondSibling } from "../options";
import { kindOf, type RelationGroup, type RelationKind, relationInfo } from "../relations";
import { displayName } from "../rows";
import type { SimulatorCase, SimulatorRow } from "../types";
import {
  dateState,
  isEligibleSpouse,
  isHeir,
  isUnselectedHeir,
  qualificationState,
  type SimulatorQualification,
} from "./qualification";
import {
  collateralSuccessors,
  descendantBranches,
  descendantSuccessors,
  nearestAscendants,
  primaryQualificationPreemptsSibling,
  type Successors,
  siblingBranches,
} from "./shares";

/** Who should be given a right next, and as what. */
export interface SimulatorGuide {
  readonly label: string;
  readonly candidates: readonly SimulatorRow[];
}

/** The next candidates while the ranks set so far leave no heir. The ranks are asked from the one changed last. */
export function currentGuide(simulation: SimulatorCase): SimulatorGuide | undefined {
  if (simulation.lastAdjustedGroup === "") return undefined;
  if (simulation.settings.form === "legal") return nextLegalGuide(simulation);
  return simulation.settings.form === "estate" ? nextEstateGuide(simulation) : undefined;
}

/** The line that shows the guide; empty without one. */
export function guideText(simulation: SimulatorCase): string {
  const guide = currentGuide(simulation);
  return guide === undefined ? "" : `次の候補：${guide.label}　${guide.candidates.map(displayName).join("、")}`;
}

/** Who might inherit beside a spouse who is the only heir set so far. */
export function pendingBloodGuideForSpouse(simulation: SimulatorCase): SimulatorGuide | undefined {
  return firstGuide([
    ["第一順位・直系卑属", () => directDescendantCandidates(simulation)],
    ["代襲相続人候補", () => descendantRepresentativeCandidates(simulation)],
    ["第二順位・直系尊属", () => ascendantCandidates(simulation)],
    ["第三順位・兄弟姉妹等", () => siblingCandidates(simulation)],
  ]);
}

/** Whether anybody could be a statutory heir, had he the right, or may be one by a death that nobody can order. */
export function hasLegalCandidate(simulation: SimulatorCase): boolean {
  return simulation.rows.some((row) => {
    const isPossible = (qualification: "primary" | "secondary") =>
      qualificationState(simulation, row, { qualification }) === "heir" || dateState(simulation, row) === "unknown";
    const isLegalRelation = relationInfo(row.relation).legalHeir.length > 0;
    return (
      (isLegalRelation && isPossible("primary")) ||
      (hasSecondQualification(simulation.settings, row) && isPossible("secondary"))
    );
  });
}

function nextLegalGuide(simulation: SimulatorCase): SimulatorGuide | undefined {
  const { settings, rows } = simulation;
  const hasDescendants = descendantBranches(simulation).length > 0;
  const passesToSpouse =
    settings.law === "pre1962" &&
    !hasDescendants &&
    rows.some((row) => isEligibleSpouse(simulation, row)) &&
    descendantBranches(simulation, { countsRenouncers: true }).length > 0;
  if (passesToSpouse) return undefined;
  return nextRank(simulation, [
    {
      isSet: () => hasDescendants,
      next: ["代襲相続人候補", () => descendantRepresentativeCandidates(simulation)],
      after: ["descendant"],
    },
    {
      isSet: () => nearestAscendants(simulation).length > 0,
      next: ["次順位・直系尊属", () => ascendantCandidates(simulation)],
      after: ["descendant"],
    },
    {
      isSet: () => siblingBranches(simulation).length > 0,
      next: ["次順位・兄弟姉妹等", () => siblingCandidates(simulation)],
      after: ["descendant", "ascendant"],
    },
  ]);
}

function nextEstateGuide(simulation: SimulatorCase): SimulatorGuide | undefined {
  const { rows } = simulation;
  const unselected = (kind: RelationKind) => () =>
    rows.filter((row) => kindOf(row) === kind && isUnselectedHeir(simulation, row));
  return nextRank(simulation, [
    {
      isSet: () => descendantBranches(simulation).length > 0,
      next: ["代襲相続人候補", () => descendantRepresentativeCandidates(simulation)],
      after: ["descendant"],
    },
    {
      isSet: () => rows.some((row) => isEligibleSpouse(simulation, row)),
      next: ["次順位・配偶者", unselected("spouse")],
      after: ["descendant"],
    },
    {
      isSet: () => nearestAscendants(simulation).length > 0,
      next: ["次順位・直系尊属", () => ascendantCandidates(simulation)],
      after: ["descendant", "spouse"],
    },
    {
      isSet: () => rows.some((row) => kindOf(row) === "houseHead" && isHeir(simulation, row)),
      next: ["第三順位・戸主", unselected("houseHead")],
      after: ["descendant", "spouse", "ascendant", "sibling", "other"],
    },
  ]);
}

interface Rank {
  /** It has an heir, so that nobody behind it inherits. */
  readonly isSet: () => boolean;
  readonly next: GuideSource;
  /** The groups after whose change these candidates are proposed. */
  readonly after: readonly RelationGroup[];
}

function nextRank({ lastAdjustedGroup }: SimulatorCase, ranks: readonly Rank[]): SimulatorGuide | undefined {
  for (const { isSet, next, after } of ranks) {
    if (isSet()) return undefined;
    const guide = after.some((group) => group === lastAdjustedGroup) ? firstGuide([next]) : undefined;
    if (guide !== undefined) return guide;
  }
  return undefined;
}

type GuideSource = readonly [label: string, find: () => readonly SimulatorRow[]];

function firstGuide(sources: readonly GuideSource[]): SimulatorGuide | undefined {
  for (const [label, find] of sources) {
    const candidates = find();
    if (candidates.length > 0) return { label, candidates };
  }
  return undefined;
}

function directDescendantCandidates(simulation: SimulatorCase): readonly SimulatorRow[] {
  return simulation.rows.filter((row) => kindOf(row) === "child" && isUnselectedHeir(simulation, row));
}

function descendantRepresentativeCandidates(simulation: SimulatorCase): readonly SimulatorRow[] {
  const represented = simulation.rows.filter(
    (row) => kindOf(row) === "child" && stateOf(simulation, row) === "represented",
  );
  return inTableOrder(simulation, unselectedBelow(simulation, represented, descendantSuccessors));
}

/** As with heirs, those further up count only where no parent does. */
function ascendantCandidates(simulation: SimulatorCase): readonly SimulatorRow[] {
  const candidates = (kind: RelationKind) =>
    simulation.rows.filter((row) => kindOf(row) === kind && isUnselectedHeir(simulation, row));
  const parents = candidates("parent");
  return parents.length > 0 ? parents : candidates("grandparent");
}

function siblingCandidates(simulation: SimulatorCase): readonly SimulatorRow[] {
  const { rows, settings } = simulation;
  const siblings = rows.filter((row) => kindOf(row) === "sibling");
  const represented = siblings.filter((row) => stateOf(simulation, row) === "represented");
  const found = new Set([
    ...siblings.filter((row) => isUnselectedHeir(simulation, row)),
    ...unselectedBelow(simulation, represented, collateralSuccessors),
    ...rows.filter(
      (row) =>
        hasSecondSibling(settings, row) &&
        !primaryQualificationPreemptsSibling(simulation, row) &&
        isUnselectedHeir(simulation, row, { qualification: "secondary" }),
    ),
  ]);
  return inTableOrder(simulation, found);
}

/** The first down each line who could inherit himself, where he has no right yet. */
function unselectedBelow(
  simulation: SimulatorCase,
  represented: readonly SimulatorRow[],
  successorsOf: Successors,
): ReadonlySet<SimulatorRow> {
  const found = new Set<SimulatorRow>();
  const waiting = [...represented];
  const visited = new Set(represented);
  for (const person of waiting) {
    for (const row of successorsOf(simulation, person)) {
      if (visited.has(row)) continue;
      visited.add(row);
      if (isUnselectedHeir(simulation, row)) found.add(row);
      else if (stateOf(simulation, row) === "represented") waiting.push(row);
    }
  }
  return found;
}

function stateOf(simulation: SimulatorCase, row: SimulatorRow): SimulatorQualification {
  return qualificationState(simulation, row);
}

function inTableOrder({ rows }: SimulatorCase, found: ReadonlySet<SimulatorRow>): readonly SimulatorRow[] {
  return rows.filter((row) => found.has(row));
}
