import { getJapaneseDateSortValue } from "../../base/era-dates";
import { generationsFrom } from "../../persons/kinship";
import type { Day, Relations } from "../../persons/model";
import {
  getLinkState,
  getParentChildAdoptionEdgeInfo,
  getRank1AdoptionEdgeInfo,
  isBornAfterOldLawAdoption,
  isOldLawDissolvedAdoptionRepresentationEnabled,
} from "../descent/adoptions";
import { linksInStage } from "../descent/legal-links";
import { isRenounced } from "../law/flags";
import { isBornTooLate } from "../law/life";
import type { AdoptionNote, OutReason, Stage } from "../law/types";

/*
 * Only a descendant of the decedent represents a child of his. An adoption makes relatives from its day on, so a child whom an
 * adoptee had before is no descendant through him, but may be one through the other parent.
 */

/** What has to be said of persons because of an adoption, by person ID. The searches of a stage write into one such map. */
export type AdoptionNotes = Map<string, AdoptionNote>;

/** The way down to a person whose children are looked at next. */
export interface Line {
  /** From the decedent's child, or from his sibling, to that person. */
  readonly path: readonly string[];
  /** The day of the adoption that brought that person into the line. */
  readonly adoptionSort?: Day | undefined;
}

/**
 * The line with one more person, or undefined when it does not lead to him in law. Then the notes say why. Only descendants of
 * the decedent may follow an adoptee through another line.
 */
export function followLine(
  relations: Relations,
  stage: Stage,
  notes: AdoptionNotes,
  line: Line,
  childId: string,
  isBelowSibling = false,
): Line | undefined {
  const { day, decedentId } = stage;
  if (relations.person(childId) === undefined || childId === decedentId || line.path.includes(childId))
    return undefined;
  if (!evaluateAdoptionRepresentationBirthRule(relations, stage, notes, line, childId, isBelowSibling))
    return undefined;
  const parentId = line.path.at(-1) ?? decedentId;
  const linkState = getLinkState(relations, parentId, childId, day);
  if (linkState === "notYetEffective") addNote(notes, childId, { out: "out.adoptionLater" });
  // Under the old law his descendants may count all the same; then no note must speak against them.
  if (linkState === "dissolved" && !isOldLawDissolvedAdoptionRepresentationEnabled(relations, stage, childId)) {
    markAdoptionDissolvedBranchNote(relations, stage, notes, childId);
  }
  if (linkState !== "inForce" || isLeftOut(relations, stage, notes, childId)) return undefined;
  const { isAdoptive, adoptionSort } = getRank1AdoptionEdgeInfo(relations, parentId, childId, decedentId);
  return { path: [...line.path, childId], adoptionSort: isAdoptive ? adoptionSort : undefined };
}

/** Whether a person neither inherits nor is represented, whatever his line: after a renunciation, or born long after the start. */
export function isLeftOut(relations: Relations, stage: Stage, notes: AdoptionNotes, id: string): boolean {
  if (!isBornTooLate(relations, id, stage.day)) return isRenounced(relations, stage, id);
  notes.set(id, { ...notes.get(id), isBornTooLate: true });
  return true;
}

/** Of several reasons to keep somebody out the first stays, of several doubts the last. */
export function addNote(notes: AdoptionNotes, id: string, note: AdoptionNote): void {
  const known = notes.get(id);
  notes.set(id, { ...known, ...note, ...(known?.out && { out: known.out }) });
}

/** The same for a person and everybody below him. */
export function markLine(
  relations: Relations,
  stage: Stage,
  notes: AdoptionNotes,
  topId: string,
  note: AdoptionNote,
): void {
  for (const id of lineBelow(relations, stage, topId).keys()) addNote(notes, id, note);
}

/** Tells an adoptee whose adoption had ended, and everybody below him, why they do not count through it. */
export function markAdoptionDissolvedBranchNote(
  relations: Relations,
  stage: Stage,
  notes: AdoptionNotes,
  adopteeId: string,
  ownReason: OutReason = "out.adoptionEnded",
): void {
  const adoptee = relations.person(adopteeId);
  const childsReason = adoptee === undefined ? "out.parentsAdoptionEnded" : PARENTS_ADOPTION_ENDED[adoptee.sex];
  for (const [id, generation] of lineBelow(relations, stage, adopteeId)) {
    addNote(notes, id, { out: [ownReason, childsReason][generation] ?? "out.ancestorsAdoptionEnded" });
  }
}

