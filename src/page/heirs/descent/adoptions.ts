import { rememberFor } from "#shared/remember";
import { parseDay } from "../../base/era-dates";
import type { CardData, OpenRecord } from "../../document/types";
import type { Day, ParentLink, Relations } from "../../persons/model";
import { isAdoptiveLink } from "../../persons/rows";
import { parseStoredRows, storedText } from "../../persons/stored-rows";
import { OLD_CIVIL_CODE_END } from "../law/law-periods";
import type { Stage } from "../law/types";
import { storedLink } from "./stored-links";

/** Whether a link between parent and child is an adoption, and from when to when. An unknown day is +Infinity. */
export interface AdoptionEdgeInfo {
  readonly isAdoptive: boolean;
  readonly adoptionDate: string;
  readonly adoptionSort: Day;
  readonly dissolutionDate: string;
  readonly dissolutionSort: Day;
}

export function adoptionBetween(relations: Relations, parentId: string, childId: string): AdoptionEdgeInfo {
  const link = storedLink(relations, parentId, childId);
  return (link && adoptions(relations).get(link)) ?? NO_ADOPTION;
}

/**
 * The same seen from the decedent. Old files may call children 養子 on the card alone, which says what they are to the project's
 * decedent. For them the rules of adoptees hold too, but no date on the card is known to belong to him.
 */
export function adoptionOnLine(
  relations: Relations,
  parentId: string,
  childId: string,
  decedentId: string,
): AdoptionEdgeInfo {
  const link = storedLink(relations, parentId, childId);
  const isDecedentsChild = link !== undefined && parentId === decedentId && parentId === relations.decedent?.id;
  return isDecedentsChild && !isAdoptiveLink(link) && isCalledAdopted(relations.person(childId)?.data)
    ? adoptionOf(relations, link)
    : adoptionBetween(relations, parentId, childId);
}

/** Whether a card calls its person 養子, whatever the rows say. What the user typed as 続柄表記 decides nothing. */
export function isCalledAdopted({ displayRelation = "", displayRelationMode, relation = "" }: CardData = {}): boolean {
  const isTyped = displayRelationMode?.trim() === "manual";
  return /養[子女]/.test(isTyped ? relation : `${displayRelation} ${relation}`);
}

/** Whether the rows of a link have a date that only an adoption has. */
export function hasAdoptionDate(link: ParentLink): boolean {
  return dateIn(rowsOf(link), ADOPTION_FIELDS) !== "" || dateIn(rowsOf(link), DISSOLUTION_FIELDS) !== "";
}

/** A dissolution on `day` itself counts; one without a date never does. */
export function hadAdoptionEnded(relations: Relations, parentId: string, childId: string, day: Day): boolean {
  return hasEnded(adoptionBetween(relations, parentId, childId), day);
}

/**
 * Whether an adoptee had left the adopter's spouse, who had adopted him too, while no date says that he left the adopter. An adult
 * can leave one of the two alone, so that may be right.
 */
export function hasLeftOtherAdopter(relations: Relations, adopterId: string, childId: string, day: Day): boolean {
  const { isAdoptive, adoptionSort, dissolutionDate } = adoptionBetween(relations, adopterId, childId);
  if (!isAdoptive || dissolutionDate !== "") return false;
  return relations.spousesOf(adopterId).some(({ personId }) => {
    const other = adoptionBetween(relations, personId, childId);
    return hasEnded(other, day) && (adoptionSort === Infinity || other.dissolutionSort > adoptionSort);
  });
}

/** An adoption on `day` itself is in force, and so is one without a date. */
export function isAdoptionLater(relations: Relations, parentId: string, childId: string, day: Day): boolean {
  return comesLater(adoptionBetween(relations, parentId, childId), day);
}

/** Whether the day lies before, in or after the time of an adoption. A link by blood is always in force. */
export function linkStateOn(edge: AdoptionEdgeInfo, day: Day): LinkState {
  if (hasEnded(edge, day)) return "dissolved";
  return comesLater(edge, day) ? "notYetEffective" : "inForce";
}

export type LinkState = "inForce" | "dissolved" | "notYetEffective";

/**
 * Whether the descendants of an adoptee represent him although his adoption had ended: under the old code they could stay
 * in the house that he left. Only the register tells, so the user marks it on his card.
 */
export function leavesDescendantsInHouse(
  relations: Relations,
  stage: Pick<Stage, "day" | "period">,
  adopteeId: string,
): boolean {
  const isOldLaw = stage.period === "old_civil_code" && stage.day <= OLD_CIVIL_CODE_END;
  return isOldLaw && relations.person(adopteeId)?.data.oldLawDissolvedAdoptionRep?.trim() === "1";
}

function hasEnded({ isAdoptive, dissolutionSort }: AdoptionEdgeInfo, day: Day): boolean {
  return isAdoptive && dissolutionSort !== Infinity && dissolutionSort <= day;
}

