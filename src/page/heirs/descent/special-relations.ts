import { isRecord } from "#shared/fields";
import { rememberFor } from "#shared/remember";
import { parseDay } from "../../base/era-dates";
import { groupBy } from "../../base/group-by";
import { personIdOf, updateCards } from "../../document/cards";
import type { OpenRecord, ProjectDocument } from "../../document/types";
import { recordsOf } from "../../document/values";
import type { Day, Person, Relations } from "../../persons/model";
import { isAdoptiveLink } from "../../persons/rows";
import { changeStoredRows, storedRowsOf, storedText } from "../../persons/stored-rows";
import { OLD_CIVIL_CODE_END, OLD_CIVIL_CODE_START } from "../law/law-periods";
import type { SpecialRelationType } from "../law/types";
import { isAdoptionLater } from "./adoptions";
import { storedLink } from "./stored-links";

/*
 * Under the old civil code a step-parent (継親) and the wife of a man who had recognised a child (嫡母) counted as parents. The
 * user records what he read from the register, and no condition of the law is examined again. The record stands on the card
 * of the child; where older files have copies elsewhere, that one counts.
 */

export interface SpecialRelation {
  readonly id: string;
  readonly type: SpecialRelationType;
  /** The 継子 or 庶子. */
  readonly childId: string;
  /** The 継親 or 嫡母. */
  readonly specialParentId: string;
  /** The parent by blood through whom the relation exists. */
  readonly connectingParentId: string;
  readonly confirmed: boolean;
  readonly startDate: string;
  readonly termination: Termination;
  readonly iezuki: HouseBornSetting;
  /** Whom the user looked at as a grandchild or great-grandchild of the special parent; each person once. */
  readonly grandchildren: readonly Designation[];
  /** Whose card the record stands on. */
  readonly ownerId: string;
  /** The record as it stands in the file. */
  readonly stored: OpenRecord;
}

/** The end of the relation, or of what it means for a house-born stepchild. */
export interface Termination {
  readonly enabled: boolean;
  readonly date: string;
  readonly cause: string;
  readonly confirmed: boolean;
}

/** Whether a 継子 is a 家附の継子. */
export interface HouseBornSetting {
  readonly state: Decision;
  readonly headEntryCause: string;
  readonly termination: Termination;
}

export interface Designation {
  readonly childId: string;
  /** The nearest parent on the line; for a grandchild the child of the relation. */
  readonly parentId: string;
  readonly state: Decision;
}

export type Decision = "pending" | "apply" | "exclude";

/** Every relation once, in canvas order. */
export const collectRelations = rememberFor((relations: Relations): readonly SpecialRelation[] =>
  relationsOn(relations.persons),
);

/** Older versions stored a relation more than once. Of its records only the one that counts is left. */
export function withoutRepeatedRelations(document: ProjectDocument): ProjectDocument {
  const owners = document.cards.map((card) => ({ id: personIdOf(card), data: card.dataset }));
  const counting = new Set(relationsOn(owners).map(({ stored }) => stored));
  const patches = owners.map(({ id: personId, data }) => ({
    personId,
    dataset: changeStoredRows(data, SPECIAL_RELATIONS, (record) =>
      counting.has(record) || readRelation(record, personId) === undefined ? record : undefined,
    ),
  }));
  return updateCards(document, patches);
}

/** The attribute of a card that holds its records. */
export const SPECIAL_RELATIONS = "oldLawSpecialRelations";

/** Type, child and special parent make a relation. Through whom it exists does not matter. */
export function isSameRelation(one: RelationIdentity, other: RelationIdentity): boolean {
  return keyOf(one) === keyOf(other);
}

interface RelationIdentity extends Pick<SpecialRelation, "childId" | "specialParentId"> {
  readonly type: string;
}

function keyOf({ type, childId, specialParentId }: RelationIdentity): string {
  return `${type}|${childId}|${specialParentId}`;
}

function relationsOn(owners: Iterable<Pick<Person, "id" | "data">>): readonly SpecialRelation[] {
  const found = new Map<string, SpecialRelation>();
  for (const { id: ownerId, data } of owners) {
    for (const record of storedRowsOf(data, SPECIAL_RELATIONS)) {
      const relation = readRelation(record, ownerId);
      if (relation === undefined) continue;
      const key = keyOf(relation);
      if (isPreferred(relation, found.get(key))) found.set(key, relation);
    }
  }
  return [...found.values()];
}