/** Whether a child of an adoptee came into the family with him or after him. */
function evaluateAdoptionRepresentationBirthRule(
  relations: Relations,
  stage: Stage,
  notes: AdoptionNotes,
  { path, adoptionSort }: Line,
  childId: string,
  isBelowSibling: boolean,
): boolean {
  if (adoptionSort === undefined || isBornAfterOldLawAdoption(relations, childId, adoptionSort)) return true;
  const { parentId, doubtfulParents } = isBelowSibling ? NO_LINE : findOtherLine(relations, stage, childId);
  if (parentId !== undefined) {
    notes.set(childId, { countedThrough: relations.person(parentId)?.name ?? "", ...notes.get(childId) });
    return true;
  }
  const isDateMissing = adoptionSort === Infinity || birthOf(relations, childId) === Infinity;
  const isDoubtful = isDateMissing || doubtfulParents.length > 0;
  if (isDoubtful && stage.admitsDoubtful) return true;
  const isOtherParentDoubtful = doubtfulParents.some((id) => id !== path.at(-1));
  const doubt = isOtherParentDoubtful ? "check.otherLineDate" : "check.adoptionDates";
  markLine(relations, stage, notes, childId, isDoubtful ? { doubt } : { out: "out.bornBeforeAdoption" });
  return false;
}

const PARENTS_ADOPTION_ENDED = {
  男: "out.fathersAdoptionEnded",
  女: "out.mothersAdoptionEnded",
  不明: "out.parentsAdoptionEnded",
} as const;

interface OtherLine {
  /** The child's parent through whom he descends from the decedent. */
  readonly parentId?: string;
  /** Parents through whom he would, if missing dates were in his favour. */
  readonly doubtfulParents: readonly string[];
}

const NO_LINE: OtherLine = { doubtfulParents: [] };

function findOtherLine(relations: Relations, stage: Stage, childId: string): OtherLine {
  const doubtfulParents: string[] = [];
  for (const { personId: parentId } of linksInStage(relations, stage).parentsOf(childId)) {
    if (getLinkState(relations, parentId, childId, stage.day) !== "inForce") continue;
    const { isAdoptive, adoptionSort } = getParentChildAdoptionEdgeInfo(relations, parentId, childId);
    const entry = isAdoptive ? adoptionSort : birthOf(relations, childId);
    if (entry !== Infinity && descends(relations, stage, parentId, entry, false)) return { parentId, doubtfulParents };
    if (descends(relations, stage, parentId, entry, true)) doubtfulParents.push(parentId);
  }
  return { doubtfulParents };
}

/**
 * Whether a line leads up to the decedent for somebody who entered the family on `entry`. Every adoption on the way must have
 * been there by then; one without a date only counts when a doubt is enough.
 */
function descends(relations: Relations, stage: Stage, fromId: string, entry: Day, isDoubtEnough: boolean): boolean {
  const isOpen = (parentId: string, childId: string) => {
    const { isAdoptive, adoptionSort } = getParentChildAdoptionEdgeInfo(relations, parentId, childId);
    if (!isAdoptive) return true;
    if (getLinkState(relations, parentId, childId, stage.day) !== "inForce") return false;
    return adoptionSort === Infinity ? isDoubtEnough : entry >= adoptionSort;
  };
  const links = linksInStage(relations, stage);
  const openParents = (id: string) => links.parentsOf(id).filter(({ personId }) => isOpen(personId, id));
  return generationsFrom(fromId, openParents).has(stage.decedentId);
}

function lineBelow(relations: Relations, stage: Stage, id: string): ReadonlyMap<string, number> {
  return generationsFrom(id, linksInStage(relations, stage).childrenOf);
}

function birthOf(relations: Relations, id: string): Day {
  return getJapaneseDateSortValue(relations.person(id)?.data.birth);
}
