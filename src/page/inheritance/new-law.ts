import { isOldCivilCodeHouseHeadDecedent } from "../heirs/old-law/house-head";
import { getKatokuSuccessionAssessment } from "../heirs/old-law/successor";
import type { Relations } from "../persons/model";

/**
 * Whether 附則25条2項 can concern a decedent: a house head died under the old civil code, and nobody is named who succeeded
 * him. That alone does not say that it applies, so the user decides.
 */
export function asksForNewLaw(relations: Relations, id: string): boolean {
  if (!isOldCivilCodeHouseHeadDecedent(relations, id)) return false;
  const { status, eventInfo } = getKatokuSuccessionAssessment(relations, id);
  return status === "none" && eventInfo.status === "valid" && eventInfo.cause === "death";
}
