import { spousesAt } from "../../persons/marriages";
import type { Relations } from "../../persons/model";
import { isSiblingWord, relationWords } from "../descent/relation-words";
import { isDisinherited } from "../law/flags";
import { WHOLE } from "../law/fractions";
import { outlived } from "../law/life";
import type { AscendantPlace, EstateBasis, EstateHeirs, OldLawRank, ShareFraction, Stage } from "../law/types";
import { nearestEstateAscendants } from "./estate-ascendants";
import { estateDescendants } from "./estate-descendants";
import { isFormerHead } from "./handover";
import { diedAsHeadUnderOldLaw, diedUnderOldLaw, isHouseHeadOn } from "./house-head";
import { receivedSelection } from "./receive-selection";
import { hasNamedSuccessor, headshipSuccession } from "./successor";

/**
 * Whether what a person left at death passes by 遺産相続: under the old law, unless he died as house head. A former house head
 * whose successor is named has two inheritances; then only the one with the basis "death" is meant.
 */
export function leavesOldLawEstate(
  relations: Relations,
  id: string,
  { newLawFor, estateBasis }: Pick<Stage, "newLawFor"> & Partial<Pick<Stage, "estateBasis">>,
): boolean {
  if (newLawFor.has(id) || !diedUnderOldLaw(relations, id)) return false;
  if (!diedAsHeadUnderOldLaw(relations, id)) return true;
  return isFormerHead(relations, id) && (estateBasis === "death" || !hasNamedSuccessor(relations, id));
}

/**
 * Whether an inheritance is what a former house head left when he died. While nobody is named who succeeded him, "auto" stands for
 * it too.
 */
export function isEstateAtDeath(relations: Relations, decedentId: string, estateBasis: EstateBasis): boolean {
  if (estateBasis !== "auto") return estateBasis === "death";
  return !hasNamedSuccessor(relations, decedentId) && isFormerHead(relations, decedentId);
}

/**
 * Who inherits by 遺産相続. Only the first rank that has anybody does: descendants, spouse, nearest ascendants, house head; never
 * siblings. `ascendantPlaces` are those who could inherit under any law.
 */
export function findEstateHeirs(
  relations: Relations,
  stage: Stage,
  ascendantPlaces: ReadonlyMap<string, AscendantPlace>,
): EstateHeirs {
  const descendants = estateDescendants(relations, stage);
  if (descendants.estate.size > 0) return descendants;
  const heirs = (rank: OldLawRank, ids: readonly string[], share?: ShareFraction): EstateHeirs => ({
    ...descendants,
    estate: new Map(ids.map((id) => [id, { rank, share }])),
  });

  const spouses = spousesAt(relations, stage.decedentId, stage.day).filter((id) => canInherit(relations, stage, id));
  if (spouses.length > 0) return heirs(2, spouses, spouses.length === 1 ? WHOLE : undefined);

  const ascendants = nearestEstateAscendants(relations, stage, ascendantPlaces);
  if (ascendants.length > 0) return heirs(3, ascendants, { n: 1n, d: BigInt(ascendants.length) });

  // Cards do not tell who belongs to which house, so of several house heads the user has to say whose it was.
  const heads = relations.persons
    .map((person) => person.id)
    .filter((id) => isHouseHeadOn(relations, id, stage.day) && canInherit(relations, stage, id));
  return heirs(4, heads, heads.length === 1 ? WHOLE : undefined);
}

/** Whether a person's card names this decedent as the one from whom he received, and the rest of the data bears it out. */
export function isRecordedHeirOf(
  relations: Relations,
  id: string,
  decedentId: string,
  { newLawFor }: Pick<Stage, "newLawFor">,
): boolean {
  const { type, fromLedgerId } = receivedSelection(relations.person(id)?.data ?? {});
  if (id === decedentId || fromLedgerId === "" || fromLedgerId !== decedentId) return false;
  return type === "katoku"
    ? headshipSuccession(relations, decedentId).status === "valid"
    : leavesOldLawEstate(relations, decedentId, { newLawFor });
}

/** Siblings have no reserved portion that 廃除 could take from them, so as house heads they inherit all the same. */
function canInherit(relations: Relations, stage: Stage, id: string): boolean {
  const { decedentId, day } = stage;
  if (id === decedentId || !outlived(relations, id, day)) return false;
  const word = relationWords(relations, decedentId, day).get(id) ?? "";
  return isSiblingWord(word) || !isDisinherited(relations, stage, id);
}