/** Undefined for a record that does not say which relation it is about. */
export function readRelation(stored: OpenRecord, ownerId: string): SpecialRelation | undefined {
  const [id, type, specialParentId] = [stored.id, stored.type, stored.specialParentId].map(storedText);
  const childId = storedText(stored.childId) || ownerId;
  if (!id || !specialParentId || !childId || (type !== "step" && type !== "legitimate_mother")) return undefined;
  const iezuki = isRecord(stored.iezuki) ? stored.iezuki : {};
  const designations = recordsOf(stored.grandchildren)
    .map((entry) => ({
      childId: storedText(entry.childId),
      parentId: storedText(entry.parentId) || childId,
      state: decisionIn(entry.state),
    }))
    .filter((entry) => entry.childId !== "");
  return {
    id,
    type,
    childId,
    specialParentId,
    connectingParentId: storedText(stored.connectingParentId),
    confirmed: stored.confirmed === true,
    startDate: storedText(stored.startDate),
    termination: readTermination(stored.termination),
    iezuki: {
      state: decisionIn(iezuki.state),
      headEntryCause: storedText(iezuki.headEntryCause),
      termination: readTermination(iezuki.termination),
    },
    grandchildren: [...groupBy(designations, (entry) => entry.childId).values()].map(([first]) => first!),
    ownerId,
    stored,
  };
}

/** Whether the relation makes parent and child in an inheritance starting on `day`. Its end on that day counts as before. */
export function isSpecialRelationActive({ confirmed, startDate, termination }: SpecialRelation, day: Day): boolean {
  const isOldLaw = OLD_CIVIL_CODE_START <= day && day <= OLD_CIVIL_CODE_END;
  const start = parseDay(startDate);
  const end = endOf(termination);
  return confirmed && isOldLaw && (start === Infinity || start <= day) && end !== undefined && day < end;
}

/** 要確認: the record is not confirmed, or its end is entered in part. */
export function isLeftToReview({ confirmed, termination }: SpecialRelation): boolean {
  return !confirmed || endOf(termination) === undefined;
}

/** +Infinity for what has not ended; undefined while date or cause is missing. */
export function endOf({ enabled, date, cause, confirmed }: Termination): Day | undefined {
  if (!enabled) return Infinity;
  const end = parseDay(date);
  return confirmed && cause !== "" && end !== Infinity ? end : undefined;
}

/**
 * Whether an ordinary row between the same two persons decides instead, so that nobody counts twice. Of an adoption that is
 * so from its day on, and after it has ended too.
 */
export function isSuperseded(relations: Relations, { specialParentId, childId }: SpecialRelation, day: Day): boolean {
  const isLinked = storedLink(relations, specialParentId, childId) !== undefined;
  return isLinked && !isAdoptionLater(relations, specialParentId, childId, day);
}

/** The relations that make parent and child on `day`. */
export function specialRelationsAt(relations: Relations, day: Day): readonly SpecialRelation[] {
  return collectRelations(relations).filter(
    (relation) => isSpecialRelationActive(relation, day) && !isSuperseded(relations, relation, day),
  );
}

/** The children of a person on the line who count as descendants of the special parent. */
export function specialAppliedDescendantIds({ grandchildren }: SpecialRelation, parentId: string): ReadonlySet<string> {
  const applied = grandchildren.filter((entry) => entry.parentId === parentId && entry.state === "apply");
  return new Set(applied.map((entry) => entry.childId));
}

/** The IDs of the children who are not adopted, as far as they are on the chart. */
export function biologicalChildrenOf(relations: Relations, id: string): readonly string[] {
  const children = relations.childrenOf(id).map((row) => row.personId);
  return children.filter((childId) => isBiological(relations, id, childId));
}

export function biologicalParentsOf(relations: Relations, id: string): readonly string[] {
  const parents = relations.parentsOf(id).map((row) => row.personId);
  return parents.filter((parentId) => isBiological(relations, parentId, id));
}

/** Whether the father recognised a non-marital child: only then his wife can be its 嫡母. */
export function isRecognizedNonMaritalLink(relations: Relations, fatherId: string, childId: string): boolean {
  const { rowOnParent, rowOnChild } = storedLink(relations, fatherId, childId) ?? {};
  return rowOnParent?.status.startsWith("非嫡出子（認知あり") || rowOnChild?.relation === "父（認知あり）";
}

function isBiological(relations: Relations, parentId: string, childId: string): boolean {
  const link = storedLink(relations, parentId, childId);
  return link !== undefined && !isAdoptiveLink(link);
}

/** The copy on the child's own card comes first, then the one that was saved last. */
function isPreferred(relation: SpecialRelation, known: SpecialRelation | undefined): boolean {
  if (known === undefined) return true;
  const isOnChildsCard = ({ ownerId, childId }: SpecialRelation) => ownerId === childId;
  if (isOnChildsCard(relation) !== isOnChildsCard(known)) return isOnChildsCard(relation);
  const savedAt = ({ stored }: SpecialRelation) => storedText(stored.updatedAt) || storedText(stored.createdAt);
  return savedAt(relation) > savedAt(known);
}

function readTermination(stored: unknown): Termination {
  const fields = isRecord(stored) ? stored : {};
  return {
    enabled: Boolean(fields.enabled),
    date: storedText(fields.date),
    cause: storedText(fields.cause),
    confirmed: fields.confirmed === true,
  };
}

function decisionIn(value: unknown): Decision {
  const state = storedText(value);
  return state === "apply" || state === "exclude" ? state : "pending";
}
