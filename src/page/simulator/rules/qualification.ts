import { isConceivedAfter } from "../../heirs/law/life";
import { dayOf } from "../dates";
import { existsAtStart, isAlsoRepresentative, isAlsoSibling } from "../options";
import { kindOf, relationInfo } from "../relations";
import { dayOfDeath } from "../rows";
import type { InheritanceRight, SimulatorCase, SimulatorRow } from "../types";

/** Whether somebody lived when the inheritance started. "unknown": he died on the same day, and nobody can tell when. */
export type LifeAtStart = "unborn" | "alive" | "predeceased" | "simultaneous" | "unknown";

export function lifeAtStart({ decedent, today, settings }: SimulatorCase, row: SimulatorRow): LifeAtStart {
  const { start, cause, law, decedentTime } = settings;
  if (row.birth > start && !isFetusRight(row)) return "unborn";
  if (row.death === "" || row.death > start) return "alive";
  if (row.death < start) return "predeceased";
  if (cause !== "death") return "unknown";
  if (start !== dayOfDeath({ decedent, today })) return "predeceased";
  if (row.deathTime !== "" && decedentTime !== "") {
    const [own, decedents] = [row.deathTime, decedentTime].map(withSeconds) as [string, string];
    if (own === decedents) return "simultaneous";
    return own < decedents ? "predeceased" : "alive";
  }
  return isSameDayPresumed(law) ? "simultaneous" : "unknown";
}

/** Whether the law presumes that persons who died on one day died together. */
export function isSameDayPresumed(law: SimulatorCase["settings"]["law"]): boolean {
  return ["post1962", "post1981", "current"].includes(law);
}

/** A time field leaves out seconds that are zero. */
function withSeconds(time: string): string {
  return time.length === 5 ? `${time}:00` : time;
}

/** An adoption on the day of the start is in force; a dissolution on it has ended it. */
function isAdoptionInForce({ settings: { start } }: SimulatorCase, row: SimulatorRow): boolean {
  if (!isByAdoption(row)) return true;
  const isOver = row.endedAdoption !== "" || (row.dissolutionDate !== "" && row.dissolutionDate <= start);
  return row.adoptionDate <= start && !isOver;
}

/** Whether the relation is an adoption between the person and the decedent. */
export function isByAdoption({ relation }: Pick<SimulatorRow, "relation">): boolean {
  return ["adopted-child", "special-adopted-child", "adoptive-parent"].includes(relation);
}

/** Each of the two grounds on which a person can inherit is judged for itself. */
export type QualificationKind = "primary" | "secondary";

/** What a special adoption did to the tie that the qualification rests on; empty when it rests on another one. */
export function specialAdoptionStateFor(
  { settings }: SimulatorCase,
  row: SimulatorRow,
  qualification: QualificationKind,
): SimulatorRow["specialAdoptionState"] {
  if (qualification === "secondary" && (isAlsoRepresentative(settings, row) || isAlsoSibling(settings, row))) {
    return row.specialAdoptionState;
  }
  return relationInfo(row.relation).isNatural ? row.specialAdoptionState : "";
}

/** "heir": inherits himself. "represented": those who represent him inherit in his place. "out": the line ends here. */
export type Standing = "heir" | "represented" | "out";

/** What somebody's dates, ties and losses allow, whatever right the user gave him. The first that fits decides. */
export function standingOf(
  simulation: SimulatorCase,
  row: SimulatorRow,
  qualification: QualificationKind = "primary",
): Standing {
  const state = lifeAtStart(simulation, row);
  if (state === "unborn") return "out";
  if (qualification === "primary" && !isAdoptionInForce(simulation, row)) return "out";
  if (["severed", "review"].includes(specialAdoptionStateFor(simulation, row, qualification))) return "out";
  if (hasLostRight(row)) return "represented";
  if (row.loss === "renounced" || row.loss === `renounced-${qualification}`) return "out";
  if (state === "predeceased" || state === "simultaneous") return "represented";
  return state === "unknown" ? "out" : "heir";
}

/**
 * Whether somebody may take the place of a person, by the dates of both. Until 1962 he had to be there, at least conceived,
 * when the person lost his right.
 */
export function mayRepresent({ settings }: SimulatorCase, person: SimulatorRow, child: SimulatorRow): boolean {
  const { birth } = child;
  if (birth === "") return true;
  if (birth < person.adoptionDate && !child.substitutionException) return false;
  if (person.dissolutionDate !== "" && birth >= person.dissolutionDate) return false;
  const loss = rightLossDate(person);
  return !isBetweenReforms(settings) || loss === "" || !isConceivedAfter(dayOf(birth), dayOf(loss));
}

/** The new inheritance law as it was from 1947 until the reform of 1962. */
export function isBetweenReforms({ law }: SimulatorCase["settings"]): boolean {
  return law === "emergency" || law === "pre1962";
}

/** By 相続欠格 or 相続人廃除. Others inherit in his place, as if he had died. */
export function hasLostRight({ loss }: SimulatorRow): boolean {
  return loss === "disqualified" || loss === "excluded";
}

function rightLossDate(row: SimulatorRow): string {
  return hasLostRight(row) && row.lossDate !== "" ? row.lossDate : row.death;
}

/** The ground on which somebody continues a person's line. */
export function qualificationOnLine(
  { settings }: SimulatorCase,
  person: SimulatorRow,
  candidate: SimulatorRow,
): QualificationKind {
  return isAlsoRepresentative(settings, candidate) && candidate.subject === person.id ? "secondary" : "primary";
}

const REQUIRED = { house: "house-heir", estate: "estate-heir", legal: "legal-heir" } as const;

/** The right that makes an heir under the form chosen. */
export function requiredRight({ settings }: SimulatorCase): InheritanceRight {
  return REQUIRED[settings.form];
}

export function plainRight({ inheritanceRight }: SimulatorRow): string {
  return inheritanceRight.replace("-fetus", "");
}

export function isFetusRight({ inheritanceRight }: Pick<SimulatorRow, "inheritanceRight">): boolean {
  return inheritanceRight.endsWith("-fetus");
}

/** Whether the form admits anybody who is this to the decedent. */
export function isRelationAdmitted({ settings }: SimulatorCase, { relation }: SimulatorRow): boolean {
  const { legalHeir, estateHeir } = relationInfo(relation);
  if (settings.form === "house") return true;
  if (settings.form === "estate") return estateHeir;
  return legalHeir.includes(settings.law) && existsAtStart(settings, relation);
}

/** Whether the user gave somebody the right that the form requires, and it counts. */
export function hasRequiredRight(simulation: SimulatorCase, row: SimulatorRow): boolean {
  return plainRight(row) === requiredRight(simulation) && isRelationAdmitted(simulation, row);
}

/** Inherits himself and has the right to. */
export function isHeir(simulation: SimulatorCase, row: SimulatorRow): boolean {
  return hasRequiredRight(simulation, row) && standingOf(simulation, row) === "heir";
}

/** Who could inherit himself but was not given the right. */
export function isUnselectedHeir(
  simulation: SimulatorCase,
  row: SimulatorRow,
  qualification?: QualificationKind,
): boolean {
  return plainRight(row) !== requiredRight(simulation) && standingOf(simulation, row, qualification) === "heir";
}

export function isEligibleSpouse(simulation: SimulatorCase, row: SimulatorRow): boolean {
  return kindOf(row) === "spouse" && isHeir(simulation, row);
}