function comesLater({ isAdoptive, adoptionSort }: AdoptionEdgeInfo, day: Day): boolean {
  return isAdoptive && adoptionSort !== Infinity && adoptionSort > day;
}

const ADOPTION_FIELDS = [
  "adoptionDate",
  "adoption",
  "adoptionDay",
  "adoptDate",
  "adoptedDate",
  "engumiDate",
  "engumi",
  "engumiDay",
  "relationshipDate",
  "relationshipStartDate",
  "縁組年月日",
  "縁組日",
  "養子縁組年月日",
  "養子縁組日",
];
const DISSOLUTION_FIELDS = [
  "dissolutionDate",
  "dissolution",
  "dissolutionDay",
  "adoptionDissolutionDate",
  "adoptionDissolution",
  "adoptionDissolutionDay",
  "dissolvedDate",
  "dissolveDate",
  "dissolved",
  "severanceDate",
  "rienDate",
  "rien",
  "rienDay",
  "rienYmd",
  "engumiDissolutionDate",
  "adoptionEndDate",
  "adoptionCancelDate",
  "relationshipEndDate",
  "離縁年月日",
  "離縁日",
  "養子離縁年月日",
  "養子離縁日",
];

const NO_ADOPTION: AdoptionEdgeInfo = {
  isAdoptive: false,
  adoptionDate: "",
  adoptionSort: Infinity,
  dissolutionDate: "",
  dissolutionSort: Infinity,
};

const adoptions = rememberFor((relations: Relations): ReadonlyMap<ParentLink, AdoptionEdgeInfo> => {
  const links = relations.parentLinks.filter(isAdoptiveLink);
  const adoptionsOf = new Map<string, number>();
  for (const id of links.flatMap(({ parentId, childId }) => [parentId, childId])) {
    adoptionsOf.set(id, (adoptionsOf.get(id) ?? 0) + 1);
  }
  return new Map(
    links.map((link) => {
      // With a second adoption, be it of him or by him, nobody knows whose dates his card has.
      const isOnlyOne = adoptionsOf.get(link.childId) === 1;
      return [link, adoptionOf(relations, link, isOnlyOne ? relations.person(link.childId)?.data : undefined)];
    }),
  );
});

/**
 * A date for which the rows have no field may stand in 縁組情報; a blank field was emptied. What is missing then is looked
 * for on the adoptee's card, first in its fields, then among the dates that it shows.
 */
function adoptionOf(relations: Relations, link: ParentLink, card: CardData = {}): AdoptionEdgeInfo {
  const rows = rowsOf(link);
  const date = (fields: readonly string[], label: string) => {
    const entries = hasField(link, fields) ? [] : entriesOf(relations, link);
    return dateIn([...rows, ...entries, card], fields) || dateLine(card.extraDateLines, label);
  };
  const adoptionDate = date(ADOPTION_FIELDS, "縁組");
  const dissolutionDate = date(DISSOLUTION_FIELDS, "離縁");
  return {
    isAdoptive: true,
    adoptionDate,
    adoptionSort: parseDay(adoptionDate),
    dissolutionDate,
    dissolutionSort: parseDay(dissolutionDate),
  };
}

/** The parent's row first, with the fields that only old files have. */
function rowsOf({ rowOnParent, rowOnChild }: ParentLink): readonly OpenRecord[] {
  return [rowOnParent, rowOnChild]
    .filter((row) => row !== undefined)
    .map(({ stored, adoptionDate, dissolutionDate }) => ({ ...stored, adoptionDate, dissolutionDate }));
}

function hasField({ rowOnParent, rowOnChild }: ParentLink, fields: readonly string[]): boolean {
  return [rowOnParent, rowOnChild].some((row) => row !== undefined && fields.some((field) => field in row.stored));
}

/** What 縁組情報 on either card says of the two. After a second adoption the end of the first one tells nothing. */
function entriesOf(relations: Relations, link: ParentLink): readonly OpenRecord[] {
  const { parentId, childId } = link;
  const about = (id: string, otherId: string) =>
    (relations.person(id)?.adoptionEntries ?? []).filter((entry) => entry.personId === otherId);
  const entries = [...about(parentId, childId), ...about(childId, parentId)];
  const dates = [dateIn(rowsOf(link), ADOPTION_FIELDS), ...entries.map((entry) => entry.adoptionDate)];
  const lastAdoption = Math.max(...dates.map(parseDay).filter(Number.isFinite));
  return entries
    .filter((entry) => parseDay(entry.dissolutionDate) >= lastAdoption)
    .map(({ adoptionDate, dissolutionDate }) => ({ adoptionDate, dissolutionDate }));
}

/** The date that the card shows under a label. */
function dateLine(lines: string | undefined, label: string): string {
  return storedText(parseStoredRows(lines).find((line) => storedText(line.label) === label)?.value);
}

function dateIn(records: readonly OpenRecord[], fields: readonly string[]): string {
  for (const record of records) {
    for (const field of fields) {
      const text = storedText(record[field]);
      if (text !== "") return text;
    }
  }
  return "";
}
